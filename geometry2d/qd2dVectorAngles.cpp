#include "geometry2d/qd2dVectorAngles.h"

#include "foundation/qdException.h"
#include "qdverifiermath/MATH.h"

#include <cmath>
#include <numbers>
#include <type_traits>

namespace cadcam
{
template <class T>
T GetPolarAngleDeg(const qdTPoint2d<T>& v)
{
    constexpr T kDegreesPerRadian = T(57.29577951308232);
    return FlooredRemainder<T>(MATH::Atan2(v.y, v.x) * kDegreesPerRadian, 360);
}

template <class T>
T GetAngleThroughInnerPoint(const qdTPoint2d<T>& start, const qdTPoint2d<T>& inner, const qdTPoint2d<T>& end)
{
    constexpr T kEpsilon = std::is_same_v<T, float> ? T(1e-6) : T(1e-12);
    constexpr T kFullTurn = 2 * std::numbers::pi_v<T>;

    if (Length(start - inner) <= kEpsilon || Length(end - inner) <= kEpsilon)
        misc::ThrowException("Inner point is equal with start point or end point.");
    if (Length(start - end) <= kEpsilon)
        return kFullTurn;

    const T cosine = Dot(Normalized(start), Normalized(end));
    if (std::abs(cosine - 1) <= kEpsilon)
        return kFullTurn;
    if (std::abs(cosine + 1) <= kEpsilon)
        return std::numbers::pi_v<T>;

    const T side = Cross(start, end) < 0 ? T(-1) : T(1);
    const T toInner = MATH::Atan2(Cross(start, inner) * side, Dot(start, inner));
    const T toEnd = MATH::Atan2(Cross(inner, end) * side, Dot(inner, end));
    const T turn = std::abs(toInner + toEnd);
    return toInner * toEnd < 0 ? kFullTurn - turn : turn;
}

template float GetPolarAngleDeg(const qdTPoint2d<float>&);
template double GetPolarAngleDeg(const qdTPoint2d<double>&);
template float GetAngleThroughInnerPoint(const qdTPoint2d<float>&, const qdTPoint2d<float>&, const qdTPoint2d<float>&);
template double GetAngleThroughInnerPoint(
    const qdTPoint2d<double>&, const qdTPoint2d<double>&, const qdTPoint2d<double>&);
} // namespace cadcam
