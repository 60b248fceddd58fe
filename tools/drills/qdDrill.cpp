/*
 * Builds drills, either with ready metric sizes or from given values that are checked once they
 * are stored.
 */
#include "tools/drills/qdDrill.h"

#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/revolved/qdRevolvedToolChecks.h"

namespace cadcam
{
// The base takes the flute length, 50, before the shoulder length, 80; the tip angle stays at its
// default.
qdDrill::qdDrill() : qdToolKind(8, MakeDefaultHolder(6), 50, MakeDefaultArbor({{5, 0}, {6, 10}}), 80, Units::Metric) {}

qdDrill::qdDrill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double tipAngle, const Shoulder& shoulder, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
{
    m_tipAngle = tipAngle;
    CheckTool(Error::InvalidDrill,
        [this]
        {
            // An angle of 180 degrees, a flat end, is allowed; one near 0 would make the point
            // endlessly long.
            CheckToolValue(m_tipAngle > kRounding && m_tipAngle <= 180, Error::InvalidDrillTipAngle);
            qdRevolvedToolChecks::CheckTipHeight(GetToolDiameter(), m_tipAngle, GetShoulderLength());
            ValidateNonZeroDiameter(GetToolDiameter());
        });
}
} // namespace cadcam
