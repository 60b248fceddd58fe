#pragma once

#include "tools/qdToolKind.h"
#include "tools/turning/inserts/qdInscribedCircleTurningTool.h"

namespace cadcam
{
/// An insert with four equal sides. The usual holder suits a form angle of 55 degrees: others need a tilt of their own.
class QD_API qdDiamondTurningTool : public qdToolKind<qdDiamondTurningTool, qdInscribedCircleTurningTool>
{
public:
    explicit qdDiamondTurningTool(Units units);

    qdDiamondTurningTool(const qdHolderDefinition<double>& holder, double thickness, double cornerRadius,
        double inscribedCircleDiameter, double formAngle);

    double GetFormAngle() const { return m_formAngle; } ///< in degrees, at the cutting corner

private:
    double m_formAngle;
};
} // namespace cadcam
