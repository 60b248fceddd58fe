/*
 * Derives a barrel mill with a round tip from its upper diameter and two radii. The tangency of
 * the two arcs fixes the height of the large one, which is also the least flute length, so a
 * shorter length passed in is raised to it. The checks run in the constructor once these values
 * are known.
 */
#include "tools/mills/barrel/qdBarrelTangentMill.h"

#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/EnteredTolerance.h"
#include "tools/mills/barrel/BarrelProfiles.h"
#include "tools/qdToolChecks.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
// A flute length of 0 leaves it to the tangency, which gives about 11.83, the same height as the
// shoulder's.
qdBarrelTangentMill::qdBarrelTangentMill()
    : qdBarrelTangentMill(20, 12, 0.1, MakeDefaultHolder(6), 30, 0, MakeDefaultArbor({{5, 0}, {5, 20}, {6, 30}}),
          Shoulder(20, ComputeTangentAxialDistance(20, 12, 0.1), Units::Metric), Units::Metric)
{
}

qdBarrelTangentMill::qdBarrelTangentMill(double upperDiameter, double profileRadius, double lowerRadius,
    const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor, const Shoulder& shoulder,
    Units units)
    : qdToolKind(upperDiameter, holder,
          std::max(fluteLength, ComputeTangentAxialDistance(upperDiameter, profileRadius, lowerRadius)), arbor,
          shoulderLength, shoulder, units),
      m_profileRadius(profileRadius),
      m_lowerRadius(lowerRadius),
      m_axialDistance(ComputeTangentAxialDistance(upperDiameter, profileRadius, lowerRadius)),
      m_radialDistance(upperDiameter / 2 - profileRadius)
{
    const double square = profileRadius * profileRadius - m_axialDistance * m_axialDistance;
    CheckToolValue(square >= 0, Error::BarrelAxialDistanceTooFar);
    m_referenceDiameter = 2 * (std::sqrt(square) + m_radialDistance);

    CheckToolValue(2 * lowerRadius <= upperDiameter + kRounding, Error::BarrelLowerRadiusTooLarge);
    CheckToolValue(m_referenceDiameter < upperDiameter - kRounding, Error::BarrelReferenceNotBelowMaximum);
    // The tip is treated as a corner whose centre should fall on the axis. For the default mill
    // the triangle's width is sqrt(11.9 * 11.9 - 11.73 * 11.73), about 2, which cancels the radial
    // distance of -2.
    const auto corner = ComputeBarrelAdvancedFillet(profileRadius, lowerRadius, m_axialDistance, m_radialDistance);
    CheckToolValue(std::abs(corner.cornerCenter.x) <= GetEnteredTolerance(), Error::BarrelCornerOffAxis);
    CheckToolValue(lowerRadius > kEnteredTolerance, Error::BarrelLowerRadiusNotPositive);
    CheckToolValue(m_referenceDiameter > kRounding, Error::BarrelReferenceDiameterNotPositive);
}
} // namespace cadcam
