#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A tool with a corner at the tip and a leaning flank above it.
class QD_API qdTaperedTool : public qdTypedRevolvedTool
{
public:
    double GetCornerRadius() const { return m_cornerRadius; }
    double GetTaperAngle() const { return m_taperAngle; } ///< between the axis and the flank, in degrees
    qdCornerRadiusType GetCornerRadiusType() const { return m_cornerRadiusType; }

protected:
    using qdTypedRevolvedTool::qdTypedRevolvedTool;

    void Scale(Units newUnits, const double& factor) override
    {
        qdTypedRevolvedTool::Scale(newUnits, factor);
        m_cornerRadius *= factor;
    }

    double m_cornerRadius = 0;
    double m_taperAngle = 0;
    qdCornerRadiusType m_cornerRadiusType = qdCornerRadiusType::None;
};
} // namespace cadcam
