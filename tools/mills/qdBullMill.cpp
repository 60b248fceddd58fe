/*
 * Builds a flat mill with rounded corners and rejects corners that don't suit its diameter. The
 * base class takes the common dimensions, SetCorner stores the radius, and the checks then read it
 * back from the members.
 */
#include "tools/mills/qdBullMill.h"

#include "qdverifiermath/qdcadcamError.h"
#include "tools/revolved/qdRevolvedToolChecks.h"

namespace cadcam
{
qdBullMill::qdBullMill()
    : qdToolKind(10, MakeDefaultHolder(6), 25, MakeDefaultArbor({{5, 0}, {6, 10}}), 40, Units::Metric)
{
    SetCorner(2, qdCornerRadiusType::Corner);
}

qdBullMill::qdBullMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double cornerRadius, const Shoulder& shoulder, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
{
    // Has to come before CheckTool, whose checks read m_cornerRadius.
    SetCorner(cornerRadius, qdCornerRadiusType::Corner);
    CheckTool(Error::InvalidBullMill,
        [this]
        {
            qdRevolvedToolChecks::CheckCornerRadius(m_cornerRadius);
            ValidateNonZeroDiameter(GetToolDiameter());
            qdRevolvedToolChecks::CheckCornerFitsDiameter(m_cornerRadius, GetToolDiameter());
        });
}
} // namespace cadcam
