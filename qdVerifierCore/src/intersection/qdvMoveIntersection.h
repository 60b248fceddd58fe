#pragma once

#include "qdVerifierCore/src/intersection/CutSettings.h"
#include "qdVerifierCore/src/intersection/qdvMoveSpindle.h"
#include "qdVerifierCore/src/intersection/qdvToolMoveSimulationResults.h"
#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"
#include "qdVerifierCore/src/nails/qdvMoveConstantVertexData.h"
#include "qdVerifierCore/src/state/qdvTimeTrackedParameters.h"
#include "qdVerifierCore/src/tooltraces/LinearizedToolTrace.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace Verifier::SI
{
class EarlierCuts;
}

namespace Verifier
{
class FilmsOfArcs;

/// Simulates one element of a tool on one move: chooses the algorithm for the kind of move, the element's shape and the
/// kind of stock.
namespace qdvMoveIntersection
{
using Frame = MATH::Frame<float>;
using NailCallbacks = std::vector<qdvAbstractNailCallback*>;
inline const NailCallbacks kNoCallbacks;

using MoveMode = qdvMoveMode;

/// Parameters of one pass of a tool element. All pointers belong to the caller.
struct Parameters
{
    CutSettings settings;

    // The same for the whole move.
    qdvWorkpiece* workpiece = nullptr;
    const qdvToolElement* toolElement = nullptr;
    const qdvAdditionalToolData* toolData = nullptr;
    qdvMoveSpindle spindle{};
    float cuttingTolerance = 0;
    float stampingAngle = 0;
    float snapDistance = 0; ///< positions that are closer count as equal
    qdvWirePlane wirePlane{};
    qdvMoveConstantVertexData moveInfo{};
    qdvFieldInterleaving interleaving{};
    VerifierUtil::qdvToolBehavior behavior{};

    // Only for this pass.
    bool cutting = false;
    bool additive = false;
    bool collisionCheck = false;
    /// The pass meets nothing in this slice; only the ends of earlier movements are cut, as in all other slices.
    bool meetsNothing = false;
    bool seesAll = false; ///< also sees films and rounding errors, which a cut would remove but which are no collisions
    bool closedCaps = false;    ///< the end of the movement is cut at once, not together with the next one
    bool needsExactEnd = false; ///< nothing may remain at the end, as the next move could collide with it
    float offset = 0;           ///< grows the element, or shrinks it if negative
    Frame previousFrame{};      ///< position at the end of the last pass
    std::optional<qdvToolTrace::Vector> center{}; ///< centre of the arc, if the pieces replace one
    const NailCallbacks* callbacks = &kNoCallbacks;
    bool stopAtFirstHit = false;                  ///< the caller only wants to know whether there is any hit
    bool simulatesHoles = false;                  ///< a hollow at the element's end leaves material
    const SI::EarlierCuts* earlierCuts = nullptr; ///< a check ignores them
    const FilmsOfArcs* films = nullptr;           ///< a check ignores them, too
};

struct Result
{
    using enum qdvToolMove::Effect;

    std::uint32_t GetManner() const { return flags & ~Touched; }

    std::uint32_t flags = 0;
    geom::TAlignedBox3<float> changedBox;
    ChangedSpace turnedSpace; ///< the same for a turning stock

    Result& operator|=(const Result& later);
};

/// Simulates a pass. `segments` are straight pieces that replace the trace. If the move is impossible, it throws before
/// the stock changes.
Result IntersectMove(const qdvToolTrace& trace, const LinearizedToolTrace& segments, const Parameters& parameters);

/// Logs how often passes had to cut the ends of earlier movements first. This is counted while the setting
/// `DebugFlushing` is on.
void LogFinishedWays();
} // namespace qdvMoveIntersection
} // namespace Verifier
