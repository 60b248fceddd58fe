#pragma once

#include "qdVerifierCore/src/nails/ChangedSpace.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <array>
#include <cstdint>

namespace Verifier
{
/// The result of simulating one move. All passes of all tool elements add to it.
struct qdvToolMoveSimulationResults
{
    using enum qdvToolMove::Effect;

    void AddFlags(qdvToolElementType part, std::uint32_t added)
    {
        partFlags[ToIndex(part)] |= added;
        flags |= added;
    }

    /// Also where a move only made room for cuts that waited, and touched nothing itself.
    bool HaveChangedStock() const { return changedBox.IsValid() || turnedSpace.box.IsValid(); }

    std::array<std::uint32_t, 4> partFlags = {}; ///< cutting part, shaft, arbor, holder
    std::uint32_t flags = 0;                     ///< flags of all parts together
    geom::TAlignedBox3<float> changedBox;        ///< the region that milling changed
    ChangedSpace turnedSpace;                    ///< the same for turning
};

/// Adds `source` to `target`. The order of several merges doesn't matter.
inline qdvToolMoveSimulationResults& MergeVerificationResult(
    qdvToolMoveSimulationResults& target, const qdvToolMoveSimulationResults& source)
{
    for (std::size_t part = 0; part < target.partFlags.size(); ++part)
        target.partFlags[part] |= source.partFlags[part];
    target.flags |= source.flags;
    target.changedBox.Extend(source.changedBox);
    target.turnedSpace.Extend(source.turnedSpace);
    return target;
}
} // namespace Verifier
