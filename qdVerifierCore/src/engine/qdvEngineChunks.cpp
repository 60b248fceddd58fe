#include "foundation/qdException.h"
#include "qdVerifierCore/src/chunks/DeleteOrKeepChunksEvent.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "qdVerifierUtil/src/interface/qdvChunkDetectionHandler.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <iterator>
#include <string>

/// The chunks: the separate pieces of the stock.
namespace Verifier
{
namespace
{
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

void qdvEngine::FindChunks(qdvChunkDetection::Numbering numbering)
{
    if (!IsDetectingChunks())
        return m_chunkDetection.Clear();
    const auto [tookSplinters, hasOtherIds] = m_chunkDetection.Update(*m_stock, numbering);
    if (tookSplinters)
        m_stock.OnChanged(true);
    if (hasOtherIds)
        m_meshCollisionChecker.OnStockChanged(true);
    if (hasOtherIds && m_stock.GetPart())
        CopyChunkIds(*m_stock, *m_stock.GetPart());
    if (hasOtherIds && ShowsChunks())
        ChangeLook();
    m_stockOfChunks = m_stockChangeCounter;
    if (!qdDebugSettings::GetChunkDetectionInternalChecks() || tookSplinters)
        return;
    qdvChunkDetection fromScratch;
    fromScratch.Update(*m_stock, qdvChunkDetection::Numbering::KeepIds);
    if (!std::ranges::equal(fromScratch.GetChunks(), m_chunkDetection.GetChunks(), {}, &qdvChunkDetection::Chunk::id,
            &qdvChunkDetection::Chunk::id))
        LogLine() << "The chunks that were found don't fit the stock!";
}

/// Settings switch it off for stocks with overhangs, apart for those that turn.
bool qdvEngine::IsDetectingChunks() const
{
    const qdvExtFieldWorkpiece* const stock = m_stock.FindExtended();
    if (!stock)
        return true;
    return stock->GetSpindleState().IsOn() ? qdDebugSettings::GetTurningChunks() : qdDebugSettings::GetMillingChunks();
}

/// Whether pictures depend on them.
bool qdvEngine::ShowsChunks() const
{
    return m_view.visualizer.drawMode == VerifierUtil::WDM_CHUNKS || !m_chunkDetection.GetHiddenChunks().empty() ||
           m_parameters.m_renderOptions.Needs(VerifierUtil::RenderOptions::RequestChunkIdAttributes);
}

void qdvEngine::BringChunksUpToDate()
{
    if (m_stockOfChunks != m_stockChangeCounter)
        FindChunks(qdDebugSettings::GetChunksNumbersAreAlwaysSequentialAndSorted()
                       ? qdvChunkDetection::Numbering::Renew
                       : qdvChunkDetection::Numbering::KeepIds);
}

/// Tells the host's handler that chunks came or went. What the handler itself changes then isn't told.
void qdvEngine::ReportChunkChanges()
{
    if (!m_stock || !IsIncrementalChunkDetectionEnabled())
        return;
    BringChunksUpToDate();
    const auto [before, now, created, removed] = m_chunkDetection.TakeCounters();
    if (qdDebugSettings::GetDebugIncrementalChunks())
        LogLine() << "c.GetChunksBefore()=" << before << ", c.GetChunksNow()=" << now
                  << ", c.GetChunksCreated()=" << created << ", c.GetChunksRemoved()=" << removed;
    if (m_isReportingChunks || (created == 0 && removed == 0))
        return;

    struct Scope
    {
        explicit Scope(bool& flag) : flag(flag) { flag = true; }
        ~Scope() { flag = false; }
        bool& flag;
    } const scope(m_isReportingChunks);
    const auto handler = m_parameters.m_chunkDetectionHandler;
    handler->OnChunksChanged(*this, before, now);
    if (IsIncrementalChunkDetectionEnabled())
        handler->OnChunksChanged(*this, static_cast<int>(before), static_cast<int>(now), static_cast<int>(created),
            static_cast<int>(removed));
}

std::uint64_t qdvEngine::MarkChunks()
{
    return Call(
        [&]() -> std::uint64_t
        {
            if (!m_stock)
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
            if (!m_stock)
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
            if (m_stock)
            {
                BringChunksUpToDate();
                const std::set<std::int32_t> found = FindChunksAt(*m_stock, positions, tolerance);
                ids.assign(found.begin(), found.end());
            }
            return std::uint64_t{ids.size()};
        });
}

/// The event does the same when the moves are simulated again; without one it is made from what was removed.
std::uint64_t qdvEngine::RemoveChunks(
    const std::set<std::int32_t>& ids, ChunkSelection selection, misc::qdAutoPointer<SimulationEvent> event)
{
    const auto removed = Verifier::RemoveChunks(*m_stock, ids, selection);
    if (removed.empty())
        return 0;
    if (!event)
    {
        std::vector<Point> places;
        for (const auto& [id, place] : removed)
            places.push_back(place);
        event = misc::MakeAutoPointer<DeleteOrKeepChunksEvent>(
            DeleteOrKeepChunksEvent::Places{places, 0, ChunkSelection::These});
    }
    m_simulation.GetList().AddEvent(event);
    m_stock.OnChanged(true);
    ReportChunkChanges();
    return removed.size();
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
            m_stock.LeaveZoom();
            if (!m_stock)
                return std::uint64_t{0};
            BringChunksUpToDate(); // what is repeated with the moves goes by the place of these chunks
            return RemoveChunks(chunks, ChunkSelection::These, {});
        });
}

