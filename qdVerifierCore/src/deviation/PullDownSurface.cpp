#include "qdVerifierCore/src/deviation/PullDownSurface.h"

#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <compare>

namespace Verifier::ge
{
namespace
{
using Triangle = cadcam::TriangleTree::Triangle;
using Point = cadcam::TriangleTree::Point;

/// Found by its ends' places, since meshes from files don't share points.
struct Edge
{
    std::array<float, 6> ends;
    int direction; ///< 1 when a triangle runs along it as it is stored, -1 the other way round

    static Edge Make(const Point& from, const Point& to, bool isReversed)
    {
        const std::array<float, 6> ends{from.x, from.y, from.z, to.x, to.y, to.z};
        const std::array<float, 6> turned{to.x, to.y, to.z, from.x, from.y, from.z};
        return ends < turned ? Edge{ends, isReversed ? -1 : 1} : Edge{turned, isReversed ? 1 : -1};
    }

    Point GetStart() const { return {ends[0], ends[1], ends[2]}; }
    Point GetEnd() const { return {ends[3], ends[4], ends[5]}; }
    bool IsUpright() const { return ends[0] == ends[3] && ends[1] == ends[4]; }
};

/// Where the surface ends once all its triangles look up.
std::vector<Edge> FindOuterEdges(const std::vector<Triangle>& triangles)
{
    const double steepest = qdDebugSettings::GetPullDownMeshNormalZCountAsVerticalThresshold();
    std::vector<Edge> edges;
    edges.reserve(3 * triangles.size());
    for (const Triangle& triangle : triangles)
    {
        const bool looksDown = triangle.GetNormal().z < -steepest;
        for (int i = 0; i < 3; ++i)
            edges.push_back(Edge::Make(triangle.corners[i], triangle.corners[(i + 1) % 3], looksDown));
    }
    std::ranges::sort(edges, {}, &Edge::ends);

    std::vector<Edge> outer;
    for (auto first = edges.begin(); first != edges.end();)
    {
        int sum = 0;
        auto last = first;
        for (; last != edges.end() && last->ends == first->ends; ++last)
            sum += last->direction;
        if (sum != 0)
            outer.push_back(*first);
        first = last;
    }
    return outer;
}
} // namespace

void PullDown(std::vector<Triangle>& triangles)
{
    if (triangles.empty())
        return;
    const std::int32_t owner = triangles.front().owner;
    float floor = triangles.front().corners[0].z;
    for (const Triangle& triangle : triangles)
        for (const Point& corner : triangle.corners)
            floor = std::min(floor, corner.z);

    for (const Edge& edge : FindOuterEdges(triangles))
    {
        const Point a = edge.GetStart();
        const Point b = edge.GetEnd();
        if (edge.IsUpright() || std::max(a.z, b.z) <= floor)
            continue;
        const Point belowA(a.x, a.y, floor);
        const Point belowB(b.x, b.y, floor);
        triangles.push_back({{a, belowA, b}, owner});
        triangles.push_back({{b, belowA, belowB}, owner});
    }
}
} // namespace Verifier::ge
