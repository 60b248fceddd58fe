#pragma once

#include "qdVerifierCore/src/simulation/qdvBufferedMoveSimulator.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"

#include <vector>

namespace Verifier
{
class MoveFollowers;

/// The way of a move: it is appended to the simulation, waits there, cuts the stock, and is reported.
class MoveRunner
{
public:
    using Frame = MATH::Frame<float>;
    using Extent = qdvBufferedMoveSimulator::Extent;
    using Result = VerifierUtil::VerificationResult;

    MoveRunner(const qdvParameters& parameters, CurrentStock& stock, CurrentSimulation& simulation, ActiveTools& tools,
        MoveFollowers& followers);

    /// What the host has set for the next moves.
    qdvAdditionalMoveParameters& GetOptions() { return m_options; }
    const qdvAdditionalMoveParameters& GetOptions() const { return m_options; }

    const qdvBufferedMoveSimulator& GetSimulator() const { return m_simulator; }

    /// Farther away no coordinate is exact enough to say anything about a stock.
    static void CheckPosition(const Frame& frame);

    /// Returns whether the move can reach the stock; others never come into the simulation.
    bool Append(const qdvToolTrace& trace);

    /// The simulation is another one, in which the moves from that one on aren't simulated yet.
    void LetWaitAgain(std::uint64_t firstMove);

    /// Stands in the simulation for a change of the stock that no tool made, and touches nothing. Returns its number.
    std::int32_t AppendBesideStock();

    bool HasPendingMoves() const { return m_simulator.HasPendingMoves(); }
    bool EndsOutsideStock() const { return m_simulator.EndsOutsideStock(); }

    /// Returns whether the stock was touched.
    bool Simulate(Extent extent, std::vector<Result>& results);
    bool SimulateSingleMove(); ///< the only one that waits
    void DiscardPendingMoves();

    const Result& GetResultOfSingleMove() const { return m_lastResult; }

    /// What would happen on the way. It must not change the stock; the move leaves no trace.
    Result Probe(const Frame& start, const Frame& end);

    /// As a share of the move, at most so much too late.
    float FindCollisionTime(const qdvToolTrace& trace, float tolerance);

    void Clear(); ///< all goes that belongs to a simulation

private:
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
    std::vector<Result> m_singleResult; ///< kept for its memory
};
} // namespace Verifier
