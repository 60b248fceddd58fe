/*
 * Records what the simulation takes from the nails as entries with the move, the place in the
 * grid, both heights and both normals, one vector for each nail direction. Set chooses the vectors
 * before the moves, BeginMove and the calls for delayed cuts keep the move that entries are
 * stamped with, and NailChanged appends. Afterwards the same entries are read back for a sorted
 * log, for a stock made of the removed material or for a drawing of the last move.
 */
#include "qdVerifierCore/src/engagement/qdvCuttingResults.h"

#include "qdVerifierCore/src/nails/qdvNailSetParameters.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "qdVerifierUtil/src/log/LogLine.h"

#include <algorithm>
#include <tuple>

namespace Verifier
{
namespace
{
// Relies on the order of qdvNailChangeKind: a kind from WouldLoseLowerPart on counts as taking
// nothing, so a new kind must be put on the right side of it.
bool TookMaterial(const VerifierUtil::qdCuttingResultEntry& entry)
{
    return entry.changeKind < static_cast<std::uint32_t>(qdvNailChangeKind::WouldLoseLowerPart);
}

/// The host may have changed the entry.
void Add(const VerifierUtil::qdCuttingResultEntry& entry, qdvListSurface& board)
{
    if (!TookMaterial(entry) || !board.Contains(entry.i, entry.j))
        return;
    qdvVertexData low;
    qdvVertexData high;
    low.normal = entry.lowerNormal;
    high.normal = entry.upperNormal;
    // NailChanged can store the heights in either order. The normals change places with them, so
    // that each stays at its own end.
    if (entry.lower > entry.upper)
        std::swap(low, high);
    if (low.normal.z > 0)
        low.normal = low.normal * -1.0f;
    if (high.normal.z < 0)
        high.normal = high.normal * -1.0f;
    const auto [lower, upper] = std::minmax(entry.lower, entry.upper);
    qdvNailSetParameters parameters{board.GetNailTolerance(), 0, 0.999f, {{}, board.GetNailDirection()}};
    // Entries hold heights in the stock's coordinates, while the board counts from its base.
    board.Add(entry.i, entry.j, lower - board.GetBase(), upper - board.GetBase(), low, high, parameters);
}
} // namespace

void qdvCuttingResults::Set(const Parts& parts, const std::array<Entries*, 3>& entries)
{
    // Without a vector to fill, no part of the tool is reported as wanted either.
    const bool isWanted = std::ranges::any_of(entries, [](const Entries* list) { return list != nullptr; });
    m_parts = isWanted ? parts : Parts{};
    m_entries = entries;
}

void qdvCuttingResults::WriteToLog()
{
    const auto isEmpty = [](const Entries& entries) { return entries.empty(); };
    if (std::ranges::all_of(m_entriesForLog, isEmpty))
        return;
    for (const int direction : {2, 1, 0})
    {
        // The letters go round: direction 2 is z at (x, y), direction 1 is y at (z, x), and
        // direction 0 is x at (y, z).
        const char axis = "xyz"[direction];
        const char first = "yzx"[direction];
        const char second = "zxy"[direction];
        Entries& entries = m_entriesForLog[direction];
        // Makes the log independent of the order in which the nails of a move were reported.
        std::ranges::sort(entries, {},
            [](const auto& entry) { return std::tuple(entry.move, entry.i, entry.j, entry.lower, entry.upper); });
        LogLine() << "CuttingResult"
                  << "XYZ"[direction] << ":";
        for (const auto& entry : entries)
            LogLine() << "move = " << entry.move << " ( " << entry.moveId << "), (" << first << ", " << second
                      << ") = (" << entry.i << ", " << entry.j << "), (" << axis << "1, " << axis << "2) = ("
                      << entry.lower << ", " << entry.upper << "), D=" << entry.changeKind;
        entries.clear();
    }
}

misc::qdAutoPointer<qdvExtFieldWorkpiece> qdvCuttingResults::MakeRemovedStock(const qdvWorkpiece& stock) const
{
    // The loop below dereferences the vector of whichever direction a board has, so a single null
    // one rules the stock out.
    const bool isComplete = std::ranges::all_of(m_entries, [](const Entries* list) { return list != nullptr; });
    if (!isComplete || std::ranges::all_of(m_entries, [](const Entries* list) { return list->empty(); }))
        return {};
    auto removed = qdvExtFieldWorkpiece::MakeEmpty(stock);
    for (qdvListSurface& board : removed->GetSurfaces())
        for (const VerifierUtil::qdCuttingResultEntry& entry : *m_entries[board.GetDirection()])
            Add(entry, board);
    removed->MarkChangedInBox(removed->GetStockBox());
    return removed;
}

void qdvCuttingResults::AddLastMove(qdvDebugDrawGroup& group, const qdvWorkpiece& stock) const
{
    for (const qdvBoard* const board : stock.GetBoards())
    {
        const Entries* const entries = m_entries[board->GetDirection()];
        if (!entries)
            continue;
        for (const VerifierUtil::qdCuttingResultEntry& entry : *entries)
        {
            // Entries are appended move by move, so the last one names the latest move that
            // changed nails of this direction.
            if (entry.move != entries->back().move || !TookMaterial(entry))
                continue;
            const auto toPlace = [&](float height)
            { return board->ToStock(entry.i, entry.j, height - board->GetBase()); };
            group.AddLine(toPlace(entry.lower), toPlace(entry.upper), qdvDebugDrawGroup::kOrange);
        }
    }
}

void qdvCuttingResults::BeginMove(
    const qdvToolMove&, const qdvAdditionalMoveParameters& parameters, const qdvToolTrace&)
{
    m_move = {parameters.moveNumber, parameters.moveId};
}

void qdvCuttingResults::BeginDelayedCut(const qdvToolMove& move)
{
    // EndDelayedCut puts this move back, so entries in between carry the number of the delayed
    // one. There is room for one move, so delayed cuts must not nest.
    m_interruptedMove = m_move;
    BeginMove(move, move.GetParameters(), move.GetTrace());
}

void qdvCuttingResults::NailChanged(
    std::uint32_t i, std::uint32_t j, const NailDirection& direction, const qdvNailChange& change, const qdvNailChange&)
{
    Entries* const entries = m_entries[direction.GetCoordinate()];
    const float lowest = m_lowest[static_cast<int>(direction.GetCoordinate())];
    // Cuts off what lies below the stock: with a lowest height of 0, a change from -3 to 2 becomes
    // 0 to 2, while one from -3 to -1 becomes 0 to 0 and is dropped.
    const float from = std::max(lowest, change.from + direction.GetHeightOffset());
    const float to = std::max(lowest, change.to + direction.GetHeightOffset());
    if (entries && from != to)
        entries->push_back({static_cast<std::int32_t>(i), static_cast<std::int32_t>(j), m_move.number, m_move.id,
            change.fromData->normal, change.toData->normal, from, to, static_cast<std::uint32_t>(change.kind)});
}
} // namespace Verifier
