#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A conical barrel mill: an arc at the tip, a large arc that leans outwards, and an arc that leads over to the shaft.
class QD_API qdBarrelTaperMill : public qdToolKind<qdBarrelTaperMill, qdTypedRevolvedTool>
{
public:
    qdBarrelTaperMill();

    /// The tool diameter is the upper diameter. The flutes reach at least up to where it begins.
    qdBarrelTaperMill(double upperDiameter, double taperAngle, double lowerRadius, double profileRadius,
        double upperRadius, double flatDiameter, const Holder& holder, double shoulderLength, double fluteLength,
        const Arbor& arbor, const Shoulder& shoulder, Units units);

    double GetUpperDiameter() const { return GetToolDiameter(); }
    double GetTaperAngle() const { return m_taperAngle; } ///< between the axis and the chord of the large arc, degrees
    double GetLowerRadius() const { return m_lowerRadius; }
    double GetProfileRadius() const { return m_profileRadius; } ///< of the large arc
    double GetUpperRadius() const { return m_upperRadius; }
    double GetFlatDiameter() const { return m_flatDiameter; } ///< of the flat end face

protected:
    std::vector<double*> GetLengths() override
    {
        return {&m_lowerRadius, &m_profileRadius, &m_upperRadius, &m_flatDiameter};
    }

private:
    double m_taperAngle;
    double m_lowerRadius;
    double m_profileRadius;
    double m_upperRadius;
    double m_flatDiameter;
};
} // namespace cadcam
