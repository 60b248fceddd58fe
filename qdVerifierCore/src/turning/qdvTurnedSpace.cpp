/*
 * Bounds boxes and material by cylinders about the spindle axis, and tells when points surely lie
 * beyond one. `FindMaterialAround` passes the grown box of the material on to `FindSpaceAround`.
 * Places are compared in spindle coordinates, with x along the axis.
 */
#include "qdVerifierCore/src/turning/qdvTurnedSpace.h"

#include "qdVerifierCore/src/nails/qdvSpindleAxis.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
using Vector = qdvSpindleAxis::Vector;

bool IsOutside(std::span<const Vector> corners, const qdvTurnedSpace& space)
{
    Vector middle;
    for (const Vector& corner : corners)
        middle += corner;
    // `middle` is the sum of the corners, not their mean. Limit and products both carry its length
    // as a factor, so nothing is divided: with radius 5 and corners at y 6 and 8, the limit is 70
    // and the products are 84 and 112.
    const double limit = space.radius * Length(cadcam::qdTPoint2d<double>{middle.y, middle.z});
    return std::ranges::all_of(
               corners, [&](const Vector& corner) { return corner.y * middle.y + corner.z * middle.z > limit; }) ||
           std::ranges::all_of(corners, [&](const Vector& corner) { return corner.x < space.first; }) ||
           std::ranges::all_of(corners, [&](const Vector& corner) { return corner.x > space.last; });
}

qdvTurnedSpace FindSpaceAround(const qdvSpindleAxis& axis, const geom::TAlignedBox3<float>& box)
{
    qdvTurnedSpace space;
    const auto& [low, high] = box;
    for (int corner = 0; corner < 8; ++corner)
    {
        const qdvWorkpiece::Point point{
            corner & 1 ? low.x : high.x, corner & 2 ? low.y : high.y, corner & 4 ? low.z : high.z};
        const auto place = axis.ToSpindle(Vector(point));
        space.first = std::min(space.first, place.x);
        space.last = std::max(space.last, place.x);
        // Distance from the axis is convex, so no point of the box lies farther out than its
        // farthest corner.
        space.radius = std::max(space.radius, std::hypot(place.y, place.z));
    }
    return space;
}

qdvTurnedSpace FindMaterialAround(
    const qdvSpindleAxis& axis, qdvWorkpiece& workpiece, const qdvFieldInterleaving& slice)
{
    const qdvWorkpiece::Box material = workpiece.GetLastComputedBoundingBox(slice);
    if (!material.IsValid())
        return {};
    const float margin = workpiece.GetMinNailDistance() / 10; // nails stand a little beside their grid lines
    return FindSpaceAround(axis, material.Grown(margin));
}
} // namespace Verifier
