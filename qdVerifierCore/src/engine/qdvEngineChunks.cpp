/*
 * Lists, counts, finds and deletes the separate pieces of the stock, and reports which of them the
 * tools have touched. The queries first let `m_chunks` prepare its ids and then read them. Both
 * ways to delete, by id and by position, end in the overload that takes a search function: it runs
 * the search on the chunks that the host sees, has the delayed cuts done, and searches again
 * before it removes anything.
 */
#include "foundation/Require.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdverifiermath/IsFinite.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <string>

/// The chunks: the separate pieces of the stock.
namespace Verifier
{
namespace
{
// Writes four lines for each entry, in the order flute, shaft, arbor and holder, all with the
// index of the entry. A part without collisions gets a line too, so the order tells which part a
// line belongs to.
void LogCollisions(const std::vector<VerifierUtil::ToolChunkCollisions>& collisions)
{
    LogLine() << "GetCollidingChunkIds returned " << collisions.size() << " elements";
    for (std::size_t i = 0; i < collisions.size(); ++i)
        for (const auto* chunks :
            {&collisions[i].flute, &collisions[i].shaft, &collisions[i].arbor, &collisions[i].holder})
        {
            std::wstring ids;
            for (const int id : *chunks)
                ids += (ids.empty() ? L"" : L", ") + std::to_wstring(id);
            LogLine() << i << ":" << ids;
        }
}
} // namespace

std::uint64_t qdvEngine::GetChunks(std::vector<int>& ids)
{
    // This is checked before the stock, so the call throws without the setting even if there is no
    // stock.
    misc::Require(
        qdDebugSettings::GetNewChunk(), "Verifier::qdvEngine::GetChunks: GetChunks requires new chunk detection");
    if (!m_stock)
        return 0;
    m_chunks.PrepareIds();
    ids = m_chunks.FindIds();
    return ids.size();
}

std::uint64_t qdvEngine::GetNumberOfChunks()
{
    std::vector<int> ids;
    return GetChunks(ids);
}

std::uint64_t qdvEngine::FindChunksAtPositions(
    const std::vector<Point>& positions, float tolerance, std::vector<int>& ids)
{
    ids.clear();
    if (m_stock)
    {
        m_chunks.PrepareIds();
        // The set sorts the ids and drops duplicates, so two positions on the same chunk give one
        // id.
        const std::set<std::int32_t> found = m_chunks.FindAt(positions, tolerance);
        ids.assign(found.begin(), found.end());
    }
    return std::uint64_t{ids.size()};
}

std::uint64_t qdvEngine::DeleteChunks(const std::vector<int>& ids)
{
    std::set<std::int32_t> chunks(ids.begin(), ids.end());
    chunks.erase(qdvVertexData::kNone); // material without a chunk number
    return m_stock ? DeleteChunks([&] { return chunks; }, ChunkSelection::These) : 0;
}

std::uint64_t qdvEngine::DeleteChunksAt(const std::vector<Point>& positions, float tolerance, ChunkSelection selection)
{
    // Throws without a stock, while deletion by ids returns 0 then.
    m_stock.Require();
    // `AllOthers` deletes what no position finds, so a position that isn't finite could cost the
    // chunk that it should keep. A tolerance that is no number must be refused here, as `std::max`
    // below would pass it on.
    if (std::isnan(tolerance) ||
        (selection == ChunkSelection::AllOthers && !std::ranges::all_of(positions, cadcam::IsFinite<float>)))
        misc::ThrowException("Chunks can't be found where a position or its tolerance is no number!");
    return DeleteChunks([&] { return m_chunks.FindAt(positions, std::max(tolerance, 0.0f)); }, selection);
}

/// Deletes chunks. Delayed cuts are done before, as they may separate chunks. But if none of the chunks that the host
/// sees is deleted, they stay delayed: otherwise a tool could creep deeper by such calls.
std::uint64_t qdvEngine::DeleteChunks(const std::function<std::set<std::int32_t>()>& find, ChunkSelection selection)
{
    m_chunks.PrepareIds();
    // For the ids {2} and the chunks 1, 2 and 3, `These` selects 2, and `AllOthers` selects 1 and
    // 3.
    const auto goes = [ids = find(), selection](const StockChunks::Chunk& chunk)
    { return ids.contains(chunk.id) == (selection == ChunkSelection::These); };
    if (std::ranges::none_of(m_chunks.Get(), goes))
        return 0;
    m_stock.GetToChange(); // this may separate other chunks
    // The search runs again because a chunk may have been separated since: positions then find the
    // piece that is there now.
    return m_chunks.Remove(find(), selection);
}

void qdvEngine::GetCollidingChunks(std::vector<VerifierUtil::ToolChunkCollisions>& result)
{
    GetActiveWorkpiece();
    misc::Require(IsIncrementalChunkDetectionEnabled(),
        "GetCollidingChunks() cannot work without incremental chunk detection! Please "
        "call EnableIncrementalChunkDetection() before!");
    misc::Require(m_parameters.m_collidingChunksEnabled, "GetCollidingChunks() cannot work without calling "
                                                         "SetCollidingChunksEnabled(true) before!");
    result = m_followers.chunkCollisions.GetCollisions();
    if (qdDebugSettings::GetDebugCollidingChunks())
        LogCollisions(result);
}
} // namespace Verifier
