#pragma once

#include "qdVerifierCore/src/intersection/qdvToolMoveSimulationResults.h"
#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"
#include "qdVerifierCore/src/simulation/qdvMultipleMoveSimulation.h"

#include <vector>

namespace misc
{
class BegunWork;
}

namespace Verifier
{
class qdvProgressStepper;

/// Simulates moves with several threads. They share the nails, not the moves: all moves come to each slice of the stock
/// in their order, so no thread waits for another, and the nails end as if one had cut them.
class qdvParallelMoveSimulator
{
public:
    /// Whether to go on with several threads when so many moves are done and left. Settings that ask for a number of
    /// threads get them for any work.
    static bool IsWorthIt(const misc::BegunWork& begun, std::uint64_t done, std::uint64_t left);

    /// Some moves of a batch, the last of which comes before the end.
    struct Moves
    {
        std::uint64_t batchStart;
        std::uint64_t first;
        std::uint64_t end;
    };

    /// Appends one result for each move, or fewer when the host stops it. Then all slices have come to the same move.
    void Simulate(const qdvSimulationList& list, const Moves& moves, const qdvMoveSimulation::BatchParameters& batch,
        std::vector<qdvToolMoveSimulationResults>& results, qdvProgressStepper& progress);

private:
    /// With nails in three directions each board has rows of its own, and all moves reach those near the top of the
    /// stock: there rows are dealt out in turn.
    std::vector<qdvFieldInterleaving> GetSlices(const qdvSimulationList& list, std::uint64_t first,
        std::uint64_t stoppingIndex, qdvWorkpiece& workpiece, std::int32_t count);

    struct Buffers
    {
        std::vector<qdvToolMoveSimulationResults> results; ///< of one packet of moves
        qdvMoveSimulation::MoveScratch scratch;
    };

    std::vector<Buffers> m_buffers;             ///< one for each slice
    std::vector<qdvFieldInterleaving> m_strips; ///< of height fields, whatever their size
};
} // namespace Verifier
