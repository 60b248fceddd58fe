#pragma once

#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <array>
#include <cstdint>

namespace Verifier
{
/// What one move did to the stock. Every pass of every tool element adds to it.
struct qdvToolMoveSimulationResults
{
    enum Flags : std::uint32_t
    {
        Touched = 1 << 0, ///< changed material
        Removed = 1 << 1,
        Delayed = 1 << 2, ///< the cut waits among the delayed ones
        Collided = 1 << 3,
        TooClose = 1 << 6, ///< came within the safety distance
        Added = 1 << 7,

        // How its elements did that: see the results of the intersections.
        Turned = 1 << 8,
        Ground = 1 << 9,
        InSteps = 1 << 10,
        WithMesh = 1 << 11
    };

    void AddFlags(qdvToolElementType part, std::uint32_t added)
    {
        partFlags[ToIndex(part)] |= added;
        flags |= added;
    }

    std::array<std::uint32_t, 4> partFlags = {}; ///< cutting part, shaft, arbor, holder
    std::uint32_t flags = 0;                     ///< of all parts
    geom::TAlignedBox3<float> changedBox;        ///< the region that milling changed
    geom::TAlignedBox3<float> turningBox;        ///< the region that turning changed
};

/// Adds what the source saw to the target. The order of several merges doesn't matter.
inline qdvToolMoveSimulationResults& MergeVerificationResult(
    qdvToolMoveSimulationResults& target, const qdvToolMoveSimulationResults& source)
{
    for (std::size_t part = 0; part < target.partFlags.size(); ++part)
        target.partFlags[part] |= source.partFlags[part];
    target.flags |= source.flags;
    target.changedBox.Extend(source.changedBox);
    target.turningBox.Extend(source.turningBox);
    return target;
}
} // namespace Verifier
