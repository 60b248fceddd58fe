#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A countersink.
class QD_API qdCSink : public qdToolKind<qdCSink, qdTypedRevolvedTool>
{
public:
    qdCSink() = default;
    qdCSink(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        double cornerRadius, qdCornerRadiusType cornerRadiusType, double tipAngle, const Shoulder& shoulder,
        Units units);

    double GetCornerRadius() const { return m_cornerRadius; }
    qdCornerRadiusType GetCornerRadiusType() const { return m_cornerRadiusType; }
    double GetTipAngle() const { return m_tipAngle; } ///< of the whole point, in degrees

protected:
    void Scale(Units newUnits, const double& factor) override;

private:
    void SetParameters(double cornerRadius, qdCornerRadiusType cornerRadiusType, double tipAngle);

    double m_cornerRadius = 0;
    qdCornerRadiusType m_cornerRadiusType = qdCornerRadiusType::None;
    double m_tipAngle = 45;
};
} // namespace cadcam
