#include "qdVerifierCore/src/collision/EdgeFinder.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <array>

namespace Verifier
{
namespace
{
using Point = EdgeFinder::Point;

/// The material of a nail at a height: its entry, and after that its exit.
const qdvSurfaceElement* FindNailPart(const qdvListSurface& board, std::int32_t column, std::int32_t row, float height)
{
    const qdvNail& nail = board.FindNail(column, row);
    for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
        if (nail[entry].height <= height && height <= nail[entry + 1].height)
            return &nail[entry];
    return nullptr;
}

/// How far below the end of a stretch of material the nails beside it must have some, too. Surfaces that fall by more
/// from nail to nail end at an edge.
float GetDepth(const qdvListSurface& board, float length)
{
    constexpr float kSteepest = 1.5f;
    return std::min(kSteepest * std::max(board.GetFirstAxis().spacing, board.GetSecondAxis().spacing), length / 2);
}

Point GetNormal(const qdvListSurface& board, const qdvSurfaceElement& point)
{
    return Normalized(util::FromNewZ(board.GetDirection(), point.data.normal));
}

/// Whether surfaces with these normals go over into each other without an edge.
bool IsSmooth(const Point& normal, const Point& otherNormal)
{
    constexpr float kCosine = 0.7f;
    return Dot(normal, otherNormal) > kCosine;
}
} // namespace

void EdgeFinder::Find(const qdvListSurface& board, std::int32_t column, std::int32_t row, std::size_t point,
    std::vector<Point>& corners) const
{
    const qdvNail& nail = board.GetNail(column, row);
    const std::size_t entry = point & ~std::size_t{1};
    const float depth = GetDepth(board, nail[entry + 1].height - nail[entry].height);
    const float height = nail[point].height;
    const float within = point == entry ? height + depth : height - depth;

    const auto axes = board.GetNailDirection().GetAxisOrder();
    const Point place = board.ToStock(column, row, height);
    const Point inner = board.ToStock(column, row, within);
    const Point normal = GetNormal(board, nail[point]);
    std::array<std::vector<End>, 2> ends;
    for (const std::size_t across : {0, 1})
        for (const int side : {-1, 1})
            if (!FindNailPart(board, column + (across == 0 ? side : 0), row + (across == 1 ? side : 0), within))
                if (const auto end = FindEnd(axes[across], inner, side, normal))
                {
                    ends[across].push_back(*end);
                    corners.push_back(place);
                    corners.back()[axes[across]] = end->place;
                }
    for (const End& first : ends[0])
        for (const End& second : ends[1])
            if (!IsSmooth(first.normal, second.normal))
            {
                corners.push_back(place);
                corners.back()[axes[0]] = first.place;
                corners.back()[axes[1]] = second.place;
            }
    if (!corners.empty())
        corners.insert(corners.end(), {place, inner});
}

/// Where the material around a place ends along an axis, unless the surface just bends there.
std::optional<EdgeFinder::End> EdgeFinder::FindEnd(
    std::uint32_t axis, const Point& within, int side, const Point& normal) const
{
    const qdvListSurface& board = m_stock.GetSurfaces()[axis];
    const Point place = util::ToNewZ(axis, within);
    const qdvSurfaceElement* const material = FindNailPart(board, SI::FindLine(board.GetFirstAxis(), place.x),
        SI::FindLine(board.GetSecondAxis(), place.y), place.z - board.GetBase());
    if (!material)
        return std::nullopt;
    const qdvSurfaceElement& end = material[side > 0 ? 1 : 0];
    const Point normalAtEnd = GetNormal(board, end);
    return IsSmooth(normalAtEnd, normal) ? std::nullopt : std::optional(End{board.GetBase() + end.height, normalAtEnd});
}
} // namespace Verifier
