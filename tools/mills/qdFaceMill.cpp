/*
 * Builds face mills and checks that the rounded corner fits below the shoulder length and within
 * the outside diameter. The corner, outside diameter and angle are stored first, as the checks
 * read the members.
 */
#include "tools/mills/qdFaceMill.h"

#include "qdverifiermath/MATH.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/EnteredTolerance.h"
#include "tools/revolved/qdRevolvedToolChecks.h"

namespace cadcam
{
qdFaceMill::qdFaceMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double cornerRadius, double outsideDiameter, double taperAngle,
    qdCornerRadiusType cornerRadiusType, const Shoulder& shoulder, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
{
    SetCorner(cornerRadius, cornerRadiusType);
    m_outsideDiameter = outsideDiameter;
    m_taperAngle = taperAngle;
    CheckTool(Error::InvalidFaceMill,
        [this]
        {
            // Slightly above 90, so a flank of 90 degrees passes in spite of rounding.
            constexpr double kLargestTaperAngle = 90.000001;

            NormalizeCorner(m_cornerRadiusType, m_cornerRadius, 0);
            qdRevolvedToolChecks::CheckTaperAngle(m_taperAngle, kLargestTaperAngle);

            const double faceAngle = 90 - m_taperAngle;
            // The corner turns through faceAngle from the flat end to the flank. With a taper of
            // 30 degrees and a radius of 2 it rises by 1 and widens by 1.732.
            const double cornerHeight = (1 - MATH::CosDeg(faceAngle)) * m_cornerRadius;
            const double cornerWidth = MATH::SinDeg(faceAngle) * m_cornerRadius;
            CheckToolValue(cornerHeight <= GetShoulderLength() + GetEnteredTolerance(), Error::TaperMissesShoulder);
            // The tool diameter is taken where the corner begins, so at 10 such a corner needs an
            // outside diameter of about 13.464.
            CheckToolValue(cornerWidth + GetToolDiameter() / 2 <= m_outsideDiameter / 2 + GetEnteredTolerance(),
                Error::TaperMissesShoulder);
            CheckToolValue(m_outsideDiameter <= kLargestToolSize, Error::InvalidOutsideDiameter);
            ValidateNonZeroDiameter(GetToolDiameter());
        });
}
} // namespace cadcam
