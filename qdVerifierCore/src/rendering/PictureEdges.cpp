#include "qdVerifierCore/src/rendering/PictureEdges.h"

#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <tuple>

namespace Verifier::PictureEdges
{
namespace
{
bool IsBefore(const Point& a, const Point& b)
{
    return std::tie(a.x, a.y, a.z) < std::tie(b.x, b.y, b.z);
}

/// What looks smooth at one end of a side goes on smoothly there.
bool HasEdge(const Side& a, const Side& b)
{
    return a.color != b.color || (IsSharp(a.normals[0], b.normals[0]) && IsSharp(a.normals[1], b.normals[1]));
}
} // namespace

Side MakeSide(const PictureVertex& a, const PictureVertex& b)
{
    if (IsBefore(b.position, a.position))
        return MakeSide(b, a);
    return {{a.position, b.position}, {a.normal, b.normal}, a.color};
}

bool IsSharp(const Point& a, const Point& b)
{
    return Dot(a, b) < 1 - qdDebugSettings::GetEdgesThreshold() && a != Point() && b != Point();
}

std::vector<Side> AddEdges(std::vector<Side> sides, Edges& edges)
{
    std::ranges::sort(sides, [](const Side& a, const Side& b)
        { return a.edge[0] == b.edge[0] ? IsBefore(a.edge[1], b.edge[1]) : IsBefore(a.edge[0], b.edge[0]); });

    std::vector<Side> alone;
    for (std::size_t first = 0; first < sides.size();)
    {
        std::size_t end = first + 1;
        bool isVisible = false;
        for (; end < sides.size() && sides[end].edge == sides[first].edge; ++end)
            isVisible |= HasEdge(sides[first], sides[end]);
        if (isVisible)
            edges.push_back(sides[first].edge);
        if (end == first + 1)
            alone.push_back(sides[first]);
        first = end;
    }
    return alone;
}
} // namespace Verifier::PictureEdges
