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
/// What the moves of one call have in common. Nothing in it is owned.
struct BatchParameters
{
    qdvWorkpiece* workpiece;
    const qdvAdditionalToolData* toolData;
    const qdvNailCallbackTable* callbacks;
    qdvRuntime::MemoryWatch* memory;
    RemovedVolumes* removedVolumes = nullptr; ///< of the moves that want theirs measured
    float epsilon;                            ///< how near two coordinates may be to count as one
    bool stopsOnCollision = false;
    bool keepsCollisionMarks = false;  ///< also where other parts of the tool cut deeper
    bool skipsCollisionChecks = false; ///< and those of safety distances
    CutSettings settings = {};

    /// The stock is only a part of the one that the moves belong to. They keep the results that they have.
    bool isPart = false;
    bool onlyTravels = false; ///< the stock is as the moves have left it, and only learns how the tools got there
};

struct MoveParameters
{
    const qdvTimeTrackedParameters& tracked; ///< those that held for the move
    const BatchParameters& batch;
};

/// Kept from move to move, it saves the allocations.
struct MoveScratch
{
    std::vector<const qdvToolElement*> elements; ///< that take part, in their order
    qdvMoveIntersection::LinearizedToolTrace segments;
};

/// Adds what the move does to the results. When it throws, the stock keeps what was removed until then.
void SimulateToolMove(const qdvToolMove& move, const qdvTool& tool, const MoveParameters& parameters,
    const qdvFieldInterleaving& slice, MoveScratch& scratch, qdvToolMoveSimulationResults& results);

/// Tells the stock which region changed. Only while no move is being simulated, like all below.
void NonParallelPostProcessing(qdvWorkpiece& workpiece, const qdvToolMoveSimulationResults& results);

/// Carries out all cuts that wait until their tool has left them. Returns whether there were any.
bool FlushPendingPostProcessing(qdvWorkpiece& workpiece);
bool HasPendingPostProcessing(const qdvWorkpiece& workpiece);

/// Whether the stock alone doesn't tell how the next move goes on from the last ones.
bool NeedsLastMoves(const qdvWorkpiece& workpiece);

/// Finishes what waits and drops what the stock keeps for the tools from move to move. To be called while the old tools
/// still exist, before an index in the tool list gets another one.
void ForgetTools(qdvWorkpiece& workpiece);

/// Returns what lets a stock go on as this one would now, when it has come to the same state.
std::function<void(qdvWorkpiece&)> KeepTools(const qdvWorkpiece& workpiece);
} // namespace qdvMoveSimulation
} // namespace Verifier
