#include "qdVerifierCore/src/rendering/PictureEdges.h"

#include "foundation/qdvDsu.h"

#include <algorithm>
#include <tuple>

namespace Verifier
{
namespace
{
using Point = PictureEdges::Point;
using Side = PictureEdges::Side;

bool IsBefore(const Point& a, const Point& b)
{
    return std::tie(a.x, a.y, a.z) < std::tie(b.x, b.y, b.z);
}

bool IsSideBefore(const Side& a, const Side& b)
{
    return a.edge[0] == b.edge[0] ? IsBefore(a.edge[1], b.edge[1]) : IsBefore(a.edge[0], b.edge[0]);
}
} // namespace

Side PictureEdges::MakeSide(const PictureVertex& a, const PictureVertex& b)
{
    if (IsBefore(b.position, a.position))
        return MakeSide(b, a);
    return {{a.position, b.position}, {a.normal, b.normal}, a.color};
}

/// What looks smooth at one end of a side goes on smoothly there.
bool PictureEdges::HasEdge(const Side& a, const Side& b) const
{
    return a.color != b.color || (IsSharp(a.normals[0], b.normals[0]) && IsSharp(a.normals[1], b.normals[1]));
}

std::vector<Side> PictureEdges::Add(std::vector<Side> sides, Edges& edges) const
{
    std::ranges::sort(sides, IsSideBefore);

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

void PictureEdges::AddBetween(std::span<const Side> border, std::span<const Side> other, Edges& edges) const
{
    auto partner = other.begin();
    for (const Side& side : border)
    {
        partner = std::lower_bound(partner, other.end(), side, IsSideBefore);
        if (partner == other.end())
            return;
        if (partner->edge == side.edge && HasEdge(*partner, side))
            edges.push_back(side.edge);
    }
}

void PictureEdges::RemoveShort(Edges& edges, std::span<const Side> border, float shortest)
{
    std::vector<Point> ends; // of all edges, each place once
    for (const Edge& edge : edges)
        ends.insert(ends.end(), edge.begin(), edge.end());
    std::ranges::sort(ends, IsBefore);
    ends.erase(std::ranges::unique(ends).begin(), ends.end());
    const auto find = [&](const Point& place)
    { return static_cast<std::uint32_t>(std::ranges::lower_bound(ends, place, IsBefore) - ends.begin()); };

    qdvDsu lines(ends.size());
    std::vector<float> lengths(ends.size()); // by the end that stands for the line
    for (const Edge& edge : edges)
    {
        const std::uint32_t a = lines.Find(find(edge[0]));
        const std::uint32_t b = lines.Find(find(edge[1]));
        const float length = Length(edge[1] - edge[0]) + lengths[a] + (a == b ? 0 : lengths[b]);
        lines.Unite(a, b);
        lengths[std::min(a, b)] = length;
    }
    for (const Side& side : border)
        for (const Point& place : side.edge)
            if (const std::uint32_t end = find(place); end < ends.size() && ends[end] == place)
                lengths[lines.Find(end)] = shortest;
    std::erase_if(edges, [&](const Edge& edge) { return lengths[lines.Find(find(edge[0]))] < shortest; });
}
} // namespace Verifier
