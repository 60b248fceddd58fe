#pragma once

#include "tools/revolved/qdCornerTool.h"

namespace cadcam
{
/// A mill with a flat end and rounded corners.
class QD_API qdBullMill : public qdToolKind<qdBullMill, qdCornerTool>
{
public:
    qdBullMill();
    qdBullMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        double cornerRadius, const Shoulder& shoulder, Units units);
};
} // namespace cadcam
