#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/simulation/qdvMoveSimulation.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Verifier
{
class qdvParallelMoveSimulator;
class qdvProgressStepper;

namespace qdvMultipleMoveSimulation
{
/// The moves and how far they are simulated.
struct SimulationData
{
    const qdvSimulationList& simulationList;
    qdvSimulationPlayer& player;
};

/// Simulates from the player's next move up to the stopping index, which it leaves out, and lets the player stand after
/// the last move that was simulated. That is earlier when the host wants to stop, when memory runs out, or after a
/// collision if the batch asks for it. There is one result for each move; the stored moves get theirs in short. Without
/// a parallel simulator one thread does it all.
void SimulateMoves(const SimulationData& data, std::uint64_t stoppingIndex,
    const qdvMoveSimulation::BatchParameters& batch, std::vector<qdvToolMoveSimulationResults>& results,
    qdvMoveSimulation::MoveScratch& scratch, qdvParallelMoveSimulator* parallelSimulator,
    qdKinetraVerifierProgressHandler* progressHandler);

/// Lets another stock follow: it becomes what the moves from the first up to the stopping index make of it. Nobody
/// watches them. A part has cut what still waits in the whole stock. Throws when the host stops it.
void SimulateAgain(const qdvSimulationList& list, std::uint64_t first, std::uint64_t stoppingIndex,
    qdvWorkpiece& workpiece, bool isPart, bool keepsCollisionMarks, qdKinetraVerifierProgressHandler* progressHandler);

/// The same for one move of a part, without what else has changed the stock.
void RepeatMove(const qdvSimulationList& list, std::uint64_t move, qdvWorkpiece& part, const CutSettings& settings);

/// Tells a stock that has come back how the tools have got to where they stand. Their last ways are enough for that.
void FollowTools(const qdvSimulationList& list, std::span<const std::uint64_t> moves, qdvWorkpiece& workpiece,
    RemovedVolumes* removedVolumes);

/// The end of the stretch that holds a move. Whoever simulates a batch finishes its ways there, so that the nails don't
/// depend on the number of threads, nor on when they come. The first stretches tell how many threads the rest is worth.
/// Later ones let them divide the rows anew: where there is much to do may change, and the host may want to stop them
/// while one is far ahead of another.
std::uint64_t FindStretchEnd(std::uint64_t batchStart, std::uint64_t move);

/// Simulates moves one after the other on one slice of the stock, and appends their results. With a progress stepper it
/// returns early when the host wants to stop, or when the batch asks for it after a collision.
void IterateOverMoves(const qdvSimulationList& list, std::uint64_t first, std::uint64_t stoppingIndex,
    const qdvMoveSimulation::BatchParameters& batch, const qdvFieldInterleaving& slice,
    std::vector<qdvToolMoveSimulationResults>& results, qdvMoveSimulation::MoveScratch& scratch,
    qdvProgressStepper* progress = nullptr);

/// The flags of a result that a move keeps.
std::uint32_t PackResultFlags(const qdvToolMoveSimulationResults& results);
} // namespace qdvMultipleMoveSimulation
} // namespace Verifier
