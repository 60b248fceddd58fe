/*
 * Runs ranges of successive moves on a stock and keeps its changed boxes, delayed cuts and events
 * in step with them. SimulateMoves works in rounds: it picks an end with no stock change in
 * between, simulates up to there on one thread or through the parallel simulator, reports the
 * changed boxes, applies the events at that end and decides whether to go on. SimulateAgain wraps
 * this for another stock, while RepeatMove and FollowTools call IterateOverMoves directly and do
 * the surrounding steps themselves. In SimulateMoves, the number of results tells how far the
 * batch came.
 */
#include "qdVerifierCore/src/simulation/qdvMultipleMoveSimulation.h"

#include "foundation/ParallelFor.h"
#include "foundation/Require.h"
#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/qdvProgressStepper.h"
#include "qdVerifierCore/src/intersection/WireCutting.h"
#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"
#include "qdVerifierCore/src/intersection/qdvToolMoveSimulationResults.h"
#include "qdVerifierCore/src/nails/qdvNailCallback.h"
#include "qdVerifierCore/src/simulation/qdvNailCallbackTable.h"
#include "qdVerifierCore/src/simulation/qdvParallelMoveSimulator.h"
#include "qdVerifierCore/src/state/qdvSimulationPlayer.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

namespace Verifier::qdvMultipleMoveSimulation
{
namespace
{
using Results = qdvToolMoveSimulationResults;

// 65536 moves. This caps the growth of stretches and is also how far a shared round looks ahead.
constexpr std::uint64_t kLongestStretch = 1 << 16;

/// Whether several threads may simulate these moves. Callbacks need one move after the other.
bool MayBeShared(std::uint64_t count, const qdvMoveSimulation::BatchParameters& batch)
{
    // Raised to at least 2, so that a zero setting can't share a single move and a negative one
    // can't become a huge unsigned number.
    const auto fewest = static_cast<std::uint64_t>(std::max(qdDebugSettings::GetParallelCuttingMinCuts(), 2));
    // Stopping on a collision needs the complete result of a move before the next one starts, but
    // slices run ahead of one another.
    return count >= fewest && !batch.stopsOnCollision && !batch.settings.safeCollisionChecking &&
           batch.callbacks->GetAllCallbacks().empty();
}

/// Whether any of the moves may mark the surface: parts that add material do, and those that cut and are also checked.
bool LeaveMarks(
    const qdvSimulationList& list, std::uint64_t first, std::uint64_t stoppingIndex, const qdvAdditionalToolData& data)
{
    const auto leavesMarks = [](const VerifierUtil::qdvToolElementBehavior* part)
    { return part->AddMaterial || (part->RemovesMaterial && part->IsCollisionChecked); };
    // The loop ends only on equality, so `first` must not lie behind `stoppingIndex`.
    // SimulateMoves has checked this before it calls.
    for (std::uint64_t i = first; i != stoppingIndex; ++i)
    {
        const qdvTool& tool = list.GetToolList().GetToolOfMove(list.GetMoveList().GetMoveUnsafe(i));
        if (std::ranges::any_of(data.GetToolBehaviors().Get(tool.GetIndex(), i).GetParts(), leavesMarks))
            return true;
    }
    return false;
}

/// Tells the stock where it has changed. Successive short moves change nearly the same region, so their boxes are
/// united as long as the result is hardly larger than the first one.
void MarkChanges(qdvWorkpiece& workpiece, std::span<const Results> results)
{
    constexpr float kLargestGrowth = 1.5f;
    const auto getSize = [](const geom::TAlignedBox3<float>& box)
    {
        const auto [x, y, z] = box.GetSize();
        return x * y + y * z + z * x;
    };
    Results marked;
    float largestSize = 0;
    for (const Results& result : results)
    {
        if (!result.HaveChangedStock())
            continue;
        geom::TAlignedBox3<float> both = marked.changedBox;
        both.Extend(result.changedBox);
        const bool isTurned = marked.turnedSpace.box.IsValid() || result.turnedSpace.box.IsValid();
        // The limit comes from the box that opened the group and doesn't grow with the union, so a
        // long chain of small steps can't creep across the stock as one box. If the first box
        // measures 100, others join while the union measures at most 150. One that would make it
        // 160 opens a new group with its own limit. Turned regions are never united.
        if (!isTurned && getSize(both) <= largestSize)
        {
            marked.changedBox = both;
            continue;
        }
        // Reports the finished group before it is replaced. The call after the loop does this for
        // the last group, which no later result pushes out.
        qdvMoveSimulation::NonParallelPostProcessing(workpiece, marked);
        marked = result;
        largestSize = result.changedBox.IsValid() ? kLargestGrowth * getSize(result.changedBox) : 0;
    }
    qdvMoveSimulation::NonParallelPostProcessing(workpiece, marked);
}

// Looking at the last result is enough: IterateOverMoves asks after each move, and batches that
// stop on collisions are never shared among threads.
bool MustStop(
    const qdvMoveSimulation::BatchParameters& batch, const Results& lastResult, const qdvProgressStepper& progress)
{
    return progress.IsAborted() || batch.memory->IsFull(1) ||
           (batch.stopsOnCollision && lastResult.flags & (Results::Collided | Results::TooClose));
}

/// Parameters for moves without callbacks and results.
qdvMoveSimulation::BatchParameters MakeQuietBatch(
    const qdvSimulationList& list, qdvWorkpiece& workpiece, qdvRuntime::MemoryWatch& memory)
{
    static const qdvNailCallbackTable noCallbacks; // delayed cuts refer to its lists
    // The batch only points to the workpiece and the memory watch, so the caller must keep both
    // alive while it uses the batch.
    return {
        .workpiece = &workpiece,
        .toolData = &list.GetAdditionalToolData(),
        .callbacks = &noCallbacks,
        .memory = &memory,
        .epsilon = workpiece.GetRelativeEpsilonOfInitialGeometry(),
    };
}
} // namespace

void SimulateMoves(const SimulationData& data, std::uint64_t stoppingIndex,
    const qdvMoveSimulation::BatchParameters& batch, std::vector<Results>& results,
    qdvMoveSimulation::MoveScratch& scratch, qdvParallelMoveSimulator* parallelSimulator,
    qdKinetraVerifierProgressHandler* progressHandler)
{
    results.clear();
    const qdvMoveList& moves = data.simulationList.GetMoveList();
    const std::uint64_t first = data.player.GetNextMoveToSimulate();
    misc::Require(stoppingIndex <= moves.GetCount(), "Stopping index is out of range, can't simulate tool-moves!");
    misc::Require(stoppingIndex >= first, "Stopping index is in the past, can't simulate tool-moves!");

    // Memory that is full at the start throws, as no move could be done. If it fills up later, the
    // loop just ends and the player shows how far it came.
    if (batch.memory->IsFull(1))
        qdvRuntime::ThrowMemoryFull();
    const std::uint64_t count = stoppingIndex - first;
    // Callbacks hear of the planned count, even if it is zero. An early stop may give them fewer
    // moves.
    for (qdvAbstractNailCallback* callback : batch.callbacks->GetAllCallbacks())
        callback->BeginMoves(count);
    if (count == 0)
        return;

    constexpr std::int32_t kProgressStep = 10;
    if (progressHandler)
        progressHandler->SetOperationKind(qdKinetraVerifierProgressHandler::Moves);
    qdvProgressStepper progress(
        progressHandler, kProgressStep, static_cast<std::int32_t>(count), static_cast<std::int32_t>(first));

    if (LeaveMarks(data.simulationList, first, stoppingIndex, *batch.toolData))
        batch.workpiece->PrepareForMarks();
    const bool mayBeShared = parallelSimulator && MayBeShared(count, batch);
    const misc::BegunWork begun;
    bool isShared = false;
    // Ends of movements that were left for the next move must be cut before rows are divided among threads in another
    // way.
    const auto finishWays = [&]
    {
        if (count > 1)
            batch.workpiece->FinishMove();
    };
    const qdvEventList& events = data.simulationList.GetEventList();
    for (std::uint64_t next = first; next != stoppingIndex;)
    {
        // Once shared, a batch stays shared. With nothing done yet, IsWorthIt refuses unless a
        // thread count is set, so normally the first stretch runs on one thread.
        isShared =
            isShared || (mayBeShared && qdvParallelMoveSimulator::IsWorthIt(begun, next - first, stoppingIndex - next));
        // One thread gets just the stretch that contains `next`. A shared round covers several, up
        // to the end of the one that lies 65536 moves ahead; the parallel simulator still splits
        // its packets at each stretch end.
        const std::uint64_t stretchEnd = FindStretchEnd(first, isShared ? next + kLongestStretch : next);
        // The search starts at `next + 1` because events at `next` were due before this round. So
        // each round has at least one move, and a stock change can only fall on its end.
        const std::uint64_t end = std::min({stoppingIndex, stretchEnd, events.GetNextStockChange(next + 1)});
        finishWays();
        if (isShared)
            parallelSimulator->Simulate(data.simulationList, {first, next, end}, batch, results, progress);
        else
        {
            PrepareStock(*batch.workpiece, 1);
            IterateOverMoves(data.simulationList, next, end, batch, {}, results, scratch, &progress);
        }
        // Only the results of this round are extended, and before MarkChanges, so that the stock
        // also hears of the boxes that RememberWire returns.
        for (std::uint64_t i = next; i < first + results.size(); ++i)
            results[i - first].changedBox.Extend(
                qdvMoveIntersection::RememberWire(data.simulationList, i, *batch.workpiece));
        MarkChanges(*batch.workpiece, std::span(results).subspan(next - first));
        // Counted from the results and not taken from `end`, since a round may stop early.
        next = first + results.size();
        if (events.GetNextStockChange(next) == next) // delayed cuts must not remove material that an event adds
        {
            qdvMoveSimulation::FlushPendingPostProcessing(*batch.workpiece);
            batch.workpiece->FlushChanges();
        }
        // Events at `end` belong behind the move before it, so they wait if the round stopped
        // short. Those at the batch's own end are applied here too, and the next batch must not
        // repeat them.
        if (next == end)
            events.ApplyEventsAt({end, data.simulationList, *batch.workpiece, batch.isPart});
        if (MustStop(batch, results.back(), progress))
            break;
    }
    finishWays();
    progress.Finish(); // if the host's handler throws here, the moves remain to be simulated, as when it throws earlier
    // Simulating on a part of the stock must not overwrite the states that the moves have from the
    // whole stock.
    if (!batch.isPart)
        for (std::size_t i = 0; i < results.size(); ++i)
            moves.GetMoveUnsafe(first + i).SetState(PackResultFlags(results[i]));
    data.player.SetNextMoveToSimulate(first + results.size());
}

void SimulateAgain(const qdvSimulationList& list, std::uint64_t first, std::uint64_t stoppingIndex,
    qdvWorkpiece& workpiece, bool isPart, bool keepsCollisionMarks, qdKinetraVerifierProgressHandler* progressHandler)
{
    qdvRuntime::MemoryWatch memory;
    qdvMoveSimulation::BatchParameters batch = MakeQuietBatch(list, workpiece, memory);
    batch.keepsCollisionMarks = keepsCollisionMarks;
    batch.isPart = isPart;
    // A player of its own, so that repeating moves doesn't shift the position of any other player.
    qdvSimulationPlayer player(list);
    player.SetNextMoveToSimulate(first);
    // SimulateMoves applies events only behind a move, so nothing else would apply those before
    // the very first one.
    if (first == 0)
        list.GetEventList().ApplyEventsAt({0, list, workpiece, isPart});
    std::vector<Results> results;
    qdvMoveSimulation::MoveScratch scratch;
    qdvParallelMoveSimulator parallelSimulator;
    SimulateMoves({list, player}, stoppingIndex, batch, results, scratch, &parallelSimulator, progressHandler);
    // Full memory and a stop by the host both leave the player short of the end, so the memory
    // watch is asked first to tell them apart.
    if (player.GetNextMoveToSimulate() != stoppingIndex && memory.WasFull())
        qdvRuntime::ThrowMemoryFull();
    if (player.GetNextMoveToSimulate() != stoppingIndex)
        throw qdAbortedOperationException();
    if (isPart)
        qdvMoveSimulation::FlushPendingPostProcessing(workpiece);
    workpiece.FlushChanges();
}

void RepeatMove(const qdvSimulationList& list, std::uint64_t move, qdvWorkpiece& part, const CutSettings& settings)
{
    qdvRuntime::MemoryWatch memory;
    qdvMoveSimulation::BatchParameters batch = MakeQuietBatch(list, part, memory);
    batch.settings = settings;
    batch.isPart = true;
    if (LeaveMarks(list, move, move + 1, *batch.toolData))
        part.PrepareForMarks();
    // The steps that SimulateMoves does around a move are repeated here by hand, but without
    // events, player or stored states.
    PrepareStock(part, 1);
    std::vector<Results> results;
    qdvMoveSimulation::MoveScratch scratch;
    IterateOverMoves(list, move, move + 1, batch, {}, results, scratch);
    // Without a progress stepper, IterateOverMoves can't return early, so there is exactly one
    // result.
    results.front().changedBox.Extend(qdvMoveIntersection::RememberWire(list, move, part));
    MarkChanges(part, results);
    qdvMoveSimulation::FlushPendingPostProcessing(part);
    part.FlushChanges();
}

void FollowTools(const qdvSimulationList& list, std::span<const std::uint64_t> moves, qdvWorkpiece& workpiece,
    RemovedVolumes* removedVolumes)
{
    const qdvRuntime::UrgentWork urgentWork;
    qdvRuntime::MemoryWatch memory;
    qdvMoveSimulation::BatchParameters batch = MakeQuietBatch(list, workpiece, memory);
    batch.removedVolumes = removedVolumes;
    batch.onlyTravels = true;
    std::vector<Results> results;
    qdvMoveSimulation::MoveScratch scratch;
    PrepareStock(workpiece, 1);
    qdvToolMemory& memoryOfTools = FindCommonStructures(workpiece)->GetStructures({});
    // A copy, because following the moves overwrites the memory in place.
    const qdvToolMemory known = memoryOfTools;
    memoryOfTools.delayedCuts = {};
    {
        const DelayedCuts::Following following(memoryOfTools.delayedCuts);
        for (const std::uint64_t move : moves)
        {
            IterateOverMoves(list, move, move + 1, batch, {}, results, scratch);
            // Events at `move + 1` take effect right behind this move, so cuts that they finish
            // are performed now and count towards its result.
            if (list.GetEventList().FindFinishedCuts(move + 1))
                memoryOfTools.delayedCuts.PerformAll(results.back(), {});
        }
    }
    // If no tool positions were known before, everything that was found stays. Otherwise the known
    // state is put back below, and only delayed cuts and added material are taken over.
    if (known.lastElementFrames.empty())
        return;
    // Files contain everything except tool positions and delayed cuts.
    const qdvToolMemory followed = std::exchange(memoryOfTools, known);
    memoryOfTools.delayedCuts = followed.delayedCuts;
    memoryOfTools.addedMaterial = followed.addedMaterial;
}

std::uint64_t FindStretchEnd(std::uint64_t batchStart, std::uint64_t move)
{
    constexpr std::uint64_t kFirst = 8;
    constexpr std::uint64_t kGrowth = 4;
    std::uint64_t end = batchStart;
    // Stretches have 8, 32, 128 moves and so on up to 65536. For a batch from 0 they end at 8, 40,
    // 168, 680. Move 7 gives 8, but move 8 gives 40, as an end belongs to the next stretch.
    for (std::uint64_t stretch = kFirst; end <= move; stretch = std::min(kGrowth * stretch, kLongestStretch))
        end += stretch;
    return end;
}

void IterateOverMoves(const qdvSimulationList& list, std::uint64_t first, std::uint64_t stoppingIndex,
    const qdvMoveSimulation::BatchParameters& batch, const qdvFieldInterleaving& slice, std::vector<Results>& results,
    qdvMoveSimulation::MoveScratch& scratch, qdvProgressStepper* progress)
{
    const qdvMoveList& moves = list.GetMoveList();
    for (std::uint64_t i = first; i != stoppingIndex; ++i)
    {
        const qdvToolMove& move = moves.GetMoveUnsafe(i);
        const qdvTool& tool = list.GetToolList().GetToolOfMove(move);
        Results result;
        qdvMoveSimulation::SimulateToolMove(
            move, tool, {list.GetParameterList().GetParametersAt(i), batch, list}, slice, scratch, result);
        // Appended before any stop, so that the number of results includes the last move
        // simulated.
        results.push_back(result);

        // Without a stepper, neither full memory nor a collision ends the loop. Threads rely on
        // this: each slice must finish its packet, or the slices would end at different moves.
        if (!progress)
            continue;
        progress->Update(static_cast<std::int32_t>(i + 1));
        if (MustStop(batch, result, *progress))
            break;
    }
}

std::uint32_t PackResultFlags(const Results& results)
{
    // Any other flag is dropped here and remains only in the full result.
    return results.flags & (Results::Touched | Results::Collided | Results::TooClose | Results::Added |
                               Results::Turned | Results::Ground | Results::InSteps | Results::WithMesh);
}
} // namespace Verifier::qdvMultipleMoveSimulation
