/*
 * Builds dovetail mills, whose flank narrows from the corner to the top of the flutes.
 * GetCornerEnd finds where the flank begins, and GetUpperDiameter follows it from there to the
 * flute length. The result supplies the shaft of a tool entered without one, shows whether some
 * width is left, and tells whether a given shaft differs from the flank.
 */
#include "tools/mills/qdDoveMill.h"

#include "qdverifiermath/MATH.h"
#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/revolved/qdRevolvedToolChecks.h"

#include <cmath>

namespace cadcam
{
namespace
{
/// The radius and the height at which the corner goes over into the flank.
qdTPoint2d<double> GetCornerEnd(double toolDiameter, double cornerRadius, double taperAngle)
{
    // For a diameter of 20, a corner of 1 and 45 degrees, this is radius 9.707 at height 1.707.
    // Without a corner it is the tool radius at height 0.
    return {MATH::CosDeg(taperAngle) * cornerRadius + toolDiameter / 2 - cornerRadius,
        MATH::SinDeg(taperAngle) * cornerRadius + cornerRadius};
}

/// The diameter that the flank has left at the top of the flutes.
double GetUpperDiameter(double toolDiameter, double cornerRadius, double taperAngle, double fluteLength)
{
    const auto cornerEnd = GetCornerEnd(toolDiameter, cornerRadius, taperAngle);
    // Over its flute length of 6 at 45 degrees the default tool loses 6 on each side: 2 * (10 - 6)
    // = 8, the width of its shaft. The result is negative once the flank has crossed the axis.
    return 2 * (cornerEnd.x - (fluteLength - cornerEnd.y) * MATH::TanDeg(taperAngle));
}

void CheckFlank(double toolDiameter, double cornerRadius, double taperAngle, double fluteLength)
{
    const auto cornerEnd = GetCornerEnd(toolDiameter, cornerRadius, taperAngle);
    // A flank that just meets the axis still passes here; the check of the upper diameter in the
    // constructor is stricter.
    const bool endsBeforeAxis = MATH::TanDeg(taperAngle) * (fluteLength - cornerEnd.y) - kRounding <= cornerEnd.x;
    const bool cornerFits = cornerRadius <= toolDiameter / 2 + kRounding && cornerEnd.y <= fluteLength + kRounding;
    CheckToolValue(endsBeforeAxis && cornerFits, Error::InvalidToolDefinition);
}
} // namespace

qdDoveMill::qdDoveMill()
    : qdToolKind(20, MakeDefaultHolder(5), 6, MakeDefaultArbor({{4, 0}, {5, 10}}), 40, Shoulder(8, 6, Units::Metric),
          Units::Metric)
{
    m_taperAngle = 45;
}

// The absolute value keeps the shoulder width from being negative when the flank crosses the axis;
// the full constructor rejects such a tool.
qdDoveMill::qdDoveMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double cornerRadius, double taperAngle, qdCornerRadiusType cornerRadiusType, Units units)
    : qdDoveMill(toolDiameter, holder, shoulderLength, fluteLength, arbor, cornerRadius, taperAngle, cornerRadiusType,
          Shoulder(std::abs(GetUpperDiameter(toolDiameter, cornerRadius, taperAngle, fluteLength)), fluteLength, units),
          units)
{
}

qdDoveMill::qdDoveMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double cornerRadius, double taperAngle, qdCornerRadiusType cornerRadiusType,
    const Shoulder& shoulder, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
{
    SetCorner(cornerRadius, cornerRadiusType);
    m_taperAngle = taperAngle;
    CheckTool(Error::InvalidDoveMill,
        [&]
        {
            NormalizeCorner(m_cornerRadiusType, m_cornerRadius, 0);
            CheckToolValue(cornerRadius >= -kRounding, Error::InvalidCornerRadius);
            CheckFlank(GetToolDiameter(), cornerRadius, taperAngle, GetFluteLength());
            qdRevolvedToolChecks::CheckTaperAngle(taperAngle);
            CheckToolValue(
                GetUpperDiameter(GetToolDiameter(), m_cornerRadius, taperAngle, GetFluteLength()) > kRounding,
                Error::InvalidUpperDiameter);
            ValidateNonZeroDiameter(GetToolDiameter());
        });
}

bool qdDoveMill::HasDistinctShoulder() const
{
    return IsShoulderDiameterOtherThan(
        GetUpperDiameter(GetToolDiameter(), m_cornerRadius, m_taperAngle, GetFluteLength()));
}
} // namespace cadcam
