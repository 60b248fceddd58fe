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
/// The list of moves, and how far it is simulated.
struct SimulationData
{
    const qdvSimulationList& simulationList;
    qdvSimulationPlayer& player;
};

/// Simulates moves from the player's next one to `stoppingIndex - 1`, and moves the player behind the last simulated
/// one. It stops earlier if the host wants to, if memory runs out, or after a collision if the batch asks for that.
/// `results` gets one element for each move; the stored moves get a short form of it. Without a parallel simulator, one
/// thread does all the work.
void SimulateMoves(const SimulationData& data, std::uint64_t stoppingIndex,
    const qdvMoveSimulation::BatchParameters& batch, std::vector<qdvToolMoveSimulationResults>& results,
    qdvMoveSimulation::MoveScratch& scratch, qdvParallelMoveSimulator* parallelSimulator,
    qdKinetraVerifierProgressHandler* progressHandler);

/// Simulates moves again on another stock, without callbacks and results. In a part of the stock (`isPart`), delayed
/// cuts are done at once. Throws if the host stops it.
void SimulateAgain(const qdvSimulationList& list, std::uint64_t first, std::uint64_t stoppingIndex,
    qdvWorkpiece& workpiece, bool isPart, bool keepsCollisionMarks, qdKinetraVerifierProgressHandler* progressHandler);

/// The same for one move on a part of the stock, without events such as deleted chunks.
void RepeatMove(const qdvSimulationList& list, std::uint64_t move, qdvWorkpiece& part, const CutSettings& settings);

/// Finds delayed cuts and tool positions for a stock that was loaded, by following the tools' last moves.
void FollowTools(const qdvSimulationList& list, std::span<const std::uint64_t> moves, qdvWorkpiece& workpiece,
    RemovedVolumes* removedVolumes);

/// The end of the stretch of a batch that contains a move. At the end of each stretch, no cuts are left for the next
/// move, whatever the number of threads, so the nails don't depend on that number. The first stretches show how many
/// threads are worth it. Later ones let the threads divide the rows again, since the moves may go elsewhere, and limit
/// how far one thread gets ahead of another when the host stops them.
std::uint64_t FindStretchEnd(std::uint64_t batchStart, std::uint64_t move);

/// Simulates moves one after the other on one slice of the stock, and appends their results. With a progress stepper it
/// returns early if the host wants to stop, or after a collision if the batch asks for that.
void IterateOverMoves(const qdvSimulationList& list, std::uint64_t first, std::uint64_t stoppingIndex,
    const qdvMoveSimulation::BatchParameters& batch, const qdvFieldInterleaving& slice,
    std::vector<qdvToolMoveSimulationResults>& results, qdvMoveSimulation::MoveScratch& scratch,
    qdvProgressStepper* progress = nullptr);

/// The short form of a result that is stored with a move.
std::uint32_t PackResultFlags(const qdvToolMoveSimulationResults& results);
} // namespace qdvMultipleMoveSimulation
} // namespace Verifier
