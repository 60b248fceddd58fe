/*
 * Sets up three perpendicular unit vectors for a turning axis, from a coordinate axis or from a
 * position and a free direction.
 */
#include "qdVerifierCore/src/turning/qdvSpindleAxis.h"

#include "foundation/qdException.h"
#include "foundation/qdcadcamException.h"

namespace Verifier
{
namespace
{
using Vector = qdvSpindleAxis::Vector;

Vector MakeUnitVector(int axis)
{
    Vector vector;
    // The remainder wraps round: for axis 2, the constructor's 2, 3 and 4 set components 2, 0 and
    // 1.
    vector[axis % 3] = 1;
    return vector;
}
} // namespace

qdvSpindleAxis::qdvSpindleAxis(VerifierUtil::TurningRotaryAxis axis)
{
    if (axis < VerifierUtil::X_AXIS || axis > VerifierUtil::Z_AXIS)
        misc::ThrowException("Unknown turning axis!");
    m_along = MakeUnitVector(axis);
    m_across = MakeUnitVector(axis + 1);
    m_beside = MakeUnitVector(axis + 2);
}

qdvSpindleAxis::qdvSpindleAxis(const Vector& position, const Vector& direction) : m_origin(position)
{
    constexpr std::uint32_t kNullVector = 2189;
    m_along = Normalized(direction);
    // Checked before the other two vectors are derived from this one.
    if (m_along == Vector{})
        throw qdcadcamException(kNullVector);
    m_across = m_along.GetUnitOrthogonal();
    m_beside = Cross(m_along, m_across);
}
} // namespace Verifier
