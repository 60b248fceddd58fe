/*
 * Hands the values to the base, which wants the flute length before the shoulder length, and then
 * demands a diameter.
 */
#include "tools/drills/qdCntrBore.h"

namespace cadcam
{
qdCntrBore::qdCntrBore(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, const Shoulder& shoulder, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
{
    RequireDiameter();
}
} // namespace cadcam
