#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/PierceSolid.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvUprightSweep.h"

#include <algorithm>
#include <cstdint>

namespace Verifier::SI
{
/// Where the contacts of a moving solid pass some neighbouring nails (see `qdvContactCurves`).
struct ContactPassages
{
    /// The contacts with the lower or the upper surface that the solid leaves.
    struct Side
    {
        /// How far the solid's middle has moved along the horizontal path when its contact passes the nail. Below 0 or
        /// above the length if this would be before the start or after the end of the path.
        NailLane places;

        // The height at which this happens, and the slopes of the surface there. Only set if the solid doesn't turn.
        NailLane heights;
        NailLane risesX;
        NailLane risesY;

        qdvUprightSweep::Rise GetRise(std::int32_t i) const
        {
            return {static_cast<float>(risesX[i]), static_cast<float>(risesY[i])};
        }
    };

    double length;   ///< of the horizontal path
    NailLane alongs; ///< the nails, from the solid's middle at the start: along the path, and beside it to the left
    NailLane besides;
    Side lower;
    Side upper;

    /// When a contact passes a nail, from 0 to 1, or else the nearer end of the path.
    double GetTime(std::int32_t lane, bool isUpper) const
    {
        return std::clamp((isUpper ? upper : lower).places[lane] / length, 0.0, 1.0);
    }
};
} // namespace Verifier::SI
