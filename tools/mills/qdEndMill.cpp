/*
 * Builds end mills with or without an explicit shoulder; both constructors with arguments leave
 * the dimensions to the base class and add only the demand for a diameter.
 */
#include "tools/mills/qdEndMill.h"

namespace cadcam
{
qdEndMill::qdEndMill()
    : qdToolKind(10, MakeDefaultHolder(6), 20, MakeDefaultArbor({{5, 0}, {6, 10}}), 40, Units::Metric)
{
}

qdEndMill::qdEndMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, units)
{
    // Needs the base class built, since the diameter is kept there.
    RequireDiameter();
}

qdEndMill::qdEndMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, const Shoulder& shoulder, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
{
    RequireDiameter();
}
} // namespace cadcam
