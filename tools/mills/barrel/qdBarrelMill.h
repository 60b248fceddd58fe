#pragma once

#include "tools/revolved/qdCornerTool.h"

namespace cadcam
{
/// A mill whose flank is one large arc, widest at the tool diameter and narrower again at the top of the flutes.
class QD_API qdBarrelMill : public qdToolKind<qdBarrelMill, qdCornerTool>
{
public:
    qdBarrelMill();

    /// The shaft is as wide as the top of the flutes.
    qdBarrelMill(double upperDiameter, double toolDiameter, const Holder& holder, double shoulderLength,
        double fluteLength, const Arbor& arbor, double cornerRadius, double profileRadius, Units units);
    qdBarrelMill(double upperDiameter, double toolDiameter, const Holder& holder, double shoulderLength,
        double fluteLength, const Arbor& arbor, double cornerRadius, double profileRadius, const Shoulder& shoulder,
        Units units);

    double GetUpperDiameter() const { return m_upperDiameter; } ///< at the top of the flutes
    double GetProfileRadius() const { return m_profileRadius; } ///< of the flank

    /// The same measures as on the drawing of the tool.
    double GetH1() const { return GetFluteLength(); }
    double GetH2() const { return GetShoulderLength() - GetFluteLength(); }
    double GetR1() const { return m_profileRadius; }
    double GetR2() const { return m_cornerRadius; }
    double GetD2() const { return m_upperDiameter / 2; }
    double GetD3() const { return GetToolDiameter() / 2; }
    double GetHU() const;                              ///< from the widest point up to the top of the flutes
    double GetHL() const { return GetH1() - GetHU(); } ///< from the tip up to the widest point

    bool HasDistinctShoulder() const override { return IsShoulderDiameterOtherThan(m_upperDiameter); }

protected:
    std::vector<double*> GetLengths() override { return {&m_upperDiameter, &m_profileRadius, &m_cornerRadius}; }

private:
    void Validate() const;

    double m_upperDiameter = 10;
    double m_profileRadius = 12;
};
} // namespace cadcam
