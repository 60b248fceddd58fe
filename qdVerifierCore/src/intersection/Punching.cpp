/*
 * Cuts the hole of a punch by stretching its way until the swept box clears the sheet on both
 * sides, and then hands that way to the mesh cutter. The stretch applies only to a punch that
 * starts upright and moves along z within the snap distance; others go to the same cutter with
 * their segment unchanged. A way that doesn't reach the middle of the sheet gives an empty result.
 */
#include "qdVerifierCore/src/intersection/Punching.h"

#include "qdVerifierCore/src/bodies/ClosedSurface.h"
#include "qdVerifierCore/src/intersection/MeshMilling.h"
#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"

namespace Verifier::qdvMoveIntersection
{
namespace
{
bool IsUpright(const cadcam::qdExtrudedSolidDefinition<double>& punch, const Frame& place)
{
    constexpr float kMaxLean = 1e-6f;
    // Subtracting the transformed origin cancels any shift in `ToTool`, so that only a direction
    // is left to normalize.
    const auto axis = Normalized(punch.ToTool(punch.GetExtrusionVector()) - punch.ToTool({0, 0, 0}));
    const auto direction = place.rotation.Rotate(cadcam::qdTPoint3d<float>(axis));
    return std::abs(direction.x) <= kMaxLean && std::abs(direction.y) <= kMaxLean;
}
} // namespace

Result IntersectMove_Punching(
    const cadcam::qdExtrudedSolidDefinition<double>& punch, const LinearSegment& segment, const Parameters& parameters)
{
    Frame start = segment.trace.GetStartPosition();
    Frame end = segment.trace.GetEndPosition();
    const auto way = end.position - start.position;
    if (way.z > 0 && parameters.settings.skipRetractPunching)
        return {};

    const bool isUpright = IsUpright(punch, start);
    if (!isUpright || std::abs(way.x) > parameters.snapDistance || std::abs(way.y) > parameters.snapDistance)
    {
        LogLine() << "Warning! Mesh cutting is used for punching due to "
                  << (isUpright ? "lateral displacement of the punch tool!"
                                : "non-orthogonal orientation of the punch tool to the sheet!");
        return IntersectMove_Mesh(segment, parameters);
    }

    const auto surface = parameters.toolElement->GetClosedSurface(parameters.offset);
    const auto sweptBox = qdSweepBBox::ComputeBoxSweep(start, end, surface->box);
    const float low = sweptBox.min.z;
    const float high = sweptBox.max.z;
    const float bottom = parameters.workpiece->GetStockBox().min.z;
    const float top = parameters.workpiece->GetStockBox().max.z;
    const float middle = (bottom + top) / 2;
    if (middle < low || middle > high)
        return {};

    // The swept box must reach one sheet thickness beyond each face. With a sheet from 0 to 2 and
    // a box from 0.5 to 10, the upper end stays, as 10 is above 4, and the lower end sinks by 2.5,
    // so that the box begins at -2.
    const float margin = top - bottom;
    // These refer to `start` and `end` themselves, so stretching changes the frames in place and
    // keeps the direction of the movement.
    Frame& upper = way.z > 0 ? end : start;
    Frame& lower = way.z > 0 ? start : end;
    upper.position.z += std::max(0.f, top + margin - high);
    lower.position.z -= std::max(0.f, low - bottom + margin);
    return IntersectMove_Mesh({qdvGeneralLinearToolTrace(start, end), segment.deviation, segment.interval}, parameters);
}
} // namespace Verifier::qdvMoveIntersection
