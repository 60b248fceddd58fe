/*
 * Builds reamers whose rim is chamfered by a share of the radius.
 */
#include "tools/drills/qdReamer.h"

#include "tools/revolved/qdRevolvedPartBuilders.h"

namespace cadcam
{
qdReamer::qdReamer()
    : qdToolKind(
          0.2, MakeCylinderHolder(0, 0, Units::Metric), 1, MakeCylinderArbor(1, 0.4, Units::Metric), 1.6, Units::Metric)
{
}

// A ratio of 0.2 on a diameter of 10 means a chamfer 1 wide and 1 high.
qdReamer::qdReamer(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, const Shoulder& shoulder, Units units, double tipRatio)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units), m_tipRatio(tipRatio)
{
    RequireDiameter();
}
} // namespace cadcam
