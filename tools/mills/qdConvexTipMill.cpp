/*
 * Builds mills with a domed end face and checks that dome, flat centre and corners share the tool
 * radius without overlap. The constructor stores the corner and the two tip radii first, since the
 * checks read them from the members.
 */
#include "tools/mills/qdConvexTipMill.h"

#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/EnteredTolerance.h"
#include "tools/revolved/qdRevolvedToolChecks.h"

namespace cadcam
{
qdConvexTipMill::qdConvexTipMill()
    : qdToolKind(10, MakeDefaultHolder(6), 20, MakeDefaultArbor({{5, 0}, {6, 10}}), 40, Units::Metric)
{
    SetCorner(1, qdCornerRadiusType::Corner);
}

qdConvexTipMill::qdConvexTipMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double cornerRadius, double convexTipRadius, double flatnessRadius, const Shoulder& shoulder,
    Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
{
    SetCorner(cornerRadius, NormalizeCornerRadiusType(qdCornerRadiusType::Corner, cornerRadius));
    m_convexTipRadius = convexTipRadius;
    m_flatnessRadius = flatnessRadius;
    CheckTool(Error::InvalidConvexTipMill,
        [this]
        {
            const double toolRadius = GetToolDiameter() / 2;
            qdRevolvedToolChecks::CheckCornerRadius(m_cornerRadius);
            CheckToolValue(m_flatnessRadius >= -GetEnteredTolerance(), Error::ConvexTipFlatNegative);
            // Some dome has to remain between flat and corner: for a diameter of 10 and a corner
            // of 1, the flat radius must stay below 4.
            CheckToolValue(m_flatnessRadius + kRounding < toolRadius - m_cornerRadius, Error::ConvexTipNoRoomForFlat);
            // The dome has to span the width from the edge of the flat to the tool radius, and an
            // arc with a smaller radius wouldn't reach that far.
            CheckToolValue(toolRadius - m_flatnessRadius - kRounding <= m_convexTipRadius, Error::ConvexTipTooRound);
            ValidateNonZeroDiameter(GetToolDiameter());
        });
}
} // namespace cadcam
