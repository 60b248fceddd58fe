#include "tools/mills/barrel/qdBarrelMill.h"

#include "tools/revolved/qdRevolvedToolChecks.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
constexpr std::uint32_t kNoBarrel = 2313;
constexpr std::uint32_t kCornerDoesNotFit = 2315;
} // namespace

qdBarrelMill::qdBarrelMill()
    : qdToolKind(20, MakeDefaultHolder(6), 18, MakeDefaultArbor({{5, 0}, {5, 20}, {6, 30}}), 30,
          Shoulder(10, 18, Units::Metric), Units::Metric)
{
    SetCorner(0.1, qdCornerRadiusType::Corner);
}

qdBarrelMill::qdBarrelMill(double upperDiameter, double toolDiameter, const Holder& holder, double shoulderLength,
    double fluteLength, const Arbor& arbor, double cornerRadius, double profileRadius, Units units)
    : qdBarrelMill(upperDiameter, toolDiameter, holder, shoulderLength, fluteLength, arbor, cornerRadius, profileRadius,
          Shoulder(upperDiameter, fluteLength, units), units)
{
}

qdBarrelMill::qdBarrelMill(double upperDiameter, double toolDiameter, const Holder& holder, double shoulderLength,
    double fluteLength, const Arbor& arbor, double cornerRadius, double profileRadius, const Shoulder& shoulder,
    Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      m_upperDiameter(upperDiameter),
      m_profileRadius(profileRadius)
{
    SetCorner(cornerRadius, NormalizeCornerRadiusType(qdCornerRadiusType::Corner, cornerRadius));
    CheckTool(2167, [this] { Validate(); });
}

double qdBarrelMill::GetHU() const
{
    const double x = m_profileRadius + GetD2() - GetD3();
    return std::sqrt(std::max(0.0, m_profileRadius * m_profileRadius - x * x));
}

void qdBarrelMill::Validate() const
{
    CheckToolValue(m_upperDiameter >= kEnteredTolerance, 2309);
    CheckToolValue(GetFluteLength() >= kEnteredTolerance, 2310);
    CheckToolValue(GetFluteLength() - GetShoulderLength() <= kEnteredTolerance, 2311);
    CheckToolValue(m_upperDiameter - GetToolDiameter() <= kEnteredTolerance, 2312);

    const double upperX = m_profileRadius + GetD2() - GetD3();
    CheckToolValue(m_profileRadius * m_profileRadius - upperX * upperX >= -kRounding, kNoBarrel);
    const double widestHeight = GetHL();
    CheckToolValue(widestHeight >= kEnteredTolerance && m_profileRadius - widestHeight >= kEnteredTolerance, kNoBarrel);

    CheckToolValue(m_cornerRadius <= m_profileRadius, 2314);
    const double centerHeight = widestHeight - m_cornerRadius;
    const double centerDistance = m_profileRadius - m_cornerRadius;
    CheckToolValue(centerHeight >= 0 && centerHeight <= centerDistance, kCornerDoesNotFit);
    const double centerWidth = std::sqrt(centerDistance * centerDistance - centerHeight * centerHeight);
    CheckToolValue(m_profileRadius - centerWidth <= GetD3(), kCornerDoesNotFit);
    CheckToolValue(GetD3() - m_profileRadius <= GetD2() + kRounding, kCornerDoesNotFit);

    ValidateNonZeroDiameter(GetToolDiameter());
    qdRevolvedToolChecks::CheckCornerRadius(m_cornerRadius);
}
} // namespace cadcam