std::uint64_t qdvEngine::RemoveChunksAt(const std::vector<Point>& positions, float tolerance, ChunkSelection selection)
{
    m_stock.LeaveZoom();
    qdvWorkpiece& workpiece = GetActiveWorkpiece();
    if (selection == ChunkSelection::AllOthers && !std::ranges::all_of(positions, IsPlace))
        misc::ThrowException("Chunks can't be kept where a position is no number!"); // or they were lost
    BringChunksUpToDate();
    std::vector<Point> places;
    std::ranges::copy_if(positions, std::back_inserter(places), IsPlace);
    const float distance = std::max(tolerance, 1.1f * workpiece.GetPrecision()); // reaches the nearest nail
    return RemoveChunks(FindChunksAt(workpiece, places, distance), selection,
        misc::MakeAutoPointer<DeleteOrKeepChunksEvent>(DeleteOrKeepChunksEvent::Places{places, distance, selection}));
}

std::uint64_t qdvEngine::DeleteChunksNotTouching(const std::vector<Point>& positions, float tolerance)
{
    return Call([&] { return RemoveChunksAt(positions, tolerance, ChunkSelection::AllOthers); });
}

std::uint64_t qdvEngine::DeleteChunksTouching(const std::vector<Point>& positions, float tolerance)
{
    return Call([&] { return RemoveChunksAt(positions, tolerance, ChunkSelection::These); });
}

void qdvEngine::EnableIncrementalChunkDetection(misc::qdAutoPointer<VerifierUtil::qdvChunkDetectionHandler> handler)
{
    Call(
        [&]
        {
            if (m_parameters.m_chunkDetectionHandler == handler)
                return;
            m_parameters.m_chunkDetectionHandler = handler;
            if (!m_stock || !handler)
                return;
            BringChunksUpToDate();
            m_chunkDetection.TakeCounters();
        });
}

void qdvEngine::DisableIncrementalChunkDetection()
{
    m_parameters.m_chunkDetectionHandler.Reset();
}

bool qdvEngine::IsIncrementalChunkDetectionEnabled()
{
    return !m_parameters.m_chunkDetectionHandler.IsNull();
}

void qdvEngine::GetCollidingChunks(std::vector<VerifierUtil::ToolChunkCollisions>& result)
{
    Call(
        [&]
        {
            GetActiveWorkpiece();
            if (!IsIncrementalChunkDetectionEnabled())
                misc::ThrowException("GetCollidingChunks() cannot work without incremental chunk detection! Please "
                                     "call EnableIncrementalChunkDetection() before!");
            if (!m_parameters.m_collidingChunksEnabled)
                misc::ThrowException("GetCollidingChunks() cannot work without calling "
                                     "SetCollidingChunksEnabled(true) before!");
            result = m_followers.chunkCollisions.GetCollisions();
            if (qdDebugSettings::GetDebugCollidingChunks())
                LogCollisions(result);
        });
}
} // namespace Verifier
