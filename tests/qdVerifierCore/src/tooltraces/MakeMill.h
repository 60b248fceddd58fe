#pragma once

#include "tools/mills/qdEndMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

/// An end mill: diameter 10, flute up to 20, shaft up to 40, an arbor and a wide holder above.
inline misc::qdAutoPointer<const cadcam::qdTool> MakeMill()
{
    constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
    return misc::qdAutoPointer<const cadcam::qdTool>(new cadcam::qdEndMill(
        10, cadcam::MakeCylinderHolder(50, 30, kMetric), 40, 20, cadcam::MakeCylinderArbor(8, 4, kMetric), kMetric));
}
