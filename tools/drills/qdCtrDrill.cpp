/*
 * Builds a centre drill from its angles and its pilot, deriving the pilot from the tool diameter
 * when none is given.
 */
#include "tools/drills/qdCtrDrill.h"

#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/revolved/qdRevolvedToolChecks.h"

namespace cadcam
{
// For a tool diameter of 9 the pilot is 6 wide and 4.5 long. The full constructor does the checks,
// so derived values pass through them too.
qdCtrDrill::qdCtrDrill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double tipAngle, double shoulderAngle, const Shoulder& shoulder, Units units)
    : qdCtrDrill(toolDiameter, holder, shoulderLength, fluteLength, arbor, tipAngle, shoulderAngle,
          2 * toolDiameter / 3, toolDiameter / 2, shoulder, units)
{
}

qdCtrDrill::qdCtrDrill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double tipAngle, double shoulderAngle, double pilotDiameter, double pilotLength,
    const Shoulder& shoulder, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
{
    m_tipAngle = tipAngle;
    m_shoulderAngle = shoulderAngle;
    m_pilotDiameter = pilotDiameter;
    m_pilotLength = pilotLength;
    CheckTool(Error::InvalidCenterDrill,
        [this]
        {
            qdRevolvedToolChecks::CheckTipAngle(m_tipAngle);
            qdRevolvedToolChecks::CheckTipHeight(GetToolDiameter(), m_tipAngle, GetShoulderLength());
            // Both limits are allowed; at 180 degrees the cone above the pilot is a flat step.
            CheckToolValue(m_shoulderAngle >= 1 && m_shoulderAngle <= 180, Error::InvalidShoulderAngle);
            ValidateNonZeroDiameter(GetToolDiameter());
            // The pilot may be as wide as the tool or have no width; both limits give way by the
            // rounding.
            CheckToolValue(m_pilotDiameter >= -kRounding && m_pilotDiameter <= GetToolDiameter() + kRounding,
                Error::InvalidPilotDiameter);
        });
}
} // namespace cadcam
