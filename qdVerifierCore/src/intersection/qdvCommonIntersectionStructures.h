#pragma once

#include "qdVerifierCore/src/intersection/DelayedCuts.h"
#include "qdVerifierCore/src/intersection/SweptRegions.h"
#include "qdVerifierCore/src/nails/qdvIntersectionStructures.h"
#include "qdVerifierCore/src/tooltraces/qdvRapidMoveSplitter.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <map>
#include <unordered_map>
#include <utility>

namespace Verifier
{
/// Where the tools have been.
struct qdvToolMemory
{
    using ElementKey = qdvRapidMoveSplitter::ElementKey;

    /// What an element has just added, and stands in.
    struct AddedMaterial
    {
        qdvMoveIntersection::LinearizedToolTrace way;
        geom::TAlignedBox3<float> box;

        /// For the check of a rapid move that may begin there.
        SI::EarlierCuts LeaveOut(const qdvToolElement& element, float offset,
            const qdvMoveIntersection::LinearizedToolTrace& next, const qdvAdditionalToolData& toolData, float spacing,
            double contourTolerance) const;
    };

    qdvMoveSpindle spindle; ///< of the last move
    DelayedCuts delayedCuts;
    std::unordered_map<ElementKey, MATH::Frame<float>, qdvRapidMoveSplitter::KeyHasher> lastElementFrames;
    qdvRapidMoveSplitter rapidMoveSplitter;
    std::map<qdvToolElementId, AddedMaterial> addedMaterial;
};

/// What one slice of any stock carries from move to move.
struct qdvInterleavedCommonIntersectionStructures : qdvToolMemory
{
    /// Only a stock can finish what is delayed here.
    bool Flush() { return false; }
    void Reset() { *this = {}; }

    /// The tool that has cut last, and whether it closed the ends of its ways. Another one would claim what is left
    /// there.
    std::pair<std::int32_t, bool> lastCutter{-1, false};
};

class qdvCommonIntersectionStructures final
    : public qdvMoveMemory,
      public qdvIntersectionStructures<qdvInterleavedCommonIntersectionStructures>
{
public:
    qdvCommonIntersectionStructures() : qdvIntersectionStructures("qdvInterleavedCommonIntersectionStructures") {}

    /// All slices see the same moves, so the new slices go on with what the first old one carries.
    void PrepareForDivisionCount(std::int32_t count) override;

    SweptRegions sweptRegions;
};

/// Divides a stock into slices for that many threads; to be called before any move is simulated.
void PrepareStock(qdvWorkpiece& stock, std::int32_t sliceCount);

/// Those of a stock; null before it was prepared.
qdvCommonIntersectionStructures* FindCommonStructures(const qdvWorkpiece& stock);
} // namespace Verifier
