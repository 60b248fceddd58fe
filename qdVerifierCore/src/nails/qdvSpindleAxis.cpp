/*
 * Builds three orthogonal unit vectors in right-handed order, one along a turning axis and two
 * across it, onto which the header's conversions project points and from which they rebuild them.
 */
#include "qdVerifierCore/src/nails/qdvSpindleAxis.h"

#include "foundation/Require.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
namespace
{
using Vector = qdvSpindleAxis::Vector;

Vector MakeUnitVector(int axis)
{
    Vector vector;
    vector[axis % 3] = 1;
    return vector;
}
} // namespace

qdvSpindleAxis::qdvSpindleAxis(VerifierUtil::TurningRotaryAxis axis)
{
    misc::Require(axis >= VerifierUtil::X_AXIS && axis <= VerifierUtil::Z_AXIS, "Unknown turning axis!");
    m_along = MakeUnitVector(axis);
    // The remainder in MakeUnitVector makes the order cyclic: an axis of value 1 gives y, z and x.
    m_across = MakeUnitVector(axis + 1);
    m_beside = MakeUnitVector(axis + 2);
}

qdvSpindleAxis::qdvSpindleAxis(const Vector& position, const Vector& direction) : m_origin(position)
{
    m_along = Normalized(direction);
    if (m_along == Vector{})
        throw qdcadcamException(qdcadcamError::NullVector);
    m_across = m_along.GetUnitOrthogonal();
    m_beside = Cross(m_along, m_across);
}

geom::TAlignedBox3<float> qdvSpindleAxis::GetBoxAroundCylinder(double first, double last, double radius) const
{
    const Vector from = m_origin + m_along * first;
    const Vector to = m_origin + m_along * last;
    Vector lowest;
    Vector highest;
    for (int i = 0; i < 3; ++i)
    {
        // A disc across the axis reaches less far the more the axis leans towards a coordinate:
        // m_along (0.6, 0.8, 0) and radius 10 give 8, 6 and 10. Rounding can lift a square just
        // above 1; std::max keeps the root from becoming NaN.
        const double reach = radius * std::sqrt(std::max(1 - m_along[i] * m_along[i], 0.0));
        lowest[i] = std::min(from[i], to[i]) - reach;
        highest[i] = std::max(from[i], to[i]) + reach;
    }
    return {cadcam::qdTPoint3d<float>(lowest), cadcam::qdTPoint3d<float>(highest)};
}
} // namespace Verifier
