/*
 * Builds mills with a conical flank and checks that cone, corner and shaft fit together. The
 * constructor without a shoulder derives one from the cone height and passes it on to the full
 * constructor. That one tests the shaft against the cone while it prepares the base class
 * arguments, then fills in the corner, angle and outside diameter, and last calls Validate, which
 * reads them from the members.
 */
#include "tools/mills/qdChamferMill.h"

#include "qdverifiermath/MATH.h"
#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/EnteredTolerance.h"
#include "tools/revolved/qdRevolvedToolChecks.h"

namespace cadcam
{
namespace
{
using Shoulder = qdTypedRevolvedTool::Shoulder;

// The angle is measured from the axis: from diameter 2 to 20 at 45 degrees the radius grows by 9,
// so the cone is 9 high.
double GetConeHeight(double toolDiameter, double taperAngle, double outsideDiameter)
{
    return (outsideDiameter - toolDiameter) / 2 / MATH::TanDeg(taperAngle);
}

Shoulder MakeShoulder(
    double coneHeight, double fluteLength, double outsideDiameter, measures::qdMeasurable::Units units)
{
    // A tie within kRounding goes to the cone, so the shaft then starts exactly at its top.
    const bool coneIsHigher = coneHeight + kRounding >= fluteLength;
    return {outsideDiameter, coneIsHigher ? coneHeight : fluteLength, units};
}

/// Hands on the shoulder of a tool whose shaft ends above the cone.
const Shoulder& CheckShaft(const Shoulder& shoulder, double coneHeight, double shoulderLength)
{
    CheckToolValue(coneHeight - kRounding <= shoulderLength, Error::InvalidShaftLength);
    return shoulder;
}
} // namespace

qdChamferMill::qdChamferMill()
    : qdToolKind(2, MakeDefaultHolder(6), 20, MakeDefaultArbor({{5, 0}, {5, 25}, {6, 35}}), 25,
          Shoulder(20, 20, Units::Metric), Units::Metric)
{
    m_taperAngle = 45;
}

qdChamferMill::qdChamferMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double cornerRadius, double taperAngle, double outsideDiameter,
    qdCornerRadiusType cornerRadiusType, Units units)
    : qdChamferMill(toolDiameter, holder, shoulderLength, fluteLength, arbor, cornerRadius, taperAngle, outsideDiameter,
          cornerRadiusType,
          MakeShoulder(GetConeHeight(toolDiameter, taperAngle, outsideDiameter), fluteLength, outsideDiameter, units),
          units)
{
}

qdChamferMill::qdChamferMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double cornerRadius, double taperAngle, double outsideDiameter,
    qdCornerRadiusType cornerRadiusType, const Shoulder& shoulder, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength,
          CheckShaft(shoulder, GetConeHeight(toolDiameter, taperAngle, outsideDiameter), shoulderLength), units)
{
    SetCorner(cornerRadius, cornerRadiusType);
    m_taperAngle = taperAngle;
    m_outsideDiameter = outsideDiameter;
    CheckTool(Error::InvalidChamferMill, [this] { Validate(); });
}

void qdChamferMill::Validate()
{
    const double toolRadius = GetToolDiameter() / 2;
    const double outsideRadius = m_outsideDiameter / 2;
    const double faceAngle = 90 - m_taperAngle; // between the end face and the cone
    // Rounding the edge by a radius r takes r times this off the end face.
    const double facePerRadius = MATH::TanDeg(faceAngle / 2);
    // With a tool radius of 1 and a taper of 45 degrees, facePerRadius is about 0.414 and the full
    // radius about 2.414.
    const double fullCornerRadius = toolRadius / facePerRadius; // uses up the whole end face

    qdRevolvedToolChecks::CheckCornerRadius(m_cornerRadius);
    NormalizeCorner(m_cornerRadiusType, m_cornerRadius, fullCornerRadius);
    qdRevolvedToolChecks::CheckTaperAngle(m_taperAngle);

    CheckToolValue(m_outsideDiameter > 0, Error::OutsideDiameterNotPositive);
    // The radius at which the corner goes over into the cone. For a tool radius of 1, a corner of
    // 1 and 45 degrees it is 1 - 0.414 + 0.707 = 1.293; without a corner it is the tool radius.
    const double coneStart = toolRadius - facePerRadius * m_cornerRadius + MATH::SinDeg(faceAngle) * m_cornerRadius;
    CheckToolValue(outsideRadius - coneStart >= -GetEnteredTolerance() && m_outsideDiameter <= kLargestToolSize,
        Error::InvalidOutsideDiameter);
    CheckToolValue(GetConeHeight(GetToolDiameter(), m_taperAngle, m_outsideDiameter) <=
                       GetShoulderLength() + GetEnteredTolerance(),
        Error::TaperMissesShoulder);
    CheckToolValue(m_outsideDiameter >= GetToolDiameter() - GetEnteredTolerance(), Error::OutsideNarrowerThanTool);
    // A tip that comes to a point has no end face to round.
    CheckToolValue(
        GetToolDiameter() != 0 || m_cornerRadiusType == qdCornerRadiusType::None, Error::CornerWithoutDiameter);
    CheckToolValue(m_cornerRadius <= fullCornerRadius + GetEnteredTolerance(), Error::CornerLargerThanFull);
}
} // namespace cadcam
