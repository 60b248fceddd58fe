#include "tools/mills/barrel/qdBarrelLensMill.h"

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
    CheckTool(3430, [this] { Validate(); });
}

void qdBarrelLensMill::Validate() const
{
    const double toolRadius = GetToolDiameter() / 2;
    qdRevolvedToolChecks::CheckCornerRadius(m_cornerRadius);
    CheckToolValue(toolRadius - m_cornerRadius > kRounding, 3431);
    CheckToolValue(toolRadius - kRounding <= m_convexTipRadius, 3432);
    ValidateNonZeroDiameter(GetToolDiameter());
}
} // namespace cadcam
