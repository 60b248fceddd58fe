/*
 * Keeps the axis of a position free of rounding: x and y below 1e-6 become 0, and only then is a
 * vanished axis replaced.
 */
#include "qdVerifierCore/src/tooltraces/qdvPosition.h"

#include <cmath>

namespace Verifier
{
qdvPosition::qdvPosition(const Vector& point, const Vector& axis) : point(point), axis(axis)
{
    CleanDirection();
}

void qdvPosition::CleanDirection()
{
    constexpr float kRounding = 1e-6f;
    if (std::abs(axis.x) < kRounding)
        axis.x = 0;
    if (std::abs(axis.y) < kRounding)
        axis.y = 0;
    if (axis == Vector{})
        axis.z = 1;
}
} // namespace Verifier
