/*
 * Simulates a move on one slice of the stock, and manages what the slice remembers between moves:
 * delayed cuts, the last spindle and material added by tools. A move is converted to straight
 * pieces and, if it has many, simulated in stretches; each stretch first does delayed cuts that
 * are due, then checks all tool elements, and then lets them change the stock. What happened is
 * gathered in the results, from which the stock is told about its changed regions afterwards,
 * outside the parallel part. The remaining functions finish, drop, save or restore the remembered
 * state.
 */
#include "qdVerifierCore/src/simulation/qdvMoveSimulation.h"

#include "foundation/Require.h"
#include "qdVerifierCore/src/intersection/ToolTraceConversion.h"
#include "qdVerifierCore/src/nails/qdvNailCallback.h"
#include "qdVerifierCore/src/simulation/ToolElementPasses.h"
#include "qdVerifierCore/src/tooltraces/GetToolElementBehavior.h"
#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvToolTraceCloner.h"
#include "qdVerifierCore/src/tooltraces/qdvToolTraceShrinking.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <memory_resource>
#include <utility>

namespace Verifier::qdvMoveSimulation
{
namespace
{
using Results = qdvToolMoveSimulationResults;
using MoveMode = qdvMoveIntersection::MoveMode;
using qdvMoveIntersection::LinearizedToolTrace;
using VerifierUtil::qdvToolBehavior;

// Keeps the order of the elements in the tool, which is also the order in which they are checked
// and cut. The list is cleared first because it is reused from move to move.
void CollectToolElements(const qdvTool& tool, const qdvToolBehavior& behavior, const qdvAdditionalToolData& toolData,
    std::vector<const qdvToolElement*>& elements)
{
    elements.clear();
    for (const qdvToolElement& element : tool.GetElements())
    {
        const auto& ofPart = GetToolElementBehavior(behavior, element.GetType());
        const bool takesPart =
            ofPart.RemovesMaterial || ofPart.IsCollisionChecked || ofPart.IsSafetyDistanceChecked || ofPart.AddMaterial;
        if (takesPart && !toolData.IsEmpty(element.GetId()))
            elements.push_back(&element);
    }
}

/// The greatest angle by which a tool may turn in one step of its movement.
float ComputeStampingAngle(const MoveParameters& parameters, const std::vector<const qdvToolElement*>& elements)
{
    float radius = 0;
    for (const qdvToolElement* element : elements)
        radius = std::max(radius, parameters.batch.toolData->GetToolElementData(element->GetId()).boundingRadius);

    const VerifierUtil::qdvExperimentalSettings& settings = parameters.tracked.experimentalSettings;
    const float maxError = std::min(parameters.batch.settings.solidStampingMaxError, settings.m_solidStampingMaxError);
    const float largest = settings.m_solidStampingMaxAngle5x;
    // An angle moves a point at the radius by about angle times radius, so the error limit is
    // divided by the radius. With an error of 0.01, a radius of 10 and a largest angle of 0.05,
    // the angle is 0.001. Comparing with a product avoids dividing by a radius of 0, which gets
    // the largest angle.
    return parameters.batch.settings.GetStampingAngle(maxError < largest * radius ? maxError / radius : largest);
}

void SimulateStretch(const MoveContext& context, Results& results)
{
    DelayedCuts& delayedCuts = context.structures.delayedCuts;
    // Stores the new spindle at once, so the later stretches of the same move find it unchanged
    // and don't reset the memory again.
    const qdvMoveSpindle lastSpindle = std::exchange(context.structures.spindle, context.spindle);
    const bool isSameSpindle = lastSpindle == context.spindle;
    const bool isRapid = context.move.GetParameters().isRapid;
    // With the same spindle, cuts that can't be done yet may go on waiting. When the spindle
    // changes, none may be left over.
    if (isSameSpindle)
        delayedCuts.PerformPossibleCutsOfTool(
            results, context.tool, context.behavior, context.trace.GetStartPosition(), isRapid, context.slice);
    else
        delayedCuts.PerformAll(results, context.slice);
    const MoveMode mode = context.spindle.mode;
    const bool beginsToTurn = !isSameSpindle && lastSpindle.mode != MoveMode::Threading;
    if (beginsToTurn && (mode == MoveMode::Turning || mode == MoveMode::EccentricTurning))
    {
        context.structures.rapidMoveSplitter = {}; // there may now be material where the tool has cut
        context.structures.addedMaterial.clear();  // the material that it has added may have changed
    }
    // Comes after the steps above, so that a move in which no element takes part still does the
    // delayed cuts and updates the spindle.
    if (context.elements.empty())
        return;

    std::array<std::byte, 4096> room; // mostly enough, and quicker than memory that must be allocated
    std::pmr::monotonic_buffer_resource memory(room.data(), room.size());
    std::pmr::vector<ToolElementPasses> passes(&memory);
    // The buffer doesn't reuse the memory of an outgrown vector, so the full size is reserved at
    // once.
    passes.reserve(context.elements.size());
    for (const qdvToolElement* element : context.elements)
        passes.emplace_back(context, *element, results);
    for (ToolElementPasses& ofElement : passes) // all parts are checked before any of them cuts
        ofElement.Check();
    // Earlier cuts are done first, as they are if the host saves the stock before the move.
    delayedCuts.PerformCutsOutOfTheWay(
        results, context.tool, context.behavior, context.trace.GetEndPosition(), isRapid, context.slice);
    for (ToolElementPasses& ofElement : passes)
        ofElement.Change();
}

/// Simulates all parts of the tool, stretch by stretch. Within a stretch each part is simulated before the next one. On
/// long stretches a part would meet much material that another part has removed by then, which is slow to sort out.
void SimulateElements(const MoveContext& context, Results& results)
{
    constexpr std::size_t kLongest = 64; // number of straight pieces in a stretch
    const std::vector<qdvGeneralLinearToolTrace>& pieces = context.segments.segments;
    if (pieces.size() <= kLongest)
        return SimulateStretch(context, results);
    for (std::size_t first = 0; first < pieces.size(); first += kLongest)
    {
        // For 150 pieces, the stretches are 0 to 64, 64 to 128 and 128 to 150, which as times are
        // about 0 to 0.427, 0.427 to 0.853, and 0.853 to 1.
        const std::size_t end = std::min(first + kLongest, pieces.size());
        const auto count = static_cast<float>(pieces.size());
        const qdvInterpolationInterval interval(static_cast<float>(first) / count, static_cast<float>(end) / count);
        // Shrinking works in place, so it gets a copy, and the trace of the move stays whole for
        // the next stretch.
        const auto trace = qdvToolTraceCloner::CloneUnsafe(context.trace);
        qdvToolTraceShrinking::Shrink(*trace, interval.GetStart(), interval.GetEnd());
        const LinearizedToolTrace segments{
            {pieces.begin() + first, pieces.begin() + end}, context.segments.deviation, interval};
        SimulateStretch(
            {context.move, *trace, context.tool, context.behavior, context.parameters, segments, context.slice,
                context.structures, context.spindle, context.stampingAngle, context.elements},
            results);
    }
}
} // namespace

// The common structures of the stock must exist already. The scratch data is overwritten here, so
// calls that run at the same time each need their own.
void SimulateToolMove(const qdvToolMove& move, const qdvTool& tool, const MoveParameters& parameters,
    const qdvFieldInterleaving& slice, MoveScratch& scratch, Results& results)
{
    const BatchParameters& batch = parameters.batch;
    const qdvToolTrace& trace = move.GetTrace();
    const qdvAdditionalMoveParameters& options = move.GetParameters();
    misc::Require(options.moveNumber >= 0,
        "Unexpected negative move-number in qdvMoveSimulation::PreProcessingForAdditionalFeatures!");

    // Looked up by move number, because the behavior of a tool may differ between moves.
    const qdvToolBehavior& behavior = batch.toolData->GetToolBehaviors().Get(tool.GetIndex(), options.moveNumber);
    const qdvMoveSpindle spindle = FindMoveSpindle(
        trace, options, tool, behavior, *batch.workpiece, parameters.tracked.rotaryAxis, batch.settings.eccentric);
    for (qdvAbstractNailCallback* callback : batch.callbacks->GetAllCallbacks())
        callback->BeginMove(move, options, trace);

    CollectToolElements(tool, behavior, *batch.toolData, scratch.elements);
    LinearizedToolTrace& segments = scratch.segments;
    segments.deviation = ToolTraceUtil::ConvertToGeneralLinearToolTrace(
        trace, segments.segments, *batch.workpiece, batch.toolData->GetToolData(tool.GetIndex()).reach);
    if (spindle.mode == MoveMode::Threading)
        segments.deviation = 0; // threads are cut exactly, not as straight pieces
    segments.interval = {};

    SimulateElements(
        {
            .move = move,
            .trace = trace,
            .tool = tool,
            .behavior = behavior,
            .parameters = parameters,
            .segments = segments,
            .slice = slice,
            .structures = FindCommonStructures(*batch.workpiece)->GetStructures(slice),
            .spindle = spindle,
            .stampingAngle = ComputeStampingAngle(parameters, scratch.elements),
            .elements = scratch.elements,
        },
        results);
    // Callbacks are told of the beginning of each move, but of its end only if an element took
    // part.
    if (!scratch.elements.empty())
        for (qdvAbstractNailCallback* callback : batch.callbacks->GetAllCallbacks())
            callback->EndMove();
}

// One set of results can contain both milling and turning, so each region is marked on its own. If
// nothing was cut, the spindle state isn't touched.
void NonParallelPostProcessing(qdvWorkpiece& workpiece, const Results& results)
{
    const bool wasMilled = results.changedBox.IsValid();
    const bool wasTurned = results.turnedSpace.box.IsValid();
    if (wasMilled)
        workpiece.MarkChangedInBox(results.changedBox);
    if (wasTurned)
        workpiece.MarkChanged(results.turnedSpace);
    if (wasMilled || wasTurned)
        workpiece.GetSpindleState().OnStockCut(wasMilled, wasTurned);
}

bool FlushPendingPostProcessing(qdvWorkpiece& workpiece)
{
    if (!HasPendingPostProcessing(workpiece))
        return false;
    Results results;
    qdvCommonIntersectionStructures& structures = *FindCommonStructures(workpiece);
    const std::int32_t count = structures.GetDivisionCount();
    // Each slice has its own queue of delayed cuts, and a cut is done only for the slice it is
    // called with. All slices add to the same results, so the stock is told once at the end.
    for (std::int32_t i = 0; i < count; ++i)
    {
        const qdvFieldInterleaving slice(count, i);
        structures.GetStructures(slice).delayedCuts.PerformAll(results, slice);
    }
    NonParallelPostProcessing(workpiece, results);
    return true;
}

bool HasPendingPostProcessing(const qdvWorkpiece& workpiece)
{
    qdvCommonIntersectionStructures* const structures = FindCommonStructures(workpiece);
    // Only the first slice is asked, which relies on all slices having delayed cuts or none.
    return structures && !structures->GetStructures({structures->GetDivisionCount(), 0}).delayedCuts.IsEmpty();
}

bool NeedsLastMoves(const qdvWorkpiece& workpiece)
{
    qdvCommonIntersectionStructures* const structures = FindCommonStructures(workpiece);
    if (!structures)
        return false;
    const qdvToolMemory& tools = structures->GetStructures({structures->GetDivisionCount(), 0});
    const bool hasTurned = workpiece.GetSpindleState().WasLastChangeTurning();
    // If the last change was turning, the remembered mode must be turning, otherwise milling. Any
    // other mode, such as threading, can't be derived from the stock, so the last moves are
    // needed.
    return !tools.delayedCuts.IsEmpty() || tools.spindle.mode != (hasTurned ? MoveMode::Turning : MoveMode::Milling);
}

void ForgetTools(qdvWorkpiece& workpiece)
{
    // Must be first, because the cuts need the memory that is dropped at the end, and they mark
    // regions as changed, which the next call then flushes.
    FlushPendingPostProcessing(workpiece);
    workpiece.FlushChanges();
    workpiece.ReleaseScratch();
    workpiece.SetMoveMemory(nullptr);
}

// Without common structures, an empty memory is saved. The returned function holds copies, so it
// doesn't need the original stock and can be called more than once.
std::function<void(qdvWorkpiece&)> KeepTools(const qdvWorkpiece& workpiece)
{
    qdvToolMemory tools;
    if (qdvCommonIntersectionStructures* const structures = FindCommonStructures(workpiece))
        tools = structures->GetStructures({structures->GetDivisionCount(), 0});
    // The volumes are read now, before the delayed cuts add to them. If a move has 5 now and its
    // cut adds 2, restoring sets it back to 5, and repeating the cut gives 7 again, not 9.
    return [tools, volumes = tools.delayedCuts.GetVolumes()](qdvWorkpiece& stock)
    {
        // If no cuts were saved, those still waiting in this stock are done before its memory is
        // replaced.
        if (tools.delayedCuts.IsEmpty())
            FlushPendingPostProcessing(stock);
        PrepareStock(stock, 1);
        qdvToolMemory& memory = FindCommonStructures(stock)->GetStructures({});
        memory = tools;
        // The copied cuts still belong to the stock they were saved from, so they must be directed
        // to this one.
        memory.delayedCuts.SetStock(stock);
        for (const auto& [move, volume] : volumes) // otherwise this volume would count twice
            move->SetRemovedVolume(volume);
    };
}
} // namespace Verifier::qdvMoveSimulation
