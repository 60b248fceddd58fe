#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <vector>

namespace Verifier::SI
{
/// A part of a move in which a solid of revolution goes straight, or along an arc, while its axis keeps its direction
/// or turns by a small angle.
///
/// While the axis turns, it is the solid's *pivot* that goes straight: a point on the axis, for a ball mill the centre
/// of the ball.
struct StraightStep
{
    using Vector = cadcam::qdTPoint3d<double>;

    Vector axis; ///< half way through the step
    /// Where the middle of the solid would be at the start and at the end if its axis were `axis` all the time.
    Vector from;
    Vector to;
    double startTime = 0; ///< from 0 at the start of the move to 1 at its end
    double endTime = 1;
    Vector turn{}; ///< the axis at the end minus the axis at the start
    /// For an arc, the direction of the line about which it goes, with the length 1 / radius. This line is parallel to
    /// the solid's axis.
    Vector bend{};

    // For a solid that is only at one position (`from == to`) of a turning move: the motion of its pivot and the change
    // of its axis in the step before. The surface normals there depend on them.
    Vector passing{};
    Vector turning{};

    bool IsTurning() const { return turn != Vector{}; }
};

/// How finely a move is divided while the axis turns.
struct TurnLimits
{
    double largestAngle; ///< per step, in degrees; no limit unless above 0
    double error;        ///< how far any point of the solid may be off its true path; above 0
};

/// The limits for nails at this distance from each other.
TurnLimits GetTurnLimits(float cuttingTolerance, float spacing, float stepAngle);

/// Into how many steps a turn by an angle above 0 has to be divided.
int CountTurnSteps(double angle, double boundingRadius, const TurnLimits& limits);

/// The points of a solid that matter for its turns. Heights are measured along the axis from the tip of the tool.
struct TurningSolid
{
    double middle;
    double pivot;
    double reach; ///< the distance from the pivot to the farthest point of the solid
};

/// Appends the steps of a move. If its axis keeps its direction, there is only one.
///
/// Otherwise the steps alternate between exact positions of the solid (`from == to`) and short turns that connect them:
///
///     position, turn, position, turn, ..., position
///
/// The axis turns at a constant rate about a fixed direction (spherical linear interpolation, Shoemake 1985), so parts
/// of a move give the same positions as the whole move. A turn is so short that the solid would be off by the error at
/// most if it kept the axis that it has half way.
///
/// If the axis is reversed, its direction of turn is undefined. The solid then makes the move with its first axis, and
/// has the other one only at the end.
void DivideIntoStraightSteps(const qdvRevolvedLinearToolTrace& move, const TurningSolid& solid,
    const TurnLimits& limits, std::vector<StraightStep>& steps);
} // namespace Verifier::SI
