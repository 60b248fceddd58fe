#pragma once

#include "qdVerifierCore/src/nails/qdvSpindleAxis.h"
#include "qdVerifierCore/src/turning/qdvToolSection.h"
#include "qdverifiermath/Frame.h"

namespace Verifier
{
/// Adds what a part of a tool takes from a turning stock on a straight way, in the half-plane beside the axis: x along
/// the axis, y the distance from it.
///
/// The plane of a flat part must hold the axis or run beside it, and only in there may the part turn. Its thickness only
/// tells whether it is level with the axis. A round part, which must lie along the axis, must go along it or towards it
/// without turning. For others it returns false and adds nothing. The tolerance must be above 0.
bool SweepSection(const qdvToolSection& section, const qdvSpindleAxis& axis, const MATH::Frame<float>& start,
    const MATH::Frame<float>& end, double tolerance, cadcam::qd2dRegion& region);

/// What of a region lies above the height 0.
cadcam::qd2dRegion ClipAboveZero(const cadcam::qd2dRegion& region);

/// Appends what a line passes when it turns about the axis, but for its end: a curve, as its distance from the axis
/// changes unevenly.
void AppendTurned(const qdvSpindleAxis::Vector& from, const qdvSpindleAxis::Vector& to, double tolerance,
    cadcam::qd2dPolygon& polygon, int depth = 0);
} // namespace Verifier
