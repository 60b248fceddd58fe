#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A reamer: a flat end with a chamfered rim.
class QD_API qdReamer : public qdToolKind<qdReamer, qdTypedRevolvedTool>
{
public:
    qdReamer();
    qdReamer(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        const Shoulder& shoulder, Units units, double tipRatio);

    double GetTipRatio() const { return m_tipRatio; } ///< width and height of the chamfer, as a part of the radius

private:
    double m_tipRatio = 0;
};
} // namespace cadcam
