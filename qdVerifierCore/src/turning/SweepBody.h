#pragma once

#include "geometry2d/regions/qd2dRegion.h"
#include "qdVerifierCore/src/nails/qdvSpindleAxis.h"
#include "qdVerifierCore/src/turning/qdvTurnedSpace.h"

namespace Verifier::SI
{
struct ClosedSurface;
struct SurfaceStep;
} // namespace Verifier::SI

namespace Verifier
{
/// The region that a body sweeps in a turning stock during one movement, in the half-plane beside the axis: x along the
/// axis, y the distance from it. It is only exact near the material. The tolerance must be above 0.
cadcam::qd2dRegion SweepBody(const SI::ClosedSurface& body, const SI::SurfaceStep& step, const qdvSpindleAxis& axis,
    const qdvTurnedSpace& material, double tolerance);
} // namespace Verifier
