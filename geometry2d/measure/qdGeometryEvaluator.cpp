#include "geometry2d/measure/qdGeometryEvaluator.h"

#include "foundation/qdException.h"
#include "qdverifiermath/MATH.h"

#include <numbers>

namespace cadcam::qdGeometryEvaluator
{
namespace
{
/// Parameters may lie this far outside their range.
template <class T>
constexpr T kSlack = std::is_same_v<T, float> ? T(1e-6) : T(1e-12);

template <class T>
void CheckLength(const qd2dGeometry<T>& geometry, T parameter)
{
    const bool isInRange = -kSlack<T> <= parameter && parameter <= 1 + kSlack<T>;
    if (!isInRange && geometry.GetLength() == 0)
        misc::ThrowException(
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
    return qdTPoint2d<T>{arm.x * cosine - arm.y * sine, arm.y * cosine + arm.x * sine} - arm + point;
}
} // namespace

template <class T>
qdTPoint2d<T> GetPointFromParameter(const qd2dLine<T>& line, std::type_identity_t<T> parameter)
{
    CheckLength(line, parameter);
    return (1 - parameter) * line.GetStartPoint() + parameter * line.GetEndPoint();
}

/// Starts from the nearer end, so that the result meets both.
template <class T>
qdTPoint2d<T> GetPointFromParameter(const qd2dArc<T>& arc, std::type_identity_t<T> parameter)
{
    CheckLength(arc, parameter);
    if (parameter == 0)
        return arc.GetStartPoint();
    if (parameter == 1)
        return arc.GetEndPoint();
    if (parameter < T(0.5))
        return Rotate<T>(arc.GetStartPoint(), arc.GetCenter(), arc.GetSweepAngle() * parameter);
    return Rotate<T>(arc.GetEndPoint(), arc.GetCenter(), -(arc.GetSweepAngle() * (1 - parameter)));
}

template qdTPoint2d<float> GetPointFromParameter(const qd2dLine<float>&, float);
template qdTPoint2d<double> GetPointFromParameter(const qd2dLine<double>&, double);
template qdTPoint2d<float> GetPointFromParameter(const qd2dArc<float>&, float);
template qdTPoint2d<double> GetPointFromParameter(const qd2dArc<double>&, double);
} // namespace cadcam::qdGeometryEvaluator
