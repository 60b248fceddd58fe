#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A mill with a flat end and sharp corners.
class QD_API qdEndMill : public qdToolKind<qdEndMill, qdTypedRevolvedTool>
{
public:
    qdEndMill();
    qdEndMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        Units units);
    qdEndMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        const Shoulder& shoulder, Units units);
};
} // namespace cadcam
