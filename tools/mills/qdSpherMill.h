#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A ball mill.
class QD_API qdSpherMill : public qdToolKind<qdSpherMill, qdTypedRevolvedTool>
{
public:
    qdSpherMill();
    qdSpherMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
        const Arbor& arbor, Units units);
    qdSpherMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
        const Arbor& arbor, const Shoulder& shoulder, Units units);

    double GetCornerRadius() const { return GetToolDiameter() / 2; }
    qdCornerRadiusType GetCornerRadiusType() const { return qdCornerRadiusType::Full; }
};
} // namespace cadcam
