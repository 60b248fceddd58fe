#pragma once

#include "tools/revolved/qdTaperedTool.h"

namespace cadcam
{
/// A mill whose cone widens from the tool diameter at the tip to the outside diameter.
class QD_API qdChamferMill : public qdToolKind<qdChamferMill, qdTaperedTool>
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

    double GetOutsideDiameter() const { return m_outsideDiameter; }

    bool HasDistinctShoulder() const override { return IsShoulderDiameterOtherThan(m_outsideDiameter); }

protected:
    std::vector<double*> GetLengths() override { return {&m_cornerRadius, &m_outsideDiameter}; }

private:
    void Validate();

    double m_outsideDiameter = 20;
};
} // namespace cadcam
