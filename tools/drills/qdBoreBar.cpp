/*
 * Stores the values of a boring bar and then checks them, among them whether the flank has room to
 * lean over the flute length.
 */
#include "tools/drills/qdBoreBar.h"

#include "qdverifiermath/MATH.h"
#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/revolved/qdRevolvedToolChecks.h"

namespace cadcam
{
namespace
{
/// The flank leans inwards and must not reach the axis below the top of the flutes.
void CheckFlank(double toolDiameter, double cornerRadius, double taperAngle, double fluteLength)
{
    // A corner radius within rounding counts as sharp rather than giving a negative radius.
    const double radius = cornerRadius > kRounding ? cornerRadius - kRounding : 0;
    // The flank begins where it touches the corner's arc. For diameter 10, corner 1, taper 30
    // degrees and flutes 7.5 it starts at radius 4.866, is 6 high and loses 3.464, which leaves
    // 1.402; flutes of 11.5 would lose 5.774 and fail.
    const double flankStart = toolDiameter / 2 - kRounding - (1 - MATH::CosDeg(taperAngle)) * radius;
    const double flankHeight = fluteLength - (1 + MATH::SinDeg(taperAngle)) * radius - kRounding;
    CheckToolValue(flankStart - flankHeight * MATH::TanDeg(taperAngle) > kRounding, Error::FlankCrossesAxis);
}
} // namespace

qdBoreBar::qdBoreBar(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double cornerRadius, double taperAngle, qdCornerRadiusType cornerRadiusType,
    const Shoulder& shoulder, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
{
    SetCorner(cornerRadius, cornerRadiusType);
    m_taperAngle = taperAngle;
    CheckTool(Error::InvalidBoreBar,
        [this]
        {
            // The corner is settled and the angle checked before CheckFlank calculates with both.
            NormalizeCorner(m_cornerRadiusType, m_cornerRadius, 0);
            qdRevolvedToolChecks::CheckTaperAngle(m_taperAngle);
            ValidateNonZeroDiameter(GetToolDiameter());
            CheckFlank(GetToolDiameter(), m_cornerRadius, m_taperAngle, GetFluteLength());
        });
}
} // namespace cadcam
