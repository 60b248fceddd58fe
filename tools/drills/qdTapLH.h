#pragma once

#include "tools/drills/qdTap.h"

namespace cadcam
{
/// A tap for left-hand threads.
class QD_API qdTapLH : public qdToolKind<qdTapLH, qdTap>
{
public:
    qdTapLH() = default;
    qdTapLH(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        double cornerRadius, qdCornerRadiusType cornerRadiusType, double tipAngle, std::int32_t threadsNumber,
        const Shoulder& shoulder, Units units)
        : qdToolKind(2119, toolDiameter, holder, shoulderLength, fluteLength, arbor, cornerRadius, cornerRadiusType,
              tipAngle, threadsNumber, shoulder, units)
    {
    }
};
} // namespace cadcam
