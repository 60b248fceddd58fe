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

/// The frame's rotation, normalised in double precision.
MATH::Quaternion<double> GetRotation(const MATH::Frame<float>& frame);

/// One movement of a surface: either straight, without turning, or a screw motion, which turns the surface evenly about
/// an axis in space while it moves evenly along this axis. `from` and `to` are the positions of the surface's middle.
struct SurfaceStep
{
    using Vector = ClosedSurface::Vector;

    MATH::Quaternion<double> rotation; ///< orientation at the start
    Vector from;
    Vector to;
    Vector turn{}; ///< direction of a screw's axis; its length is the angle in radians

    bool IsStraight() const { return turn == Vector{}; }

    /// Position of the middle and orientation after a share (0 to 1) of the movement.
    MATH::Frame<double> GetMiddle(double share) const;

    /// The vector from the screw's axis to `from`, at right angles to the axis.
    Vector GetArm() const;

    /// The box around all points that are ever within the radius of the middle.
    geom::TAlignedBox3<float> GetBox(double radius) const;
};

/// Replaces a move on which the tool turns by straight steps without turning. Each step has the orientation that the
/// tool has half way through it. The first and the last one are half as long, and have the orientations at the ends of
/// the move. `middle` is the point of the tool that moves along the steps, and no point that matters is farther from it
/// than `radius`: that decides how many steps are needed.
std::vector<SurfaceStep> DivideIntoSteps(
    const qdvLinearToolTrace& move, const ClosedSurface::Vector& middle, double radius, const TurnLimits& limits);

/// The screw motion from the start of a move to its end that turns by half a turn at most. Every change of position and
/// orientation is such a screw (Chasles' theorem).
SurfaceStep MakeScrew(const qdvLinearToolTrace& move, const ClosedSurface::Vector& middle);
} // namespace Verifier::SI
