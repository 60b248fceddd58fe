#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/qdvConvexSolid.h"
#include "qdverifiermath/qdTPoint3d.h"

namespace Verifier::SI
{
/// The axis of a solid that turns by a small angle during a step.
struct TurningAxis
{
    using Vector = cadcam::qdTPoint3d<double>;

    Vector mean; ///< of the axis at the start and at the end, which makes it a little shorter than 1
    Vector turn; ///< the axis at the end minus the axis at the start

    /// The axis at a time from 0 to 1. Its length is nearly 1.
    Vector GetAt(double time) const
    {
        const Vector turned = mean + turn * (time - 0.5);
        return turned * (1.5 - Dot(turned, turned) / 2); // a step of Newton's method for 1 / length
    }
};

/// How exact the ends of the removed intervals are while a solid turns: a hundredth of the distance between nails. It
/// takes several steps of a search to find them, and better ones aren't worth the time.
inline double GetTurnAccuracy(const qdvConvexSolid& solid)
{
    constexpr double kAccuracy = 100; // in overlaps
    return kAccuracy * solid.GetOverlap();
}
} // namespace Verifier::SI
