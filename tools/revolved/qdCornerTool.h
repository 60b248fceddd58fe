#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A tool with a corner at the tip.
class QD_API qdCornerTool : public qdTypedRevolvedTool
{
public:
    double GetCornerRadius() const { return m_cornerRadius; }
    qdCornerRadiusType GetCornerRadiusType() const { return m_cornerRadiusType; }

protected:
    using qdTypedRevolvedTool::qdTypedRevolvedTool;

    void ScaleParameters(Units newUnits, double factor) override { m_cornerRadius *= factor; }

    double m_cornerRadius = 0;
    qdCornerRadiusType m_cornerRadiusType = qdCornerRadiusType::None;
};
} // namespace cadcam
