#pragma once

#include "qdVerifierCore/src/intersection/qdvMoveIntersection.h"
#include "qdVerifierCore/src/simulation/qdvInterpolationInterval.h"
#include "qdVerifierGeom/TAlignedBox3.h"

namespace Verifier
{
class qdvExtFieldWorkpiece;
class qdvFieldWorkpiece;
class qdvRevolvedLinearToolTrace;
class qdvRevolvedToolElementProfileData;

namespace qdvMoveIntersection
{
/// One straight piece of a move.
struct LinearSegment
{
    const qdvGeneralLinearToolTrace& trace;
    float deviation;
    qdvInterpolationInterval interval;
};

/// Cuts with a solid of revolution out of a height field.
Result IntersectMove_Revolved_Field(
    const LinearSegment& segment, qdvFieldWorkpiece& workpiece, const Parameters& parameters);

/// Cuts with a solid of revolution out of all boards of nails.
Result IntersectMove_Revolved_ExtField(
    const LinearSegment& segment, qdvExtFieldWorkpiece& workpiece, const Parameters& parameters);

/// Around all that an element sweeps, grown by its offset and by the deviation of the segment.
cadcam::qd3dBoundingBox<float> GetRevolvedSweptBox(const qdvRevolvedLinearToolTrace& trace,
    const qdvRevolvedToolElementProfileData& profile, float offset, float deviation);

/// Lets the segment start exactly where the last one ended, when it nearly does.
void SnapToPreviousFrame(qdvRevolvedLinearToolTrace& trace, const Frame& previousFrame, float distance);

/// A little more than the way sweeps, so that material above a tool can be told from material that ends there.
geom::TAlignedBox3<float> GetReach(const cadcam::qd3dBoundingBox<float>& sweptBox, const qdvWorkpiece& workpiece);

/// What a move adds ends where the workspace does.
geom::TAlignedBox3<float> GetReachInWorkspace(geom::TAlignedBox3<float> reach, const qdvWorkpiece& workpiece);

/// Z, X, Y; when a check may stop at the first hit, the board over which the way has the smallest shadow comes first.
std::vector<std::uint32_t> GetNailDirectionOrder(
    const cadcam::qd3dBoundingBox<float>& sweptBox, qdvExtFieldWorkpiece& workpiece, const Parameters& parameters);

bool AnyCallbackNeedsNails(const NailCallbacks& callbacks);
} // namespace qdvMoveIntersection
} // namespace Verifier
