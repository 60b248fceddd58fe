#pragma once

#include "qdVerifierCore/src/simulation/qdvBufferedMoveSimulator.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"

#include <vector>

namespace Verifier
{
class MoveFollowers;

/// Takes a move through its stages: it is appended to the simulation list, simulated at once or later, and its result
/// is returned to the host.
class MoveRunner
{
public:
    using Frame = MATH::Frame<float>;
    using Extent = qdvBufferedMoveSimulator::Extent;
    using Result = VerifierUtil::VerificationResult;

    MoveRunner(const qdvParameters& parameters, CurrentStock& stock, CurrentSimulation& simulation, ActiveTools& tools,
        MoveFollowers& followers);

    /// The host's settings for the next moves.
    qdvAdditionalMoveParameters& GetOptions() { return m_options; }
    const qdvAdditionalMoveParameters& GetOptions() const { return m_options; }

    const qdvBufferedMoveSimulator& GetSimulator() const { return m_simulator; }

    /// Throws if a position is so far away that its coordinates are too coarse for a stock.
    static void CheckPosition(const Frame& frame);

    /// Returns whether the move can reach the stock. If not, it isn't appended.
    bool Append(const qdvToolTrace& trace);

    /// The simulation list for a log. Waiting moves that can't reach the stock stand at its end.
    qdvSimulationList GetListWithAllMoves() const;

    /// Must be called after such a list was loaded, in which the moves from `firstMove` on wait for their results.
    void LetWaitAgain(std::uint64_t firstMove);

    /// Appends a move that touches nothing. Its number stands on nails that were changed without a tool.
    std::int32_t AppendPlaceholder();

    /// Whether the stock stands still beside the spindle's axis, but would turn about another one: mostly the host has
    /// forgotten to set the axis.
    bool LiesAroundAnotherAxis() const;

    bool HasPendingMoves() const { return m_simulator.HasPendingMoves(); }
    bool EndsOutsideStock() const { return m_simulator.EndsOutsideStock(); }

    /// Returns whether the stock was touched.
    bool Simulate(Extent extent, std::vector<Result>& results);
    bool SimulateSingleMove(); ///< for the only move that isn't simulated yet
    void DiscardPendingMoves();

    const Result& GetResultOfSingleMove() const { return m_lastResult; }

    /// What would happen in a move. The tools must be set so that they don't change the stock. The move isn't kept.
    Result Probe(const Frame& start, const Frame& end);

    /// The time of the first collision as a share of the move, at most `tolerance` too late.
    float FindCollisionTime(const qdvToolTrace& trace, float tolerance);

    void Clear(); ///< deletes everything that belongs to a simulation

private:
    /// The move is null if it can't reach the stock.
    void HandIn(qdvToolMove* move, const qdvAdditionalMoveParameters& options, std::uint64_t toolNumber);
    /// Whether the stock stands beside the spindle and is only checked for collisions, like a steady rest. A stock that
    /// is cut always counts as clamped in the spindle.
    bool StandsBesideSpindle() const;
    void CompleteOptions(const qdvToolTrace& trace);
    void SkipPendingMove();
    qdvMoveSimulation::BatchParameters MakeBatchParameters(
        const qdvNailCallbackTable& followers, RemovedVolumes* removedVolumes);

    const qdvParameters& m_parameters;
    CurrentStock& m_stock;
    CurrentSimulation& m_simulation;
    ActiveTools& m_tools;
    MoveFollowers& m_followers;
    qdvAdditionalMoveParameters m_options;
    qdvBufferedMoveSimulator m_simulator;
    qdvRuntime::MemoryWatch m_memory;
    Result m_lastResult;
    std::vector<Result> m_singleResult; ///< a member only to reuse its memory
};
} // namespace Verifier
