/*
 * Leads moves from the host through the simulation list, the buffered simulator and the followers.
 * Append completes the options, lists the move if it can reach the stock, and hands it in;
 * Simulate later cuts the waiting moves and passes on what has changed. List, simulator, player
 * and followers must agree about which moves are waiting, so they are advanced and reset together.
 * Probe and FindCollisionTime answer questions about a movement without keeping it.
 */
#include "qdVerifierCore/src/engine/MoveRunner.h"

#include "foundation/AtEnd.h"
#include "foundation/Require.h"
#include "qdVerifierCore/src/engine/ActiveTools.h"
#include "qdVerifierCore/src/engine/CurrentSimulation.h"
#include "qdVerifierCore/src/engine/LogTools.h"
#include "qdVerifierCore/src/engine/MoveFollowers.h"
#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"
#include "qdVerifierCore/src/simulation/qdvCollisionTime.h"
#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Verifier
{
namespace
{
/// Whether the spindle's axis passes through the box. A stock beside the axis isn't clamped in the spindle, but stands
/// on the machine, like a steady rest that a second engine checks.
bool LiesAroundSpindle(const geom::TAlignedBox3<float>& stock, VerifierUtil::TurningRotaryAxis axis)
{
    // Tests the two coordinates across the axis. For axis value 2 these are (2 + 1) % 3 = 0 and (2
    // + 2) % 3 = 1. A box that just touches 0 counts as crossed.
    const auto isCrossed = [&](int side)
    {
        const int coordinate = (static_cast<int>(axis) + side) % 3;
        return stock.min[coordinate] <= 0 && stock.max[coordinate] >= 0;
    };
    return isCrossed(1) && isCrossed(2);
}
} // namespace

MoveRunner::MoveRunner(const qdvParameters& parameters, CurrentStock& stock, CurrentSimulation& simulation,
    ActiveTools& tools, MoveFollowers& followers)
    : m_parameters(parameters),
      m_stock(stock),
      m_simulation(simulation),
      m_tools(tools),
      m_followers(followers),
      m_simulator(simulation.GetList(), simulation.GetPlayer())
{
}

void MoveRunner::CheckPosition(const Frame& frame)
{
    constexpr float kFarthest = 1e12f;
    const auto& [x, y, z] = frame.position;
    // IsFinite is asked first, because comparisons with NaN are false and std::max could pass over
    // it. The limit itself is already rejected.
    misc::Require(frame.IsFinite() && std::max({std::abs(x), std::abs(y), std::abs(z)}) < kFarthest,
        "The positions of a move must be finite numbers below 1e12!");
}

bool MoveRunner::StandsBesideSpindle() const
{
    // Only the automatic mode is overruled; a mode that the host has chosen stays. The test of
    // m_stock also protects the access to its box.
    return m_parameters.m_turningSpindleMode == VerifierUtil::TURNING_SPINDLE_AUTO_SELECT && m_stock &&
           !m_tools.GetBehavior(true).Flute.RemovesMaterial &&
           !LiesAroundSpindle(m_stock->GetStockBox(), m_parameters.m_turningRotaryAxis);
}

bool MoveRunner::LiesAroundAnotherAxis() const
{
    constexpr std::array kAxes{VerifierUtil::X_AXIS, VerifierUtil::Y_AXIS, VerifierUtil::Z_AXIS};
    // The present axis needs no exception in the list: StandsBesideSpindle has already found that
    // it misses the stock.
    return StandsBesideSpindle() &&
           std::ranges::any_of(kAxes, [&](auto axis) { return LiesAroundSpindle(m_stock->GetStockBox(), axis); });
}

void MoveRunner::CompleteOptions(const qdvToolTrace& trace)
{
    // Both ends are checked before m_options changes, so a rejected move leaves the options as
    // they were.
    const qdvTool& tool = m_tools.GetCutTool();
    CheckPosition(trace.GetStartPosition());
    CheckPosition(trace.GetEndPosition());
    m_options.cutToolIndex = tool.GetIndex();
    // This is the index that the move gets if it is appended. A move outside the stock isn't, so
    // it shares its number with the next listed one: with five moves in the list, both get 5.
    // LetWaitAgain relies on this.
    m_options.moveNumber = static_cast<std::int32_t>(m_simulation.GetList().GetMoveList().GetCount());
    m_options.SetTurningDecision(
        StandsBesideSpindle() ? VerifierUtil::TURNING_SPINDLE_OFF : m_parameters.m_turningSpindleMode);
    m_simulation.TakeParameters(); // settings may have changed
}

bool MoveRunner::Append(const qdvToolTrace& trace)
{
    CompleteOptions(trace);
    m_stock.LeaveZoomForCut();
    if (m_options.IsEngagementTrackingEnabled())
        qdvEngagementTracking::CheckBehavior(m_tools.GetBehavior(true).Flute);
    // Without a stock, each move counts as reaching it and is listed, so that it can be simulated
    // once there is one.
    const bool isOutsideStock = m_stock && !m_tools.CanReachStock(trace, m_options);
    const qdvMoveList& moves = m_simulation.GetList().GetMoveList();
    if (!isOutsideStock)
        m_simulation.GetList().AppendMove(new qdvToolMove(trace, m_options));
    // `moves` refers to the live list, so its last element is the move just appended.
    HandIn(isOutsideStock ? nullptr : &moves.GetMoveUnsafe(moves.GetCount() - 1), m_options, m_tools.GetSelected());

    const std::uint64_t tool = m_tools.GetCutToolIndex();
    // Must come before MoveTool, as the log compares the start of the trace with the tool's old
    // place.
    LogCut(trace, {moves.GetCount(), m_options.moveId, m_tools.GetSelected(), m_tools.GetCutTool().GetCustomId(),
                      m_simulation.GetPlayer().GetActiveToolPos(tool), isOutsideStock});
    // The tool also moves if the stock is out of reach; otherwise the next move would seem to
    // start elsewhere.
    m_simulation.MoveTool(tool, trace.GetEndPosition());
    return !isOutsideStock;
}

void MoveRunner::HandIn(qdvToolMove* move, const qdvAdditionalMoveParameters& options, std::uint64_t toolNumber)
{
    // Simulator and followers must get the same moves in the same order, or results and reports
    // would belong to different moves.
    m_simulator.AddMove(!move, options, toolNumber);
    m_followers.AddMove(move, options);
}

qdvSimulationList MoveRunner::GetListWithAllMoves() const
{
    constexpr std::uint32_t kMostTools = 1 << 12; // files have 31 bits for the state
    // Works on a copy, so the moves appended below don't enter the running simulation.
    qdvSimulationList list = m_simulation.GetList();
    const WireMoveStatistics::Flags wireMoves = list.GetWireMoveStatistics().GetFlags();
    const qdvSimulationPlayer& player = m_simulation.GetPlayer();
    // Moves outside the stock have only their options stored, in the order in which they were
    // handed in. This iterator therefore advances just for them, and `listed` just for the others.
    auto outside = m_simulator.GetMovesOutsideStock().begin();
    std::uint64_t listed = player.GetNextMoveToSimulate();
    for (const auto& [isOutsideStock, toolNumber] : m_simulator.GetPendingMoves())
    {
        qdvToolMove* const move = isOutsideStock ? nullptr : &list.GetMoveList().GetMoveUnsafe(listed++);
        const qdvAdditionalMoveParameters& options = move ? move->GetParameters() : *outside++;
        const bool isActive = static_cast<std::uint64_t>(options.cutToolIndex) >= player.GetActiveToolBase();
        // Numbers of tools that are no longer active can't be derived from the index, so they
        // travel in the state. They are limited to 12 bits: 4097 becomes 1.
        const auto number =
            isActive ? 0 : static_cast<std::uint32_t>(toolNumber) % kMostTools * qdvToolMove::ToolNumber;
        if (move)
        {
            move->SetState(number);
            continue;
        }
        // The path of such a move wasn't kept, so it is replaced by a standstill at the tool's
        // present place.
        const Frame place = player.GetActiveToolPos(options.cutToolIndex);
        list.AppendMove(new qdvToolMove(qdvGeneralLinearToolTrace(place, place), options,
            qdvToolMove::OutsideStock | number, options.IsVolumeTrackingEnabled() ? 0 : -1));
    }
    // The appended standstills must not count as wire moves.
    list.GetWireMoveStatistics().SetFlags(wireMoves);
    return list;
}

void MoveRunner::LetWaitAgain(std::uint64_t firstMove)
{
    const auto isOutsideStock = [](const auto& move) { return (move->GetState() & qdvToolMove::OutsideStock) != 0; };
    qdvSimulationList& simulation = m_simulation.GetList();
    const std::uint64_t end = simulation.GetMoveList().GetCount();
    std::vector<boost::intrusive_ptr<qdvToolMove>> waiting;
    // The pointers keep the moves alive while the list drops some of them.
    for (std::uint64_t i = firstMove; i < end; ++i)
        waiting.emplace_back(&simulation.GetMoveList().GetMoveUnsafe(i));
    // Cuts off the moves outside the stock, which stand at the end. With ten moves, two of them
    // outside, eight remain; these are handed in below without being appended again.
    simulation.DiscardMoves(end - std::ranges::count_if(waiting, isOutsideStock));

    // Moves outside the stock came before the listed one that has the same number.
    std::ranges::stable_sort(waiting, {},
        [&](const auto& move) { return std::pair(move->GetParameters().moveNumber, !isOutsideStock(move)); });
    for (const auto& move : waiting)
    {
        qdvAdditionalMoveParameters options = move->GetParameters();
        options.EnableEngagementTracking(m_options.IsEngagementTrackingEnabled()); // which no move tells
        move->SetParameters(options);
        const auto tool = static_cast<std::uint64_t>(options.cutToolIndex);
        const std::uint64_t base = m_simulation.GetPlayer().GetActiveToolBase();
        // For an active tool the number is its distance from the base: index 12 with base 10 gives
        // 2. For an older one it is read from the state, where GetListWithAllMoves has put it.
        HandIn(isOutsideStock(move) ? nullptr : move.get(), options,
            tool >= base ? tool - base : move->GetState() / qdvToolMove::ToolNumber);
        m_simulation.MoveTool(options.cutToolIndex, move->GetTrace().GetEndPosition());
    }
}

std::int32_t MoveRunner::AppendPlaceholder()
{
    // The player is set behind the placeholder at the end, which would skip moves that still wait.
    misc::Require(!HasPendingMoves(),
        "There are buffered moves, that were not simulated yet. Call SimulateBufferedMoves() first!");
    const auto& lowest = m_stock->GetStockBox().min;
    // The trace only serves to fill in the options, above all the move number; the real place is
    // computed below. A stock must be set.
    CompleteOptions(qdvGeneralLinearToolTrace({lowest, {}}, {lowest, {}}));

    qdvSimulationList& simulation = m_simulation.GetList();
    float toolHeight = 0;
    for (const qdvToolElement& element : m_tools.GetCutTool().GetElements())
        toolHeight = std::max(
            toolHeight, simulation.GetAdditionalToolData().GetToolElementData(element.GetId()).box.GetMaximum().z);
    // The tool's top ends up one stock height below the stock. For a stock from z = 10 to 60 and a
    // tool of height 30, the place is 10 - 50 - 30 = -70 and the top is at -40.
    const Frame place{{0, 0, lowest.z - m_stock->GetSize().z - toolHeight}, {}};
    qdvAdditionalMoveParameters options = m_options;
    // Changed in a copy, so the decision for the host's next move stays in m_options.
    options.SetTurningDecision(VerifierUtil::TURNING_SPINDLE_OFF);
    simulation.AppendMove(new qdvToolMove(qdvGeneralLinearToolTrace(place, place), options));
    // Counts the placeholder as simulated, so that no later call tries to cut with it.
    m_simulation.GetPlayer().SetNextMoveToSimulate(simulation.GetMoveList().GetCount());
    return options.moveNumber;
}

qdvMoveSimulation::BatchParameters MoveRunner::MakeBatchParameters(
    const qdvNailCallbackTable& followers, RemovedVolumes* removedVolumes)
{
    return {
        .workpiece = &m_stock.GetForMoves(),
        .toolData = &m_simulation.GetList().GetAdditionalToolData(),
        .callbacks = &followers,
        .memory = &m_memory,
        .removedVolumes = removedVolumes,
        .epsilon = m_stock->GetRelativeEpsilonOfInitialGeometry(),
        .stopsOnCollision = m_parameters.GetStopOnCollision(),
        .keepsCollisionMarks = m_parameters.m_collisionColorMode.m_projectedCollisionColor,
    };
}

/// Simulates all moves that were handed in. Ends of earlier movements are cut before the callbacks change, as they
/// belong to the old ones.
bool MoveRunner::Simulate(Extent extent, std::vector<Result>& results)
{
    misc::Require(m_stock, "Cannot simulate Cut without a stock, please call SetMesh() or SetStock*() first!");
    m_stock.LeaveZoomForCut();
    m_stock.CatchUp();

    const std::uint64_t first = m_simulation.GetPlayer().GetNextMoveToSimulate();
    const qdvNailCallbackTable& followers = m_followers.Configure(m_stock.GetForMoves());
    // Asked before the simulation, which takes moves from the queue.
    const bool endsOutside = m_simulator.EndsOutsideStock();
    qdvToolMoveSimulationResults total;
    try
    {
        total = m_simulator.Simulate(
            extent, MakeBatchParameters(followers, &m_followers.removedVolumes), m_stock.GetProgressHandler(), results);
    }
    catch (...) // the moves remain to be simulated, but what they have cut is gone
    {
        // Nobody knows how far the cutting came, so the whole stock counts as changed.
        m_stock.GetForMoves().MarkChangedInBox(m_stock->GetStockBox());
        m_stock.OnChanged();
        try
        {
            // Thrown again to sort by type: only a lack of memory gets the additional explanation,
            // other exceptions leave unchanged.
            throw;
        }
        catch (const std::bad_alloc&)
        {
            const misc::qdException consequence(0, L"The stock keeps what was cut. Call ResimulateStock to undo that.");
            qdvRuntime::ThrowOutOfMemory(&consequence);
        }
    }
    if (m_stock.GetPart()) // a setting keeps the zoom
        m_simulation.Repeat(*m_stock.GetPart(), true, first);
    m_followers.Report(results.size());
    if (qdDebugSettings::GetDebugEngagement())
        m_followers.engagement.LogLastContact();
    m_simulation.OnMovesSimulated(first, HasPendingMoves());

    const bool touchedStock = total.flags & qdvToolMoveSimulationResults::Touched;
    // The order of the conditions matters: the flush changes the stock, so it may run only if the
    // last move has left the stock and none is waiting.
    const bool hasLeftCut =
        endsOutside && !HasPendingMoves() && qdvMoveSimulation::FlushPendingPostProcessing(m_stock.GetForMoves());
    if (touchedStock || total.HaveChangedStock() || hasLeftCut)
        m_stock.OnChanged(!(total.flags & qdvToolMoveSimulationResults::Added));
    // Thrown last, when the reports and the state of the stock already include the moves that were
    // finished. The others go on waiting.
    if (m_memory.WasFull() && HasPendingMoves())
        qdvRuntime::ThrowMemoryFull();
    return touchedStock;
}

bool MoveRunner::SimulateSingleMove()
{
    const bool touchedStock = Simulate(Extent::NextMove, m_singleResult);
    // A move that still waits here was not simulated. Skipping it supplies the one result that is
    // required below.
    if (HasPendingMoves())
        SkipPendingMove();
    misc::Require(m_singleResult.size() == 1, "QD_ASSERT failed (resultsCount == 1)");
    m_lastResult = m_singleResult.front();
    return touchedStock;
}

/// While the simulation is switched off, a single move only moves its tool.
void MoveRunner::SkipPendingMove()
{
    const std::uint64_t tool = m_tools.GetCutToolIndex();
    // Remembered because discarding the pending moves also affects the tool's place, which is then
    // set again.
    const Frame position = m_simulation.GetPlayer().GetActiveToolPos(tool);
    DiscardPendingMoves();
    m_simulation.GetPlayer().MoveActiveTool(tool, position);
    m_singleResult.assign(1, {});
}

void MoveRunner::DiscardPendingMoves()
{
    // All three keep track of waiting moves, so none may be left out.
    m_simulator.DiscardPendingMoves();
    m_followers.DiscardPendingMoves();
    m_simulation.DiscardPendingMoves();
}

MoveRunner::Result MoveRunner::Probe(const Frame& start, const Frame& end)
{
    // Simulates the movement as a temporary last move and then restores the list, the player and
    // the tool memory. No other moves may be waiting, as they would be discarded with it.
    const qdvGeneralLinearToolTrace trace(start, end);
    CompleteOptions(trace);
    m_stock.GetForMoves();
    if (!m_tools.CanReachStock(trace, m_options))
        return {};

    PrepareStock(m_stock.GetForMoves(), 1);
    qdvToolMemory& tools = FindCommonStructures(m_stock.GetForMoves())->GetStructures({});
    const std::uint64_t moveIndex = m_simulation.GetPlayer().GetNextMoveToSimulate();
    // Created before anything is appended, so it also cleans up after an exception. If the next
    // move has index 7, the probe becomes move 7, and afterwards the player and the list are set
    // back to 7.
    const misc::AtEnd goBack(
        [this, &tools, before = tools, moveIndex]() mutable
        {
            tools = std::move(before);
            m_simulator.DiscardPendingMoves();
            m_simulation.GetPlayer().SetNextMoveToSimulate(moveIndex);
            m_simulation.GetList().DiscardMoves(moveIndex);
        });
    // Declared after goBack and so destroyed before it: the following ends while the tool memory
    // it refers to is still the one in use.
    const DelayedCuts::Following following(tools.delayedCuts);
    m_simulation.GetList().AppendMove(new qdvToolMove(trace, m_options));
    // Goes to the simulator directly instead of through HandIn, so the followers don't count the
    // probe.
    m_simulator.AddMove(false, m_options, m_tools.GetSelected());
    const qdvNailCallbackTable nobody; // no callbacks, as they count the host's moves
    std::vector<Result> results;
    m_simulator.Simulate(Extent::NextMove, MakeBatchParameters(nobody, nullptr), nullptr, results);
    // Without a simulated move there is no result, and the answer is the same as for a move that
    // can't reach the stock.
    return results.empty() ? Result() : results.front();
}

float MoveRunner::FindCollisionTime(const qdvToolTrace& trace, float tolerance)
{
    // Fills in the options for the search. The trace itself isn't appended, so the list needs no
    // cleaning up.
    CompleteOptions(trace);
    const qdvSimulationList& simulation = m_simulation.GetList();
    // The finer of the two tolerances wins: with 0.1 from the caller and 0.01 in the settings, the
    // search uses 0.01.
    return qdvCollisionTime::FindFirstCollisionTime(m_stock.GetForMoves(), m_tools.GetCutTool(),
        simulation.GetAdditionalToolData(), trace,
        {
            .precision = std::min(tolerance, qdDebugSettings::GetCollisionTimesTolerance()),
            .epsilon = m_stock->GetRelativeEpsilonOfInitialGeometry(),
            .cuttingTolerance = m_parameters.GetCuttingTolerance(),
            .rotaryAxis = m_parameters.m_turningRotaryAxis,
            .moveParameters = m_options,
            .safetyDistances = simulation.GetParameterList().GetCurrentParameters().safetyDistances,
            .list = simulation,
        });
}

void MoveRunner::Clear()
{
    m_simulator.DiscardPendingMoves();
    m_followers.DiscardPendingMoves();
    m_followers.cuttingResults.Clear();
    // The host's settings are dropped too and must be made again for the next simulation.
    m_options = {};
}
} // namespace Verifier
