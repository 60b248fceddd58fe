#pragma once

#include "tools/revolved/qdCornerTool.h"

namespace cadcam
{
/// A mill that rounds outer edges by its concave corner radius. The tool diameter is that of its tip.
class QD_API qdRadMill : public qdToolKind<qdRadMill, qdCornerTool>
{
public:
    qdRadMill() { m_cornerRadiusType = qdCornerRadiusType::Corner; }
    qdRadMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        double cornerRadius, const Shoulder& shoulder, Units units)
        : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
    {
        SetCorner(cornerRadius, qdCornerRadiusType::Corner);
        RequireDiameter();
    }
};
} // namespace cadcam
