#pragma once

#include "qdverifiermath/qdTPoint3d.h"

namespace Verifier
{
/// Where a tool of revolution stands: its tip and its axis.
struct qdvPosition
{
    using Vector = cadcam::qdTPoint3d<float>;

    /// Cleans the axis.
    qdvPosition(const Vector& point, const Vector& axis);

    /// Takes out the x and y that rounding left in an upright axis; an axis that vanished points up.
    void CleanDirection();

    Vector point;
    Vector axis;
};
} // namespace Verifier
