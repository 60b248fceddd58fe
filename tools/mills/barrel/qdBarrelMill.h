#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A mill whose flank is one large arc, widest at the tool diameter and narrower again at the top of the flutes.
class QD_API qdBarrelMill : public qdToolKind<qdBarrelMill, qdTypedRevolvedTool>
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
    double GetCornerRadius() const { return m_cornerRadius; }
    qdCornerRadiusType GetCornerRadiusType() const;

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
    void ScaleParameters(Units newUnits, double factor) override
    {
        m_upperDiameter *= factor;
        m_profileRadius *= factor;
        m_cornerRadius *= factor;
    }

private:
    void Validate() const;

    double m_upperDiameter = 10;
    double m_profileRadius = 12;
    double m_cornerRadius = 0.1;
};
} // namespace cadcam
