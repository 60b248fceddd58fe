/*
 * Keeps the shape as given and derives the bounding box of its body from width, cone and ramp.
 */
#include "tools/shaped/qdSpeedShapeTool.h"

#include "qdverifiermath/MATH.h"

namespace cadcam
{
qdSpeedShapeTool::qdSpeedShapeTool(
    const qdHolderDefinition<double>& holder, const qdArborDefinition<double>& arbor, const Shape& shape, Units units)
    : qdToolKind(holder, arbor, units), m_shape(shape)
{
}

qd3dBoundingBox<double> qdSpeedShapeTool::GetBoundingBox(std::uint32_t partMask) const
{
    // The sides lean outwards, so the top is widest: width 10, height 20 and 45° give 20 + 5 = 25.
    const double halfWidth =
        MATH::SinDeg(m_shape.conicAngle) / MATH::CosDeg(m_shape.conicAngle) * m_shape.conicLength + m_shape.width / 2;
    const qd3dBoundingBox<double> body(
        {-MATH::CosDeg(m_shape.rampAngle) * m_shape.width, -halfWidth, 0}, {0, halfWidth, m_shape.conicLength});
    return GetBoundingBoxOnBody(body, partMask);
}
} // namespace cadcam
