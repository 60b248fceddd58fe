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
/// Lets one element of a tool act on the stock along one move: it finds the way of cutting that fits the move, the
/// solid of the element and the model of the stock.
namespace qdvMoveIntersection
{
using Frame = MATH::Frame<float>;
using NailCallbacks = std::vector<qdvAbstractNailCallback*>;
inline const NailCallbacks kNoCallbacks;

using MoveMode = qdvMoveMode;

/// One pass of one tool element. Nothing in it is owned.
struct Parameters
{
    CutSettings settings;

    // Of the move.
    qdvWorkpiece* workpiece = nullptr;
    const qdvToolElement* toolElement = nullptr;
    const qdvAdditionalToolData* toolData = nullptr;
    qdvMoveSpindle spindle{};
    float cuttingTolerance = 0;
    float stampingAngle = 0;
    float snapDistance = 0; ///< positions that are this near to each other are the same
    qdvWirePlane wirePlane{};
    qdvMoveConstantVertexData moveInfo{};
    qdvFieldInterleaving interleaving{};
    VerifierUtil::qdvToolBehavior behavior{};

    // Of the pass.
    bool cutting = false;
    bool additive = false;
    bool collisionCheck = false;
    bool meetsNothing = false; ///< in this slice: only what it asks of others is done, so that all slices are cut alike
    bool seesAll = false;      ///< that a cut would take, films and rounding, too: nothing collides with those
    bool closedCaps = false;   ///< the ends of the way count at once, not only when it goes on elsewhere
    bool needsExactEnd = false;                   ///< the next move may collide with whatever is left where it starts
    float offset = 0;                             ///< grows the element, or shrinks it when negative
    Frame previousFrame{};                        ///< where the last pass ended
    std::optional<qdvToolTrace::Vector> center{}; ///< of the arcs that the pieces of the way stand for
    const NailCallbacks* callbacks = &kNoCallbacks;
    bool stopAtFirstHit = false;                  ///< only whether there is any matters
    bool simulatesHoles = false;                  ///< what the element has hollow at its end leaves material
    const SI::EarlierCuts* earlierCuts = nullptr; ///< a check leaves them out
};

struct Result
{
    using enum qdvToolMove::Effect;

    std::uint32_t GetManner() const { return flags & ~Touched; }

    std::uint32_t flags = 0;
    geom::TAlignedBox3<float> changedBox;
    geom::TAlignedBox3<float> turnedBox; ///< the same of a turning stock

    Result& operator|=(const Result& later);
};

/// The segments stand for the trace. What isn't possible throws before the stock changes.
Result IntersectMove(const qdvToolTrace& trace, const LinearizedToolTrace& segments, const Parameters& parameters);

/// Tells in the log how often passes of this process have found the ends of earlier ways waiting. Counted while the
/// setting DebugFlushing is on.
void LogFinishedWays();
} // namespace qdvMoveIntersection
} // namespace Verifier
