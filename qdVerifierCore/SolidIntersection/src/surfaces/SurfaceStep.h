#pragma once

#include "qdVerifierCore/src/bodies/ClosedSurface.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdverifiermath/Frame.h"

#include <vector>

namespace Verifier
{
class qdvLinearToolTrace;
}

namespace Verifier::SI
{
struct TurnLimits;

/// Of length 1, however exact that of the frame is.
MATH::Quaternion<double> GetRotation(const MATH::Frame<float>& frame);

/// The middle of a surface goes straight while the surface keeps its orientation, or all of it goes on a screw: it
/// turns about an axis in space while it goes along that, both evenly.
struct SurfaceStep
{
    using Vector = ClosedSurface::Vector;

    MATH::Quaternion<double> rotation; ///< at the start
    Vector from;
    Vector to;
    Vector turn{}; ///< along the axis of a screw, as long as its angle in radians

    bool IsStraight() const { return turn == Vector{}; }

    /// Where the middle is, and how it is turned, after a share of the step.
    MATH::Frame<double> GetMiddle(double share) const;

    /// From the axis of a screw to the start.
    Vector GetArm() const;

    /// Around all places that are on the way no farther than a radius from the middle.
    geom::TAlignedBox3<float> GetBox(double radius) const;
};

/// Each step holds the tool as it is half way, but the first and the last one, which are half as long, as it is at the
/// ends. They follow the middle of what lies within the radius.
std::vector<SurfaceStep> DivideIntoSteps(
    const qdvLinearToolTrace& move, const ClosedSurface::Vector& middle, double radius, const TurnLimits& limits);

/// The screw that leads from the start of a move to its end, by less than half a turn.
SurfaceStep MakeScrew(const qdvLinearToolTrace& move, const ClosedSurface::Vector& middle);
} // namespace Verifier::SI
