#include "qdVerifierCore/src/collision/EdgeFinder.h"

#include "qdVerifierCore/src/workpiece/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Verifier
{
namespace
{
/// The material of a nail at a height: its entry, and after that its exit.
const qdvSurfaceElement* FindMaterial(const qdvListSurface& board, std::int32_t column, std::int32_t row, float height)
{
    if (column < 0 || row < 0 || column >= board.GetFirstAxis().count || row >= board.GetSecondAxis().count)
        return nullptr;
    const qdvNail& nail = board.GetNail(column, row);
    for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
        if (nail[entry].height <= height && height <= nail[entry + 1].height)
            return &nail[entry];
    return nullptr;
}

std::int32_t FindLine(const qdvListSurface::Scaling& axis, float coordinate)
{
    return static_cast<std::int32_t>(std::lround((coordinate - axis.start) / axis.spacing));
}
} // namespace

void EdgeFinder::Find(const qdvListSurface& board, std::int32_t column, std::int32_t row, std::size_t point,
    std::vector<Point>& edges) const
{
    if (!m_stock.Is3Ortho())
        return;
    constexpr float kSteepest = 1.5f; // surfaces that fall by more from nail to nail end at an edge
    const qdvNail& nail = board.GetNail(column, row);
    const std::size_t entry = point & ~std::size_t{1};
    const float depth = std::min(kSteepest * std::max(board.GetFirstAxis().spacing, board.GetSecondAxis().spacing),
        (nail[entry + 1].height - nail[entry].height) / 2);
    const float height = nail[point].height;
    const float within = point == entry ? height + depth : height - depth;
    const auto toStock = [&](float onNail)
    {
        return util::FromNewZ(
            board.GetDirection(), Point{board.GetFirstAxis().GetCoordinate(column),
                                      board.GetSecondAxis().GetCoordinate(row), board.GetBase() + onNail});
    };

    const auto axes = board.GetNailDirection().GetAxisOrder();
    const Point place = toStock(height);
    std::array<std::vector<float>, 2> ends;
    for (const std::size_t across : {0, 1})
        for (const int side : {-1, 1})
            if (!FindMaterial(board, column + (across == 0 ? side : 0), row + (across == 1 ? side : 0), within))
                if (const auto end = FindEnd(axes[across], toStock(within), side))
                {
                    ends[across].push_back(*end);
                    edges.push_back(place);
                    edges.back()[axes[across]] = *end;
                }
    for (const float first : ends[0])
        for (const float second : ends[1])
        {
            edges.push_back(place);
            edges.back()[axes[0]] = first;
            edges.back()[axes[1]] = second;
        }
}

/// Where the material around a place ends along an axis.
std::optional<float> EdgeFinder::FindEnd(std::uint32_t axis, const Point& within, int side) const
{
    const qdvListSurface& board = m_stock.GetSurfaces()[axis];
    const Point place = util::ToNewZ(axis, within);
    const qdvSurfaceElement* const material = FindMaterial(board, FindLine(board.GetFirstAxis(), place.x),
        FindLine(board.GetSecondAxis(), place.y), place.z - board.GetBase());
    return material ? std::optional(board.GetBase() + material[side > 0 ? 1 : 0].height) : std::nullopt;
}
} // namespace Verifier
