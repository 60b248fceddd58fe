/*
 * Turns the dimensions of a conical barrel mill into a tool after testing that they form a barrel.
 * Both constructors go through GetUpperHeight, which checks the entered values, works out the
 * profile and hands back the height where the full width begins. That height sets the least flute
 * length, so it is needed before the base class is built, and bad dimensions throw before there is
 * a tool.
 */
#include "tools/mills/barrel/qdBarrelTaperMill.h"

#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/EnteredTolerance.h"
#include "tools/mills/barrel/BarrelProfiles.h"
#include "tools/revolved/qdRevolvedToolChecks.h"

#include <algorithm>

namespace cadcam
{
namespace
{
/// The height from which on the tool is as wide as its shaft. Throws for dimensions that make no barrel.
double GetUpperHeight(double upperDiameter, double taperAngle, double lowerRadius, double profileRadius,
    double upperRadius, double flatDiameter)
{
    CheckToolValue(upperDiameter > kEnteredTolerance, Error::UpperDiameterNotPositive);
    qdRevolvedToolChecks::CheckTaperAngle(taperAngle);
    CheckToolValue(lowerRadius > kEnteredTolerance, Error::BarrelLowerRadiusNotPositive);
    CheckToolValue(profileRadius > kEnteredTolerance, Error::InvalidProfileRadius);
    CheckToolValue(upperRadius > kEnteredTolerance, Error::BarrelUpperRadiusNotPositive);
    CheckToolValue(flatDiameter >= -GetEnteredTolerance(), Error::BarrelFlatDiameterNegative);
    CheckToolValue(2 * lowerRadius < upperDiameter - kRounding, Error::BarrelLowerRadiusTooLarge);
    CheckToolValue(upperDiameter < 2 * profileRadius - kRounding, Error::BarrelWiderThanProfile);
    // Equality passes here, unlike in the two checks above: an upper radius of 8 on a diameter of
    // 16 is allowed, and the default mill has just that.
    CheckToolValue(2 * upperRadius <= upperDiameter + kRounding, Error::BarrelUpperRadiusTooLarge);

    // The remaining rules depend on where the arcs lie, so they need the computed profile.
    const auto profile =
        ComputeBarrelTaperProfile(upperDiameter, taperAngle, lowerRadius, profileRadius, upperRadius, flatDiameter);
    CheckToolValue(2 * profile.referencePoint.x < upperDiameter - kRounding, Error::BarrelReferenceNotBelowMaximum);
    // The large arc can't reach further out than its centre plus its radius, so half the upper
    // diameter has to lie within that.
    CheckToolValue(
        upperDiameter / 2 - kRounding <= profileRadius + profile.profileCenter.x, Error::UpperDiameterAboveMaximum);
    return profile.upperCenter.y;
}
} // namespace

qdBarrelTaperMill::qdBarrelTaperMill()
    : qdBarrelTaperMill(16, 20, 4, 500, 8, 0, MakeDefaultHolder(6), 30, 0, MakeDefaultArbor({{5, 0}, {5, 20}, {6, 30}}),
          Shoulder(16, GetUpperHeight(16, 20, 4, 500, 8, 0), Units::Metric), Units::Metric)
{
}

qdBarrelTaperMill::qdBarrelTaperMill(double upperDiameter, double taperAngle, double lowerRadius, double profileRadius,
    double upperRadius, double flatDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, const Shoulder& shoulder, Units units)
    : qdToolKind(upperDiameter, holder,
          std::max(fluteLength,
              GetUpperHeight(upperDiameter, taperAngle, lowerRadius, profileRadius, upperRadius, flatDiameter)),
          arbor, shoulderLength, shoulder, units),
      m_taperAngle(taperAngle),
      m_lowerRadius(lowerRadius),
      m_profileRadius(profileRadius),
      m_upperRadius(upperRadius),
      m_flatDiameter(flatDiameter)
{
}
} // namespace cadcam
