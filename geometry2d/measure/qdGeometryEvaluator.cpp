/*
 * Converts between parameters and points. From parameter to point, the general overload settles
 * the exact ends, then lets VisitPlace find the line or arc, whose own overload interpolates or
 * rotates. From point to parameter, exact ends again come first; other places are taken from the
 * nearest foot, once the point is known to lie on the curve. The projection functions treat a line
 * as endless and an arc as its full circle, so their point may lie anywhere.
 */
#include "geometry2d/measure/qdGeometryEvaluator.h"

#include "foundation/Require.h"
#include "geometry2d/measure/VisitPlace.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/qd2dVectorAngles.h"
#include "qdverifiermath/MATH.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace cadcam::qdGeometryEvaluator
{
namespace
{
using Verifier::Math::Epsilon;

template <class T>
bool IsInRange(T parameter)
{
    // A slight overshoot from rounding still counts as inside; NaN doesn't.
    return -Epsilon<T>() <= parameter && parameter <= 1 + Epsilon<T>();
}

template <class T>
void CheckLength(const qd2dGeometry<T>& geometry)
{
    misc::Require(geometry.GetLength() != 0,
        "cadcam::qdGeometryEvaluator::GetPointFromParameter: Impossible to evaluate zero-length geometry.");
}

/// Turns the point about the centre; the angle is in degrees. The result is exactly the point for no angle.
template <class T>
qdTPoint2d<T> Rotate(const qdTPoint2d<T>& point, const qdTPoint2d<T>& center, T angle)
{
    const double radians = std::numbers::pi_v<T> / 180 * angle;
    const T cosine = static_cast<T>(MATH::Cos(radians));
    const T sine = static_cast<T>(MATH::Sin(radians));
    const qdTPoint2d<T> arm = point - center;
    // Adds the shift, turned arm minus arm, to the point. For (3, 1) turned by 90 degrees about
    // (1, 1) the arm (2, 0) becomes (0, 2), the shift is (-2, 2) and the result (1, 3). For angle
    // 0 the shift cancels to zero, where adding the centre back could round.
    return qdTPoint2d<T>{arm.x * cosine - arm.y * sine, arm.y * cosine + arm.x * sine} - arm + point;
}
} // namespace

template <class T>
qdTPoint2d<T> GetPointFromParameter(const qd2dGeometry<T>& geometry, std::type_identity_t<T> parameter)
{
    // Comes before the tests for 0 and 1, so a curve without length throws even at its ends.
    CheckLength(geometry);
    if (parameter == 0)
        return geometry.GetStartPoint();
    if (parameter == 1)
        return geometry.GetEndPoint();
    // VisitPlace would silently clamp such a parameter to an end of a polyline or contour. Lines
    // and arcs pass, since they can be extended.
    if (!IsInRange(parameter) &&
        (dynamic_cast<const qd2dPolyLine<T>*>(&geometry) || dynamic_cast<const qd2dContour<T>*>(&geometry)))
        misc::ThrowException("cadcam::qdGeometryEvaluator::GetPointFromParameter: Param should be within [0, 1] range");
    qdTPoint2d<T> point;
    // A line or arc arrives with its own type, so its own overload is chosen and not this one
    // again.
    VisitPlace(geometry, parameter, [&](const auto& piece, T along) { point = GetPointFromParameter(piece, along); });
    return point;
}

template <class T>
qdTPoint2d<T> GetPointFromParameter(const qd2dLine<T>& line, std::type_identity_t<T> parameter)
{
    // Only going beyond the ends needs a length; within the range, coinciding ends just blend into
    // themselves.
    if (!IsInRange(parameter))
        CheckLength(line);
    // For x from 2 to 10, parameter 0.25 gives 1.5 + 2.5 = 4, and -0.5 gives 3 - 5 = -2.
    return (1 - parameter) * line.GetStartPoint() + parameter * line.GetEndPoint();
}

/// Starts from the nearer end, so that the result meets both.
template <class T>
qdTPoint2d<T> GetPointFromParameter(const qd2dArc<T>& arc, std::type_identity_t<T> parameter)
{
    if (!IsInRange(parameter))
        CheckLength(arc);
    if (parameter == 0)
        return arc.GetStartPoint();
    if (parameter == 1)
        return arc.GetEndPoint();
    if (parameter < T(0.5))
        return Rotate<T>(arc.GetStartPoint(), arc.GetCenter(), arc.GetSweepAngle() * parameter);
    // With a sweep of 90 degrees, 0.75 turns the end point back by 22.5, while 0.25 turned the
    // start point on by 22.5.
    return Rotate<T>(arc.GetEndPoint(), arc.GetCenter(), -(arc.GetSweepAngle() * (1 - parameter)));
}

template <class T>
T GetParameterFromPoint(const qd2dGeometry<T>& geometry, const qdTPoint2d<T>& point)
{
    misc::Require(geometry.GetLength() != 0,
        "cadcam::qdGeometryEvaluator::GetParameterFromPoint: Impossible to evaluate zero-length geometry.");
    T parameter;
    // Sets the parameter only when it returns true, so the uninitialised variable isn't read
    // otherwise.
    if (GetEndPointParameter(geometry, point, parameter))
        return parameter;
    misc::Require(IsPointOnGeometry(geometry, point, Epsilon<T>()),
        "cadcam::qdGeometryEvaluator::GetParameterFromPoint: Point is not on the given geometry.");
    // A point slightly beside the curve, within the tolerance, gets the parameter of its nearest
    // place.
    return qdMinSquaredDistance::CalculateFoot(point, geometry).parameter;
}

template <class T>
bool IsPointOnGeometry(const qd2dGeometry<T>& geometry, const qdTPoint2d<T>& point, std::type_identity_t<T> tolerance)
{
    // A tolerance of 0.001 at (200, -500) becomes 0.5. It is squared below because the distance
    // is.
    const T scaled = tolerance * std::max({T(1), std::abs(point.x), std::abs(point.y)});
    return qdMinSquaredDistance::Calculate(point, geometry) <= scaled * scaled;
}

template <class T>
bool GetEndPointParameter(const qd2dGeometry<T>& geometry, const qdTPoint2d<T>& point, T& parameter)
{
    const bool isStart = point == geometry.GetStartPoint();
    if (!isStart && point != geometry.GetEndPoint())
        return false;
    parameter = isStart ? 0 : 1;
    return true;
}

template <class T>
T GetProjectionPointParameter(const qdTPoint2d<T>& a, const qdTPoint2d<T>& b, const qdTPoint2d<T>& point)
{
    const qdTPoint2d<T> direction = b - a;
    const T squaredLength = Dot(direction, direction);
    // Not clamped: for a = (0, 0), b = (4, 0) and the point (6, 3) this is 24 / 16 = 1.5.
    return squaredLength == 0 ? 0 : Dot(point - a, direction) / squaredLength;
}

template <class T>
T GetProjectionPointParameter(const qd2dLine<T>& line, const qdTPoint2d<T>& point)
{
    return GetProjectionPointParameter(line.GetStartPoint(), line.GetEndPoint(), point);
}

template <class T>
T GetProjectionPointParameter(const qd2dArc<T>& arc, const qdTPoint2d<T>& point)
{
    misc::Require(arc.GetLength() != 0,
        "cadcam::qdGeometryEvaluator::GetProjectionPointParameter: Impossible to evaluate zero-length geometry.");
    T parameter;
    // Gives the arc's end exactly 1, which the angles below could miss by rounding.
    if (GetEndPointParameter(arc, point, parameter))
        return parameter;

    // From the start point itself, which needn't lie exactly at the start angle.
    const T turn = GetPolarAngleDeg(point - arc.GetCenter()) - GetPolarAngleDeg(arc.GetStartPoint() - arc.GetCenter());
    // A counter-clockwise arc of 60 degrees starting at 350, with the point at 20: the turn wraps
    // to 30 and gives 0.5. Clockwise travel flips the sign first, so that turning along the arc
    // counts as positive.
    return FlooredRemainder<T>(arc.IsClockwise() ? -turn : turn, 360) / std::abs(arc.GetSweepAngle());
}

template <class T>
qdTPoint2d<T> GetProjectionPoint(const qd2dLine<T>& line, const qdTPoint2d<T>& point)
{
    return line.GetStartPoint() +
           (line.GetEndPoint() - line.GetStartPoint()) * GetProjectionPointParameter(line, point);
}

// The bodies are visible only here, so a template added to the header needs an entry in this list,
// or its callers won't link.
#define QD_INSTANTIATE(T)                                                                                              \
    template qdTPoint2d<T> GetPointFromParameter(const qd2dGeometry<T>&, T);                                           \
    template T GetParameterFromPoint(const qd2dGeometry<T>&, const qdTPoint2d<T>&);                                    \
    template qdTPoint2d<T> GetPointFromParameter(const qd2dLine<T>&, T);                                               \
    template qdTPoint2d<T> GetPointFromParameter(const qd2dArc<T>&, T);                                                \
    template bool IsPointOnGeometry(const qd2dGeometry<T>&, const qdTPoint2d<T>&, T);                                  \
    template bool GetEndPointParameter(const qd2dGeometry<T>&, const qdTPoint2d<T>&, T&);                              \
    template T GetProjectionPointParameter(const qdTPoint2d<T>&, const qdTPoint2d<T>&, const qdTPoint2d<T>&);          \
    template T GetProjectionPointParameter(const qd2dLine<T>&, const qdTPoint2d<T>&);                                  \
    template T GetProjectionPointParameter(const qd2dArc<T>&, const qdTPoint2d<T>&);                                   \
    template qdTPoint2d<T> GetProjectionPoint(const qd2dLine<T>&, const qdTPoint2d<T>&);

QD_INSTANTIATE(float)
QD_INSTANTIATE(double)
#undef QD_INSTANTIATE
} // namespace cadcam::qdGeometryEvaluator
