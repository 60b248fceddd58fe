#include "tools/meshing/MakeSawBlade.h"

#include "foundation/qdException.h"
#include "tools/approximation/qdProfilePen.h"
#include "tools/sawing/qdChainSawTool.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <vector>

namespace cadcam
{
namespace
{
using Point = qdTPoint2d<double>;

/// The right side of the blade: its corner, and the points from the end of the corner up to the top.
struct Side
{
    Point cornerCenter;
    std::vector<Point> points;
};

/// How far the corner's arc goes on beyond a quarter turn, so that it leaves straight for the point.
double GetTangentAngle(const Point& arcCenter, double radius, const Point& target)
{
    const Point way = target - arcCenter;
    const double distance = std::hypot(way.x, way.y);
    if (radius > distance)
        misc::ThrowException(
            " Tool can not be constructed. The upper tool width is to small for the choosen tool height. ");
    return std::atan2(-way.x, way.y) + std::asin(radius / distance);
}

Side GetSide(const qdChainSawTool& tool)
{
    const double radius = tool.GetCornerRadius();
    const double halfWidth = tool.GetTipType() == qdChainSawTool::kRoundTip ? radius : tool.GetBladeWidth() / 2;
    const double length = tool.GetBladeLength();
    const Point center{halfWidth - radius, radius};
    if (center.x < 0)
        misc::ThrowException(" Lower/ upper blade width is not big enough for the coll det tolernace.");

    const Point top{tool.GetBladeUpperWidth() / 2, length};
    if (radius >= length) // the corner reaches up to the top
        return {center, {{center.x + std::sqrt(length * (2 * radius - length)), length}}};
    if (tool.GetFlankType() == qdChainSawTool::kStraightFlank)
        return {
            center, {{halfWidth, radius}, {halfWidth, std::clamp(tool.GetStraightBladeLength(), radius, length)}, top}};
    const double angle = GetTangentAngle(center, radius, top);
    return {center, {center + Point{std::cos(angle), std::sin(angle)} * radius, top}};
}
} // namespace

qdExtrudedSolidDefinition<double> MakeSawBlade(const qdChainSawTool& tool)
{
    const Side side = GetSide(tool);
    const auto mirror = [](const Point& point) { return Point{-point.x, point.y}; };
    const Point start{side.cornerCenter.x, 0};
    qdProfilePen pen(start);
    pen.ArcTo(side.cornerCenter, side.points.front());
    for (const Point& point : side.points)
        pen.LineTo(point);
    for (const Point& point : side.points | std::views::reverse)
        pen.LineTo(mirror(point));
    pen.ArcTo(mirror(side.cornerCenter), mirror(start));
    pen.LineTo(start);

    constexpr double kGap = 1e-9;
    return {{pen.GetContour()}, kGap, {0, 0, tool.GetThickness()}, -tool.GetThickness() / 2, tool.GetUnits()};
}
} // namespace cadcam
