#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A drill with a conical point.
class QD_API qdDrill : public qdToolKind<qdDrill, qdTypedRevolvedTool>
{
public:
    qdDrill();
    qdDrill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        double tipAngle, const Shoulder& shoulder, Units units);

    double GetTipAngle() const { return m_tipAngle; } ///< of the whole point, in degrees

private:
    double m_tipAngle = 118;
};
} // namespace cadcam
