/*
 * Stores a spot drill's tip angle and checks it against the diameter and the shoulder length.
 */
#include "tools/drills/qdSpotDrill.h"

#include "qdverifiermath/qdcadcamError.h"
#include "tools/revolved/qdRevolvedToolChecks.h"

namespace cadcam
{
qdSpotDrill::qdSpotDrill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double tipAngle, const Shoulder& shoulder, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
{
    m_tipAngle = tipAngle;
    // The lambda reads the member, so the angle has to be stored before this call.
    CheckTool(Error::InvalidSpotDrill,
        [this]
        {
            qdRevolvedToolChecks::CheckTipAngle(m_tipAngle);
            // This check takes the angle as input, so the angle's own check comes first.
            qdRevolvedToolChecks::CheckTipHeight(GetToolDiameter(), m_tipAngle, GetShoulderLength());
            ValidateNonZeroDiameter(GetToolDiameter());
        });
}
} // namespace cadcam
