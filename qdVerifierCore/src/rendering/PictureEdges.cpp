#include "qdVerifierCore/src/rendering/PictureEdges.h"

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
} // namespace

std::vector<Side> GetSides(std::span<const qdvTriangulator::Triangle> triangles, const SurfaceKinds& kinds,
    const VerifierUtil::RenderOptions& options)
{
    std::vector<Side> sides;
    sides.reserve(3 * triangles.size());
    for (const auto& [corners, kind] : triangles)
    {
        const Point normal =
            options.ShowEdges ? Normalized(Cross(corners[1] - corners[0], corners[2] - corners[0])) : Point();
        const bool hasColor = options.ShowColorEdges && kind != Dual::kAnyKind;
        const qdvColorData color = hasColor ? kinds.Get(kind).color : qdvColorData();
        for (int i = 0; i < 3; ++i)
        {
            const Point& a = corners[i];
            const Point& b = corners[(i + 1) % 3];
            sides.push_back({IsBefore(a, b) ? Edge{a, b} : Edge{b, a}, normal, color});
        }
    }
    return sides;
}

std::vector<Side> AddEdges(std::vector<Side> sides, Edges& edges)
{
    constexpr float kSharp = 0.8f; // the cosine of the angle between two triangles
    std::ranges::sort(sides, [](const Side& a, const Side& b)
        { return a.edge[0] == b.edge[0] ? IsBefore(a.edge[1], b.edge[1]) : IsBefore(a.edge[0], b.edge[0]); });

    std::vector<Side> alone;
    for (std::size_t first = 0; first < sides.size();)
    {
        std::size_t end = first + 1;
        bool isVisible = false;
        for (; end < sides.size() && sides[end].edge == sides[first].edge; ++end)
            isVisible |= (Dot(sides[end].normal, sides[first].normal) < kSharp && sides[first].normal != Point()) ||
                         sides[end].color != sides[first].color;
        if (isVisible)
            edges.push_back(sides[first].edge);
        if (end == first + 1)
            alone.push_back(sides[first]);
        first = end;
    }
    return alone;
}

/// Such triangles are small, and one corner of them has another colour than the others.
void AddColorEdges(const Picture& picture, Edges& edges)
{
    for (const auto& triangle : picture)
        for (int i = 0; i < 3; ++i)
        {
            const PictureVertex& a = triangle[(i + 1) % 3];
            const PictureVertex& b = triangle[(i + 2) % 3];
            if (a.color == b.color && a.color != triangle[i].color)
                edges.push_back({a.position, b.position});
        }
}
} // namespace Verifier::PictureEdges
