/*
 * Turns picks into distances and points, and sets the corners of the zoom box. A pick is first
 * compared with what is there already, by the test that `IsNear` makes, and removes what it hits;
 * otherwise it adds something.
 */
#include "qdVerifierCore/src/rendering/qdvMeasurements.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Verifier
{
namespace
{
// The test keeps a reference to `point`, so it must not outlive it. With a reach of 0, nothing is
// near.
auto IsNear(const MeasuredPoint& point, float reach)
{
    return [&point, reach](const MeasuredPoint& other) { return Length(other.place - point.place) < reach; };
}
} // namespace

void qdvMeasurements::PickDistance(const MeasuredPoint& point, float reach)
{
    // Comes first, so that a pick at an old end starts no new distance. A waiting `firstEnd` stays
    // as it is then.
    const auto atEnd = std::ranges::find_if(
        distances, [&](const Distance& distance) { return std::ranges::any_of(distance.ends, IsNear(point, reach)); });
    if (atEnd != distances.end())
        distances.erase(atEnd);
    else if (firstEnd)
        distances.push_back({{*std::exchange(firstEnd, std::nullopt), point}});
    else
        firstEnd = point;
}

void TogglePoint(std::vector<MeasuredPoint>& points, const MeasuredPoint& point, float reach)
{
    // Takes back one point at most, the first that is near.
    const auto same = std::ranges::find_if(points, IsNear(point, reach));
    if (same != points.end())
        points.erase(same);
    else
        points.push_back(point);
}

void ZoomBox::PickCorner(const cadcam::qdTPoint3d<float>& point)
{
    if (!firstCorner)
        firstCorner = point;
    else if (!secondCorner)
        secondCorner = point;
    else
        for (int axis = 0; axis < 3; ++axis)
        {
            float& first = (*firstCorner)[axis];
            float& second = (*secondCorner)[axis];
            (std::abs(point[axis] - first) < std::abs(point[axis] - second) ? first : second) = point[axis];
        }
}
} // namespace Verifier
