/*
 * Builds a barrel mill from its diameters, flute length and profile radius, and derives the height
 * of the widest point from them. That height is not stored but calculated from the current
 * measures on each call. Validation runs at the end of the full constructor, after the corner is
 * set, and tests the arc before the corner, whose checks build on the arc's position.
 */
#include "tools/mills/barrel/qdBarrelMill.h"

#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/EnteredTolerance.h"
#include "tools/revolved/qdRevolvedToolChecks.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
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
    CheckTool(Error::InvalidBarrelMill, [this] { Validate(); });
}

double qdBarrelMill::GetHU() const
{
    // This is how far the top of the flutes lies from the arc's centre, measured across the axis.
    // The default mill has 12 + 5 - 10 = 7, hence a height of sqrt(144 - 49), about 9.75, and its
    // widest point is about 8.25 above the tip.
    const double x = m_profileRadius + GetD2() - GetD3();
    return std::sqrt(std::max(0.0, m_profileRadius * m_profileRadius - x * x));
}

void qdBarrelMill::Validate() const
{
    CheckToolValue(m_upperDiameter >= kEnteredTolerance, Error::UpperDiameterNotPositive);
    CheckToolValue(GetFluteLength() >= kEnteredTolerance, Error::FluteLengthNotPositive);
    CheckToolValue(GetFluteLength() - GetShoulderLength() <= GetEnteredTolerance(), Error::ShoulderShorterThanFlute);
    CheckToolValue(m_upperDiameter - GetToolDiameter() <= GetEnteredTolerance(), Error::UpperDiameterAboveMaximum);

    // GetHU() clamps an arc that misses the upper diameter to a height of 0, so this case has to
    // be caught here.
    const double upperX = m_profileRadius + GetD2() - GetD3();
    CheckToolValue(std::abs(upperX) <= m_profileRadius * (1 + kRounding), Error::BarrelNotPossible);
    const double widestHeight = GetHL();
    // The arc's centre must lie above the tip, yet lower than the profile radius, so that the
    // circle still reaches down to the end face.
    CheckToolValue(widestHeight >= kEnteredTolerance && m_profileRadius - widestHeight >= kEnteredTolerance,
        Error::BarrelNotPossible);

    CheckToolValue(m_cornerRadius <= m_profileRadius, Error::CornerLargerThanProfile);
    const double centerHeight = widestHeight - m_cornerRadius;
    const double centerDistance = m_profileRadius - m_cornerRadius;
    CheckToolValue(centerHeight >= 0 && centerHeight <= centerDistance, Error::CornerDoesNotFitBarrel);
    const double centerWidth = std::sqrt(centerDistance * centerDistance - centerHeight * centerHeight);
    // The corner's centre must not lie beyond the axis.
    CheckToolValue(m_profileRadius - centerWidth <= GetD3(), Error::CornerDoesNotFitBarrel);
    // The arc's centre must not lie further out than the top of the flutes, which therefore stays
    // on the arc's outer half.
    CheckToolValue(GetD3() - m_profileRadius <= GetD2() + kRounding, Error::CornerDoesNotFitBarrel);

    ValidateNonZeroDiameter(GetToolDiameter());
    qdRevolvedToolChecks::CheckCornerRadius(m_cornerRadius);
}
} // namespace cadcam
