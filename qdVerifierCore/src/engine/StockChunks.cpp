#include "qdVerifierCore/src/engine/StockChunks.h"

#include "foundation/AtEnd.h"
#include "foundation/ClassicStream.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "qdVerifierCore/src/chunks/MaterialPieces.h"
#include "qdVerifierCore/src/engine/ChangeStock.h"
#include "qdVerifierCore/src/engine/CurrentSimulation.h"
#include "qdVerifierCore/src/engine/HostCode.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "qdVerifierUtil/src/interface/qdvChunkDetectionHandler.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <iomanip>
#include <iterator>
#include <ranges>
#include <sstream>
#include <utility>

namespace Verifier
{
using Numbering = qdvChunkDetection::Numbering;
using Splinters = qdvChunkDetection::Splinters;

namespace
{
/// An event that removes splinters. Deleting chunks first searches for them, which removes splinters by itself. So this
/// deletion names no chunks: by the place of a splinter it would find its neighbour.
misc::qdAutoPointer<DeleteOrKeepChunksEvent> MakeSplinterRemoval()
{
    constexpr float kFarFromEveryStock = 1 << 30;
    return misc::MakeAutoPointer<DeleteOrKeepChunksEvent>(
        NamedChunks{{{kFarFromEveryStock, kFarFromEveryStock, kFarFromEveryStock}}, 0, ChunkSelection::These});
}
} // namespace

/// Settings can switch the search off, separately for milled and for turned stocks.
bool StockChunks::IsWanted() const
{
    if (!m_stock->IsExtendedModel())
        return true;
    return m_stock->GetSpindleState().IsOn() ? qdDebugSettings::GetTurningChunks()
                                             : qdDebugSettings::GetMillingChunks();
}

void StockChunks::Update(Numbering numbering, const std::map<std::int32_t, std::int32_t>& newIds, Splinters fate)
{
    if (!IsWanted())
        return m_detection.Clear();
    const auto [tookSplinters, hasOtherIds] = m_detection.Update(*m_stock, numbering, newIds, fate);
    m_haveIds = true;
    if (tookSplinters)
    {
        m_simulation.AddStockChange(MakeSplinterRemoval());
        m_stock.OnChanged(true);
    }
    if (hasOtherIds)
    {
        if (m_stock.GetPart())
            CopyChunkIds(*m_stock, *m_stock.GetPart());
        m_stock.OnChunksRenumbered();
    }
    m_isUpToDate = fate == Splinters::Go;
    if (!qdDebugSettings::GetChunkDetectionInternalChecks() || tookSplinters)
        return;
    m_stock.Get()->SetPieceMemory({});
    qdvChunkDetection fromScratch;
    fromScratch.Update(*m_stock, Numbering::KeepIds);
    if (!std::ranges::equal(fromScratch.GetChunks(), m_detection.GetChunks(), {}, &Chunk::id, &Chunk::id))
        LogLine() << "The chunks that were found don't fit the stock!";
}

/// Whether the chunks of this stock have ever been searched. If a file tells their ids, they are searched now.
bool StockChunks::HaveIds() const
{
    m_stock.CatchUp();
    return m_haveIds;
}

void StockChunks::BringUpToDate()
{
    if (HaveIds() && m_isUpToDate)
        return;
    const bool isRenewed = !m_haveIds || qdDebugSettings::GetChunksNumbersAreAlwaysSequentialAndSorted();
    Update(isRenewed ? Numbering::Renew : Numbering::KeepIds);
}

const std::vector<StockChunks::Chunk>& StockChunks::Get()
{
    BringUpToDate();
    return m_detection.GetChunks();
}

/// Whether the known chunks surely still exist with the same ids, and no others. Only their sizes may have changed.
bool StockChunks::HaveSameIds()
{
    if (HaveIds() && IsWanted() && m_detection.HasSameChunks(*m_stock))
        return true;
    m_isUpToDate = false; // in the middle of a cut, `OnStockChanged` is still to come
    return false;
}

std::vector<std::int32_t> StockChunks::FindIds()
{
    if (qdDebugSettings::GetChunksNumbersAreAlwaysSequentialAndSorted() || !HaveSameIds())
        BringUpToDate();
    std::vector<std::int32_t> ids;
    std::ranges::transform(m_detection.GetChunks(), std::back_inserter(ids), &Chunk::id);
    return ids;
}

/// Does the long work of the next search, which must follow. The host sees it, and can stop it.
void StockChunks::ReadMaterial()
{
    if (IsWanted())
        MaterialPieces::Of(*m_stock).Update(*m_stock, m_stock.GetProgressHandler());
}

std::uint64_t StockChunks::Renumber()
{
    ReadMaterial();
    m_stock.CatchUp(); // it knows which chunks are hidden
    Update(Numbering::Renew);
    return m_detection.GetChunks().size();
}

/// Whether the stock surely has exactly these chunks, as after a change that has separated nothing.
bool StockChunks::AreStillThere(const PlacesOfChunks& places)
{
    const auto isThere = [this](const auto& place)
    { return FindChunksAt(*m_stock, {place.second}, 0) == std::set{place.first}; };
    return m_detection.HasSameChunks(*m_stock) &&
           std::ranges::equal(places, m_detection.GetChunks(),
               [](const auto& place, const Chunk& chunk)
               { return place.first == chunk.id && place.second == chunk.place; }) &&
           std::ranges::all_of(places, isThere);
}

PlacesOfChunks StockChunks::GetPlaces()
{
    PlacesOfChunks places;
    const auto collect = [&places](const std::vector<Chunk>& chunks)
    {
        for (const Chunk& chunk : chunks)
            places.insert_or_assign(chunk.id, chunk.place);
    };
    collect(m_detection.GetChunks());
    if (m_isUpToDate || AreStillThere(places))
        return places; // also after a cut that has separated nothing
    places.clear();
    Update(Numbering::KeepIds, {}, Splinters::Stay);
    collect(m_detection.GetChunks());
    return places;
}

void StockChunks::SetIds(const PlacesOfChunks& places)
{
    const qdvRuntime::UrgentWork urgentWork;
    const std::set<std::int32_t> hiddenChunks = GetHidden();
    Update(Numbering::KeepIds, {}, Splinters::Stay);
    std::map<std::int32_t, std::int32_t> newIds;
    for (const auto& [id, place] : places)
        for (const std::int32_t oldId : FindChunksAt(*m_stock, {place}, 0))
            newIds.emplace(oldId, id);
    if (std::ranges::any_of(newIds, [](const auto& ids) { return ids.first != ids.second; }))
        Update(Numbering::KeepIds, newIds, Splinters::Stay);
    m_detection.SetHiddenChunks(hiddenChunks);
    m_detection.KeepPlaces(places);
}

/// The stored ids for the current state; null if there are none.
const ChunkIdsEvent* StockChunks::FindKeptIds() const
{
    const std::uint64_t nextMove = m_simulation.GetPlayer().GetNextMoveToSimulate();
    for (const IndexedReplayEvent& item : m_simulation.GetList().GetEventList().GetItems() | std::views::reverse)
    {
        if (item.moveIndex < nextMove)
            break;
        if (const auto* const ids = dynamic_cast<const ChunkIdsEvent*>(item.event.Get()))
            return ids;
    }
    return nullptr;
}

void StockChunks::KeepIds()
{
    if (!m_stock || !HaveIds())
        return;
    const qdvRuntime::UrgentWork urgentWork;
    const PlacesOfChunks places = GetPlaces();
    const ChunkIdsEvent* const kept = FindKeptIds();
    if (!kept || kept->value != places)
        m_simulation.AddStockChange(misc::MakeAutoPointer<ChunkIdsEvent>(places));
}

void StockChunks::KeepIdsToRepeat()
{
    if (m_stock.HasPostponedWork() && FindKeptIds())
        return; // nobody has needed them since they were stored
    if (m_haveIds && !m_isUpToDate && !HaveSameIds())
    {
        ReadMaterial();
        Update(Numbering::KeepIds, {}, Splinters::Stay);
    }
    KeepIds();
}

void StockChunks::PrepareIds()
{
    const qdvRuntime::UrgentWork urgentWork;
    qdKinetraVerifierProgressHandler* const handler = m_stock.GetProgressHandler();
    const bool wasStoppedBefore = handler && handler->IsAborted(); // some hosts don't take that back
    if (m_stock.HasPostponedWork() && !wasStoppedBefore)
        ReadMaterial();
}

void StockChunks::RestoreIds()
{
    const ChunkIdsEvent* const kept = FindKeptIds();
    const bool hadIds = std::exchange(m_haveIds, false);
    if (!kept || !m_stock)
        return;
    if (hadIds && IsWanted() && AreStillThere(kept->value))
    {
        m_haveIds = true;
        m_isUpToDate = false; // only the sizes of the chunks may have changed
    }
    else
        m_stock.Postpone([this, places = kept->value] { SetIds(places); });
}

void StockChunks::ReadIds()
{
    if (m_stock && m_haveIds)
        m_stock.Postpone([this] { SetIds({}); });
}

const StockChunks::Chunk* StockChunks::Find(std::int32_t id)
{
    const std::vector<Chunk>& chunks = Get();
    const auto found = std::ranges::find(chunks, id, &Chunk::id);
    return found == chunks.end() ? nullptr : &*found;
}

std::set<std::int32_t> StockChunks::FindAt(const std::vector<Point>& positions, float tolerance)
{
    BringUpToDate();
    return FindChunksAt(*m_stock, positions, tolerance);
}

void StockChunks::CopyIdsTo(qdvWorkpiece& other) const
{
    m_stock.CatchUp(); // it may know them from a file
    CopyChunkIds(*m_stock, other);
}

void StockChunks::SetHandler(const Handler& handler)
{
    if (m_handler == handler)
        return;
    m_handler = handler;
    if (!m_stock || !m_handler)
        return;
    BringUpToDate();
    m_detection.TakeCounters();
}

void StockChunks::ReportChanges()
{
    if (!m_stock || !m_handler || (HaveSameIds() && !m_detection.HasNews()))
        return;
    BringUpToDate();
    const auto [before, now, created, removed] = m_detection.TakeCounters();
    if (qdDebugSettings::GetDebugIncrementalChunks())
        LogLine() << "c.GetChunksBefore()=" << before << ", c.GetChunksNow()=" << now
                  << ", c.GetChunksCreated()=" << created << ", c.GetChunksRemoved()=" << removed;
    if (m_isReporting || (created == 0 && removed == 0))
        return;

    m_isReporting = true;
    const misc::AtEnd end([this] { m_isReporting = false; });
    const HostCode hostCode(m_lock);
    const Handler handler = m_handler; // the handler may remove itself
    handler->OnChunksChanged(m_engine, before, now);
    if (m_handler)
        handler->OnChunksChanged(m_engine, static_cast<int>(before), static_cast<int>(now), static_cast<int>(created),
            static_cast<int>(removed));
}

/// Called before another deletion, which keeps the ids of what it leaves. If there were only cuts since the last one,
/// all that lay in the chunks that were left then, too. So one list is enough, and many don't fill the memory.
void StockChunks::ForgetLastIds()
{
    qdvSimulationList& list = m_simulation.GetList();
    const auto events = list.GetEventList().GetItems();
    if (events.empty() || !dynamic_cast<const ChunkIdsEvent*>(events.back().event.Get()))
        return;
    const auto hasAdded = [](const auto& move) { return (move->GetState() & qdvToolMove::Added) != 0; };
    if (std::ranges::none_of(list.GetMoveList().GetItems().subspan(events.back().moveIndex), hasAdded))
        list.RemoveLastEvent();
}

std::uint64_t StockChunks::Remove(const std::set<std::int32_t>& ids, ChunkSelection selection)
{
    std::vector<Point> places; // points inside the chunks, so that other nails find the same ones there
    PlacesOfChunks rest;
    for (const Chunk& chunk : Get())
    {
        if (ids.contains(chunk.id))
            places.push_back(chunk.place);
        if (ids.contains(chunk.id) != (selection == ChunkSelection::These))
            rest.emplace(chunk.id, chunk.place);
    }
    const std::size_t count = selection == ChunkSelection::These ? places.size() : Get().size() - places.size();
    const auto event = misc::MakeAutoPointer<DeleteOrKeepChunksEvent>(NamedChunks{std::move(places), 0, selection});
    const auto idsOfRest = misc::MakeAutoPointer<ChunkIdsEvent>(std::move(rest));
    const auto remove = [&]
    {
        m_simulation.AddStockChange(idsOfRest);
        return RemoveChunks(*m_stock, ids, selection);
    };
    if (count > 0)
        ForgetLastIds();
    if (!ChangeStock(m_simulation, event, remove))
        return 0;
    m_stock.OnChanged(true);
    ReportChanges();
    return count;
}

bool StockChunks::SetVisible(std::int32_t id, bool isVisible)
{
    BringUpToDate();
    return m_detection.SetVisible(id, isVisible);
}

void StockChunks::OnOtherStock()
{
    m_haveIds = false;
    if (!m_handler)
        return;
    BringUpToDate();
    m_detection.TakeCounters();
}

void StockChunks::AddDebugShapes(qdvDebugDrawGroup& group)
{
    if (!m_stock || !(qdDebugSettings::GetShowChunkInfo() || qdDebugSettings::GetDebugChunks()))
        return;
    BringUpToDate();
    if (qdDebugSettings::GetDebugChunks())
        MaterialPieces::Of(*m_stock).AddShapes(group);
    if (!qdDebugSettings::GetShowChunkInfo())
        return;
    for (const Chunk& chunk : m_detection.GetChunks())
    {
        auto text = misc::ClassicStream<std::wostringstream>();
        text << L"  ChunkId: " << chunk.id << L", Volume: <= " << std::fixed << std::setprecision(2) << chunk.volume
             << L", Surface Points: ~ " << chunk.surfacePointCount;
        group.AddBox(chunk.box, qdvDebugDrawGroup::kBlue);
        group.AddText(chunk.box.GetCenter(), text.str(), qdvDebugDrawGroup::kOrange);
    }
}
} // namespace Verifier
