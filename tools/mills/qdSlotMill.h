#pragma once

#include "tools/revolved/qdCornerTool.h"

namespace cadcam
{
/// A disc that cuts slots with its rim, as thick as the flute length.
class QD_API qdSlotMill : public qdToolKind<qdSlotMill, qdCornerTool>
{
public:
    qdSlotMill();

    /// Without a shaft of its own.
    qdSlotMill(double toolDiameter, const Holder& holder, double fluteLength, const Arbor& arbor, double cornerRadius,
        qdCornerRadiusType cornerRadiusType, Units units);
    qdSlotMill(double toolDiameter, const Holder& holder, double fluteLength, const Arbor& arbor, double cornerRadius,
        qdCornerRadiusType cornerRadiusType, double shoulderLength, const Shoulder& shoulder, Units units);

private:
    void SetParameters(double cornerRadius, qdCornerRadiusType cornerRadiusType);
};
} // namespace cadcam
