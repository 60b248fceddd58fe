#include "qdverifiermath/TVector3.h"

#include "qdverifiermath/Normalize.h"

#include <cmath>

namespace
{
/// A vector turned by a quarter within the plane of its two largest components.
template <class T>
struct QuarterTurn
{
    cadcam::qdTPoint3d<T> turned;
    cadcam::qdTPoint3d<T> smallestAxis;
    T square;   ///< the squared length of the turned vector
    T leftOver; ///< the square of the smallest component, which isn't in it
};

template <class T>
QuarterTurn<T> TurnInLargestPlane(const cadcam::qdTPoint3d<T>& v)
{
    const T xx = v.x * v.x;
    const T yy = v.y * v.y;
    const T zz = v.z * v.z;
    if (yy >= xx && zz >= xx)
        return {{0, v.z, -v.y}, {1, 0, 0}, yy + zz, xx};
    if (xx >= yy && zz >= yy)
        return {{-v.z, 0, v.x}, {0, 1, 0}, xx + zz, yy};
    return {{v.y, -v.x, 0}, {0, 0, 1}, xx + yy, zz};
}
} // namespace

namespace cadcam
{
template <class T>
qdTPoint3d<T> qdTPoint3d<T>::GetUnitOrthogonal() const
{
    const QuarterTurn<T> quarter = TurnInLargestPlane(*this);
    return quarter.square > Verifier::Math::Epsilon<T>() ? quarter.turned / std::sqrt(quarter.square)
                                                         : quarter.smallestAxis;
}

template <class T>
qdTPoint3d<T> qdTPoint3d<T>::GetOrthogonal() const
{
    const QuarterTurn<T> quarter = TurnInLargestPlane(*this);
    return quarter.square > Verifier::Math::Epsilon<T>()
               ? quarter.turned * std::sqrt(quarter.leftOver / quarter.square + 1)
               : quarter.smallestAxis * Length(*this);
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
    TVector3<T> from = a - axis * Dot(a, axis);
    TVector3<T> to = b - axis * Dot(b, axis);
    if (NormalizeOrDefaultLength(from) == 0 || NormalizeOrDefaultLength(to) == 0)
        return 0;
    TVector3<T> side = Cross(axis, from);
    NormalizeOrDefault(side);
    return std::atan2(Dot(side, to), Dot(from, to));
}

AxisAngle AxisAngleBetween(const TVector3<double>& from, const TVector3<double>& to)
{
    const TVector3<double> axis = Cross(from, to);
    const double sine = Length(axis);
    return {sine > Math::Epsilon<double>() ? axis / sine : from.GetUnitOrthogonal(), std::atan2(sine, Dot(from, to))};
}

bool AreDirectionsClose(const TVector3<double>& a, const TVector3<double>& b, double cosine)
{
    return Dot(cadcam::Normalize(a), cadcam::Normalize(b)) > cosine;
}

template <class T>
T RoundToMultiple(T value, T step)
{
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
    // In double, since the differences lose nearly all digits of a float where the components are nearly equal.
    const TVector3<double> d(direction);
    const TVector3<double> v =
        Normalized(TVector3<double>{d.z * d.z - d.x * d.y, d.x * d.x - d.y * d.z, d.y * d.y - d.x * d.z});
    return TVector3<T>(v == TVector3<double>{} ? Normalized(TVector3<double>{d.z, 0, -d.x}) : v);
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
