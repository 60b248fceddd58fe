/*
 * Measures angles between plane vectors, in degrees or radians as each function says. They rest on
 * the two-argument arctangent, which keeps the quadrant, and differ in how they fold its result
 * into their range.
 */
#include "geometry2d/qd2dVectorAngles.h"

#include "foundation/qdException.h"
#include "qdverifiermath/MATH.h"
#include "qdverifiermath/qdvReal.h"

#include <numbers>

namespace cadcam
{
namespace
{
constexpr double kDegreesPerRadian = 57.29577951308232;
}

template <class T>
T GetPolarAngleDeg(const qdTPoint2d<T>& v)
{
    // The remainder lifts negative angles by a full turn: (0, -1) gives -90 and so 270.
    return FlooredRemainder<T>(MATH::Atan2(v.y, v.x) * static_cast<T>(kDegreesPerRadian), 360);
}

template <class T>
T GetSignedAngle(const qdTPoint2d<T>& a, const qdTPoint2d<T>& b)
{
    // Both products grow with the two lengths alike, so the vectors needn't be normalised: (1, 0)
    // and (0, 2) give atan2(2, 0), a quarter turn.
    return MATH::Atan2(Cross(a, b), Dot(a, b));
}

double GetClockwiseAngleDeg(const qdTPoint2d<double>& a, const qdTPoint2d<double>& b)
{
    // The sign flips because the signed angle counts counter-clockwise: from (1, 0) to (0, 1) it
    // is -90 here and 270 in the end. A tiny negative angle can round to exactly 360.
    const double angle = -kDegreesPerRadian * GetSignedAngle(a, b);
    return angle < 0 ? angle + 360 : angle;
}

template <class T>
T GetAngleThroughInnerPoint(const qdTPoint2d<T>& start, const qdTPoint2d<T>& inner, const qdTPoint2d<T>& end)
{
    constexpr T kEpsilon = Verifier::Math::Epsilon<T>();
    constexpr T kFullTurn = 2 * std::numbers::pi_v<T>;

    if (Length(start - inner) <= kEpsilon || Length(end - inner) <= kEpsilon)
        misc::ThrowException("Inner point is equal with start point or end point.");
    // Both angles run counter-clockwise from start. If inner comes first, the arc runs that way
    // too, otherwise it takes the rest of the turn: with end at 90 degrees, inner at 45 gives 90
    // and inner at 180 gives 270.
    const T toInner = FlooredRemainder(GetSignedAngle(start, inner), kFullTurn);
    const T toEnd = FlooredRemainder(GetSignedAngle(start, end), kFullTurn);
    return toInner <= toEnd ? toEnd : kFullTurn - toEnd;
}

template float GetPolarAngleDeg(const qdTPoint2d<float>&);
template double GetPolarAngleDeg(const qdTPoint2d<double>&);
template float GetSignedAngle(const qdTPoint2d<float>&, const qdTPoint2d<float>&);
template double GetSignedAngle(const qdTPoint2d<double>&, const qdTPoint2d<double>&);
template float GetAngleThroughInnerPoint(const qdTPoint2d<float>&, const qdTPoint2d<float>&, const qdTPoint2d<float>&);
template double GetAngleThroughInnerPoint(
    const qdTPoint2d<double>&, const qdTPoint2d<double>&, const qdTPoint2d<double>&);
} // namespace cadcam
