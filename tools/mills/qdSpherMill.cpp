/*
 * Builds ball mills with or without an explicit shoulder, handing the dimensions to the base
 * class. The corner isn't set here, as the class derives it from the diameter.
 */
#include "tools/mills/qdSpherMill.h"

namespace cadcam
{
qdSpherMill::qdSpherMill()
    : qdToolKind(10, MakeDefaultHolder(6), 25, MakeDefaultArbor({{5, 0}, {6, 10}}), 40, Units::Metric)
{
}

qdSpherMill::qdSpherMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, units)
{
    // A ball without a diameter would have a corner radius of 0.
    RequireDiameter();
}

qdSpherMill::qdSpherMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, const Shoulder& shoulder, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
{
    RequireDiameter();
}
} // namespace cadcam
