/*
 * Holds the construction that left-hand and right-hand taps share: the values are stored first and
 * then checked.
 */
#include "tools/drills/qdTap.h"

#include "qdverifiermath/qdcadcamError.h"
#include "tools/revolved/qdRevolvedToolChecks.h"

namespace cadcam
{
qdTap::qdTap() = default;

// The shoulder length comes before the flute length here, but after it in the base; both are
// doubles, so the compiler doesn't notice a swap.
qdTap::qdTap(Error error, double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double cornerRadius, qdCornerRadiusType cornerRadiusType, double tipAngle,
    std::int32_t threadsNumber, const Shoulder& shoulder, Units units)
    : qdCornerTool(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
{
    SetCorner(cornerRadius, cornerRadiusType);
    m_tipAngle = tipAngle;
    m_threadsNumber = threadsNumber;
    // The error code comes from the kind of tap, so a failure tells which of the two was being
    // built.
    CheckTool(error,
        [this]
        {
            NormalizeCorner(m_cornerRadiusType, m_cornerRadius, 0);
            qdRevolvedToolChecks::CheckTipAngle(m_tipAngle);
            qdRevolvedToolChecks::CheckTipHeight(GetToolDiameter(), m_tipAngle, GetShoulderLength());
            ValidateNonZeroDiameter(GetToolDiameter());
        });
}
} // namespace cadcam
