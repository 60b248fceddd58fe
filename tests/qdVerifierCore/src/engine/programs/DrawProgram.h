#pragma once

#include "tests/qdVerifierCore/src/engine/programs/Program.h"

namespace Verifier::Programs
{
/// Half of the programs have round numbers, which often are equal, so their tools touch nails and walls exactly and
/// stand square to their way.
Program DrawProgram(unsigned seed);

/// How places and directions come to differ from those that somebody meant: the part lies askew, and numbers went
/// through inches.
struct Disturbance
{
    Spindle hinge{{kSize / 2, kSize / 2, kSize / 2}, {0, 0, 1}};
    double angle = 0; ///< about the hinge
    Vector shift;
    bool goesThroughInches = false;

    Vector Move(const Vector& place) const { return hinge.Turn(place, angle) + shift; }
    Vector Turn(const Vector& direction) const { return hinge.Turn(hinge.place + direction, angle) - hinge.place; }
    MATH::Quaternion<float> GetRotation() const;
    double GetReach() const; ///< how far places in the stock move at most
};

/// Up to 0.2 degrees and a thousandth.
Disturbance DrawDisturbance(unsigned seed);

/// A program with round numbers, all of whose tools go beside their ways.
Program DrawRoundProgram(unsigned seed, const Disturbance& disturbance);
} // namespace Verifier::Programs
