#include "foundation/qdException.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/workpiece/qdvVertexData.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <iterator>

/// The chunks: the separate pieces of the stock.
namespace Verifier
{
void qdvEngine::FindChunks(qdvChunkDetection::Numbering numbering)
{
    if (m_chunkDetection.Update(*m_workpiece, numbering))
        OnStockChanged(true);
    m_stockOfChunks = m_stockChangeCounter;
    if (m_view.visualizer.drawMode == VerifierUtil::WDM_CHUNKS)
        ChangeLook();
}

void qdvEngine::BringChunksUpToDate()
{
    if (m_stockOfChunks != m_stockChangeCounter)
        FindChunks(qdvChunkDetection::Numbering::KeepIds);
}

std::uint64_t qdvEngine::MarkChunks()
{
    return Call(
        [&]() -> std::uint64_t
        {
            if (!m_workpiece)
                return 0;
            FindChunks(qdvChunkDetection::Numbering::Renew);
            return m_chunkDetection.GetChunks().size();
        });
}

std::uint64_t qdvEngine::GetChunks(std::vector<int>& ids)
{
    return Call(
        [&]() -> std::uint64_t
        {
            if (!qdDebugSettings::GetNewChunk())
                misc::ThrowException("Verifier::qdvEngine::GetChunks: GetChunks requires new chunk detection");
            if (!m_workpiece)
                return 0;
            BringChunksUpToDate();
            ids.clear();
            std::ranges::transform(
                m_chunkDetection.GetChunks(), std::back_inserter(ids), &qdvChunkDetection::Chunk::id);
            return ids.size();
        });
}

std::uint64_t qdvEngine::GetNumberOfChunks()
{
    std::vector<int> ids;
    return GetChunks(ids);
}

std::uint64_t qdvEngine::FindChunksAtPositions(
    const std::vector<Point>& positions, float tolerance, std::vector<int>& ids)
{
    return Call(
        [&]
        {
            ids.clear();
            if (m_workpiece)
            {
                BringChunksUpToDate();
                const std::set<std::int32_t> found = FindChunksAt(*m_workpiece, positions, tolerance);
                ids.assign(found.begin(), found.end());
            }
            return std::uint64_t{ids.size()};
        });
}

std::uint64_t qdvEngine::RemoveChunks(const std::set<std::int32_t>& ids, ChunkSelection selection)
{
    const std::uint64_t count = Verifier::RemoveChunks(*m_workpiece, ids, selection).size();
    if (count > 0)
        OnStockChanged(true);
    return count;
}

std::uint64_t qdvEngine::DeleteChunk(int id)
{
    return DeleteChunks({id});
}

std::uint64_t qdvEngine::DeleteChunks(const std::vector<int>& ids)
{
    return Call(
        [&]
        {
            std::set<std::int32_t> chunks(ids.begin(), ids.end());
            chunks.erase(qdvVertexData::kNone); // of material that was never marked
            return m_workpiece ? RemoveChunks(chunks, ChunkSelection::These) : 0;
        });
}

std::uint64_t qdvEngine::RemoveChunksAt(const std::vector<Point>& positions, float tolerance, ChunkSelection selection)
{
    qdvWorkpiece& workpiece = GetActiveWorkpiece();
    BringChunksUpToDate();
    const float distance = std::max(tolerance, 1.1f * workpiece.GetPrecision()); // reaches the nearest nail
    return RemoveChunks(FindChunksAt(workpiece, positions, distance), selection);
}

std::uint64_t qdvEngine::DeleteChunksNotTouching(const std::vector<Point>& positions, float tolerance)
{
    return Call([&] { return RemoveChunksAt(positions, tolerance, ChunkSelection::AllOthers); });
}

std::uint64_t qdvEngine::DeleteChunksTouching(const std::vector<Point>& positions, float tolerance)
{
    return Call([&] { return RemoveChunksAt(positions, tolerance, ChunkSelection::These); });
}
} // namespace Verifier
