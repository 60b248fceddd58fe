#include "geometry2d/intersect/HasInnerIntersection.h"

#include "geometry2d/intersect/qd2dIntersections.h"
#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "geometry2d/measure/qdScaleCalculator.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
/// Whether two curves meet only because they share the ends next to that place. Curves that touch at their joint run so
/// close to each other there that rounding lets them meet far along them; until then, no more than rounding parts them.
template <class T>
bool IsAtJoint(
    const qd2dGeometry<T>& a, const qd2dGeometry<T>& b, const qd2dIntersectionResult<T>& meeting, T tolerance)
{
    const auto areClose = [&](T onA, T onB)
    {
        using qdGeometryEvaluator::GetPointFromParameter;
        return Length(GetPointFromParameter(a, onA) - GetPointFromParameter(b, onB)) <= 2 * tolerance; // both are off
    };
    const T endOfA = std::round(meeting.m_firstParam);
    const T endOfB = std::round(meeting.m_secondParam);
    return areClose(endOfA, endOfB) &&
           areClose((endOfA + meeting.m_firstParam) / 2, (endOfB + meeting.m_secondParam) / 2);
}
} // namespace

template <class T>
bool HasInnerIntersection(const qd2dGeometry<T>& a, const qd2dGeometry<T>& b)
{
    constexpr std::size_t kOverlap = 4; // each end lies on both
    if (a.GetLength() == 0 || b.GetLength() == 0)
        return false;

    const auto results = IntersectGeometries(a, b);
    const T tolerance =
        Verifier::Math::Epsilon<T>() * std::max(qdScaleCalculator<T>::GetScale(a), qdScaleCalculator<T>::GetScale(b));
    return results.size() >= kOverlap ||
           !std::ranges::all_of(results, [&](const auto& result) { return IsAtJoint(a, b, result, tolerance); });
}

template bool HasInnerIntersection(const qd2dGeometry<float>&, const qd2dGeometry<float>&);
template bool HasInnerIntersection(const qd2dGeometry<double>&, const qd2dGeometry<double>&);
} // namespace cadcam
