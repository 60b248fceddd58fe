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
/// Answers every move that the host hands in with one result: those of the simulation list after they were simulated,
/// those that can't reach the stock without that.
class qdvBufferedMoveSimulator
{
public:
    using VerificationResult = VerifierUtil::VerificationResult;

    /// Both must outlive the simulator.
    qdvBufferedMoveSimulator(const qdvSimulationList& simulationList, qdvSimulationPlayer& player)
        : m_simulationList(simulationList), m_player(player)
    {
    }

    /// After the move was appended to the simulation list.
    void AddListedMove();
    void AddMoveOutsideStock(const qdvAdditionalMoveParameters& parameters);

    bool HasPendingMoves() const { return !m_pending.empty(); }
    bool EndsOutsideStock() const { return !m_pending.empty() && m_pending.back().isOutsideStock; }
    void DiscardPendingMoves();

    enum class Extent
    {
        NextMove,
        AllMoves
    };

    /// Fills the results with one for each move that is done now, in the order in which the moves came, and returns
    /// what all of them did. When it stops early, the rest of the moves stays pending.
    qdvToolMoveSimulationResults Simulate(Extent extent, const qdvMoveSimulation::BatchParameters& batch,
        qdKinetraVerifierProgressHandler* progressHandler, std::vector<VerificationResult>& results);

    /// What a move did. None unless the setting DebugVerificationResults was on when it was simulated.
    const VerificationResult* FindKeptResult(std::uint64_t move) const;

private:
    struct PendingMove
    {
        bool isOutsideStock;
        std::uint64_t toolBase; ///< the first tool that was active when the move came; others may be now
    };

    VerificationResult ComposeVerificationResult(const qdvToolMoveSimulationResults& result,
        const qdvAdditionalMoveParameters& parameters, std::uint64_t toolBase) const;
    void TakeVerificationResults(std::uint64_t firstMove, std::vector<VerificationResult>& results);
    void KeepResult(std::uint64_t move, const VerificationResult& result);

    const qdvSimulationList& m_simulationList;
    qdvSimulationPlayer& m_player;

    std::deque<PendingMove> m_pending;
    std::deque<qdvAdditionalMoveParameters> m_parametersOutsideStock;

    std::vector<std::optional<VerificationResult>>
        m_keptResults; ///< by move; those of moves that are gone may stay a while

    std::vector<qdvToolMoveSimulationResults> m_simulated; ///< kept for its memory, like the scratch
    qdvMoveSimulation::MoveScratch m_scratch;
    qdvParallelMoveSimulator m_parallelSimulator;
};
} // namespace Verifier
