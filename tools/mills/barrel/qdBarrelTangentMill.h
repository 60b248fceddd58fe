#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A barrel mill with a round tip. The large arc of its flank touches the tip below and the shaft above.
class QD_API qdBarrelTangentMill : public qdToolKind<qdBarrelTangentMill, qdTypedRevolvedTool>
{
public:
    qdBarrelTangentMill();

    /// The tool diameter is the upper diameter. The flutes reach at least up to where it begins.
    qdBarrelTangentMill(double upperDiameter, double profileRadius, double lowerRadius, const Holder& holder,
        double shoulderLength, double fluteLength, const Arbor& arbor, const Shoulder& shoulder, Units units);

    double GetUpperDiameter() const { return GetToolDiameter(); }
    double GetProfileRadius() const { return m_profileRadius; }
    double GetLowerRadius() const { return m_lowerRadius; }             ///< of the tip
    double GetReferenceDiameter() const { return m_referenceDiameter; } ///< of the flank's circle at the tip's height
    double GetAxialDistance() const { return m_axialDistance; }   ///< from the tip up to the centre of the flank's arc
    double GetRadialDistance() const { return m_radialDistance; } ///< from the axis to it, negative beyond the axis

protected:
    std::vector<double*> GetLengths() override
    {
        return {&m_profileRadius, &m_lowerRadius, &m_referenceDiameter, &m_axialDistance, &m_radialDistance};
    }

private:
    double m_profileRadius;
    double m_lowerRadius;
    double m_axialDistance;
    double m_radialDistance;
    double m_referenceDiameter;
};
} // namespace cadcam
