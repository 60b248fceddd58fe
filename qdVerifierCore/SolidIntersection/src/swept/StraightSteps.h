#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <vector>

namespace Verifier
{
class qdvRevolvedLinearToolTrace;
}

namespace Verifier::SI
{
/// The middle of a solid goes straight while the axis keeps its direction.
struct StraightStep
{
    using Vector = cadcam::qdTPoint3d<double>;

    Vector axis;
    Vector from;
    Vector to;
    double startTime = 0; ///< as shares of the move
    double endTime = 1;
};

/// What bounds the steps of a move on which the axis turns.
struct TurnLimits
{
    double largestAngle; ///< in degrees; not above 0 for none
    double error;        ///< by which any point of the solid may be off its true way; above 0
};

/// For a grid of that spacing. The step's angle is the one that the host wants; settings come first.
TurnLimits GetTurnLimits(float cuttingTolerance, float spacing, float stepAngle);

/// Into how many steps a turn by an angle above 0 has to be divided.
int CountTurnSteps(double angle, double boundingRadius, const TurnLimits& limits);

/// A solid of revolution that turns about a place on its axis. Heights count from the tool's tip.
struct TurningSolid
{
    double middle;
    double pivot;
    double reach; ///< of its farthest point from the pivot
};

/// Divides a move into steps, of which there is one when the axis doesn't turn.
///
/// Each step follows the solid's pivot and holds the axis as it is half way. So a point at the distance r from the
/// pivot is off by r times half the step's angle at most, and the pivot only by how far the chord of the turn is from
/// its arc. The first and the last step are half as long and hold the axis of the start and of the end, where the solid
/// stands exactly. The steps meet in the pivot, so nothing is left between them.
///
/// When the axis flips over there is no telling which way it turns: the solid goes along without turning, and then
/// stands at the end turned over.
void DivideIntoStraightSteps(const qdvRevolvedLinearToolTrace& move, const TurningSolid& solid,
    const TurnLimits& limits, std::vector<StraightStep>& steps);
} // namespace Verifier::SI
