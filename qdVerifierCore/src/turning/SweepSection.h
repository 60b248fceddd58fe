#pragma once

#include "qdVerifierCore/src/nails/qdvSpindleAxis.h"
#include "qdVerifierCore/src/tooltraces/qdvToolSection.h"
#include "qdverifiermath/Frame.h"

namespace Verifier
{
/// Adds the region that a part of a tool sweeps in a turning stock on a straight movement, in the half-plane beside the
/// axis: x along the axis, y the distance from it. It is faster than `SweepBody`, and works for the usual cases:
///
/// - a flat part, like an insert, whose plane contains the axis or is parallel to it. It may turn in this plane. Its
///   thickness only tells whether it is level with the axis.
/// - a round part parallel to the axis, which moves along it or towards it without turning.
///
/// In all other cases it returns false and adds nothing. The tolerance must be above 0.
bool SweepSection(const qdvToolSection& section, const qdvSpindleAxis& axis, const MATH::Frame<float>& start,
    const MATH::Frame<float>& end, double tolerance, cadcam::qd2dRegion& region);

/// The part of a region with y above 0.
cadcam::qd2dRegion ClipAboveZero(const cadcam::qd2dRegion& region);

/// Appends the curve that a line in space becomes in the half-plane when it is turned about the axis, without its end.
void AppendTurned(const qdvSpindleAxis::Vector& from, const qdvSpindleAxis::Vector& to, double tolerance,
    cadcam::qd2dPolygon& polygon, int depth = 0);
} // namespace Verifier
