/*
 * Stores a countersink's corner and tip angle, then checks them together with the diameter and the
 * shoulder length.
 */
#include "tools/drills/qdCSink.h"

#include "qdverifiermath/qdcadcamError.h"
#include "tools/revolved/qdRevolvedToolChecks.h"

namespace cadcam
{
qdCSink::qdCSink(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double cornerRadius, qdCornerRadiusType cornerRadiusType, double tipAngle,
    const Shoulder& shoulder, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
{
    // The members are set first because the check below reads them, not the arguments.
    SetCorner(cornerRadius, cornerRadiusType);
    m_tipAngle = tipAngle;
    CheckTool(Error::InvalidCounterSink,
        [this]
        {
            NormalizeCorner(m_cornerRadiusType, m_cornerRadius, 0);
            qdRevolvedToolChecks::CheckTipAngle(m_tipAngle);
            qdRevolvedToolChecks::CheckCornerFitsDiameter(m_cornerRadius, GetToolDiameter());
            // The angle is checked before the height that depends on it: a point 10 wide at 90
            // degrees is 5 high.
            qdRevolvedToolChecks::CheckTipHeight(GetToolDiameter(), m_tipAngle, GetShoulderLength());
            ValidateNonZeroDiameter(GetToolDiameter());
        });
}
} // namespace cadcam
