#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A lollipop mill: a ball on a neck.
class QD_API qdLolMill : public qdToolKind<qdLolMill, qdTypedRevolvedTool>
{
public:
    qdLolMill();

    /// The neck goes on as the shaft.
    qdLolMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        double outsideDiameter, Units units);

    /// The neck is as wide as the arbor at its bottom.
    qdLolMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        Units units);

    qdLolMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        double outsideDiameter, const Shoulder& shoulder, Units units);

    double GetOutsideDiameter() const { return m_outsideDiameter; } ///< of the neck
    double GetCornerRadius() const { return GetToolDiameter() / 2; }
    qdCornerRadiusType GetCornerRadiusType() const { return qdCornerRadiusType::Full; }

    bool HasDistinctShoulder() const override { return IsShoulderDiameterOtherThan(m_outsideDiameter); }

protected:
    std::vector<double*> GetLengths() override { return {&m_outsideDiameter}; }

private:
    double m_outsideDiameter = 6;
};
} // namespace cadcam
