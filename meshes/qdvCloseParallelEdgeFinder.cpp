/*
 * Flags the edges that run close alongside another one. A tree over all edges first yields the
 * candidates near each edge, and the exact pair test then decides. That test compares the
 * directions and then measures the overlap, with both limits taken from the longer edge, so the
 * result doesn't depend on the scale of the mesh.
 */
#include "meshes/qdvCloseParallelEdgeFinder.h"

#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "meshes/TriangleTree.h"
#include "qdverifiermath/Normalize.h"
#include "qdverifiermath/Rounding.h"

#include <algorithm>
#include <cmath>

namespace VerifierUtil
{
namespace
{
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
    // The absolute value lets opposite directions pass as well. A cosine of 0.9999 allows about
    // 0.8 degrees between the edges.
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
    // With both ends near the other edge, the whole of this edge runs beside it.
    if (aStart && aEnd)
        return GetLength(a);
    const bool bStart = isClose(b.start, a);
    const bool bEnd = isClose(b.end, a);
    if (bStart && bEnd)
        return GetLength(b);
    // The edges are staggered, with one end of each near the other, and the overlap lies between
    // those two ends. For edges from 0 to 10 and from 6 to 16 on one line, it is 10 - 6 = 4.
    if ((aStart || aEnd) && (bStart || bEnd))
        return Length((aStart ? a.start : a.end) - (bStart ? b.start : b.end));
    return 0;
}
} // namespace

template <class T>
bool AreCloseParallel(const qdvEdge<T>& first, const qdvEdge<T>& second)
{
    constexpr int kLengthsPerOverlap = 20;
    if (!AreParallel(first, second))
        return false;
    // If the longer edge measures 100, the two may lie 1 apart and must overlap by 5.
    const T longest = std::max(GetLength(first), GetLength(second));
    return GetOverlap(first, second, longest / kLengthsPerDistance) >= longest / kLengthsPerOverlap;
}

template <class T>
std::vector<bool> FindCloseParallelEdges(std::span<const qdvEdge<T>> edges)
{
    using Tree = cadcam::TriangleTree;
    std::vector<Tree::Triangle> lines;
    // The tree holds triangles, so an edge becomes one with its end doubled. Its number is its
    // place in `edges`, which the search below gives back.
    for (const auto& [start, end] : edges)
        lines.push_back(
            {{Tree::Point(start), Tree::Point(end), Tree::Point(end)}, static_cast<std::int32_t>(lines.size())});
    const Tree tree(std::move(lines));
    std::vector<bool> hasPartner(edges.size());
    for (std::size_t i = 0; i < edges.size(); ++i)
    {
        const Tree::ExactPoint start(edges[i].start);
        // Each search uses only its own edge's length. A short edge can therefore miss a long
        // partner, but the search from the long one finds the pair and sets both flags.
        const double distance =
            GetLength(edges[i]) / kLengthsPerDistance + cadcam::kStoredError * Length(start); // the longer one's
        // An edge also finds itself, hence the check of `j`, which must come before the pair test.
        for (const std::size_t j : tree.FindNearSegment(start, Tree::ExactPoint(edges[i].end), distance))
            if (j != i && AreCloseParallel(edges[i], edges[j]))
                hasPartner[i] = hasPartner[j] = true;
    }
    return hasPartner;
}

// The templates are defined in this source file, so other files can use just the types
// instantiated here.
template bool AreCloseParallel(const qdvEdge<float>&, const qdvEdge<float>&);
template bool AreCloseParallel(const qdvEdge<double>&, const qdvEdge<double>&);
template std::vector<bool> FindCloseParallelEdges(std::span<const qdvEdge<float>>);
template std::vector<bool> FindCloseParallelEdges(std::span<const qdvEdge<double>>);
} // namespace VerifierUtil
