#include "qdVerifierGeom/WMAdapter.h"

#include "foundation/qdException.h"
#include "qdVerifierGeom/PointDistances.h"

#include <libwildmagic/Wm5ConvexHull2.h>
#include <libwildmagic/Wm5ConvexHull3.h>
#include <libwildmagic/Wm5DistPoint2Segment2.h>
#include <libwildmagic/Wm5DistSegment3Segment3.h>
#include <libwildmagic/Wm5DistSegment3Triangle3.h>
#include <libwildmagic/Wm5IntrLine2Line2.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <span>
#include <utility>

namespace WMAdapter
{
namespace
{
using cadcam::qdTPoint2d;
using cadcam::qdTPoint3d;
using Point = qdTPoint2d<float>;

template <class T>
Wm5::Vector2<T> ToVector(const qdTPoint2d<T>& p)
{
    return {p.x, p.y};
}

template <class T>
Wm5::Vector3<T> ToVector(const qdTPoint3d<T>& p)
{
    return {p.x, p.y, p.z};
}

/// The library ends the process when a coordinate isn't finite.
template <class... Vectors>
bool AreFinite(const Vectors&... vectors)
{
    return ((vectors - vectors == Vectors{}) && ...); // infinity less infinity is no number
}

template <class Point>
void CheckFinite(const std::vector<Point>& points)
{
    for (const Point& point : points)
        if (!AreFinite(point - points.front()))
            misc::ThrowException("Convex hull of points that are not finite.");
}

/// The points as whole numbers, seen from the first one and with `size` as their largest. The library counts exactly,
/// but ends the process when coordinates of very different sizes need more digits than it has.
std::vector<Wm5::Vector2d> ToGrid(const std::vector<qdTPoint2d<double>>& points, double size)
{
    constexpr double kSteps = 0x1p50; // loses no more than the points' own rounding
    std::vector<Wm5::Vector2d> grid;
    grid.reserve(points.size());
    for (const qdTPoint2d<double>& point : points)
    {
        const qdTPoint2d<double> way = (point - points.front()) / size;
        grid.emplace_back(std::round(way.x * kSteps), std::round(way.y * kSteps));
    }
    return grid;
}

void AppendUnlessRepeated(std::vector<qdTPoint2d<double>>& chain, const qdTPoint2d<double>& point)
{
    constexpr double kSamePlace = 1e-24;
    if (chain.empty() || Dot(point - chain.back(), point - chain.back()) > kSamePlace)
        chain.push_back(point);
}

template <class T>
Wm5::Segment2<T> ToSegment(const qdTPoint2d<T>& start, const qdTPoint2d<T>& end)
{
    return {ToVector(start), ToVector(end)};
}

bool IsPointInTriangle(const Point& a, const Point& b, const Point& c, const Point& p)
{
    const bool isLeftOfAB = Cross(a - p, b - p) > 0;
    const bool isLeftOfBC = Cross(b - p, c - p) > 0;
    const bool isLeftOfCA = Cross(c - p, a - p) > 0;
    return isLeftOfAB == isLeftOfBC && isLeftOfBC == isLeftOfCA;
}

/// Whether a segment, which is longer than the tolerance, meets a triangle. Corners within the tolerance of the
/// segment's line lie on it.
bool IsSegmentMeeting(const std::array<Point, 3>& triangle, const Point& p, const Point& q, float tolerance)
{
    const float length = Length(q - p);
    const Point along = (q - p) / length;
    float first = std::numeric_limits<float>::max(); // where the line enters the triangle
    float last = -first;
    const auto extendTo = [&](const Point& onLine)
    {
        first = std::min(first, Dot(along, onLine));
        last = std::max(last, Dot(along, onLine));
    };
    for (int i = 0; i < 3; ++i)
    {
        const Point corner = triangle[i] - p;
        const Point next = triangle[(i + 1) % 3] - p;
        const float side = Cross(along, corner);
        const float nextSide = Cross(along, next);
        if (std::abs(side) <= tolerance)
            extendTo(corner);
        else if (std::abs(nextSide) > tolerance && (side > 0) != (nextSide > 0))
            extendTo(corner + (next - corner) * (side / (side - nextSide)));
    }
    return first <= length + tolerance && last >= -tolerance;
}

bool IsFlat(const qdTPoint3d<float>& a, const qdTPoint3d<float>& b, const qdTPoint3d<float>& c)
{
    constexpr float kSmallestSine = 1e-6f;
    return !(Length(Cross(b - a, c - a)) > kSmallestSine * Length(b - a) * Length(c - a));
}
} // namespace

void ConvexHull2d(const std::vector<qdTPoint2d<double>>& points, std::vector<qdTPoint2d<double>>& hull, double epsilon)
{
    CheckFinite(points);
    hull.clear();
    double size = 0;
    for (const qdTPoint2d<double>& point : points)
        size = std::max({size, std::abs(point.x - points.front().x), std::abs(point.y - points.front().y)});
    if (size == 0 || size < epsilon)
        return;

    std::vector<Wm5::Vector2d> vertices = ToGrid(points, size);
    // With less, rounding lets the library take points on one line for an area.
    constexpr double kSmallestEpsilon = 1e-14;
    const Wm5::ConvexHull2d library(static_cast<int>(vertices.size()), vertices.data(),
        std::max(epsilon, kSmallestEpsilon), false, Wm5::Query::QT_RATIONAL);
    if (library.GetDimension() > 2)
        misc::ThrowException("Convex hull of 2d-points has 3d-result.");
    if (library.GetDimension() < 2)
        return;

    const std::span<const int> indices(library.GetIndices(), library.GetNumSimplices());
    hull.push_back(points[indices.back()]);
    for (const int index : indices)
        AppendUnlessRepeated(hull, points[index]);
    hull.back() = hull.front(); // a neighbour may have taken the place of the last point
    if (hull.size() < 4)
        hull.clear();
}

template <class T>
void ConvexHull3d(const std::vector<qdTPoint3d<T>>& points, std::vector<qdTPoint3d<T>>& triangles, T epsilon)
{
    CheckFinite(points);
    triangles.clear();
    if (points.empty())
        return;

    std::vector<Wm5::Vector3d> vertices;
    vertices.reserve(points.size());
    for (const qdTPoint3d<T>& point : points)
        vertices.push_back(ToVector(qdTPoint3d<double>(point)));
    // The library puts the points on a grid of 2^20 steps; it ends the process when they are only a step or two thick.
    constexpr double kSmallestEpsilon = 4e-6;
    const Wm5::ConvexHull3d library(static_cast<int>(vertices.size()), vertices.data(),
        std::max<double>(epsilon, kSmallestEpsilon), false, Wm5::Query::QT_INT64);
    if (library.GetDimension() < 3)
        return;

    std::vector<std::array<int, 3>> triples(library.GetNumSimplices());
    for (std::size_t i = 0; i < triples.size(); ++i)
        std::copy_n(library.GetIndices() + 3 * i, 3, triples[i].begin());
    std::sort(triples.begin(), triples.end());
    triangles.reserve(3 * triples.size());
    for (const std::array<int, 3>& triple : triples)
        for (const int index : triple)
            triangles.push_back(points[index]);
}

bool IntersectSegmentTriangle2d(
    const Point& a, const Point& b, const Point& c, const Point& p, const Point& q, float tolerance)
{
    const float square = tolerance * tolerance;
    const bool isPoint = 2 * square > Dot(q - p, q - p);
    const bool isFlat = square > std::abs(Cross(b - a, c - b)) || square > std::abs(Cross(c - b, a - c));
    if (!isFlat)
        return isPoint ? IsPointInTriangle(a, b, c, p) : IsSegmentMeeting({a, b, c}, p, q, tolerance);

    const auto isMet = [&](const Point& from, const Point& to)
    {
        if (isPoint)
            return Wm5::DistPoint2Segment2f(ToVector(p), ToSegment(from, to)).GetSquared() <= square;
        return Dot(to - from, to - from) > square && IsSegmentMeeting({from, to, to}, p, q, tolerance);
    };
    return isMet(a, b) || isMet(b, c) || isMet(c, a);
}

template <class T>
bool IntersectLines(const qdTPoint2d<T>& startA, const qdTPoint2d<T>& endA, const qdTPoint2d<T>& startB,
    const qdTPoint2d<T>& endB, std::vector<qdTPoint2d<T>>& points)
{
    if (!AreFinite(endA - startA, startB - startA, endB - startA))
        return false;
    const Wm5::Segment2<T> a = ToSegment(startA, endA);
    const Wm5::Segment2<T> b = ToSegment(startB, endB);
    // Segments on one line are told apart here, since the library's segment query reports them in three ways. The
    // second direction decides about them, so it must not be the one of a single point.
    const bool isSwapped = b.Extent == 0;
    const Wm5::Segment2<T>& first = isSwapped ? b : a;
    const Wm5::Segment2<T>& second = isSwapped ? a : b;
    using Kind = Wm5::Intersector<T, Wm5::Vector2<T>>;
    T along[2];
    switch (Wm5::IntrLine2Line2<T>::Classify(
        first.Center, first.Direction, second.Center, second.Direction, Wm5::Math<T>::ZERO_TOLERANCE, along))
    {
    case Kind::IT_LINE:
        points.insert(points.end(), {startA, endA});
        return false;
    case Kind::IT_POINT:
        if (std::abs(along[0]) > first.Extent || std::abs(along[1]) > second.Extent)
            return false;
        points.push_back(
            {first.Center.X() + along[0] * first.Direction.X(), first.Center.Y() + along[0] * first.Direction.Y()});
        return true;
    default:
        return false;
    }
}

float GetSegmentTriangleSquaredDistance(const qdTPoint3d<float>& start, const qdTPoint3d<float>& end,
    const qdTPoint3d<float>& v0, const qdTPoint3d<float>& v1, const qdTPoint3d<float>& v2, qdTPoint3d<float>& closest)
{
    closest = start;
    if (!AreFinite(end - start, v0 - start, v1 - start, v2 - start))
        return std::numeric_limits<float>::quiet_NaN();
    const Wm5::Segment3f segment(ToVector(start), ToVector(end));
    if (segment.Extent == 0)
    {
        Verifier::geom::PointTriangle3Query point{start, {v0, v1, v2}, {}};
        return SquaredDistancePointTriangle3(point);
    }

    float nearest = std::numeric_limits<float>::max();
    const auto ask = [&](auto&& query)
    {
        const float square = query.GetSquared();
        if (square >= nearest)
            return;
        nearest = square;
        const Wm5::Vector3f& point = query.GetClosestPoint0();
        closest = {point.X(), point.Y(), point.Z()};
    };
    if (IsFlat(v0, v1, v2)) // the library finds no number then
        for (const auto& [from, to] : {std::pair{v0, v1}, {v1, v2}, {v2, v0}})
            ask(Wm5::DistSegment3Segment3f(segment, Wm5::Segment3f(ToVector(from), ToVector(to))));
    else
        ask(Wm5::DistSegment3Triangle3f(segment, Wm5::Triangle3f(ToVector(v0), ToVector(v1), ToVector(v2))));
    return nearest;
}

template void ConvexHull3d(const std::vector<qdTPoint3d<float>>&, std::vector<qdTPoint3d<float>>&, float);
template void ConvexHull3d(const std::vector<qdTPoint3d<double>>&, std::vector<qdTPoint3d<double>>&, double);
template bool IntersectLines(const qdTPoint2d<float>&, const qdTPoint2d<float>&, const qdTPoint2d<float>&,
    const qdTPoint2d<float>&, std::vector<qdTPoint2d<float>>&);
template bool IntersectLines(const qdTPoint2d<double>&, const qdTPoint2d<double>&, const qdTPoint2d<double>&,
    const qdTPoint2d<double>&, std::vector<qdTPoint2d<double>>&);
} // namespace WMAdapter
