/*
 * Queues the moves that a caller announces, simulates them later in batches and returns one
 * verification result per reported move, in the order of announcement. AddMove fills a queue, and
 * Simulate lets SimulateMoves work through the move list, then pairs the results in m_simulated
 * with the queue entries. Moves outside the stock take no part in the simulation, so their
 * parameters wait in a second queue that has to stay in step with the first. While debugging of
 * verification results is on, results are also kept by move number for FindKeptResult.
 */
#include "qdVerifierCore/src/simulation/qdvBufferedMoveSimulator.h"

#include "qdVerifierCore/src/simulation/qdvMultipleMoveSimulation.h"
#include "qdVerifierCore/src/state/qdvSimulationPlayer.h"
#include "qdVerifierCore/src/tooltraces/GetToolElementBehavior.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <string>

namespace Verifier
{
namespace
{
using VerifierUtil::VerificationResult;

/// Appends the names of the parts whose bits are set. `firstBit` is the flute's.
void AppendParts(std::string& text, const char* what, std::uint32_t flags, std::uint32_t firstBit)
{
    // The order must match the bits: entry 0 belongs to `firstBit`, entry 3 to `firstBit << 3`.
    constexpr const char* kParts[] = {" flute", " shaft", " arbor", " holder"};
    constexpr std::uint32_t kAllParts = 0xf;
    // The product moves the mask to the group's four bits: a `firstBit` of 0x10 gives 0xf0.
    // Without a set bit not even the heading is written.
    if (!(flags & kAllParts * firstBit))
        return;
    text += what;
    for (std::size_t part = 0; part < std::size(kParts); ++part)
        if (flags & firstBit << part)
            text += kParts[part];
    text += ",";
}

std::string Describe(const VerificationResult& result)
{
    std::string text = result.removedMaterial ? " removed material," : "";
    AppendParts(text, " collisions: ", result.collisionFlags, VerificationResult::FluteCollision);
    AppendParts(text, " proximity: ", result.collisionFlags, VerificationResult::FluteProximity);
    if (result.maybeCollision)
        text += " maybe collision,";
    if (result.maybeCutting)
        text += " maybe cutting,";
    // Every piece above ends with a comma, so the last one is surplus. The text is empty if there
    // is nothing to tell.
    if (!text.empty())
        text.pop_back();
    return text;
}
} // namespace

void qdvBufferedMoveSimulator::AddMove(
    bool isOutsideStock, const qdvAdditionalMoveParameters& parameters, std::uint64_t toolNumber)
{
    // Parameters of other moves are read from the move list when their results are composed, so
    // they needn't be stored here.
    if (isOutsideStock)
        m_parametersOutsideStock.push_back(parameters);
    m_pending.push_back({isOutsideStock, toolNumber});
}

void qdvBufferedMoveSimulator::DiscardPendingMoves()
{
    // Both queues must be emptied together, or the next move outside the stock would be reported
    // with the parameters of a discarded one.
    m_pending.clear();
    m_parametersOutsideStock.clear();
}

qdvToolMoveSimulationResults qdvBufferedMoveSimulator::Simulate(Extent extent,
    const qdvMoveSimulation::BatchParameters& batch, qdKinetraVerifierProgressHandler* progressHandler,
    std::vector<VerificationResult>& results)
{
    results.clear();
    results.reserve(m_pending.size()); // a lack of memory must come before the moves count as simulated
    // Pending moves stay queued in this case, and the caller gets no results.
    if (qdDebugSettings::GetDisableMoveSimulation())
        return {};

    // Must be read before the simulation, as the first entry of m_simulated belongs to this move.
    const std::uint64_t first = m_player.GetNextMoveToSimulate();
    const std::uint64_t last = m_simulationList.GetMoveList().GetCount();
    // With `first` 5 and `last` 8, NextMove stops at 6 and any other extent at 8. If no move is
    // left, the minimum keeps the index from passing the end of the list.
    const std::uint64_t stoppingIndex = extent == Extent::NextMove ? std::min(first + 1, last) : last;
    const bool isParallel =
        qdDebugSettings::GetUseParallelSolidIntersection() &&
        !m_simulationList.GetParameterList().GetCurrentParameters().experimentalSettings.m_disableParallelCutting;
    qdvMultipleMoveSimulation::SimulateMoves({m_simulationList, m_player}, stoppingIndex, batch, m_simulated, m_scratch,
        isParallel ? &m_parallelSimulator : nullptr, progressHandler);

    qdvToolMoveSimulationResults total;
    for (const qdvToolMoveSimulationResults& result : m_simulated)
        MergeVerificationResult(total, result);
    TakeVerificationResults(first, results);

    constexpr std::size_t kKeptResults = 1000; // more memory is only needed for a long batch
    // Clearing would keep the capacity, so the vector is replaced. This has to come after the
    // results have been taken from it.
    if (m_simulated.capacity() > kKeptResults)
        m_simulated = std::vector<qdvToolMoveSimulationResults>();
    return total;
}

void qdvBufferedMoveSimulator::TakeVerificationResults(
    std::uint64_t firstMove, std::vector<VerificationResult>& results)
{
    const qdvMoveList& moves = m_simulationList.GetMoveList();
    const bool isAtEnd = m_player.IsAtEnd();
    std::size_t simulated = 0;
    // Moves outside the stock that follow the last simulated move wait for a later call, unless
    // the player is at the end, when nothing would come after them. With one simulated move and
    // the queue inside, outside, inside, only the first is reported now.
    while (!m_pending.empty() && (isAtEnd || simulated < m_simulated.size()))
    {
        // This is a copy, so it stays valid after the entry is popped.
        const auto [isOutsideStock, toolNumber] = m_pending.front();
        m_pending.pop_front();
        if (isOutsideStock)
        {
            results.push_back(ComposeVerificationResult({}, m_parametersOutsideStock.front(), toolNumber));
            m_parametersOutsideStock.pop_front();
        }
        else
        {
            // `simulated` counts just the moves inside the stock, because the others have no place
            // in the move list. If `firstMove` is 10 and the queue is outside, inside, inside, the
            // last two are moves 10 and 11.
            const qdvToolMove& move = moves.GetMoveUnsafe(firstMove + simulated);
            results.push_back(ComposeVerificationResult(m_simulated[simulated], move.GetParameters(), toolNumber));
            KeepResult(firstMove + simulated, results.back());
            if (qdDebugSettings::GetDebugVerificationResults())
                LogLine() << "tool(customId=" << results.back().customToolId
                          << ", relIdx=" << results.back().relativeToolIndex
                          << "), move(number=" << firstMove + simulated << ", id=" << results.back().moveId
                          << "):" << Describe(results.back()).c_str();
            ++simulated;
        }
    }
}

// Stores a result at the index of its move. With five entries and move 3, entries 3 and 4 are
// dropped and the new one becomes entry 3; with two entries and move 4, entries 2 and 3 are filled
// with empty ones. Dropping happens even if debugging is off, so that outdated results don't
// survive.
void qdvBufferedMoveSimulator::KeepResult(std::uint64_t move, const VerificationResult& result)
{
    // Later results belong to moves that were taken back.
    m_keptResults.resize(std::min<std::uint64_t>(m_keptResults.size(), move));
    if (!qdDebugSettings::GetDebugVerificationResults())
        return;
    m_keptResults.resize(move);
    m_keptResults.emplace_back(result);
}

const VerificationResult* qdvBufferedMoveSimulator::FindKeptResult(std::uint64_t move) const
{
    // After moves are taken back, their results remain stored until KeepResult runs again, so the
    // player's position limits the search too.
    const bool isKnown = move < std::min<std::uint64_t>(m_keptResults.size(), m_player.GetNextMoveToSimulate());
    return isKnown && m_keptResults[move] ? &*m_keptResults[move] : nullptr;
}

VerifierUtil::VerificationResult qdvBufferedMoveSimulator::ComposeVerificationResult(
    const qdvToolMoveSimulationResults& result, const qdvAdditionalMoveParameters& parameters,
    std::uint64_t toolNumber) const
{
    using Simulated = qdvToolMoveSimulationResults;
    const auto toolIndex = static_cast<std::int32_t>(parameters.cutToolIndex);
    VerificationResult composed;
    composed.relativeToolIndex = toolNumber;
    composed.moveId = parameters.moveId;
    composed.customToolId = m_simulationList.GetCustomToolId(parameters);
    // Enough for moves outside the stock, and it saves the lookup of the tool's behavior.
    if (result.flags == 0)
        return composed;

    const VerifierUtil::qdvToolBehavior& behavior =
        m_simulationList.GetAdditionalToolData().GetToolBehaviors().Get(toolIndex, parameters.moveNumber);
    // The index of a part is also the distance of its bit from the flute's, so a hit of part 3
    // sets `FluteCollision << 3`.
    for (std::uint32_t i = 0; i < result.partFlags.size(); ++i)
    {
        // Suppression concerns collisions of rapid moves; a violated safety distance is reported
        // regardless.
        const bool isSuppressed =
            parameters.isRapid && GetToolElementBehavior(behavior, FromIndex(i)).RapidCollisionReportSuppressed;
        if (result.partFlags[i] & Simulated::Collided && !isSuppressed)
            composed.collisionFlags |= VerificationResult::FluteCollision << i;
        if (result.partFlags[i] & Simulated::TooClose)
            composed.collisionFlags |= VerificationResult::FluteProximity << i;
    }

    composed.removedMaterial = result.flags & Simulated::Removed;
    composed.addedMaterial = result.flags & Simulated::Added;
    // A delayed cut leaves open whether material goes, so it counts just when nothing was surely
    // removed or added.
    composed.maybeCutting = !composed.removedMaterial && !composed.addedMaterial && result.flags & Simulated::Delayed;
    return composed;
}
} // namespace Verifier
