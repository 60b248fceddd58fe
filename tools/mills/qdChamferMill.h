#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A mill whose cone widens from the tool diameter at the tip to the outside diameter.
class QD_API qdChamferMill : public qdToolKind<qdChamferMill, qdTypedRevolvedTool>
{
public:
    qdChamferMill();

    /// The shaft is as wide as the top of the cone and starts there, or at the flute length when that is higher.
    qdChamferMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
        const Arbor& arbor, double cornerRadius, double taperAngle, double outsideDiameter,
        qdCornerRadiusType cornerRadiusType, Units units);
    qdChamferMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
        const Arbor& arbor, double cornerRadius, double taperAngle, double outsideDiameter,
        qdCornerRadiusType cornerRadiusType, const Shoulder& shoulder, Units units);

    double GetCornerRadius() const { return m_cornerRadius; }
    qdCornerRadiusType GetCornerRadiusType() const { return m_cornerRadiusType; }
    double GetTaperAngle() const { return m_taperAngle; } ///< between the axis and the cone, in degrees
    double GetOutsideDiameter() const { return m_outsideDiameter; }

    bool HasDistinctShoulder() const override;

protected:
    void Scale(Units newUnits, const double& factor) override;

private:
    void SetParameters(
        double cornerRadius, double taperAngle, double outsideDiameter, qdCornerRadiusType cornerRadiusType);

    void Validate();

    double m_cornerRadius = 0;
    double m_taperAngle = 45;
    qdCornerRadiusType m_cornerRadiusType = qdCornerRadiusType::None;
    double m_outsideDiameter = 20;
};
} // namespace cadcam
