#include "qdVerifierCore/src/rendering/GetEdgeDirection.h"

#include "qdVerifierCore/src/tooltraces/qdvToolTrace.h"

#include <algorithm>

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;

/// The point of the tool's axis that is nearest to a place at a time of the move.
Point FindAxisPoint(const qdvToolTrace& trace, float time, const Point& place)
{
    const qdvToolTrace::Frame tool = trace.GetPositionAt(time);
    const Point axis = tool.GetAxis();
    return tool.position + axis * Dot(place - tool.position, axis);
}

constexpr float kInstant = 1e-3f;

/// When the axis is nearest to the place.
float FindPassingTime(const qdvToolTrace& trace, const Point& place)
{
    constexpr int kSteps = 16;
    float best = 0;
    float nearest = Length(FindAxisPoint(trace, best, place) - place);
    const auto tryTime = [&](float time)
    {
        const float distance = Length(FindAxisPoint(trace, time, place) - place);
        if (distance >= nearest)
            return;
        nearest = distance;
        best = time;
    };
    for (int i = 1; i <= kSteps; ++i)
        tryTime(static_cast<float>(i) / kSteps);
    for (float step = 0.5f / kSteps; step > kInstant; step /= 2)
    {
        const float middle = best;
        tryTime(std::max(middle - step, 0.0f));
        tryTime(std::min(middle + step, 1.0f));
    }
    return best;
}
} // namespace

float GetEdgeDirection(const qdvToolTrace& trace, const Point& place, const Point& normal)
{
    constexpr float kFlat = 0.05f; // the sine of the angle to a surface square to the axis
    const float time = FindPassingTime(trace, place);
    const Point way = FindAxisPoint(trace, std::min(time + kInstant, 1.0f), place) -
                      FindAxisPoint(trace, std::max(time - kInstant, 0.0f), place);
    const Point edge = Cross(trace.GetPositionAt(time).GetAxis(), normal);
    return Length(edge) < kFlat || way == Point() ? 0 : Dot(Normalized(edge), Normalized(way));
}
} // namespace Verifier
