#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A mill whose flank widens above the corner.
class QD_API qdTaperMill : public qdToolKind<qdTaperMill, qdTypedRevolvedTool>
{
public:
    qdTaperMill();

    /// The flank goes on widening up to the shoulder length.
    qdTaperMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
        const Arbor& arbor, double cornerRadius, double taperAngle, qdCornerRadiusType cornerRadiusType, Units units);
    qdTaperMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
        const Arbor& arbor, double cornerRadius, double taperAngle, qdCornerRadiusType cornerRadiusType,
        const Shoulder& shoulder, Units units);

    double GetCornerRadius() const { return m_cornerRadius; }
    double GetTaperAngle() const { return m_taperAngle; } ///< between the axis and the flank, in degrees
    qdCornerRadiusType GetCornerRadiusType() const { return m_cornerRadiusType; }

    bool HasDistinctShoulder() const override;

protected:
    void Scale(Units newUnits, const double& factor) override;

private:
    void SetParameters(double cornerRadius, double taperAngle, qdCornerRadiusType cornerRadiusType);

    double m_cornerRadius = 0;
    double m_taperAngle = 8;
    qdCornerRadiusType m_cornerRadiusType = qdCornerRadiusType::None;
};
} // namespace cadcam
