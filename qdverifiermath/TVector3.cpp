/*
 * Computes perpendiculars, angles and roundings of space vectors, and settles what comes out when
 * a vector is too short or two are parallel. Normalisation reports a short vector by returning 0,
 * which the signed angle relies on. Perpendiculars come in two kinds: `GetUnitOrthogonal` picks an
 * axis by the smallest component, while `AnyPerpendicular` uses one cyclic formula with a
 * fallback.
 */
#include "qdverifiermath/TVector3.h"

#include "qdverifiermath/Normalize.h"

#include <cmath>

namespace cadcam
{
/// A quarter turn within the plane of the two largest components.
template <class T>
qdTPoint3d<T> qdTPoint3d<T>::GetUnitOrthogonal() const
{
    const T xx = x * x;
    const T yy = y * y;
    const T zz = z * z;
    qdTPoint3d smallestAxis;
    // Equal components favour x, then y. For (1, 2, 3) the axis is x, and the cross product (0, 3,
    // -2) swaps the two larger components and negates one.
    smallestAxis[yy >= xx && zz >= xx ? 0 : xx >= yy && zz >= yy ? 1 : 2] = 1;
    const qdTPoint3d turned = Cross(*this, smallestAxis);
    const T square = Dot(turned, turned);
    // The threshold applies to the square, so in float the turned vector must be longer than
    // 0.001. The null vector gives the x axis.
    return square > Verifier::Math::Epsilon<T>() ? turned / std::sqrt(square) : smallestAxis;
}

template <class T>
qdTPoint3d<T> qdTPoint3d<T>::GetOrthogonal() const
{
    return GetUnitOrthogonal() * Length(*this);
}

template qdTPoint3d<float> qdTPoint3d<float>::GetUnitOrthogonal() const;
template qdTPoint3d<double> qdTPoint3d<double>::GetUnitOrthogonal() const;
template qdTPoint3d<float> qdTPoint3d<float>::GetOrthogonal() const;
template qdTPoint3d<double> qdTPoint3d<double>::GetOrthogonal() const;
} // namespace cadcam

namespace Verifier::math
{
template <class T>
T NormalizeOrDefaultLength(TVector3<T>& v, std::type_identity_t<T> threshold)
{
    const T length = Length(v);
    // A length that is not a number also ends in the default.
    if (length > threshold)
    {
        v *= 1 / length;
        return length;
    }
    const T component = 1 / std::sqrt(T(3));
    v = {component, component, component};
    return 0;
}

template <class T>
TVector3<T>& NormalizeOrDefault(TVector3<T>& v, std::type_identity_t<T> threshold)
{
    NormalizeOrDefaultLength(v, threshold);
    return v;
}

template <class T>
T SignedAngleAroundAxis(const TVector3<T>& a, const TVector3<T>& b, const TVector3<T>& axis)
{
    // Without their parts along the axis, both vectors lie in the plane of the turn.
    TVector3<T> from = a - axis * Dot(a, axis);
    TVector3<T> to = b - axis * Dot(b, axis);
    if (NormalizeOrDefaultLength(from) == 0 || NormalizeOrDefaultLength(to) == 0)
        return 0;
    TVector3<T> side = Cross(axis, from);
    NormalizeOrDefault(side);
    // With axis z, a = x and b = y, `side` is y and atan2(1, 0) gives π/2.
    return std::atan2(Dot(side, to), Dot(from, to));
}

AxisAngle AxisAngleBetween(const TVector3<double>& from, const TVector3<double>& to)
{
    const TVector3<double> axis = Cross(from, to);
    const double sine = Length(axis);
    // A sine near 0 means equal or opposite vectors, whose cross product has no usable direction.
    // The arc tangent still tells 0 from π by the sign of the dot product.
    return {sine > Math::Epsilon<double>() ? axis / sine : from.GetUnitOrthogonal(), std::atan2(sine, Dot(from, to))};
}

bool AreDirectionsClose(const TVector3<double>& a, const TVector3<double>& b, double cosine)
{
    return Dot(cadcam::Normalize(a), cadcam::Normalize(b)) > cosine;
}

template <class T>
T RoundToMultiple(T value, T step)
{
    // 7.3 in steps of 0.5 is 14.6 steps, rounded to 15, thus 7.5.
    return std::round(value / step) * step;
}

TVector3<float> RoundNearZeroComponents(const TVector3<float>& v, float threshold)
{
    constexpr float kStep = 1e-9f;
    const auto round = [threshold](float x) { return std::abs(x) <= threshold ? RoundToMultiple(x, kStep) : x; };
    return {round(v.x), round(v.y), round(v.z)};
}

template <class T>
TVector3<T> AnyPerpendicular(const TVector3<T>& direction)
{
    constexpr double kTooShort = 1e-6; // the components are nearly equal then
    // In double, since the differences lose nearly all digits of a float where the components are nearly equal.
    const TVector3<double> d(direction);
    // Vanishes only where all components are equal. (0, 0, 1) gives (1, 0, 0); (1, 1, 1) needs the
    // fallback, which is (z, 0, -x) before normalising.
    const TVector3<double> v = Cross({d.y, d.z, d.x}, d);
    return TVector3<T>(Normalized(Length(v) > kTooShort ? v : Cross({0, 1, 0}, d)));
}

template float NormalizeOrDefaultLength(TVector3<float>&, float);
template double NormalizeOrDefaultLength(TVector3<double>&, double);
template TVector3<float>& NormalizeOrDefault(TVector3<float>&, float);
template TVector3<double>& NormalizeOrDefault(TVector3<double>&, double);
template float SignedAngleAroundAxis(const TVector3<float>&, const TVector3<float>&, const TVector3<float>&);
template double SignedAngleAroundAxis(const TVector3<double>&, const TVector3<double>&, const TVector3<double>&);
template float RoundToMultiple(float, float);
template double RoundToMultiple(double, double);
template TVector3<float> AnyPerpendicular(const TVector3<float>&);
template TVector3<double> AnyPerpendicular(const TVector3<double>&);
} // namespace Verifier::math
