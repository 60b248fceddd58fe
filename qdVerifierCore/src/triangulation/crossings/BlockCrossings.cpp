#include "qdVerifierCore/src/triangulation/crossings/BlockCrossings.h"

#include "qdVerifierCore/src/triangulation/blocks/GridShares.h"
#include "qdVerifierCore/src/triangulation/crossings/BoardReader.h"
#include "qdVerifierCore/src/triangulation/crossings/FindGrooves.h"
#include "qdVerifierCore/src/triangulation/crossings/UprightSides.h"
#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"
#include "qdVerifierCore/src/workpiece/WireCuts.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockGeometry.h"

#include <algorithm>
#include <cmath>

namespace Verifier::Dual
{
namespace
{
constexpr std::int32_t kSide = PlaceSet::kSide;
constexpr float kMargin = 0.001f; ///< of boxes for vertices, in sizes of the box

int FindSpindle(const qdvExtFieldWorkpiece& stock)
{
    if (!stock.HasInitialGeometry())
        return -1;
    Vector aside = geom::TAlignedBox3<float>(stock.GetInitialGeometry().GetBoundingBox()).GetCenter();
    const auto axis = static_cast<int>(stock.GetSpindleState().GetTurningAxis());
    aside[axis] = 0;
    return Length(aside) <= stock.GetPrecision() ? axis : -1;
}
} // namespace

BlockCrossings::BlockCrossings(const qdvExtFieldWorkpiece& stock, const Place& firstPoint, SweptPlaces* ofPicture,
    const GridShare* share, const Place& size)
    : m_stock(stock), m_axes(GetAxes(stock)), m_first(firstPoint), m_size(size)
{
    if (!stock.HasLevelNails())
        m_uprightNails.emplace(stock);
    for (int axis = 0; axis < 3; ++axis)
        for (std::int32_t i = 0; i <= kSide; ++i)
            m_lines[axis][i] = m_uprightNails && axis < 2 ? m_uprightNails->GetCoordinate(axis, firstPoint[axis] + i)
                                                          : m_axes[axis].GetCoordinate(firstPoint[axis] + i);
    if (ofPicture && !m_uprightNails)
    {
        m_sharpNails.emplace(stock, *ofPicture, GetBox({}, size));
        m_spindle = FindSpindle(stock);
    }
    std::vector<BoardReader> boards;
    boards.reserve(stock.GetSurfaces().size());
    for (const qdvListSurface& board : stock.GetSurfaces())
        boards.emplace_back(board, m_axes[board.GetDirection()], firstPoint, size,
            m_uprightNails ? &*m_uprightNails : nullptr, m_sharpNails ? &*m_sharpNails : nullptr);
    for (std::int32_t z = 0; z < size[2]; ++z)
        for (std::int32_t y = 0; y < size[1]; ++y)
            m_inside.GetRow(y, z) = Vote(boards, y, z) & GetStretch(0, size[0]);
    if (share)
        share->all->TakeCommonPoints(share->grid, firstPoint, m_inside);
    std::vector<EdgeHit> hits;
    hits.reserve(boards.size() * kSide * kSide); // one a nail
    for (const BoardReader& board : boards)
        board.AddHits(m_inside, hits);
    MakeAgree(hits);
    if (m_sharpNails)
        AddGrooves(boards, *ofPicture, hits);
    AddMissing(boards, ofPicture, hits);
    m_crossings.resize(hits.size());
    SetCrossings(hits);
}

std::array<qdvWorkpiece::Scaling, 3> BlockCrossings::GetAxes(const qdvExtFieldWorkpiece& stock)
{
    std::array<qdvWorkpiece::Scaling, 3> axes = stock.GetScaling();
    if (stock.HasLevelNails())
        return axes;
    constexpr float kShare = 0.37f; // of a cell below the base
    const qdvListSurface& board = stock.GetSurfaces().front();
    const float whole = stock.GetWholePrecision();
    const auto factor = static_cast<std::int32_t>(std::lround(whole / stock.GetPrecision()));
    const std::int32_t cells = factor * static_cast<std::int32_t>(std::ceil(board.GetLength() / whole + kShare));
    const float spacing = whole / static_cast<float>(factor);
    axes[2] = {cells + 1, spacing, static_cast<float>(cells) * spacing, board.GetBase() - kShare * whole};
    return axes;
}

/// If there are only upright nails, the box is a little smaller than the cell. Their planes don't quite fit, which
/// brings vertices to the sides of cells, where those of two cells could coincide.
geom::TAlignedBox3<float> BlockCrossings::GetBox(const Place& low, const Place& high) const
{
    return GetBox(low, high, m_uprightNails ? Vector{kMargin, kMargin, 0} : Vector());
}

geom::TAlignedBox3<float> BlockCrossings::GetInnerBox(const Place& low, const Place& high) const
{
    return GetBox(low, high, {kMargin, kMargin, kMargin});
}

/// The margins are shares of the size. There are none at the sides of the workspace, as the stock may end there.
geom::TAlignedBox3<float> BlockCrossings::GetBox(const Place& low, const Place& high, const Vector& margins) const
{
    const Vector start = GetPosition(low);
    const Vector end = GetPosition(high);
    const Vector margin{(end.x - start.x) * margins.x, (end.y - start.y) * margins.y, (end.z - start.z) * margins.z};
    const auto& space = m_stock.GetWorkspace();
    const auto clamp = [&](const Vector& point)
    { return space.IsValid() ? Maximum(space.min, Minimum(point, space.max)) : point; };
    return {clamp(start + margin), clamp(end - margin)};
}

/// Decides which grid points of a row are in material. The majority of the boards counts, without those whose nails end
/// at the point. If as many say yes as no, it is in material. Where `SharpNails` has moved an end past the point, the
/// board of that end decides.
PlaceSet::Row BlockCrossings::Vote(const std::vector<BoardReader>& boards, std::int32_t y, std::int32_t z)
{
    if (boards.size() == 1)
        return boards.front().GetInside().GetRow(y, z);
    const auto isOutside = [&](int axis) { return ~boards[axis].GetInside().GetRow(y, z); };
    const auto isInside = [&](int axis)
    { return boards[axis].GetInside().GetRow(y, z) & ~boards[axis].GetEnds().GetRow(y, z); };
    const PlaceSet::Row a = isOutside(0);
    const PlaceSet::Row b = isOutside(1);
    const PlaceSet::Row c = isOutside(2);
    const PlaceSet::Row inside =
        ~((a & b) | (b & c) | (c & a) | ((a | b | c) & ~(isInside(0) | isInside(1) | isInside(2))));
    const auto getMoved = [&](int axis) { return boards[axis].GetMoved().GetRow(y, z); };
    const PlaceSet::Row moved = getMoved(0) | getMoved(1) | getMoved(2);
    return (inside & ~moved) | (getMoved(0) & ~a) | (getMoved(1) & ~b) | (getMoved(2) & ~c);
}

/// Drops the outermost crossings of an edge if they contradict the grid points at its ends. A single one that tells of
/// a wire's slit gets the other side of that: no nail shows it where it meets a wall of the next slit.
void BlockCrossings::MakeAgree(std::vector<EdgeHit>& hits)
{
    std::vector<EdgeHit> slits;
    auto kept = hits.begin();
    for (auto first = hits.begin(); first != hits.end();)
    {
        const auto [axis, edge, lowest] = *first;
        auto end = std::find_if(first, hits.end(), [first](const EdgeHit& hit) { return !hit.IsOnEdgeOf(*first); });
        const auto next = end;
        if (lowest.isExit != IsInside(edge))
            ++first;
        if (first != end && (end - 1)->crossing.isExit == IsInside(GetNext(edge, axis)))
            --end;
        if (first == end && HasWirePassed(axis, edge))
            slits.push_back({axis, edge, lowest});
        if (first != end)
            m_crossedEdges[axis].Add(edge);
        if (end - first > 1)
            MarkThinPart(axis, edge);
        kept = std::move(first, end, kept);
        first = next;
    }
    hits.erase(kept, hits.end());
    for (const auto& [axis, edge, side] : slits)
    {
        const Crossing other{.position = GetPosition(side.isExit ? GetNext(edge, axis) : edge), .isExit = !side.isExit};
        hits.push_back({axis, edge, side.isExit ? side : other});
        hits.push_back({axis, edge, side.isExit ? other : side});
        m_crossedEdges[axis].Add(edge);
        MarkThinPart(axis, edge);
    }
}

/// Between two grid points in material.
bool BlockCrossings::HasWirePassed(int axis, const Place& edge) const
{
    const WireCuts& wires = m_stock.GetWireCuts();
    const Place next = GetNext(edge, axis);
    return !wires.IsEmpty() && IsInside(edge) && IsInside(next) &&
           wires.HavePassed(std::array{GetPosition(edge), GetPosition(next)});
}

/// Adds crossings in narrow grooves, which the nails along an edge may miss. Their sides would meet farther down than
/// the floor that a flat tip has left.
void BlockCrossings::AddGrooves(
    const std::vector<BoardReader>& boards, const SweptPlaces& swept, std::vector<EdgeHit>& hits)
{
    constexpr float kNear = 0.3f; // nail distances from the floor: then both sides may as well meet
    const auto isBelowTool = [&](int axis, const Crossing& exit, const Crossing& entry)
    {
        const auto getWidth = [axis](const Crossing& side) { return std::abs(side.normal.z / side.normal[axis]); };
        const float width = entry.position[axis] - exit.position[axis];
        const float meeting = exit.position.z - width / (getWidth(exit) + getWidth(entry));
        const float floor = std::max(exit.position.z, meeting + kNear * m_stock.GetPrecision());
        return swept.StayedAbove(exit.data->moveWord, floor) && swept.StayedAbove(entry.data->moveWord, floor);
    };
    for (const BoardReader& board : boards)
        for (const auto& [axis, edge, exit, entry] : FindGrooves(board))
        {
            const bool isLower = IsInside(edge);
            const bool isUpper = IsInside(GetNext(edge, axis));
            if (!(isLower || isUpper) || m_crossedEdges[axis].Contains(edge) || isBelowTool(axis, exit, entry))
                continue;
            m_crossedEdges[axis].Add(edge);
            if (isLower)
                hits.push_back({axis, edge, exit});
            if (isUpper)
                hits.push_back({axis, edge, entry});
            if (isLower && isUpper)
                MarkThinPart(axis, edge);
        }
}

/// Adds a crossing to each edge that has only one end in material, but no crossing yet. That happens where the nail
/// along the edge runs in a wall, and was outvoted.
void BlockCrossings::AddMissing(
    const std::vector<BoardReader>& boards, SweptPlaces* ofPicture, std::vector<EdgeHit>& hits)
{
    std::optional<UprightSides> sides;
    if (m_uprightNails)
        sides.emplace(*m_uprightNails, m_first, m_size, ofPicture);
    for (int axis = 0; axis < 3; ++axis)
    {
        const Place step = GetNext({}, axis);
        for (std::int32_t z = 0; z < m_size[2] - step[2]; ++z)
            for (std::int32_t y = 0; y < m_size[1] - step[1]; ++y)
            {
                const PlaceSet::Row upper = m_inside.GetRow(y + step[1], z + step[2]) >> step[0];
                PlaceSet::Row& crossed = m_crossedEdges[axis].GetRow(y, z);
                const PlaceSet::Row missing =
                    (m_inside.GetRow(y, z) ^ upper) & ~crossed & GetStretch(0, m_size[0] - step[0]);
                ForEachPlace(missing,
                    [&](std::int32_t x)
                    {
                        const Place edge{x, y, z};
                        const bool isExit = m_inside.Contains(edge);
                        const float height = GetPosition(edge).z;
                        hits.push_back({axis, edge,
                            sides && axis != 2 ? sides->Find(axis, edge, height - m_uprightNails->GetBase(), isExit)
                                               : FindMissing(axis, edge, boards)});
                    });
                crossed |= missing;
            }
    }
    if (sides)
        AddSheets(*sides, hits);
}

/// Adds thin leaning sheets and slits between upright nails, on edges that have no crossing yet.
void BlockCrossings::AddSheets(UprightSides& sides, std::vector<EdgeHit>& hits)
{
    for (const UprightSides::Sheet& sheet : sides.FindSheets())
        for (Place edge = sheet.nail; edge[2] < m_size[2]; ++edge[2])
        {
            if (m_crossedEdges[sheet.axis].Contains(edge) || m_inside.Contains(edge) != sheet.isSlit)
                continue;
            const auto crossings = sides.FindSides(sheet, GetPosition(edge).z - m_uprightNails->GetBase());
            if (!crossings)
                continue;
            for (const Crossing& crossing : *crossings)
                hits.push_back({sheet.axis, edge, crossing});
            m_crossedEdges[sheet.axis].Add(edge);
            MarkThinPart(sheet.axis, edge);
        }
}

/// Makes a crossing at that end of the edge where its own nail was outvoted.
Crossing BlockCrossings::FindMissing(int axis, const Place& edge, const std::vector<BoardReader>& boards) const
{
    const BoardReader& board = boards[m_uprightNails ? 0 : axis];
    const Place next = GetNext(edge, axis);
    const bool isLower = board.GetInside().Contains(edge) != m_inside.Contains(edge);
    const bool isUpper = board.GetInside().Contains(next) != m_inside.Contains(next);
    const Place& low = isUpper && !isLower ? next : edge;
    const Place& high = isLower && !isUpper ? edge : next;
    return {.position = (GetPosition(low) + GetPosition(high)) / 2, .isExit = m_inside.Contains(edge)};
}

void BlockCrossings::SetCrossings(const std::vector<EdgeHit>& hits)
{
    std::uint32_t count = 0;
    for (PlaceSet& edges : m_crossedEdges)
        count = edges.Number(count);
    for (auto hit = hits.begin(); hit != hits.end();)
    {
        const EdgeHit& lowest = *hit;
        std::uint32_t place = FindCrossing(lowest.axis, lowest.edge);
        m_crossings[place] = lowest.crossing;
        for (++hit; hit != hits.end() && hit->IsOnEdgeOf(lowest); ++hit)
        {
            m_crossings[place].next = count;
            place = count++;
            m_crossings[place] = hit->crossing;
        }
    }
}

void BlockCrossings::MarkThinPart(int axis, const Place& edge)
{
    Place cell = edge;
    for (const int next : {0, 1})
        for (const int last : {0, 1})
        {
            cell[(axis + 1) % 3] = edge[(axis + 1) % 3] - next;
            cell[(axis + 2) % 3] = edge[(axis + 2) % 3] - last;
            if (std::ranges::min(cell) >= 0)
                m_cellsWithThinParts.Add(cell);
        }
}

PlaceSet::Row BlockCrossings::FindCrossedCells(std::int32_t y, std::int32_t z) const
{
    PlaceSet::Row any = 0;
    PlaceSet::Row all = ~any;
    for (const auto& [dy, dz] : {std::pair(0, 0), std::pair(1, 0), std::pair(0, 1), std::pair(1, 1)})
    {
        const PlaceSet::Row row = m_inside.GetRow(y + dy, z + dz);
        any |= row;
        all &= row;
    }
    any |= any >> 1;
    all &= all >> 1;
    return ((any & ~all) | m_cellsWithThinParts.GetRow(y, z)) & GetStretch(0, m_size[0] - 1);
}
} // namespace Verifier::Dual
