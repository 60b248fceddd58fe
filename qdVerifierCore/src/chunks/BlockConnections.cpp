/*
 * Numbers the material in a block of grid points and joins the numbers of what hangs together in a
 * disjoint-set structure. The constructor does all the joining: first runs of inside points along
 * x, then neighbouring rows, then material linked by surface lines over cell faces, and last what
 * JoinOverTabs finds for stocks with level nails. Numbers below m_runCount are runs that hold grid
 * points, and higher ones are thin material between two crossings of one edge. Find and FindBorder
 * then look up the common number of a piece.
 */
#include "qdVerifierCore/src/chunks/BlockConnections.h"

#include "qdVerifierCore/src/chunks/JoinOverTabs.h"
#include "qdVerifierCore/src/triangulation/cells/CellPatches.h"
#include "qdVerifierCore/src/workpiece/WireCuts.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Verifier
{
namespace
{
using Dual::Crossing;
using Dual::GetNext;
using Dual::Place;
using Dual::PlaceSet;
using Dual::operator-;

constexpr std::int32_t kLastPoint = PlaceSet::kSide - 1;

/// Whether only two opposite corners of a cell's face are inside. Then the corners don't tell what hangs together.
bool IsSaddle(unsigned corners, int axis, int side)
{
    // A corner's bit number is the sum of 1 for x, 2 for y and 4 for z. For axis 2 and side 0,
    // corners of 0b1001 are a saddle: 0 and 3 are inside, 1 and 2 are not.
    const int next = 1 << (axis + 1) % 3;
    const int last = 1 << (axis + 2) % 3;
    const auto isInside = [&](int corner) { return (corners >> ((side << axis) + corner) & 1) != 0; };
    return isInside(0) == isInside(next + last) && isInside(next) == isInside(last) && isInside(0) != isInside(next);
}
} // namespace

BlockConnections::BlockConnections(const qdvExtFieldWorkpiece& stock, const Place& firstPoint, const Place& size)
    : m_axes(Dual::BlockCrossings::GetAxes(stock)),
      m_first(firstPoint),
      m_crossings(stock, firstPoint, nullptr, nullptr, size),
      m_runs(FindRuns(m_crossings)),
      m_runCount(m_runs.Number(0)),
      m_sets(m_runCount + m_crossings.GetCrossings().size())
{
    // The crossings must have their numbers before JoinOverFaces and FindOnEdge read them.
    // JoinRows needs only the runs, and skips x because the runs already join the points along it.
    NumberCrossings();
    JoinRows(1);
    JoinRows(2);
    for (std::int32_t z = 0; z < size[2] - 1; ++z)
        for (std::int32_t y = 0; y < size[1] - 1; ++y)
            Dual::ForEachPlace(m_crossings.FindCrossedCells(y, z), [&](std::int32_t x) { JoinOverFaces({x, y, z}); });
    if (stock.HasLevelNails())
        JoinOverTabs(
            stock, {m_crossings.GetPosition({0, 0, 0}), m_crossings.GetPosition(size - Place{1, 1, 1})},
            [&](int axis, const Place& point, float height)
            {
                const Place edge = point - firstPoint;
                // The edge must begin in the block and end there too, whatever its axis: with a
                // size of 8, places from 0 to 6 are known.
                const bool isKnown = std::ranges::min(edge) >= 0 && std::ranges::min(size - edge) > 1;
                return isKnown ? FindOnEdge(axis, edge, height) : kUnknownMaterial;
            },
            m_sets);
}

PlaceSet BlockConnections::FindRuns(const Dual::BlockCrossings& crossings)
{
    PlaceSet runs;
    for (std::int32_t z = 0; z <= kLastPoint; ++z)
        for (std::int32_t y = 0; y <= kLastPoint; ++y)
        {
            const PlaceSet::Row inside = crossings.GetInside().GetRow(y, z);
            // A run begins at an inside point unless the point before is inside as well and the
            // edge between them isn't crossed. With points 1 to 3 inside and a crossed edge from 2
            // to 3, runs begin at 1 and 3.
            runs.GetRow(y, z) = inside & ~((inside & ~crossings.GetCrossedEdges(0).GetRow(y, z)) << 1);
        }
    return runs;
}

void BlockConnections::NumberCrossings()
{
    m_ofCrossings.resize(m_crossings.GetCrossings().size());
    m_crossings.ForEachCrossedEdge(
        [&](int axis, const Place& edge)
        {
            // Follows the material along the edge. An exit gets the number of the material that
            // ends there, and an entry that of the material that begins.
            std::uint32_t material = m_crossings.IsInside(edge) ? GetRun(edge) : kNothing;
            for (auto i = m_crossings.FindCrossing(axis, edge); i != Crossing::kNone; i = m_crossings[i].next)
            {
                // After the last entry the material reaches the next grid point and belongs to its
                // run. After an earlier one it ends on the same edge, so it gets a number of its
                // own, which its exit then shares.
                if (!m_crossings[i].isExit)
                    material = m_crossings[i].next == Crossing::kNone ? GetRun(GetNext(edge, axis)) : m_runCount + i;
                m_ofCrossings[i] = material;
            }
        });
}

void BlockConnections::JoinRows(int axis)
{
    const Place step = GetNext({}, axis);
    for (std::int32_t z = 0; z + step[2] <= kLastPoint; ++z)
        for (std::int32_t y = 0; y + step[1] <= kLastPoint; ++y)
        {
            const PlaceSet::Row joined = m_crossings.GetInside().GetRow(y, z) &
                                         m_crossings.GetInside().GetRow(y + step[1], z + step[2]) &
                                         ~m_crossings.GetCrossedEdges(axis).GetRow(y, z);
            // Two runs that lie side by side need joining only once. A place is skipped when the
            // one before was joined and neither row begins a run here, as both still have the same
            // runs then.
            const PlaceSet::Row isNew = ~(joined << 1) | m_runs.GetRow(y, z) | m_runs.GetRow(y + step[1], z + step[2]);
            Dual::ForEachPlace(joined & isNew,
                [&](std::int32_t x) {
                    m_sets.Unite(GetRun({x, y, z}), GetRun({x, y + step[1], z + step[2]}));
                });
        }
}

void BlockConnections::JoinOverFaces(const Place& cell)
{
    const unsigned corners = m_crossings.GetCorners(cell);
    // On other faces the inside corners already hang together over uncrossed edges, which the runs
    // and JoinRows have covered.
    const bool hasThinPart = m_crossings.HasThinPart(cell);
    for (int axis = 0; axis < 3; ++axis)
        for (const int side : {0, 1})
            if (hasThinPart || IsSaddle(corners, axis, side))
                for (const auto& [ends, way] : FindFaceLines(m_crossings, axis, side == 0 ? cell : GetNext(cell, axis)))
                {
                    const std::uint32_t from = m_sets.Find(m_ofCrossings[ends[0].crossing]);
                    const std::uint32_t to = m_sets.Find(m_ofCrossings[ends[1].crossing]);
                    // Comparing the numbers first saves the search in the wire cuts for material
                    // that is already joined, for instance when the neighbouring cell has handled
                    // the same face. A line that a wire cut has passed joins nothing.
                    if (from != to && !m_crossings.GetStock().GetWireCuts().HavePassed(way))
                        m_sets.Unite(from, to);
                }
}

std::uint32_t BlockConnections::FindOnEdge(int axis, const Place& edge, float position) const
{
    std::uint32_t material = m_crossings.IsInside(edge) ? GetRun(edge) : kNothing;
    // Relies on the crossings of an edge being linked in rising order. An exit exactly at the
    // position already counts as passed, so the result is kNothing there.
    for (auto i = m_crossings.FindCrossing(axis, edge);
         i != Crossing::kNone && m_crossings[i].position[axis] <= position; i = m_crossings[i].next)
        material = m_crossings[i].isExit ? kNothing : m_ofCrossings[i];
    return material;
}

std::uint32_t BlockConnections::Find(int axis, Place nail, float low, float high)
{
    // Converts a position to grid points of this block: with a first coordinate of 0, a spacing of
    // 0.5 and a block that begins at point 10, position 7.25 becomes 4.5. The limits keep far
    // positions within the range of the integer conversions below.
    const auto toPoint = [&](float position) {
        return std::clamp(
            (position - m_axes[axis].GetCoordinate(0)) / m_axes[axis].spacing - m_first[axis], -1.0f, 32.0f);
    };
    const std::int32_t first = std::max(0, static_cast<std::int32_t>(std::floor(toPoint(low))));
    const std::int32_t last = std::min(kLastPoint, static_cast<std::int32_t>(std::ceil(toPoint(high))));
    const auto at = [&](std::int32_t point)
    {
        nail[axis] = point;
        return nail;
    };
    // First choice is a grid point within the material. From 4.5 to 6.2 the loop runs over 4 to 7,
    // but only 5 and 6 lie between the ends.
    for (std::int32_t point = first; point <= last; ++point)
        if (m_crossings.IsInside(at(point)) && toPoint(low) <= point && point <= toPoint(high))
            return m_sets.Find(GetRun(at(point)));

    // Material too thin to hold a grid point ends on the same edge as it begins.
    for (std::int32_t point = std::max(0, first - 1); point <= std::min(last, kLastPoint - 1); ++point)
        for (auto i = m_crossings.FindCrossing(axis, at(point)); i != Crossing::kNone;)
        {
            const Crossing& crossing = m_crossings[i];
            // The comparison is exact, so it finds only ends that are the very positions stored in
            // the crossings. An entry must match the low end, an exit the high one.
            if (crossing.position[axis] == (crossing.isExit ? high : low))
                return m_sets.Find(m_ofCrossings[i]);
            i = crossing.next;
        }

    // Nails that run in the surface may be material or not. They go with what lies beside them.
    for (std::int32_t point = first; point <= last; ++point)
        if (const std::uint32_t beside = FindBeside(axis, at(point)); beside != kNothing)
            return m_sets.Find(beside);
    return kNothing;
}

std::uint32_t BlockConnections::FindBeside(int axis, const Place& point) const
{
    // The place itself comes first, then its direct neighbours, then the diagonal ones, so the
    // nearest material wins.
    constexpr std::pair<int, int> kWays[] = {
        {0, 0}, {0, 1}, {0, -1}, {1, 0}, {-1, 0}, {1, 1}, {1, -1}, {-1, 1}, {-1, -1}};
    const int next = (axis + 1) % 3;
    const int last = (axis + 2) % 3;
    for (const auto& [alongNext, alongLast] : kWays)
    {
        Place place = point;
        place[next] += alongNext;
        place[last] += alongLast;
        if (std::min(place[next], place[last]) < 0 || std::max(place[next], place[last]) > kLastPoint)
            continue;
        if (m_crossings.IsInside(place))
            return GetRun(place);
        // Only edges that begin at the place are searched. Those that end there begin at a
        // neighbour, which has its own turn. As the place is outside, the first crossing is where
        // material begins.
        for (const int other : {next, last})
            if (place[other] < kLastPoint)
                if (const auto crossing = m_crossings.FindCrossing(other, place); crossing != Crossing::kNone)
                    return m_ofCrossings[crossing];
    }
    return kNothing;
}

std::vector<std::uint32_t> BlockConnections::FindBorder(int axis, bool isUpper)
{
    const int next = (axis + 1) % 3;
    const int last = (axis + 2) % 3;
    std::vector<std::uint32_t> border;
    const auto addThinParts = [&](int edgeAxis, const Place& edge)
    {
        if (edge[edgeAxis] == kLastPoint)
            return;
        for (auto i = m_crossings.FindCrossing(edgeAxis, edge); i != Crossing::kNone;)
        {
            const Crossing& crossing = m_crossings[i];
            // An entry with another crossing after it begins material that holds no grid point,
            // which the search over the points can't see.
            if (!crossing.isExit && crossing.next != Crossing::kNone)
                border.push_back(m_sets.Find(m_ofCrossings[i]));
            i = crossing.next;
        }
    };
    const bool hasThinParts = m_crossings.HasThinParts();
    const std::int32_t first = isUpper ? kLastPoint - 1 : 0;
    Place point{};
    // Goes through both layers row by row and adds a piece where a run along the row begins. The
    // same number can occur several times in the result.
    for (point[axis] = first; point[axis] <= first + 1; ++point[axis])
        for (point[last] = 0; point[last] <= kLastPoint; ++point[last])
        {
            bool isInRun = false;
            for (point[next] = 0; point[next] <= kLastPoint; ++point[next])
            {
                const bool isInside = m_crossings.IsInside(point);
                if (isInside && !isInRun)
                    border.push_back(m_sets.Find(GetRun(point)));
                // A crossed edge ends the run even when both of its points are inside, since a gap
                // between them may separate two pieces.
                isInRun = isInside && !m_crossings.GetCrossedEdges(next).Contains(point);
                if (!hasThinParts)
                    continue;
                addThinParts(next, point);
                addThinParts(last, point);
            }
        }
    return border;
}
} // namespace Verifier
