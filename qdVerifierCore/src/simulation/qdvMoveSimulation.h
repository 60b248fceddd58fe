#pragma once

#include "qdVerifierCore/src/intersection/CutSettings.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/tooltraces/LinearizedToolTrace.h"

#include <functional>
#include <vector>

namespace Verifier
{
class qdvNailCallbackTable;

namespace qdvRuntime
{
class MemoryWatch;
}

/// Simulates one move on one slice of the stock: the elements of the tool in the order in which they reach the
/// material, and each in up to four passes.
namespace qdvMoveSimulation
{
/// Parameters that all moves of one call share. All pointers belong to the caller.
struct BatchParameters
{
    qdvWorkpiece* workpiece;
    const qdvAdditionalToolData* toolData;
    const qdvNailCallbackTable* callbacks;
    qdvRuntime::MemoryWatch* memory;
    RemovedVolumes* removedVolumes = nullptr; ///< gets the volumes of moves that are to be measured
    float epsilon;                            ///< coordinates that are closer count as equal
    bool stopsOnCollision = false;
    bool keepsCollisionMarks = false;  ///< collision marks stay also where other parts of the tool cut deeper
    bool skipsCollisionChecks = false; ///< skips safety distances, too
    CutSettings settings = {};

    /// The stock is only a refined or zoomed part of the one that the moves belong to. The moves keep their results.
    bool isPart = false;
    /// The stock was loaded with these cuts done: the moves only tell how the tools got to their positions.
    bool onlyTravels = false;
};

struct MoveParameters
{
    const qdvTimeTrackedParameters& tracked; ///< the settings that held for the move
    const BatchParameters& batch;
    const qdvSimulationList& list; ///< with all earlier moves
};

/// Working data; kept from move to move to save allocations.
struct MoveScratch
{
    std::vector<const qdvToolElement*> elements; ///< those that take part, in the order in which they are simulated
    qdvMoveIntersection::LinearizedToolTrace segments;
};

/// Simulates a move and adds what it does to `results`. If it throws, material that was removed until then stays
/// removed.
void SimulateToolMove(const qdvToolMove& move, const qdvTool& tool, const MoveParameters& parameters,
    const qdvFieldInterleaving& slice, MoveScratch& scratch, qdvToolMoveSimulationResults& results);

/// Tells the stock which region has changed. This and all functions below may only be called while no move is
/// simulated.
void NonParallelPostProcessing(qdvWorkpiece& workpiece, const qdvToolMoveSimulationResults& results);

/// Does all delayed cuts, which normally wait until their tool has left (see `DelayedCuts`). Returns whether there were
/// any.
bool FlushPendingPostProcessing(qdvWorkpiece& workpiece);
bool HasPendingPostProcessing(const qdvWorkpiece& workpiece);

/// Whether the next move depends on more than the stock's nails: on delayed cuts and on where the tools were.
bool NeedsLastMoves(const qdvWorkpiece& workpiece);

/// Does all delayed cuts, and deletes what the stock stores about the tools. Must be called before an index in the tool
/// list gets another tool, while the old tools still exist.
void ForgetTools(qdvWorkpiece& workpiece);

/// Saves delayed cuts and tool positions for a restore point. The returned function restores them in a stock whose
/// nails are in the same state.
std::function<void(qdvWorkpiece&)> KeepTools(const qdvWorkpiece& workpiece);
} // namespace qdvMoveSimulation
} // namespace Verifier
