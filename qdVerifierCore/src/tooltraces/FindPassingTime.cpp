/*
 * Finds the time at which a distance is least, by sampling it evenly, refining around each local
 * minimum and keeping the best. The trace version measures from a place to the nearest allowed
 * point on the tool's axis. The count must be at least 1, as times are shares of it.
 */
#include "qdVerifierCore/src/tooltraces/FindPassingTime.h"

#include <algorithm>
#include <limits>
#include <vector>

namespace Verifier
{
/// Several passages may look alike from afar, as those of a helix, so each is narrowed down.
float FindPassingTime(int count, const std::function<double(float time)>& getDistance)
{
    constexpr double kSame = 1e-4; // where a flat tool passes, it's as near for a while
    constexpr int kHalvings = 12;
    std::vector<double> distances;
    distances.reserve(count + 1);
    for (int i = 0; i <= count; ++i)
        distances.push_back(getDistance(static_cast<float>(i) / static_cast<float>(count)));
    float passingTime = 0;
    double least = std::numeric_limits<double>::infinity();
    for (int i = 0; i <= count; ++i)
    {
        // Of a flat stretch only the first sample is kept: in 5, 3, 3, 5 that is the second one.
        if ((i > 0 && distances[i] >= distances[i - 1] - kSame) ||
            (i < count && distances[i] > distances[i + 1] + kSame))
            continue;
        float middle = static_cast<float>(i) / static_cast<float>(count);
        double nearest = distances[i];
        // Starting at half the spacing and halving, the steps add up to less than one spacing, so
        // the search stays between the neighbouring samples.
        float step = 0.5f / static_cast<float>(count);
        for (int k = 0; k < kHalvings; ++k, step /= 2)
            for (const float time : {std::max(middle - step, 0.0f), std::min(middle + step, 1.0f)})
                if (const double distance = getDistance(time); distance < nearest)
                {
                    nearest = distance;
                    middle = time;
                }
        if (nearest < least)
        {
            least = nearest;
            passingTime = middle;
        }
    }
    return passingTime;
}

float FindPassingTime(const qdvToolTrace& trace, const qdvToolTrace::Vector& place, float lowest)
{
    constexpr int kSteps = 16;
    return FindPassingTime(
        kSteps, [&](float time) { return Length(FindAxisPoint(trace, time, place, lowest) - place); });
}

qdvToolTrace::Vector FindAxisPoint(
    const qdvToolTrace& trace, float time, const qdvToolTrace::Vector& place, float lowest)
{
    const qdvToolTrace::Frame tool = trace.GetPositionAt(time);
    const qdvToolTrace::Vector axis = tool.GetAxis();
    // Clamping the height along the axis keeps the point from going below `lowest`.
    return tool.position + axis * std::max(Dot(place - tool.position, axis), lowest);
}
} // namespace Verifier
