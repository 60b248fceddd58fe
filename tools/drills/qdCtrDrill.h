#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A centre drill: a thin pilot with a conical point, then a cone up to the tool diameter.
class QD_API qdCtrDrill : public qdToolKind<qdCtrDrill, qdTypedRevolvedTool>
{
public:
    qdCtrDrill() = default;

    /// The pilot is two thirds as wide as the tool, and half a tool diameter long.
    qdCtrDrill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        double tipAngle, double shoulderAngle, const Shoulder& shoulder, Units units);
    qdCtrDrill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        double tipAngle, double shoulderAngle, double pilotDiameter, double pilotLength, const Shoulder& shoulder,
        Units units);

    double GetTipAngle() const { return m_tipAngle; }           ///< of the whole point, in degrees
    double GetShoulderAngle() const { return m_shoulderAngle; } ///< of the whole cone above the pilot, in degrees
    double GetPilotDiameter() const { return m_pilotDiameter; }
    double GetPilotLength() const { return m_pilotLength; } ///< from the tip to the top of the pilot

protected:
    std::vector<double*> GetLengths() override { return {&m_pilotDiameter, &m_pilotLength}; }

private:
    double m_tipAngle = 45;
    double m_shoulderAngle = 1;
    double m_pilotDiameter = 2.0 / 3;
    double m_pilotLength = 0.5;
};
} // namespace cadcam
