#pragma once

#include "tools/revolved/qdTaperedTool.h"

namespace cadcam
{
/// A boring bar that turns in the spindle of a mill: its flank leans inwards above the corner.
class QD_API qdBoreBar : public qdToolKind<qdBoreBar, qdTaperedTool>
{
public:
    qdBoreBar() { m_taperAngle = 0.1; }
    qdBoreBar(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        double cornerRadius, double taperAngle, qdCornerRadiusType cornerRadiusType, const Shoulder& shoulder,
        Units units);
};
} // namespace cadcam
