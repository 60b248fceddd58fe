/*
 * Builds tapered mills whose flank widens from the corner upwards. GetFlankDiameter gives the
 * width of the flank at a height, and the constructor without a shoulder uses it to let the shaft
 * go on from the flank at the shoulder length. As this happens before the tool exists,
 * GetEffectiveCornerRadius settles the corner beforehand, and the full constructor does so again
 * on the members.
 */
#include "tools/mills/qdTaperMill.h"

#include "qdverifiermath/MATH.h"
#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/revolved/qdRevolvedToolChecks.h"

#include <cmath>

namespace cadcam
{
namespace
{
/// The diameter that the widening flank reaches at a height.
double GetFlankDiameter(double toolDiameter, double cornerRadius, double taperAngle, double height)
{
    qdTPoint2d<double> cornerEnd{toolDiameter / 2 - cornerRadius, 0};
    // Without a corner the flank starts at the tool radius, at height 0.
    if (std::abs(cornerRadius) > kRounding)
    {
        // With a diameter of 6, a corner of 1 and 30 degrees, the flank starts at radius 2.866 and
        // height 0.5.
        cornerEnd.x += MATH::CosDeg(taperAngle) * cornerRadius;
        cornerEnd.y = cornerRadius - MATH::SinDeg(taperAngle) * cornerRadius;
    }
    // For the default tool this is 2 * (3 + 30 * 0.14054) = 14.432 at height 30, twice the 7.2162
    // with which its arbor begins.
    return 2 * (cornerEnd.x + (height - cornerEnd.y) * MATH::TanDeg(taperAngle));
}

double GetEffectiveCornerRadius(double toolDiameter, double cornerRadius, qdCornerRadiusType cornerRadiusType)
{
    // Changes the parameter, which is a copy, so the caller's radius stays as entered.
    NormalizeCorner(cornerRadiusType, cornerRadius, toolDiameter / 2);
    return cornerRadius;
}
} // namespace

qdTaperMill::qdTaperMill()
    : qdToolKind(6, MakeDefaultHolder(8), 28, MakeDefaultArbor({{7.2162, 0}, {7.2172, 35}, {8, 45}}), 30,
          Shoulder(GetFlankDiameter(6, 0, 8, 30), 30, Units::Metric), Units::Metric)
{
    m_taperAngle = 8;
}

qdTaperMill::qdTaperMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double cornerRadius, double taperAngle, qdCornerRadiusType cornerRadiusType, Units units)
    : qdTaperMill(toolDiameter, holder, shoulderLength, fluteLength, arbor, cornerRadius, taperAngle, cornerRadiusType,
          Shoulder(
              GetFlankDiameter(toolDiameter, GetEffectiveCornerRadius(toolDiameter, cornerRadius, cornerRadiusType),
                  taperAngle, shoulderLength),
              shoulderLength, units),
          units)
{
}

qdTaperMill::qdTaperMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double cornerRadius, double taperAngle, qdCornerRadiusType cornerRadiusType,
    const Shoulder& shoulder, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
{
    SetCorner(cornerRadius, cornerRadiusType);
    m_taperAngle = taperAngle;
    CheckTool(Error::InvalidTaperMill,
        [this]
        {
            qdRevolvedToolChecks::CheckCornerRadius(m_cornerRadius);
            NormalizeCorner(m_cornerRadiusType, m_cornerRadius, GetToolDiameter() / 2);
            qdRevolvedToolChecks::CheckCornerFitsDiameter(m_cornerRadius, GetToolDiameter());
            qdRevolvedToolChecks::CheckTaperAngle(m_taperAngle);
            ValidateNonZeroDiameter(GetToolDiameter());
        });
}

bool qdTaperMill::HasDistinctShoulder() const
{
    // Compares heights, not widths: a shaft that starts at the shoulder length counts as part of
    // the flank whatever its diameter.
    return std::abs(GetShoulderDefinition().GetShoulderBaseLength() - GetShoulderLength()) > kRounding;
}
} // namespace cadcam
