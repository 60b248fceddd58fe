#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A mill that rounds outer edges by its concave corner radius.
class QD_API qdRadMill : public qdToolKind<qdRadMill, qdTypedRevolvedTool>
{
public:
    qdRadMill() = default;
    qdRadMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        double cornerRadius, const Shoulder& shoulder, Units units)
        : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
    {
        m_cornerRadius = cornerRadius;
        RequireDiameter();
    }

    double GetCornerRadius() const { return m_cornerRadius; }
    qdCornerRadiusType GetCornerRadiusType() const { return qdCornerRadiusType::Corner; }

protected:
    void ScaleParameters(Units newUnits, double factor) override { m_cornerRadius *= factor; }

private:
    double m_cornerRadius = 0;
};
} // namespace cadcam
