#pragma once

#include "qdVerifierCore/src/intersection/qdvToolMoveSimulationResults.h"
#include "qdVerifierCore/src/simulation/qdvMultipleMoveSimulation.h"

#include <vector>

namespace misc
{
class BegunWork;
}

namespace Verifier
{
class qdvProgressStepper;

/// Simulates moves with several threads. The stock is divided into slices, and each slice gets all moves in their
/// order. So no thread waits for another, and the result is the same as with one thread.
class qdvParallelMoveSimulator
{
public:
    /// Whether several threads are worth it, given how many moves are done and how many are left. If a setting asks for
    /// a number of threads, they are always used.
    static bool IsWorthIt(const misc::BegunWork& begun, std::uint64_t done, std::uint64_t left);

    /// Some moves of a batch, from `first` to `end - 1`.
    struct Moves
    {
        std::uint64_t batchStart;
        std::uint64_t first;
        std::uint64_t end;
    };

    /// Appends one result for each move, or fewer if the host stops it. In any case all slices are then simulated up to
    /// the same move.
    void Simulate(const qdvSimulationList& list, const Moves& moves, const qdvMoveSimulation::BatchParameters& batch,
        std::vector<qdvToolMoveSimulationResults>& results, qdvProgressStepper& progress);

private:
    struct Buffers
    {
        std::vector<qdvToolMoveSimulationResults> results; ///< results of one packet of moves
        qdvMoveSimulation::MoveScratch scratch;
    };

    std::vector<Buffers> m_buffers; ///< one for each slice
};
} // namespace Verifier
