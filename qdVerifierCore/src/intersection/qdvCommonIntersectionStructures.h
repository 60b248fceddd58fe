#pragma once

#include "qdVerifierCore/src/intersection/DelayedCuts.h"
#include "qdVerifierCore/src/intersection/FilmsOfArcs.h"
#include "qdVerifierCore/src/intersection/SweptRegions.h"
#include "qdVerifierCore/src/nails/qdvIntersectionStructures.h"
#include "qdVerifierCore/src/tooltraces/qdvRapidMoveSplitter.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <map>
#include <unordered_map>
#include <utility>

namespace Verifier
{
/// What the simulation remembers about the tools from move to move.
struct qdvToolMemory
{
    using ElementKey = qdvRapidMoveSplitter::ElementKey;

    /// Material that an element has just added, and in which it still is.
    struct AddedMaterial
    {
        qdvMoveIntersection::LinearizedToolTrace way;

        /// Whether the element, given by its box, is in this material while the tool is at a place. Touching it from
        /// outside doesn't count.
        bool Holds(const MATH::Frame<float>& place, const geom::TAlignedBox3<float>& element) const;

        /// Lets the check of the next rapid move ignore this material.
        SI::EarlierCuts LeaveOut(const qdvToolElement& element, float offset,
            const qdvMoveIntersection::LinearizedToolTrace& next, const qdvAdditionalToolData& toolData, float spacing,
            double contourTolerance) const;
    };

    qdvMoveSpindle spindle; ///< spindle state of the last move
    DelayedCuts delayedCuts;
    std::unordered_map<ElementKey, MATH::Frame<float>, qdvRapidMoveSplitter::KeyHasher> lastElementFrames;
    qdvRapidMoveSplitter rapidMoveSplitter;
    std::map<qdvToolElementId, AddedMaterial> addedMaterial;
};

/// The same with all that is stored for one slice of a stock.
struct qdvInterleavedCommonIntersectionStructures : qdvToolMemory
{
    /// Delayed cuts need a stock, so they can't be done here.
    bool Flush() { return false; }
    void Reset() { *this = {}; }

    /// The last cutting tool, and whether the ends of its movements were cut at once. If not, they must be cut before
    /// another tool comes, or they would count for that.
    std::pair<std::int32_t, bool> lastCutter{-1, false};
};

class qdvCommonIntersectionStructures final
    : public qdvMoveMemory,
      public qdvIntersectionStructures<qdvInterleavedCommonIntersectionStructures>
{
public:
    qdvCommonIntersectionStructures() : qdvIntersectionStructures("qdvInterleavedCommonIntersectionStructures") {}

    /// All slices get the same moves, so new slices start with a copy of the first old one.
    void PrepareForDivisionCount(std::int32_t count) override;

    SweptRegions sweptRegions;
    PassedArcs passedArcs;
};

/// Divides a stock into `sliceCount` slices, one for each thread. Must be called before moves are simulated.
void PrepareStock(qdvWorkpiece& stock, std::int32_t sliceCount);

/// The structures of a stock; null before it was prepared.
qdvCommonIntersectionStructures* FindCommonStructures(const qdvWorkpiece& stock);
} // namespace Verifier
