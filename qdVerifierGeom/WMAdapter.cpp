#include "qdVerifierGeom/WMAdapter.h"

#include "foundation/qdException.h"

#include <libwildmagic/Wm5ConvexHull3.h>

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
using cadcam::qdTPoint3d;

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

} // namespace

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

template void ConvexHull3d(const std::vector<qdTPoint3d<float>>&, std::vector<qdTPoint3d<float>>&, float);
template void ConvexHull3d(const std::vector<qdTPoint3d<double>>&, std::vector<qdTPoint3d<double>>&, double);
} // namespace WMAdapter
