/*
 * Builds a lens mill and checks that its corners and the large arc fit the tool diameter. The
 * corner is set before validation, which reads it; the default constructor uses fixed measures and
 * skips the check.
 */
#include "tools/mills/barrel/qdBarrelLensMill.h"

#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/revolved/qdRevolvedToolChecks.h"

namespace cadcam
{
qdBarrelLensMill::qdBarrelLensMill()
    : qdToolKind(10, MakeDefaultHolder(6), 20, MakeDefaultArbor({{5, 0}, {6, 10}}), 40, Units::Metric)
{
    SetCorner(1, qdCornerRadiusType::Corner);
}

qdBarrelLensMill::qdBarrelLensMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double cornerRadius, double convexTipRadius, const Shoulder& shoulder, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      m_convexTipRadius(convexTipRadius)
{
    SetCorner(cornerRadius, NormalizeCornerRadiusType(qdCornerRadiusType::Corner, cornerRadius));
    CheckTool(Error::InvalidLensMill, [this] { Validate(); });
}

void qdBarrelLensMill::Validate() const
{
    const double toolRadius = GetToolDiameter() / 2;
    qdRevolvedToolChecks::CheckCornerRadius(m_cornerRadius);
    // A corner as large as the tool radius would leave nothing of the large arc.
    CheckToolValue(toolRadius - m_cornerRadius > kRounding, Error::LensCornerTooLarge);
    // An arc with a smaller radius could not span the tool's width; an equal one makes a half
    // circle.
    CheckToolValue(toolRadius - kRounding <= m_convexTipRadius, Error::LensTipTooRound);
    ValidateNonZeroDiameter(GetToolDiameter());
}
} // namespace cadcam
