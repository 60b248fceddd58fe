#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A tool whose cutting part has no measures beside its diameter and its length.
class QD_API qdPlainRevolvedTool : public qdTypedRevolvedTool
{
public:
    qdPlainRevolvedTool() = default;
    qdPlainRevolvedTool(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
        const Arbor& arbor, Units units)
        : qdTypedRevolvedTool(toolDiameter, holder, fluteLength, arbor, shoulderLength, units)
    {
        RequireDiameter();
    }
    qdPlainRevolvedTool(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
        const Arbor& arbor, const Shoulder& shoulder, Units units)
        : qdTypedRevolvedTool(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
    {
        RequireDiameter();
    }
};
} // namespace cadcam
