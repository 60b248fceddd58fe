#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <vector>

namespace Verifier::SI
{
/// A solid goes straight. Meanwhile its axis keeps its direction, or turns a little.
struct StraightStep
{
    using Vector = cadcam::qdTPoint3d<double>;

    Vector axis; ///< half way
    Vector from; ///< of the middle, with that axis
    Vector to;
    double startTime = 0; ///< as shares of the move
    double endTime = 1;
    Vector turn{}; ///< how the axis changes
    Vector bend{}; ///< of an arc: 1 by its radius, along the axis that it goes about, which is parallel to the solid's

    // Where it only stands for a moment: how its pivot and its axis came there.
    Vector passing{};
    Vector turning{};

    bool IsTurning() const { return turn != Vector{}; }
};

/// What bounds the steps of a move on which the axis turns.
struct TurnLimits
{
    double largestAngle; ///< in degrees; not above 0 for none
    double error;        ///< by which any point of the solid may be off its true way; above 0
};

/// For a grid of that spacing.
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

/// Appends the steps of a move, of which there is one when the axis doesn't turn.
///
/// Otherwise the axis turns evenly, so that a part of a move is a move, too. The solid stands at some places of it,
/// exactly. From one to the next its pivot goes straight while the axis turns. Who holds the axis as it is half way is
/// off by the error at most.
///
/// When the axis flips over there is no telling which way it turns: the solid goes along without turning, and then
/// stands at the end turned over.
void DivideIntoStraightSteps(const qdvRevolvedLinearToolTrace& move, const TurningSolid& solid,
    const TurnLimits& limits, std::vector<StraightStep>& steps);
} // namespace Verifier::SI
