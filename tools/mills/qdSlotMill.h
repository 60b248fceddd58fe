#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A disc that cuts slots with its rim.
class QD_API qdSlotMill : public qdToolKind<qdSlotMill, qdTypedRevolvedTool>
{
public:
    qdSlotMill();

    /// Without a shaft of its own.
    qdSlotMill(double toolDiameter, const Holder& holder, double fluteLength, const Arbor& arbor, double cornerRadius,
        qdCornerRadiusType cornerRadiusType, Units units);
    qdSlotMill(double toolDiameter, const Holder& holder, double fluteLength, const Arbor& arbor, double cornerRadius,
        qdCornerRadiusType cornerRadiusType, double shoulderLength, const Shoulder& shoulder, Units units);

    double GetCornerRadius() const { return m_cornerRadius; }
    qdCornerRadiusType GetCornerRadiusType() const { return m_cornerRadiusType; }

protected:
    void Scale(Units newUnits, const double& factor) override;

private:
    void SetParameters(double cornerRadius, qdCornerRadiusType cornerRadiusType);

    double m_cornerRadius = 0;
    qdCornerRadiusType m_cornerRadiusType = qdCornerRadiusType::None;
};
} // namespace cadcam
