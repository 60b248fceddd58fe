#include "tools/mills/qdRadMill.h"

namespace cadcam
{
qdRadMill::qdRadMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double cornerRadius, const Shoulder& shoulder, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
{
    SetParameters(cornerRadius);
}

void qdRadMill::SetParameters(double cornerRadius)
{
    m_cornerRadius = cornerRadius;
    RequireDiameter();
}

void qdRadMill::Scale(Units newUnits, const double& factor)
{
    qdTypedRevolvedTool::Scale(newUnits, factor);
    m_cornerRadius *= factor;
}
} // namespace cadcam
