/*
 * Builds the mill from the common dimensions, which go to the base class, and a corner radius
 * stored before RequireDiameter runs.
 */
#include "tools/mills/qdRadMill.h"

namespace cadcam
{
qdRadMill::qdRadMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double cornerRadius, const Shoulder& shoulder, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
{
    m_cornerRadius = cornerRadius;
    RequireDiameter();
}
} // namespace cadcam
