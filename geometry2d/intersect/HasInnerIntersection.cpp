#include "geometry2d/intersect/HasInnerIntersection.h"

#include "geometry2d/intersect/qd2dIntersections.h"
#include "geometry2d/measure/qdScaleCalculator.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>

namespace cadcam
{
template <class T>
bool HasInnerIntersection(const qd2dGeometry<T>& a, const qd2dGeometry<T>& b)
{
    constexpr std::size_t kOverlap = 4; // each end lies on both
    const T lengthA = a.GetLength();
    const T lengthB = b.GetLength();
    if (lengthA == 0 || lengthB == 0)
        return false;

    const auto results = IntersectGeometries(a, b);
    const T tolerance =
        Verifier::Math::Epsilon<T>() * std::max(qdScaleCalculator<T>::GetScale(a), qdScaleCalculator<T>::GetScale(b));
    const auto isInner = [tolerance](T parameter, T length)
    { return parameter > tolerance / length && parameter < 1 - tolerance / length; };
    return results.size() >= kOverlap ||
           std::ranges::any_of(results, [&](const auto& result)
               { return isInner(result.m_firstParam, lengthA) || isInner(result.m_secondParam, lengthB); });
}

template bool HasInnerIntersection(const qd2dGeometry<float>&, const qd2dGeometry<float>&);
template bool HasInnerIntersection(const qd2dGeometry<double>&, const qd2dGeometry<double>&);
} // namespace cadcam
