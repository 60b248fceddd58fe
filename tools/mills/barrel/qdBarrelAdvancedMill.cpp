/*
 * Builds an advanced barrel mill from three interchangeable measures and checks that the result
 * can be drawn. The public constructor first has the measures turned into positions, because the
 * base class needs the diameter and flute length that follow from them; the private constructor
 * stores these. Corner and definitions are set afterwards, and validation comes last, since it
 * reads them. The definitions stay beside the derived lengths, so both have to follow a change of
 * units.
 */
#include "tools/mills/barrel/qdBarrelAdvancedMill.h"

#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/EnteredTolerance.h"
#include "tools/mills/barrel/BarrelProfiles.h"
#include "tools/qdToolChecks.h"

namespace cadcam
{
namespace
{
/// The radius of the corner that leaves nothing of the end face, or else nothing of the flank below its widest point.
double GetFullCornerRadius(const qdBarrelAdvancedMill& mill)
{
    // Both results are limits of the fillet's triangle. With the arc's centre outside the axis,
    // the corner's centre lies straight above or below it, so its width is 0. Otherwise the
    // corner's centre lies on the axis, where x * x + (y - r) * (y - r) equals the square of
    // profileRadius - r. The default mill, with x = -2 and y = 8.253, gets about 9.59.
    const double profileRadius = mill.GetProfileRadius();
    const double x = mill.GetRadialDistance();
    const double y = mill.GetAxialDistance();
    if (x > kRounding)
        return (profileRadius + y) / 2;
    return (y * y + x * x - profileRadius * profileRadius) / (2 * (y - profileRadius));
}
} // namespace

qdBarrelAdvancedMill::ProfileDefinition::ProfileDefinition(
    const Errors& errors, std::int32_t type, double value, Units units)
    : qdMeasurable(units), m_errors(errors), m_value(value)
{
    // The setters read the errors, which must be stored by now.
    SetType(type);
    SetValue(value);
}

void qdBarrelAdvancedMill::ProfileDefinition::SetType(std::int32_t type)
{
    CheckToolValue(type == 0 || type == 1, m_errors.unknownType);
    m_type = type;
}

void qdBarrelAdvancedMill::ProfileDefinition::SetValue(double value)
{
    // An empty error turns the check off, which is how a radial position can be 0 or negative. The
    // check precedes the assignment, so a refused value leaves the old one in place.
    CheckToolValue(!m_errors.notPositive || value > kRounding, m_errors.notPositive);
    m_value = value;
}

qdBarrelAdvancedMill::FluteHeightDefinition::FluteHeightDefinition(std::int32_t type, double value, Units units)
    : ProfileDefinition({Error::UnknownBarrelFluteHeight, Error::BarrelFluteHeightNotPositive}, type, value, units)
{
}

qdBarrelAdvancedMill::AxialPositionDefinition::AxialPositionDefinition(std::int32_t type, double value, Units units)
    : ProfileDefinition({Error::UnknownBarrelAxialPosition, Error::BarrelAxialPositionNotPositive}, type, value, units)
{
}

qdBarrelAdvancedMill::RadialPositionDefinition::RadialPositionDefinition(std::int32_t type, double value, Units units)
    : ProfileDefinition({Error::UnknownBarrelRadialPosition, {}}, type, value, units)
{
}

// The shoulder's 10 and 18 repeat the upper diameter and the flute length that follow from the
// default definitions, and have to change along with them.
qdBarrelAdvancedMill::qdBarrelAdvancedMill()
    : qdBarrelAdvancedMill(FluteHeightDefinition(), AxialPositionDefinition(), RadialPositionDefinition(),
          qdCornerRadiusType::Corner, 0.1, 30, 12, MakeDefaultHolder(6), MakeDefaultArbor({{5, 0}, {5, 20}, {6, 30}}),
          Shoulder(10, 18, Units::Metric), Units::Metric)
{
}

qdBarrelAdvancedMill::qdBarrelAdvancedMill(const FluteHeightDefinition& fluteHeight,
    const AxialPositionDefinition& axialPosition, const RadialPositionDefinition& radialPosition,
    qdCornerRadiusType cornerRadiusType, double cornerRadius, double shoulderLength, double profileRadius,
    const Holder& holder, const Arbor& arbor, const Shoulder& shoulder, Units units)
    : qdBarrelAdvancedMill(ComputeBarrelProfilePositions(fluteHeight, axialPosition, radialPosition, profileRadius),
          shoulderLength, holder, arbor, shoulder, units)
{
    m_profileRadius = profileRadius;
    SetCorner(cornerRadius, cornerRadiusType);
    m_fluteHeight = fluteHeight;
    m_axialPosition = axialPosition;
    m_radialPosition = radialPosition;
    CheckTool(Error::InvalidBarrelMill, [this] { Validate(); });
}

qdBarrelAdvancedMill::qdBarrelAdvancedMill(const BarrelProfilePositions& positions, double shoulderLength,
    const Holder& holder, const Arbor& arbor, const Shoulder& shoulder, Units units)
    : qdToolKind(positions.maximumDiameter, holder, positions.fluteLength, arbor, shoulderLength, shoulder, units),
      m_referenceDiameter(positions.referenceDiameter),
      m_upperDiameter(positions.upperDiameter),
      m_axialDistance(positions.axialDistance),
      m_radialDistance(positions.radialDistance)
{
}

void qdBarrelAdvancedMill::Validate()
{
    const double fullCornerRadius = GetFullCornerRadius(*this);
    // This comes before the checks because they and the fillet read the corner radius.
    NormalizeCorner(m_cornerRadiusType, m_cornerRadius, fullCornerRadius);
    CheckToolValue(m_upperDiameter <= GetToolDiameter() + kRounding, Error::UpperDiameterAboveMaximum);
    CheckToolValue(m_cornerRadius <= fullCornerRadius + kRounding, Error::BarrelCornerLargerThanFull);
    // The two diameters are equal when the arc's centre is level with the tip, which leaves no
    // flank that widens from there.
    CheckToolValue(m_referenceDiameter < GetToolDiameter() - kRounding, Error::BarrelReferenceNotBelowMaximum);

    const auto corner = ComputeBarrelAdvancedFillet(m_profileRadius, m_cornerRadius, m_axialDistance, m_radialDistance)
                            .profileTangentPoint;
    CheckToolValue(corner.x <= GetToolDiameter() / 2 + kRounding && corner.y <= GetFluteLength() + kRounding,
        Error::CornerDoesNotFitBarrel);

    // A flute length can carry the arc across the axis. With the default arc, flutes 20.2 long
    // would give an upper diameter of about -1.74.
    CheckToolValue(m_upperDiameter >= -GetEnteredTolerance(), Error::InvalidUpperDiameter);
    ValidateNonZeroDiameter(GetToolDiameter());
    CheckToolValue(m_referenceDiameter > kRounding, Error::BarrelReferenceDiameterNotPositive);
}

void qdBarrelAdvancedMill::Scale(Units newUnits, const double& factor)
{
    qdTypedRevolvedTool::Scale(newUnits, factor);
    // A factor of exactly 1 changes the unit but not the numbers. The definitions are not among
    // GetLengths(), so they are told separately and would otherwise contradict the scaled lengths.
    const bool keepValues = factor == 1.0;
    m_fluteHeight.SetUnits(newUnits, keepValues);
    m_axialPosition.SetUnits(newUnits, keepValues);
    m_radialPosition.SetUnits(newUnits, keepValues);
}
} // namespace cadcam
