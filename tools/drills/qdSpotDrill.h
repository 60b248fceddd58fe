#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A short drill that marks where a hole will be.
class QD_API qdSpotDrill : public qdToolKind<qdSpotDrill, qdTypedRevolvedTool>
{
public:
    qdSpotDrill() = default;
    qdSpotDrill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
        const Arbor& arbor, double tipAngle, const Shoulder& shoulder, Units units);

    double GetTipAngle() const { return m_tipAngle; } ///< of the whole point, in degrees

private:
    double m_tipAngle = 45;
};
} // namespace cadcam
