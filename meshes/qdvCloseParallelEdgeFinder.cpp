#include "meshes/qdvCloseParallelEdgeFinder.h"

#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "meshes/qdLine3dOctree.h"
#include "qdverifiermath/Normalize.h"

#include <algorithm>
#include <cmath>

namespace VerifierUtil
{
namespace
{
using cadcam::qdLine3dOctree;

/// Close edges lie no farther apart than this share of the longer one.
constexpr int kLengthsPerDistance = 100;

template <class T>
T GetLength(const qdvEdge<T>& edge)
{
    return Length(edge.end - edge.start);
}

template <class T>
bool AreParallel(const qdvEdge<T>& a, const qdvEdge<T>& b)
{
    constexpr double kCosine = 0.9999;
    return std::abs(Dot(cadcam::Normalize(a.end - a.start), cadcam::Normalize(b.end - b.start))) >= kCosine;
}

/// The length over which two parallel edges run side by side.
template <class T>
T GetOverlap(const qdvEdge<T>& a, const qdvEdge<T>& b, T distance)
{
    const auto isClose = [distance](const cadcam::qdTPoint3d<T>& point, const qdvEdge<T>& edge)
    {
        return cadcam::qdMinSquaredDistance::CalculateToSegment(point, edge.start, edge.end).squaredDistance <=
               distance * distance;
    };
    const bool aStart = isClose(a.start, b);
    const bool aEnd = isClose(a.end, b);
    if (aStart && aEnd)
        return GetLength(a);
    const bool bStart = isClose(b.start, a);
    const bool bEnd = isClose(b.end, a);
    if (bStart && bEnd)
        return GetLength(b);
    if ((aStart || aEnd) && (bStart || bEnd))
        return Length((aStart ? a.start : a.end) - (bStart ? b.start : b.end));
    return 0;
}

/// Deep enough for few edges to share a cell, shallow enough for an edge to lie in few.
int ChooseDepth(std::size_t edgeCount)
{
    constexpr std::size_t kFewEdges = 64;
    constexpr int kDeepest = 7;
    int depth = 1;
    for (; edgeCount > kFewEdges && depth < kDeepest; edgeCount /= 4)
        ++depth;
    return depth;
}

/// All edges with their numbers, each in the cells that a close one can lie in.
template <class T>
qdLine3dOctree MakeOctree(std::span<const qdvEdge<T>> edges)
{
    cadcam::qd3dBoundingBox<double> box;
    for (const qdvEdge<T>& edge : edges)
    {
        box.Extend(qdLine3dOctree::Point(edge.start));
        box.Extend(qdLine3dOctree::Point(edge.end));
    }
    qdLine3dOctree octree(box, ChooseDepth(edges.size()));
    for (std::size_t i = 0; i < edges.size(); ++i)
        octree.AddSegment(qdLine3dOctree::Point(edges[i].start), qdLine3dOctree::Point(edges[i].end), i,
            GetLength(edges[i]) / kLengthsPerDistance);
    return octree;
}
} // namespace

template <class T>
bool AreCloseParallel(const qdvEdge<T>& first, const qdvEdge<T>& second)
{
    constexpr int kLengthsPerOverlap = 20;
    if (!AreParallel(first, second))
        return false;
    const T longest = std::max(GetLength(first), GetLength(second));
    return GetOverlap(first, second, longest / kLengthsPerDistance) >= longest / kLengthsPerOverlap;
}

template <class T>
std::vector<bool> FindCloseParallelEdges(std::span<const qdvEdge<T>> edges)
{
    std::vector<bool> hasPartner(edges.size());
    if (edges.size() < 2)
        return hasPartner;

    const qdLine3dOctree octree = MakeOctree(edges);
    for (std::size_t i = 0; i < edges.size(); ++i)
    {
        if (hasPartner[i])
            continue; // another edge that is close to this one finds it
        for (const std::uint64_t j : octree.GetElementsOfSegment(qdLine3dOctree::Point(edges[i].start),
                 qdLine3dOctree::Point(edges[i].end), GetLength(edges[i]) / kLengthsPerDistance))
            if (j != i && AreCloseParallel(edges[i], edges[j]))
                hasPartner[i] = hasPartner[j] = true;
    }
    return hasPartner;
}

template bool AreCloseParallel(const qdvEdge<float>&, const qdvEdge<float>&);
template bool AreCloseParallel(const qdvEdge<double>&, const qdvEdge<double>&);
template std::vector<bool> FindCloseParallelEdges(std::span<const qdvEdge<float>>);
template std::vector<bool> FindCloseParallelEdges(std::span<const qdvEdge<double>>);
} // namespace VerifierUtil
