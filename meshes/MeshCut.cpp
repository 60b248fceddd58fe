/*
 * Finds the lines in which a plane cuts a triangle mesh. The constructor joins equal points and
 * stores their heights along the normal, so that moving the plane needs no new pass over the
 * geometry. `SetLevel` comes first, then, if wanted, `SpareFlatSides`, which overrides on which
 * side some points count, and last `FindOutlines`. That turns each triangle the plane passes into
 * a step from edge to edge, links the steps through shared edges, joins chains left open and drops
 * outlines without area.
 */
#include "meshes/MeshCut.h"

#include "foundation/qdvDsu.h"
#include "meshes/PointWelding.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <ranges>

namespace cadcam
{
namespace
{
using Point = MeshCut::Point;
using Outline = MeshCut::Outline;

constexpr std::size_t kRun = 32; ///< so many triangles, which mostly lie side by side, are left out at once

// Leaves out a point that repeats the last one, as successive steps of a chain both give the
// crossing of their common edge.
void Append(Outline& outline, const Point& point)
{
    if (outline.empty() || outline.back() != point)
        outline.push_back(point);
}

/// Whether a closed line spans nothing: it has no area worth its length.
bool IsStraight(const Outline& outline)
{
    constexpr double kThinnest = 1e-9;
    Point area;
    double length = 0;
    for (std::size_t i = 1; i < outline.size(); ++i)
    {
        area += Cross(outline[i - 1] - outline[0], outline[i] - outline[0]);
        length += Length(outline[i] - outline[i - 1]);
    }
    // The sum is twice the area, and the squared length makes the test independent of scale: a
    // unit square compares 2 with 16e-9. An outline of one point gives 0 <= 0 and counts as
    // straight.
    return Length(area) <= kThinnest * length * length;
}

/// From the end of each chain it goes on to the nearest beginning, be it its own.
std::vector<Outline> JoinChains(std::vector<Outline> chains)
{
    std::vector<Outline> outlines;
    while (!chains.empty())
    {
        Outline outline = std::move(chains.back());
        chains.pop_back();
        while (!chains.empty())
        {
            const auto getWidth = [&outline](const Outline& chain) { return Length(chain.front() - outline.back()); };
            const auto nearest = std::ranges::min_element(chains, {}, getWidth);
            // The width of the outline itself is the gap between its end and its own beginning. A
            // straight one may not close yet, since a lone segment would only run back over
            // itself; it takes in the nearest chain, however far, until it spans an area or none
            // are left.
            if (getWidth(outline) <= getWidth(*nearest) && !IsStraight(outline))
                break;
            for (const Point& point : *nearest)
                Append(outline, point);
            std::swap(*nearest, chains.back());
            chains.pop_back();
        }
        Append(outline, Point(outline.front()));
        outlines.push_back(std::move(outline));
    }
    return outlines;
}
} // namespace

/// The same for all triangles at the edge.
Point CutPlane::GetCrossing(const Point& below, const Point& above) const
{
    const double rise = GetLevel(above) - GetLevel(below);
    // With ends at levels 2 and 6 and the plane at 3 the share is 0.25. If a point at 4 was put
    // below, the share for 4 and 6 is -0.5; it is clamped to 0, and the last step moves the point
    // onto the plane.
    const double share = rise == 0 ? 0 : (level - GetLevel(below)) / rise; // both may count as lying elsewhere
    const Point crossing = below + (above - below) * std::clamp(share, 0.0, 1.0);
    return crossing - normal * (GetLevel(crossing) - level); // without what rounding has added
}

void CutPlane::Cut(std::vector<Point>& polygon) const
{
    if (std::ranges::all_of(polygon, [this](const Point& corner) { return IsAbove(corner); }))
        return;
    // Corners above are kept, and a crossing is added wherever two neighbours lie on different
    // sides, the last and the first included. A polygon with no corner above ends up empty.
    const std::vector<Point> whole = std::exchange(polygon, {});
    for (std::size_t i = 0; i < whole.size(); ++i)
    {
        const Point& from = whole[i];
        const Point& to = whole[(i + 1) % whole.size()];
        if (IsAbove(from))
            polygon.push_back(from);
        if (IsAbove(from) != IsAbove(to))
            polygon.push_back(IsAbove(to) ? GetCrossing(from, to) : GetCrossing(to, from));
    }
}

// `m_length` is declared before `m_plane` and so is set first; the division relies on that.
MeshCut::MeshCut(const qdTMesh<double>& mesh, const Point& normal)
    : m_length(Length(normal)), m_plane{normal / m_length}
{
    mesh.Validate();
    // Chains are followed by comparing point indices, so triangles that meet in space must share
    // theirs, even if the mesh stores the corners apart.
    const EqualPoints<double> places = GroupEqualPoints<double>(mesh.GetPoints());
    for (const auto& place : places.groups)
    {
        m_points.push_back(place.position);
        m_heights.push_back(m_plane.GetLevel(place.position));
    }
    for (const auto& triangle : mesh.GetTriangles())
    {
        Triangle corners;
        std::ranges::transform(
            triangle.vertexIndices, corners.begin(), [&](std::uint32_t point) { return places.groupOfPoint[point]; });
        const auto& [a, b, c] = corners;
        if (a != b && b != c && c != a)
            m_triangles.push_back(corners);
    }
    // Triangle 70 belongs to run 2, which covers 64 to 95. A run's range encloses the heights of
    // all its triangles, so skipping it can't lose one.
    for (std::size_t i = 0; i < m_triangles.size(); ++i)
    {
        const auto& [a, b, c] = m_triangles[i];
        const auto [lowest, highest] = std::minmax({m_heights[a], m_heights[b], m_heights[c]});
        if (i % kRun == 0)
            m_runRanges.emplace_back(lowest, highest);
        m_runRanges.back().first = std::min(m_runRanges.back().first, lowest);
        m_runRanges.back().second = std::max(m_runRanges.back().second, highest);
    }
    m_places.resize(m_points.size());
}

void MeshCut::SetLevel(double level, double tolerance)
{
    // The level refers to the normal as given: for the normal (0, 0, 2), level 10 is height 5. The
    // tolerance is a distance and isn't scaled.
    m_plane.level = level / m_length;
    m_plane.highestInPlane = m_plane.level + tolerance;
    // Forgets what `SpareFlatSides` decided for the former level, so that has to be called again
    // after each move.
    m_places.assign(m_points.size(), Place::AsItLies);
    m_tolerance = tolerance;
}

template <class Use>
void MeshCut::ForTrianglesAt(double low, double high, const Use& use) const
{
    // Only whole runs are ruled out, so `use` has to test each triangle itself.
    for (std::size_t run = 0; run < m_runRanges.size(); ++run)
        if (const auto& [lowest, highest] = m_runRanges[run]; lowest <= high && highest >= low)
            for (std::size_t i = run * kRun; i < std::min((run + 1) * kRun, m_triangles.size()); ++i)
                use(m_triangles[i]);
}

/// Finds the flat sides that reach into a range of heights.
std::vector<MeshCut::FlatSide> MeshCut::FindFlatSides(double low, double high) const
{
    // That allows a tilt of about 8 degrees. Triangles without area fail the strict comparison
    // below, as both of its sides are 0.
    constexpr double kParallel = 0.99;              // cosine
    std::vector<std::pair<Triangle, double>> found; // with their areas
    ForTrianglesAt(low, high,
        [&](const Triangle& corners)
        {
            const auto& [a, b, c] = corners;
            const auto [lowest, highest] = std::minmax({m_heights[a], m_heights[b], m_heights[c]});
            const Point across = Cross(m_points[b] - m_points[a], m_points[c] - m_points[a]);
            if (lowest <= high && highest >= low && std::abs(Dot(across, m_plane.normal)) > kParallel * Length(across))
                found.emplace_back(corners, Length(across));
        });
    if (found.empty())
        return {};
    // One common corner is enough to make two triangles part of the same side, also by way of
    // others.
    Verifier::qdvDsu points(m_points.size());
    for (const auto& [corners, area] : found)
        for (const std::uint32_t corner : corners)
            points.Unite(corners[0], corner);
    std::vector<FlatSide> sides;
    std::map<std::uint32_t, std::size_t> numbers;
    for (const auto& [corners, area] : found)
    {
        const auto [number, isNew] = numbers.try_emplace(points.Find(corners[0]), sides.size());
        if (isNew)
            sides.push_back({m_heights[corners[0]], m_heights[corners[0]]});
        FlatSide& side = sides[number->second];
        const auto& [a, b, c] = corners;
        const auto [lowest, highest] = std::minmax({m_heights[a], m_heights[b], m_heights[c]});
        const bool leaves = lowest < low || highest > high; // as a ramp does that leads to the side
        // Each corner votes with the area of its triangle: at area 5, two corners above and one
        // below add 5 + 5 - 5 = 5. Triangles that leave the range widen the side's heights but
        // have no vote.
        for (const std::uint32_t corner : corners)
        {
            side.lowest = std::min(side.lowest, m_heights[corner]);
            side.highest = std::max(side.highest, m_heights[corner]);
            side.corners.push_back(corner);
            if (!leaves)
                side.above += m_heights[corner] > m_plane.highestInPlane ? area : -area;
        }
    }
    return sides;
}

void MeshCut::SpareFlatSides(double tolerance)
{
    const double low = m_plane.level - tolerance;
    const double high = m_plane.level + tolerance;
    for (const FlatSide& side : FindFlatSides(low, high))
    {
        const bool isMet = side.lowest <= m_plane.highestInPlane && side.highest > m_plane.highestInPlane;
        const bool isSlope = side.lowest < low && side.highest > high;
        if (!isMet || isSlope)
            continue;
        // Corners that are moved may lie this far from the plane, and `FindChains` must still
        // reach their triangles.
        m_tolerance = std::max(m_tolerance, tolerance);
        for (const std::uint32_t corner : side.corners)
            if (m_heights[corner] >= low && m_heights[corner] <= high)
                m_places[corner] = side.above > 0 ? Place::Above : Place::Below;
    }
}

// Needs corners on both sides of the plane; then just one edge goes down and one comes up. With 4
// above and 7 and 9 below, the triangle 4, 7, 9 has down {7, 4} and up {9, 4}. A neighbour that
// runs from 4 to 9 has {9, 4} as its down, which is how the two link.
MeshCut::Passage MeshCut::FindPassage(const Triangle& corners) const
{
    Passage passage;
    for (int i = 0; i < 3; ++i)
    {
        const std::uint32_t from = corners[i];
        const std::uint32_t to = corners[(i + 1) % 3];
        if (IsAbove(from) && !IsAbove(to))
            passage.down = {to, from};
        else if (!IsAbove(from) && IsAbove(to))
            passage.up = {from, to};
    }
    return passage;
}

std::vector<Outline> MeshCut::FindOutlines() const
{
    std::vector<Outline> outlines;
    std::vector<Outline> openChains;
    // Exact comparison is enough, as an edge's crossing is computed from the same two points in
    // the same order each time.
    for (Outline& chain : FindChains())
        (chain.front() == chain.back() ? outlines : openChains).push_back(std::move(chain));
    std::ranges::move(JoinChains(std::move(openChains)), std::back_inserter(outlines));
    std::erase_if(outlines, IsStraight);
    return outlines;
}

/// Each triangle leads from one of its edges to another one, where the next triangle goes on.
std::vector<Outline> MeshCut::FindChains() const
{
    std::vector<Passage> passages;
    ForTrianglesAt(m_plane.level - m_tolerance, m_plane.level + m_tolerance,
        [&](const Triangle& corners)
        {
            if (IsAbove(corners[0]) != IsAbove(corners[1]) || IsAbove(corners[0]) != IsAbove(corners[2]))
                passages.push_back(FindPassage(corners));
        });
    // The binary search in `findNext` and the set difference both rely on this order.
    std::ranges::stable_sort(passages, {}, &Passage::down);

    std::vector<Edge> beginnings; // at holes: where more passages begin than end
    std::vector<Edge> ends;
    std::ranges::transform(passages, std::back_inserter(ends), &Passage::up);
    std::ranges::sort(ends);
    // Repeated edges are counted: one that begins three passages and ends one is left twice.
    std::ranges::set_difference(passages | std::views::transform(&Passage::down), ends, std::back_inserter(beginnings));
    std::vector<bool> isDone(passages.size());
    const auto findNext = [&](const Edge& edge)
    {
        // Where more than two triangles meet, several passages begin at one edge; the first unused
        // one is taken, so each passage is followed once.
        auto passage = std::ranges::lower_bound(passages, edge, {}, &Passage::down);
        while (passage != passages.end() && passage->down == edge && isDone[passage - passages.begin()])
            ++passage;
        return passage != passages.end() && passage->down == edge ? passage : passages.end();
    };

    std::vector<Outline> chains;
    const auto follow = [&](const Edge& first)
    {
        Outline chain;
        for (auto passage = findNext(first); passage != passages.end(); passage = findNext(passage->up))
        {
            isDone[passage - passages.begin()] = true;
            Append(chain, GetCrossing(passage->down));
            Append(chain, GetCrossing(passage->up));
        }
        if (chain.size() > 1)
            chains.push_back(std::move(chain));
    };
    std::ranges::for_each(beginnings, follow); // first, else a chain could begin in its middle
    // What is left are closed loops, which end on returning to their first edge, as its passage is
    // used by then. Passages already followed yield an empty chain, which isn't kept.
    std::ranges::for_each(passages, follow, &Passage::down);
    return chains;
}
} // namespace cadcam
