/*
 * Converts between a tool's side direction in space and a single angle, measured once the tool has
 * been tilted upright. Both conversions build the same `Tilt` from the up vector and apply it in
 * opposite directions, so one undoes the other within rounding. The move stores only the angle,
 * which therefore has to be computed anew when the orientation changes.
 */
#include "cadio/moves/qd6axMove.h"

#include "foundation/Require.h"
#include "qdverifiermath/MATH.h"
#include "qdverifiermath/Normalize.h"
#include "qdverifiermath/Rounding.h"

#include <cmath>
#include <numbers>

namespace cadcam
{
namespace
{
using Point = qdTPoint3d<double>;

void Check(bool isValid, const char* failure)
{
    misc::Require(isValid, failure);
}

bool HasLengthOne(const Point& vector)
{
    return std::abs(Dot(vector, vector) - 1) <= kRounding;
}

/// Where a tool leans to: the axis that it was tilted about, and the direction across that axis before and after.
struct Tilt
{
    explicit Tilt(const Point& up)
        : axis(Normalize(Point{-up.y, up.x, 0})), across{axis.y, -axis.x, 0}, tiltedAcross(Cross(axis, up))
    {
    }

    Point axis;
    Point across;
    Point tiltedAcross;
};

bool IsTilted(const Point& up)
{
    // An up vector along z, pointing either way, has no tilt axis that could be normalized. Its
    // side is level already and is used as it is.
    return up.x * up.x + up.y * up.y > kRounding;
}
} // namespace

double AngleFromUpAndSide(const Point& up, const Point& side)
{
    // Has to come before the checks, since a null side would fail the one for length 1.
    if (Length(side) <= kRounding)
        return kUndefinedSideAngle;
    Check(HasLengthOne(up), "up not normalized");
    Check(HasLengthOne(side), "side not normalized");
    Check(std::abs(Dot(up, side)) <= kRounding, "up and side don't have right angle");

    Point level = side;
    if (IsTilted(up))
    {
        // With up (1, 0, 0) the axis is (0, 1, 0) and `tiltedAcross` is (0, 0, -1). A side of (0,
        // 0, -1) thus becomes level (1, 0, 0), which is angle 0.
        const Tilt tilt(up);
        level = Dot(side, tilt.axis) * tilt.axis + Dot(side, tilt.tiltedAcross) * tilt.across;
    }
    return std::atan2(level.y, level.x);
}

Point SideFromUpAndAngle(const Point& up, double angle)
{
    constexpr double kLargest = std::numbers::pi + kRounding;
    Check(HasLengthOne(up), "up not normalized");
    Check(angle >= -kLargest, "angle smaller than -pi");
    Check(angle <= kLargest, "angle bigger than pi");

    Point side{MATH::Cos(angle), MATH::Sin(angle), 0};
    if (IsTilted(up))
    {
        const Tilt tilt(up);
        side = Dot(side, tilt.axis) * tilt.axis + Dot(side, tilt.across) * tilt.tiltedAcross;
    }
    return Normalize(Cross(Cross(up, side), up)); // takes away what rounding has left along the axis
}

auto qd6axMove::GetSide() const -> Point
{
    return angle == kUndefinedSideAngle ? Point{} : SideFromUpAndAngle(GetOrientation(), angle);
}

void qd6axMove::SetOrientation(const Point& orientation)
{
    // Taken first, because it is computed from the old orientation, which the base class is about
    // to replace. The cross products below then remove the part of this side that lies along the
    // new axis.
    const Point side = GetSide();
    const Point up = Normalize(orientation);
    qd5axMove::SetOrientation(up);
    if (angle != kUndefinedSideAngle)
        angle = AngleFromUpAndSide(up, Cross(up, Normalize(Cross(side, up))));
}
} // namespace cadcam
