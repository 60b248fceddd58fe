#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A counterbore.
class QD_API qdCntrBore : public qdToolKind<qdCntrBore, qdTypedRevolvedTool>
{
public:
    qdCntrBore() = default;
    qdCntrBore(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        const Shoulder& shoulder, Units units)
        : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
    {
        RequireDiameter();
    }
};
} // namespace cadcam
