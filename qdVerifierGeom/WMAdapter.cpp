/*
 * Builds convex hulls and relates segments to each other and to triangles. Both hulls pass through
 * `ToGrid`, which turns points into whole numbers and picks those that span a line, a plane or
 * space, then through `WrapTriangles`, which grows a closed surface from four of them. The flat
 * hull is read off a cone raised over its points. Hulls are built from indices, so the results
 * hold the caller's coordinates, not those of the grid.
 */
#include "qdVerifierGeom/WMAdapter.h"

#include "foundation/Require.h"
#include "qdVerifierGeom/ConvexDistance.h"
#include "qdVerifierGeom/qdBoundingBox.h"
#include "qdverifiermath/IsFinite.h"
#include "qdverifiermath/Rounding.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <map>
#include <set>
#include <type_traits>

namespace WMAdapter
{
namespace
{
using cadcam::qdTPoint2d;
using cadcam::qdTPoint3d;
using Point = qdTPoint2d<float>;
using Vector = qdTPoint3d<double>;
using Triple = std::array<std::size_t, 3>;

/// Points as whole numbers, so small that hulls tell sides without rounding.
struct Grid
{
    std::vector<qdTPoint3d<__int128>> points;

    /// Points that lie apart: the first, the one farthest from it, from their line, and from their plane. Ends before
    /// one that is nearer than epsilon times the points' extent.
    std::vector<std::size_t> span;
};

Grid ToGrid(std::vector<Vector> points, double epsilon)
{
    cadcam::qdBoundingBox<Vector> box;
    for (const Vector& point : points)
    {
        box.Extend(point);
        misc::Require(IsFinite(point) && IsFinite(box.GetSize()), "Convex hull of points that are not finite.");
    }
    const double size = std::max({box.GetSize().x, box.GetSize().y, box.GetSize().z});
    // This also catches an empty list, whose box has a negative size, before `max_element` is
    // dereferenced below.
    if (!(size > 0 && size >= epsilon))
        return {};

    // Differences reach 2^40 and a determinant's six products together at most 6 * 2^120, which
    // stays below the 2^127 of `__int128`.
    constexpr double kSteps = 0x1p40; // the product of three differences has 123 bits
    Grid grid;
    for (Vector& point : points)
    {
        // One size for all axes keeps the shape. With x from 10 to 30 as the largest extent, 15
        // becomes 0.25 and lands on step 2^38.
        point = (point - box.GetMinimum()) / size;
        grid.points.emplace_back(
            std::round(point.x * kSteps), std::round(point.y * kSteps), std::round(point.z * kSteps));
    }
    const auto findFarthest = [&](auto&& getDistance)
    {
        const auto farthest = std::ranges::max_element(points, {}, getDistance);
        if (getDistance(*farthest) > epsilon)
            grid.span.push_back(farthest - points.begin());
        return *farthest - points.front();
    };
    grid.span.push_back(0);
    const Vector along = Normalized(findFarthest([&](const Vector& p) { return Length(p - points.front()); }));
    const Vector aside = findFarthest([&](const Vector& p) { return Length(Cross(along, p - points.front())); });
    const Vector normal = Normalized(Cross(along, aside));
    // The plane holds the line, so no point is farther from it than from the line: when the third
    // pick fails, the fourth does too.
    findFarthest([&](const Vector& p) { return std::abs(Dot(normal, p - points.front())); });
    return grid;
}

/// Each point in turn takes the place of the triangles that see it. They begin with their lowest point, in its order.
std::vector<Triple> WrapTriangles(const Grid& grid)
{
    const auto& points = grid.points;
    // The same triangle from both sides is closed but has no volume. The fourth point must lie off
    // its plane, so that one side sees it and a tetrahedron results.
    std::vector<Triple> hull{{grid.span[0], grid.span[1], grid.span[2]}, {grid.span[0], grid.span[2], grid.span[1]}};
    const auto add = [&](std::size_t point)
    {
        const auto isHidden = [&](const Triple& triangle)
        {
            const auto& corner = points[triangle[0]];
            const auto normal = Cross(points[triangle[1]] - corner, points[triangle[2]] - corner);
            // Zero counts as hidden, so repeated points and corners that the loop adds again
            // change nothing.
            return Dot(normal, points[point] - corner) <= 0;
        };
        const auto seen = std::partition(hull.begin(), hull.end(), isHidden);
        // Neighbours run along their shared edge in opposite directions, so edges between two seen
        // triangles cancel out. The rest keep their direction, which makes the new triangles face
        // outward.
        std::set<std::array<std::size_t, 2>> rim;
        for (auto triangle = seen; triangle != hull.end(); ++triangle)
            for (int i = 0; i < 3; ++i)
                if (const std::size_t from = (*triangle)[i], to = (*triangle)[(i + 1) % 3]; !rim.erase({to, from}))
                    rim.insert({from, to});
        hull.erase(seen, hull.end());
        for (const auto& [from, to] : rim)
            hull.push_back({from, to, point});
    };
    add(grid.span[3]);
    for (std::size_t i = 0; i < points.size(); ++i)
        add(i);
    // Turning {5, 2, 7} into {2, 7, 5} keeps its orientation. Partitioning may shuffle the hull,
    // so the sort is what fixes the order.
    for (Triple& triangle : hull)
        std::ranges::rotate(triangle, std::ranges::min_element(triangle));
    std::ranges::sort(hull);
    return hull;
}

// Only the agreement of the three sides counts, so either orientation works. Corners (0,0), (4,0),
// (0,4) and p (1,1) give products 4, 8 and 4: inside.
bool IsPointInTriangle(const Point& a, const Point& b, const Point& c, const Point& p)
{
    const bool isLeftOfAB = Cross(a - p, b - p) > 0;
    const bool isLeftOfBC = Cross(b - p, c - p) > 0;
    const bool isLeftOfCA = Cross(c - p, a - p) > 0;
    return isLeftOfAB == isLeftOfBC && isLeftOfBC == isLeftOfCA;
}

Verifier::geom::NearestOfConvex FindNearest(const std::array<Vector, 2>& segment, const std::array<Vector, 3>& triangle)
{
    return *Verifier::geom::FindNearestOfConvex(segment, triangle, std::numeric_limits<double>::infinity());
}
} // namespace

void ConvexHull2d(const std::vector<qdTPoint2d<double>>& points, std::vector<qdTPoint2d<double>>& hull, double epsilon)
{
    hull.clear();
    std::vector<Vector> flat;
    for (const qdTPoint2d<double>& point : points)
        flat.push_back({point.x, point.y, 0});
    constexpr double kSmallestEpsilon = 1e-11; // on the grid, points of one line lie a little beside it
    Grid grid = ToGrid(std::move(flat), std::max(epsilon, kSmallestEpsilon));
    if (grid.span.size() < 3)
        return;

    // The sides of a cone stand on the edges of its ground.
    const std::size_t tip = points.size();
    // One step above the plane is enough because the arithmetic is exact. Flat points span three
    // at most, so the tip becomes the fourth that `WrapTriangles` needs.
    grid.points.push_back({0, 0, 1});
    grid.span.push_back(tip);
    std::map<std::size_t, std::size_t> next;
    // The tip has the highest index and triangles begin with their lowest, so it is never `a`. {1,
    // tip, 4} stands on the edge from 4 to 1, {1, 4, tip} on that from 1 to 4.
    for (const auto& [a, b, c] : WrapTriangles(grid))
        if (b == tip)
            next[c] = a;
        else if (c == tip)
            next[a] = b;
    for (std::size_t i = next.begin()->first; hull.size() <= next.size(); i = next[i])
        hull.push_back(points[i]);

    const auto isSamePlace = [](const qdTPoint2d<double>& a, const qdTPoint2d<double>& b)
    { return Length(a - b) <= cadcam::kRounding; };
    hull.erase(std::unique(hull.begin(), hull.end(), isSamePlace), hull.end());
    hull.back() = hull.front(); // a neighbour may have taken the place of the last point
    if (hull.size() < 4)
        hull.clear();
}

template <class T>
void ConvexHull3d(const std::vector<qdTPoint3d<T>>& points, std::vector<qdTPoint3d<T>>& triangles, T epsilon)
{
    triangles.clear();
    constexpr double kSmallestEpsilon = 4e-6;
    const Grid grid = ToGrid({points.begin(), points.end()}, std::max<double>(epsilon, kSmallestEpsilon));
    if (grid.span.size() < 4)
        return;

    for (const Triple& triangle : WrapTriangles(grid))
        for (const std::size_t corner : triangle)
            triangles.push_back(points[corner]);
}

bool IntersectSegmentTriangle2d(
    const Point& a, const Point& b, const Point& c, const Point& p, const Point& q, float tolerance)
{
    const float square = tolerance * tolerance;
    const bool isPoint = 2 * square > Dot(q - p, q - p);
    // Both products are twice the area, apart from rounding. Flat triangles need the distance
    // instead: with all corners in one place, `IsPointInTriangle` gets only zeros and would call
    // every point inside.
    const bool isFlat = square > std::abs(Cross(b - a, c - b)) || square > std::abs(Cross(c - b, a - c));
    if (isPoint && !isFlat)
        return IsPointInTriangle(a, b, c, p);
    const auto toVector = [](const Point& point) { return Vector{point.x, point.y, 0}; };
    return FindNearest({toVector(p), toVector(q)}, {toVector(a), toVector(b), toVector(c)}).distance <= tolerance;
}

template <class T>
bool IntersectLines(const qdTPoint2d<T>& startA, const qdTPoint2d<T>& endA, const qdTPoint2d<T>& startB,
    const qdTPoint2d<T>& endB, std::vector<qdTPoint2d<T>>& points)
{
    constexpr T kParallel = std::is_same_v<T, float> ? 1e-6 : 1e-8; // the sine between directions that count as one
    // A segment without length keeps a zero direction, which makes the sine zero and leads to the
    // test for one line.
    const auto getDirection = [](const qdTPoint2d<T>& way) { return Length(way) == 0 ? way : way * (1 / Length(way)); };
    const qdTPoint2d<T> a = getDirection(endA - startA);
    const qdTPoint2d<T> b = getDirection(endB - startB);
    // Counting from the middles lets one comparison with half the length check both ends. For
    // (0,0)-(4,0) and (1,-1)-(1,3), `way` is (-1,1), the sine 1 and both positions -1, within 2,
    // so they cross at (1,0).
    const qdTPoint2d<T> middle = (startA + endA) * T(0.5);
    const qdTPoint2d<T> way = (startB + endB) * T(0.5) - middle;
    const T sine = Cross(a, b);
    if (std::abs(sine) > kParallel)
    {
        const T alongA = Cross(way, b) * (1 / sine);
        const T alongB = Cross(way, a) * (1 / sine);
        if (std::abs(alongA) > Length(endA - startA) / 2 || std::abs(alongB) > Length(endB - startB) / 2)
            return false;
        points.push_back(middle + a * alongA);
        return true;
    }
    if (std::abs(Cross(getDirection(way), Length(b) == 0 ? a : b)) <= kParallel)
        points.insert(points.end(), {startA, endA});
    return false;
}

float GetSegmentTriangleSquaredDistance(const qdTPoint3d<float>& start, const qdTPoint3d<float>& end,
    const qdTPoint3d<float>& v0, const qdTPoint3d<float>& v1, const qdTPoint3d<float>& v2, qdTPoint3d<float>& closest)
{
    // This gives `closest` a value even when no number is returned. Being written first, it must
    // not refer to `end` or a corner.
    closest = start;
    for (const qdTPoint3d<float>& point : {start, end, v0, v1, v2})
        if (!IsFinite(point))
            return std::numeric_limits<float>::quiet_NaN();
    const std::array segment{Vector(start), Vector(end)};
    const auto nearest = FindNearest(segment, {Vector(v0), Vector(v1), Vector(v2)});
    closest = qdTPoint3d<float>(nearest.GetPoint<double>(segment));
    return static_cast<float>(nearest.distance * nearest.distance);
}

// The template bodies live here, so another number type needs its own line to link.
template void ConvexHull3d(const std::vector<qdTPoint3d<float>>&, std::vector<qdTPoint3d<float>>&, float);
template void ConvexHull3d(const std::vector<qdTPoint3d<double>>&, std::vector<qdTPoint3d<double>>&, double);
template bool IntersectLines(const qdTPoint2d<float>&, const qdTPoint2d<float>&, const qdTPoint2d<float>&,
    const qdTPoint2d<float>&, std::vector<qdTPoint2d<float>>&);
template bool IntersectLines(const qdTPoint2d<double>&, const qdTPoint2d<double>&, const qdTPoint2d<double>&,
    const qdTPoint2d<double>&, std::vector<qdTPoint2d<double>>&);
} // namespace WMAdapter
