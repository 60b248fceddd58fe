#pragma once

#include "foundation/qdcadcamException.h"

#include <vector>

// What polylines in the plane and in space have in common.
namespace cadcam
{
template <class Point>
bool IsChainClosed(const std::vector<Point>& points)
{
    constexpr std::uint32_t kEmptyHasNoClosedness = 2190;
    if (points.empty())
        throw qdcadcamException(kEmptyHasNoClosedness);
    return points.front() == points.back();
}

/// Throws for an empty chain, which has no ends.
template <class Point>
void CheckChainHasEnds(const std::vector<Point>& points)
{
    constexpr std::uint32_t kEmptyHasNoEnds = 2230;
    if (points.empty())
        throw qdcadcamException(kEmptyHasNoEnds);
}

template <class Box, class Point>
Box GetChainBox(const std::vector<Point>& points)
{
    Box box;
    for (const Point& point : points)
        box.Extend(point);
    return box;
}

template <class Point>
auto GetChainLength(const std::vector<Point>& points)
{
    decltype(Point::x) length = 0;
    for (std::size_t i = 1; i < points.size(); ++i)
        length += Length(points[i] - points[i - 1]);
    return length;
}
} // namespace cadcam
