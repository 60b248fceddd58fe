#pragma once

#include "tools/revolved/qdTaperedTool.h"

namespace cadcam
{
/// A mill whose flank widens above the corner.
class QD_API qdTaperMill : public qdToolKind<qdTaperMill, qdTaperedTool>
{
public:
    qdTaperMill();

    /// The flank goes on widening up to the shoulder length.
    qdTaperMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
        const Arbor& arbor, double cornerRadius, double taperAngle, qdCornerRadiusType cornerRadiusType, Units units);
    qdTaperMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
        const Arbor& arbor, double cornerRadius, double taperAngle, qdCornerRadiusType cornerRadiusType,
        const Shoulder& shoulder, Units units);

    bool HasDistinctShoulder() const override;
};
} // namespace cadcam
