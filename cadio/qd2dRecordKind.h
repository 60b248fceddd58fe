#pragma once

#include <cstdint>

namespace cadcam
{
/// What the record of a plane curve begins with.
enum class qd2dRecordKind : std::int32_t
{
    Point = 0,
    Line = 1,
    Arc = 2,
    Spline = 3,
    Contour = 4,
    PolyLine = 5,
    ClosedContour = 6,
    Ellipse = 8,
    Bezier = 9
};
} // namespace cadcam
