#pragma once

#include "tools/revolved/qdCornerTool.h"

namespace cadcam
{
/// A countersink. It has the tool diameter at the top of its cone.
class QD_API qdCSink : public qdToolKind<qdCSink, qdCornerTool>
{
public:
    qdCSink() = default;
    qdCSink(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        double cornerRadius, qdCornerRadiusType cornerRadiusType, double tipAngle, const Shoulder& shoulder,
        Units units);

    double GetTipAngle() const { return m_tipAngle; } ///< of the whole point, in degrees

private:
    double m_tipAngle = 45;
};
} // namespace cadcam
