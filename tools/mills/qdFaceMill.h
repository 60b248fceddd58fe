#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A face mill: above the flat end its flank widens to the outside diameter.
class QD_API qdFaceMill : public qdToolKind<qdFaceMill, qdTypedRevolvedTool>
{
public:
    qdFaceMill() = default;
    qdFaceMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        double cornerRadius, double outsideDiameter, double taperAngle, qdCornerRadiusType cornerRadiusType,
        const Shoulder& shoulder, Units units);

    double GetCornerRadius() const { return m_cornerRadius; }
    double GetOutsideDiameter() const { return m_outsideDiameter; }
    double GetTaperAngle() const { return m_taperAngle; } ///< between the axis and the flank, in degrees
    qdCornerRadiusType GetCornerRadiusType() const { return m_cornerRadiusType; }

protected:
    void Scale(Units newUnits, const double& factor) override;

private:
    void SetParameters(
        double cornerRadius, double outsideDiameter, double taperAngle, qdCornerRadiusType cornerRadiusType);

    double m_cornerRadius = 0;
    double m_outsideDiameter = 1;
    double m_taperAngle = 0.1;
    qdCornerRadiusType m_cornerRadiusType = qdCornerRadiusType::None;
};
} // namespace cadcam
