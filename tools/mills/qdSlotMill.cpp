/*
 * Builds disc mills whose corners round the two edges of the rim. Both constructors with arguments
 * leave the corner to SetParameters, which stores and checks it against the flute length and
 * diameter, so the base class has to hold these by then.
 */
#include "tools/mills/qdSlotMill.h"

#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/EnteredTolerance.h"
#include "tools/revolved/qdRevolvedToolChecks.h"

namespace cadcam
{
qdSlotMill::qdSlotMill()
    : qdToolKind(50, MakeDefaultHolder(6), 4, MakeDefaultArbor({{5, 0}, {5, 40}, {6, 50}}), 4, Units::Metric)
{
}

// The flute length is passed on twice, the second time as the shoulder length.
qdSlotMill::qdSlotMill(double toolDiameter, const Holder& holder, double fluteLength, const Arbor& arbor,
    double cornerRadius, qdCornerRadiusType cornerRadiusType, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, fluteLength, units)
{
    SetParameters(cornerRadius, cornerRadiusType);
}

qdSlotMill::qdSlotMill(double toolDiameter, const Holder& holder, double fluteLength, const Arbor& arbor,
    double cornerRadius, qdCornerRadiusType cornerRadiusType, double shoulderLength, const Shoulder& shoulder,
    Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
{
    SetParameters(cornerRadius, cornerRadiusType);
}

void qdSlotMill::SetParameters(double cornerRadius, qdCornerRadiusType cornerRadiusType)
{
    SetCorner(cornerRadius, cornerRadiusType);
    CheckTool(Error::InvalidSlotMill,
        [&]
        {
            qdRevolvedToolChecks::CheckCornerRadius(cornerRadius);
            // A full corner takes half the thickness of the disc: 2 for a flute length of 4.
            NormalizeCorner(m_cornerRadiusType, m_cornerRadius, GetFluteLength() / 2);
            // The corners of both edges share the rim: two of radius 2 just fit a flute length of
            // 4.
            CheckToolValue(2 * cornerRadius - GetEnteredTolerance() <= GetFluteLength(), Error::CornersHigherThanFlute);
            ValidateNonZeroDiameter(GetToolDiameter());
            // A full corner may be larger than the tool: its outline takes what there is.
            const bool isFull = m_cornerRadiusType == qdCornerRadiusType::Full;
            CheckToolValue(isFull || cornerRadius - kRounding <= GetToolDiameter() / 2, Error::CornersMeetInSlotMill);
        });
}
} // namespace cadcam
