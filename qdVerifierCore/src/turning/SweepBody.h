#pragma once

#include "qdVerifierCore/src/nails/qdvSpindleAxis.h"
#include "qdVerifierCore/src/turning/qdvToolSection.h"
#include "qdVerifierCore/src/turning/qdvTurnedSpace.h"
#include "qdverifiermath/Frame.h"

namespace Verifier::SI
{
struct ClosedSurface;
}

namespace Verifier
{
struct BodySweepOptions
{
    qdvTurnedSpace material; ///< the region need only be right in there
    double offset = 0;       ///< grows the body, or shrinks it when negative
    double tolerance = 0;    ///< above 0
};

/// Adds what a body takes from a turning stock on a straight way, in the half-plane beside the axis: x along the axis,
/// y the distance from it. The body must not swing on its way.
void SweepBody(const SI::ClosedSurface& body, const qdvSpindleAxis& axis, const MATH::Frame<float>& start,
    const MATH::Frame<float>& end, const BodySweepOptions& options, cadcam::qd2dRegion& region);
} // namespace Verifier
