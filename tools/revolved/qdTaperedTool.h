#pragma once

#include "tools/revolved/qdCornerTool.h"

namespace cadcam
{
/// A tool with a corner at the tip and a leaning flank above it.
class QD_API qdTaperedTool : public qdCornerTool
{
public:
    double GetTaperAngle() const { return m_taperAngle; } ///< between the axis and the flank, in degrees

protected:
    using qdCornerTool::qdCornerTool;

    double m_taperAngle = 0;
};
} // namespace cadcam
