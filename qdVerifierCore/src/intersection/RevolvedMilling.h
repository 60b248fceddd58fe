#pragma once

#include "qdVerifierCore/src/intersection/LinearSegment.h"

namespace Verifier
{
class qdvFieldWorkpiece;
class qdvRevolvedLinearToolTrace;
class qdvRevolvedToolElementProfileData;

namespace qdvMoveIntersection
{
/// Cuts with a solid of revolution out of a height field.
Result IntersectMove_Revolved_Field(
    const LinearSegment& segment, qdvFieldWorkpiece& workpiece, const Parameters& parameters);

/// Cuts with a solid of revolution out of all boards of nails.
Result IntersectMove_Revolved_ExtField(
    const LinearSegment& segment, qdvExtFieldWorkpiece& workpiece, const Parameters& parameters);

/// The same for all segments of a cut that nobody follows, so that nails which several of them reach change once.
Result IntersectMoveAtOnce_Revolved_ExtField(
    const LinearizedToolTrace& segments, qdvExtFieldWorkpiece& workpiece, const Parameters& parameters);

/// Around all that an element sweeps, grown by its offset and by the deviation of the segment.
cadcam::qd3dBoundingBox<float> GetRevolvedSweptBox(const qdvRevolvedLinearToolTrace& trace,
    const qdvRevolvedToolElementProfileData& profile, float offset, float deviation);

/// Lets the segment start exactly where the last one ended, when it nearly does.
void SnapToPreviousFrame(qdvRevolvedLinearToolTrace& trace, const Frame& previousFrame, float distance);
} // namespace qdvMoveIntersection
} // namespace Verifier
