#pragma once

#include "qdVerifierCore/src/intersection/qdvToolMoveSimulationResults.h"
#include "qdVerifierCore/src/simulation/qdvParallelMoveSimulator.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalMoveParameters.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"

#include <deque>
#include <optional>
#include <vector>

namespace Verifier
{
/// Simulates the moves that the host has handed in, and returns one result for each, in their order. Moves that can't
/// reach the stock aren't simulated, but get a result, too.
class qdvBufferedMoveSimulator
{
public:
    using VerificationResult = VerifierUtil::VerificationResult;

    /// Both must outlive the simulator.
    qdvBufferedMoveSimulator(const qdvSimulationList& simulationList, qdvSimulationPlayer& player)
        : m_simulationList(simulationList), m_player(player)
    {
    }

    /// Must be called for each move that the host hands in: after it was appended to the simulation list, unless it
    /// can't reach the stock. `toolNumber` counts its tool among the active ones.
    void AddMove(bool isOutsideStock, const qdvAdditionalMoveParameters& parameters, std::uint64_t toolNumber);

    struct PendingMove
    {
        bool isOutsideStock;
        std::uint64_t toolNumber; ///< others may be active by now
    };
    const std::deque<PendingMove>& GetPendingMoves() const { return m_pending; }

    /// The waiting moves that can't reach the stock, in their order.
    const std::deque<qdvAdditionalMoveParameters>& GetMovesOutsideStock() const { return m_parametersOutsideStock; }

    bool HasPendingMoves() const { return !m_pending.empty(); }
    bool EndsOutsideStock() const { return !m_pending.empty() && m_pending.back().isOutsideStock; }
    void DiscardPendingMoves();

    enum class Extent
    {
        NextMove,
        AllMoves
    };

    /// Simulates the moves, adds one result for each to `results`, and returns what all of them did together. If it
    /// stops early, the other moves remain to be simulated.
    qdvToolMoveSimulationResults Simulate(Extent extent, const qdvMoveSimulation::BatchParameters& batch,
        qdKinetraVerifierProgressHandler* progressHandler, std::vector<VerificationResult>& results);

    /// The stored result of a move. Null unless the setting `DebugVerificationResults` was on when it was simulated.
    const VerificationResult* FindKeptResult(std::uint64_t move) const;

private:
    VerificationResult ComposeVerificationResult(const qdvToolMoveSimulationResults& result,
        const qdvAdditionalMoveParameters& parameters, std::uint64_t toolNumber) const;
    void TakeVerificationResults(std::uint64_t firstMove, std::vector<VerificationResult>& results);
    void KeepResult(std::uint64_t move, const VerificationResult& result);

    const qdvSimulationList& m_simulationList;
    qdvSimulationPlayer& m_player;

    std::deque<PendingMove> m_pending;
    std::deque<qdvAdditionalMoveParameters> m_parametersOutsideStock;

    std::vector<std::optional<VerificationResult>> m_keptResults; ///< by move number

    std::vector<qdvToolMoveSimulationResults> m_simulated; ///< a member only to reuse its memory, like the scratch data
    qdvMoveSimulation::MoveScratch m_scratch;
    qdvParallelMoveSimulator m_parallelSimulator;
};
} // namespace Verifier
