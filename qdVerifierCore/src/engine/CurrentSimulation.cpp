/*
 * Keeps the recorded list of moves, events and parameters in step with the player, the host's
 * parameters and the stock. Moves below `m_player.GetNextMoveToSimulate()` are simulated, later
 * ones wait; m_positionsBeforePendingMoves remembers where their tools were, so that waiting moves
 * can be dropped. Settings enter the list with TakeParameters and come back with
 * RestoreParameters, and spindle changes become events. From this record the Repeat methods
 * rebuild workpieces, Follow feeds the tool ways, and FollowTools and FollowWires hand a stock the
 * moves it must still know. m_hasForgottenMoves tells that the record no longer explains the whole
 * stock.
 */
#include "qdVerifierCore/src/engine/CurrentSimulation.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/chunks/DeleteOrKeepChunksEvent.h"
#include "qdVerifierCore/src/intersection/WireCutting.h"
#include "qdVerifierCore/src/parameters/qdvParameters.h"
#include "qdVerifierCore/src/persistence/StoredPlayer.h"
#include "qdVerifierCore/src/simulation/qdvMultipleMoveSimulation.h"
#include "qdVerifierCore/src/state/InversionEvent.h"
#include "qdVerifierCore/src/state/MeshBooleanEvent.h"
#include "qdVerifierCore/src/tooltraces/GetToolElementBehavior.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/triangulation/blocks/BlockSurface.h"
#include "qdVerifierCore/src/triangulation/fields/qdvROAMTerrain.h"
#include "qdVerifierCore/src/triangulation/moves/ToolWays.h"
#include "qdVerifierCore/src/turning/SpindleEvents.h"
#include "qdVerifierCore/src/workpiece/WireCuts.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <set>
#include <string>

namespace Verifier
{
namespace
{
/// The moves only store one value for each part of the tool. What the host has set for all parts is the value that most
/// of them have.
float FindCommonValue(PerToolPart<float> parts)
{
    // Sorting brings equal values together: 1, 5, 5 gives 5 from the third place, and 5, 5, 9
    // gives 5 from the first two. The array is a copy, so the caller's order stays.
    std::ranges::sort(parts);
    return parts[0] == parts[1] ? parts[1] : parts[2];
}

template <class Event>
const Event* FindLast(const qdvSimulationList& simulation)
{
    // Searches from the end, so the latest event of this type wins; the result is null if there is
    // none.
    for (const IndexedReplayEvent& item : simulation.GetEventList().GetItems() | std::views::reverse)
        if (const auto* const event = dynamic_cast<const Event*>(item.event.Get()))
            return event;
    return nullptr;
}
} // namespace

void CurrentSimulation::TakeParameters()
{
    // May be null: the tolerances are then asked for without a stock, and the relative epsilon is
    // 1.
    const qdvWorkpiece* const stock = m_stock.GetDefinition();
    m_list.SetParameters({
        .rotaryAxis = m_parameters.m_turningRotaryAxis,
        .cuttingTolerance = m_parameters.GetCuttingTolerance(),
        .collisionTolerances = {m_parameters.GetCollisionTolerances(stock),
            m_parameters.GetRapidCollisionTolerance(stock), m_parameters.GetRapidAccelerationTolerance(stock),
            stock ? stock->GetRelativeEpsilonOfInitialGeometry() : 1.0f},
        .safetyDistances = {m_parameters.GetSafetyDistances()},
        .forceCorrectMaterialRemoval = m_parameters.m_forceCorrectMaterialRemoval,
        .wirePlane = {m_parameters.m_wirePlanePoint, m_parameters.m_wirePlaneHeights[0],
            m_parameters.m_wirePlaneHeights[1]},
        .experimentalSettings = m_parameters.m_experimentalSettings,
        .noCutHistory = m_parameters.GetNoCutHistory(),
    });
}

// Brings the host's settings back to those recorded last in the list. Tolerances and distances are
// compared as the getters yield them, and written only where they differ, so a setting that
// already leads to the recorded value stays as the host made it.
void CurrentSimulation::RestoreParameters()
{
    const qdvTimeTrackedParameters& current = m_list.GetParameterList().GetCurrentParameters();
    const auto& tolerances = current.collisionTolerances;
    const auto take = [](float& host, float present, float then)
    {
        if (present != then)
            host = then;
    };
    const auto takeParts =
        [&](PerToolPart<float>& host, const PerToolPart<float>& present, const PerToolPart<float>& then)
    {
        for (std::size_t part = 0; part < host.size(); ++part)
            take(host[part], present[part], then[part]);
    };
    take(m_parameters.m_collisionTolerance,
        FindCommonValue(m_parameters.GetCollisionTolerances(m_stock.GetDefinition())),
        FindCommonValue(tolerances.m_parts));
    // The common value has been restored above and the getter is asked again here, so only parts
    // that still differ from the record get a value of their own.
    takeParts(m_parameters.m_partCollisionTolerances, m_parameters.GetCollisionTolerances(m_stock.GetDefinition()),
        tolerances.m_parts);
    take(m_parameters.m_rapidCollisionTolerance, m_parameters.GetRapidCollisionTolerance(m_stock.GetDefinition()),
        tolerances.m_rapid);
    take(m_parameters.m_rapidAccelerationTolerance, m_parameters.GetRapidAccelerationTolerance(m_stock.GetDefinition()),
        tolerances.m_rapidAcceleration);
    take(m_parameters.m_cuttingTolerance, m_parameters.GetCuttingTolerance(), current.cuttingTolerance);
    take(m_parameters.m_safetyDistance, FindCommonValue(m_parameters.GetSafetyDistances()),
        FindCommonValue(current.safetyDistances.m_parts));
    takeParts(m_parameters.m_partSafetyDistances, m_parameters.GetSafetyDistances(), current.safetyDistances.m_parts);
    m_parameters.m_experimentalSettings = current.experimentalSettings;
    m_parameters.m_turningRotaryAxis = current.rotaryAxis;
    m_parameters.m_forceCorrectMaterialRemoval = current.forceCorrectMaterialRemoval;
    m_parameters.m_wirePlanePoint = current.wirePlane.normal;
    m_parameters.m_wirePlaneHeights = {current.wirePlane.lower, current.wirePlane.upper};
    m_parameters.m_noCutHistory = current.noCutHistory;
}

// Records that the cuts up to the last simulated move are finished, together with the untold
// volume. It does so only if that move might otherwise still be delayed and no post-processing is
// pending; a second call with the same volume at the same move adds nothing.
void CurrentSimulation::KeepFinishedCuts(double untoldVolume)
{
    const std::uint64_t end = m_player.GetNextMoveToSimulate();
    const CutsFinishedEvent* const known = m_list.GetEventList().FindFinishedCuts(end);
    // Rounded before the comparison, as the event is made from the rounded value too.
    const auto untold = static_cast<float>(untoldVolume);
    // The test for `end > 0` must come before the access to move `end - 1`, which would wrap
    // around without simulated moves.
    if (m_stock && end > 0 && !(known && known->untoldVolume == untold) &&
        MayWait(m_list.GetMoveList().GetMoveUnsafe(end - 1)) &&
        !qdvMoveSimulation::HasPendingPostProcessing(m_stock.GetForMoves()))
        AddStockChange(misc::MakeAutoPointer<CutsFinishedEvent>(untold));
}

// Records the spindle's state unless the last event already holds the same one. Only the very last
// event is looked at, so any other event in between leads to a new record.
void CurrentSimulation::KeepSpindle()
{
    if (!m_stock.CanTurn())
        return;
    const qdvTurningSpindleState& present = m_stock->GetSpindleState();
    const auto events = m_list.GetEventList().GetItems();
    const auto* const last = events.empty() ? nullptr : dynamic_cast<SpindleStateEvent*>(events.back().event.Get());
    if (!last || !(last->value == present))
        m_list.AddEvent(misc::MakeAutoPointer<SpindleStateEvent>(present));
}

// A recorded full state takes precedence over a recorded mode, wherever the two stand in the list.
// Without either, the stock's spindle stays as it is.
void CurrentSimulation::RepeatSpindle(qdvWorkpiece& stock) const
{
    if (const auto* const state = FindLast<SpindleStateEvent>(m_list))
        stock.GetSpindleState() = state->value;
    else if (const auto* const mode = FindLast<SetTurningSpindleModeEvent>(m_list)) // in older files
        stock.GetSpindleState().SetMode(mode->value);
}

// The counterpart of ApplySpindle: here the stock's spindle determines the host's parameters. They
// stay unchanged if it can't turn.
void CurrentSimulation::RestoreSpindle(const qdvWorkpiece& stock)
{
    const qdvTurningSpindleState& spindle = stock.GetSpindleState();
    if (!spindle.CanTurn())
        return;
    m_parameters.m_turningSpindleMode = spindle.GetMode();
    m_parameters.m_turningRotaryAxis = spindle.GetTurningAxis();
}

void CurrentSimulation::ChangeSpindle(const misc::qdAutoPointer<SimulationEvent>& change)
{
    if (!m_stock.CanTurn())
        return;
    // Cuts made so far belong to the old spindle state, so they are finished before the change is
    // recorded and applied.
    m_stock.FinishCuts();
    m_list.AddEvent(change);
    change->Apply({m_list.GetMoveList().GetCount(), m_list, *m_stock, false});
}

// Takes the axis from the stock but the mode from the host's parameters, and records both. The
// events are only added to the list here, not applied to the stock.
void CurrentSimulation::AdoptSpindle()
{
    if (!m_stock.CanTurn())
        return;
    m_parameters.m_turningRotaryAxis = m_stock->GetSpindleState().GetTurningAxis();
    m_list.AddEvent(misc::MakeAutoPointer<SetTurningRotaryAxisEvent>(m_parameters.m_turningRotaryAxis));
    m_list.AddEvent(misc::MakeAutoPointer<SetTurningSpindleModeEvent>(m_parameters.m_turningSpindleMode));
}

void CurrentSimulation::ApplySpindle()
{
    if (!m_stock)
        return;
    qdvWorkpiece& stock = m_stock.GetForMoves(); // `*m_stock` would cut the ends of movements at each call
    stock.GetSpindleState().SetMode(m_parameters.m_turningSpindleMode);
    stock.GetSpindleState().SetTurningAxis(m_parameters.m_turningRotaryAxis, stock);
    // The part has a spindle state of its own, which must follow that of the stock.
    if (m_stock.GetPart())
        m_stock.PassSpindleOn(*m_stock.GetPart());
}

// Begins a new record for the present stock, which must exist.
void CurrentSimulation::StartAnew()
{
    ForgetMoves();
    // ForgetMoves has just set this if there was anything to forget. The new stock doesn't depend
    // on those moves, so its record counts as complete.
    m_hasForgottenMoves = false;
    AdoptSpindle();
    WireMoveStatistics& wireMoves = m_list.GetWireMoveStatistics();
    wireMoves.Reset();
    wireMoves.SetStockGeometry(m_stock->GetRequestedPrecision(), m_stock->GetInitialGeometry().GetBoundingBox());
    // Must follow AdoptSpindle, which may change the rotary axis that is recorded here.
    TakeParameters();
    m_parameters.m_loadedStockToolCount = 0;
}

void CurrentSimulation::MoveTool(std::uint64_t toolIndex, const MATH::Frame<float>& end)
{
    if (toolIndex < m_player.GetActiveToolBase())
        return; // the tool isn't active any more
    // Keeps only the first position: if a tool waits to go from A to B and then to C, A stays
    // stored, and DiscardPendingMoves leads back there. It must be read before the tool is moved.
    m_positionsBeforePendingMoves.try_emplace(toolIndex, m_player.GetActiveToolPos(toolIndex));
    m_player.MoveActiveTool(toolIndex, end);
}

bool CurrentSimulation::HasMoved(std::uint64_t toolIndex) const
{
    const qdvMoveList& moves = m_list.GetMoveList();
    // Tool numbers in the list also count the repeated tools: with 2 of them, active index 3 is
    // compared as 5.
    const auto number = static_cast<std::int64_t>(toolIndex + m_list.GetRepeatedTools().CountTools());
    return m_player.HasMoved(toolIndex) ||
           (!moves.IsEmpty() &&
               m_list.GetToolNumber(moves.GetMoveUnsafe(moves.GetCount() - 1).GetParameters()) == number);
}

// Moves the remembered positions forward after a part of the waiting moves has been simulated. If
// nothing waits any more, there is nothing to go back to.
void CurrentSimulation::OnMovesSimulated(std::uint64_t firstMove, bool areOthersWaiting)
{
    if (!areOthersWaiting)
        return m_positionsBeforePendingMoves.clear();
    for (std::uint64_t i = firstMove; i < m_player.GetNextMoveToSimulate(); ++i)
    {
        const qdvToolMove& move = m_list.GetMoveList().GetMoveUnsafe(i);
        // The moves come in order, so the last simulated one of each tool determines its position.
        m_positionsBeforePendingMoves[move.GetParameters().cutToolIndex] = move.GetTrace().GetEndPosition();
    }
}

void CurrentSimulation::DiscardPendingMoves()
{
    m_list.DiscardMoves(m_player.GetNextMoveToSimulate());
    // Puts the tools back to where the simulated moves have left them. Tools below the active base
    // have no position in the player any more.
    for (const auto& [tool, position] : m_positionsBeforePendingMoves)
        if (tool >= m_player.GetActiveToolBase())
            m_player.SetActiveToolPos(tool, position);
    m_positionsBeforePendingMoves.clear();
}

// Describes the player as if the waiting moves had never been handed in, without changing it.
StoredPlayer CurrentSimulation::GetSimulatedState() const
{
    StoredPlayer state(m_player, m_list);
    state.restorePoints = m_player.GetPastRestorePoints();
    // The subtraction is unsigned: with base 4, tool 3 wraps around to a huge number, so one
    // comparison excludes both inactive tools and those past the end.
    for (const auto& [tool, position] : m_positionsBeforePendingMoves)
        if (tool - state.activeToolBase < state.toolPositions.size())
            state.toolPositions[tool - state.activeToolBase] = position;
    return state;
}

void CurrentSimulation::ForgetMoves()
{
    // Must be determined before the list is emptied below. Events that change material count like
    // moves, since the stock keeps their effect when the record is gone.
    m_hasForgottenMoves = HasForgottenMoves() || !m_list.GetMoveList().IsEmpty() ||
                          std::ranges::any_of(m_list.GetEventList().GetItems(),
                              [](const IndexedReplayEvent& item) { return item.event->ChangesMaterial(); });
    m_player.SetNextMoveToSimulate(0);
    m_list.ForgetMoves();
    m_parameters.m_loadedStockMoveCount = 0;
}

void CurrentSimulation::Clear()
{
    m_positionsBeforePendingMoves.clear();
    m_player.Reset();
    m_list.Clear();
    m_parameters.m_loadedStockToolCount = 0;
    m_parameters.m_loadedStockMoveCount = 0;
}

// Replaces the record and the player's state by stored ones. Moves that the stored player hasn't
// simulated are dropped, so afterwards none is waiting.
void CurrentSimulation::Adopt(qdvSimulationList list, const StoredPlayer& player)
{
    list.DiscardMoves(player.nextMove);
    m_list = std::move(list);
    player.RestoreTo(m_player);
    m_hasForgottenMoves = m_list.GetParameterList().GetCurrentParameters().noCutHistory;
}

void CurrentSimulation::CopyFrom(const CurrentSimulation& other)
{
    // Has the tool positions from before the waiting moves, which fits Adopt, as that drops these
    // moves.
    StoredPlayer state = other.GetSimulatedState();
    state.restorePoints.clear();
    Adopt(other.m_list.Clone(), state);
    // Adopt derives this from the recorded parameters only, so the other simulation's own
    // knowledge has to replace it.
    m_hasForgottenMoves = other.m_hasForgottenMoves;
}

/// Inverting the stock twice in succession has no effect, so both events are deleted.
void CurrentSimulation::OnStockInverted()
{
    const auto events = m_list.GetEventList().GetItems();
    // The move index must match too: a second inversion at move 5 cancels the first one there, but
    // at move 7 the stock was cut in between, and both must be kept.
    if (!events.empty() && events.back().moveIndex == m_player.GetNextMoveToSimulate() &&
        dynamic_cast<const InversionEvent*>(events.back().event.Get()))
        m_list.RemoveLastEvent();
    else
        AddStockChange(misc::MakeAutoPointer<InversionEvent>());
}

bool CurrentSimulation::HasForgottenMoves() const
{
    // Besides the flag, an UnknownMovesEvent in the list tells of lost moves, unless it can change
    // parts.
    return m_hasForgottenMoves ||
           std::ranges::any_of(m_list.GetEventList().GetItems(), [](const IndexedReplayEvent& item)
               { return !item.event->CanChangeParts() && dynamic_cast<const UnknownMovesEvent*>(item.event.Get()); });
}

bool CurrentSimulation::CanRepeat() const
{
    return !m_parameters.GetNoCutHistory() && !HasForgottenMoves();
}

void CurrentSimulation::RequireCutHistory(const char* operation) const
{
    // Less strict than CanRepeat: it asks the flag itself, so an UnknownMovesEvent in the list
    // alone doesn't lead to a refusal.
    if (m_parameters.GetNoCutHistory() || m_hasForgottenMoves)
        RefuseWithoutCutHistory(operation);
}

void CurrentSimulation::RefuseWithoutCutHistory(const char* operation)
{
    // `operation` is the bare name of the engine's method, as it is appended to the class name.
    misc::ThrowException((std::string("This feature is not enabled without cut history. Please call "
                                      "SetNoCutHistory(false) or try to avoid this feature!\n\nProblem occurred while "
                                      "calling: Verifier::qdvEngine::") +
                          operation)
                             .c_str());
}

// A single event that can't change parts is enough to rule out their repetition.
bool CurrentSimulation::CanRepeatParts() const
{
    return std::ranges::none_of(
        m_list.GetEventList().GetItems(), [](const IndexedReplayEvent& item) { return !item.event->CanChangeParts(); });
}

void CurrentSimulation::Repeat(qdvWorkpiece& stock, bool isPart, std::uint64_t firstMove) const
{
    Repeat(stock, isPart, m_list, firstMove, m_player.GetNextMoveToSimulate());
}

// Brings all fine parts up to the last simulated move and returns the number of moves that they
// then contain. There must be at least one part, as the minimum of none is undefined.
std::uint64_t CurrentSimulation::Repeat(const FineParts& parts) const
{
    const std::uint64_t end = m_player.GetNextMoveToSimulate();
    const CutSettings settings;
    qdvSweptBoxFinder finder;
    // Starts with the part that is furthest behind. With parts at moves 3 and 7, moves 3 to 6 are
    // repeated only for the first one, later moves for both.
    for (std::uint64_t i = std::ranges::min(parts.Get(), {}, &FineParts::Part::moveCount).moveCount; i < end; ++i)
    {
        // Found once for each move and shared by the parts, so a part that shows none of the swept
        // boxes costs no cutting.
        const auto& boxes = finder.Find(m_list, i, *m_stock, true, settings.eccentric);
        for (const FineParts::Part& part : parts.Get())
            if (part.moveCount <= i &&
                std::ranges::any_of(boxes, [&](const auto& swept) { return parts.Shows(part, swept); }))
                qdvMultipleMoveSimulation::RepeatMove(m_list, i, *part.stock, settings);
    }
    return end;
}

// Tells below which height uncut material may lie. The result is empty if the record can't tell,
// and kFar if there is no flat top to rely on.
std::optional<float> CurrentSimulation::FindUncutTop() const
{
    // A union at move 0 is harmless here, as no move came before it.
    const auto refills = [](const IndexedReplayEvent& item) // earlier moves don't tell what is left there
    {
        const auto* const mesh = dynamic_cast<const MeshBooleanEvent*>(item.event.Get());
        return mesh && mesh->value.how == MeshBoolean::Unite && item.moveIndex > 0;
    };
    if (m_parameters.GetNoCutHistory() || m_hasForgottenMoves || !CanRepeatParts() ||
        std::ranges::any_of(m_list.GetEventList().GetItems(), refills))
        return std::nullopt;
    const auto isMesh = [](const IndexedReplayEvent& item)
    { return item.event->ChangesStock() && dynamic_cast<const MeshBooleanEvent*>(item.event.Get()); };
    if (!m_stock->HadFlatTop() || std::ranges::any_of(m_list.GetEventList().GetItems(), isMesh))
        return ToolWays::Box::kFar;
    const float top = m_stock->GetInitialGeometry().GetBoundingBox().GetMaximum().z;
    // The lower of both: if the top was at 50 and the stock now ends at 48, the result is 48.
    return std::min(top, m_stock.GetShown()->GetStockBox().max.z);
}

void CurrentSimulation::FindUncut() const
{
    // Only mesh operations are repeated, in their recorded order and without the cuts between
    // them.
    const auto combine = [this](qdvWorkpiece& uncut)
    {
        for (const IndexedReplayEvent& item : m_list.GetEventList().GetItems())
            if (const auto* const event = dynamic_cast<const MeshBooleanEvent*>(item.event.Get()))
                event->Apply({item.moveIndex, m_list, uncut, false});
    };
    m_stock.GetShown()->FindUncut(combine);
}

// Adds the simulated moves that the tool ways don't contain yet. If the ways hold moves that have
// since been replaced, it first goes back to the last common one.
void CurrentSimulation::Follow(ToolWays& ways) const
try
{
    const qdvMoveList& moves = m_list.GetMoveList();
    const std::uint64_t end = m_player.GetNextMoveToSimulate();
    const qdvWorkpiece& stock = m_stock.GetPart() ? *m_stock.GetPart() : *m_stock.GetDefinition();
    const float sight = stock.HasLevelNails() ? Dual::BlockSurface::kNear - 0.5f : Roam::qdvROAMTerrain::kNear;
    // Ways made for another spacing or sight can't be continued, so they start empty and take in
    // all moves again.
    if (ways.GetSpacing() != stock.GetPrecision() || ways.GetSight() != sight)
        ways = ToolWays(stock.GetPrecision(), sight);
    std::uint64_t known = ways.GetMoveCount();
    // Moves are recognized by their address. If the ways know 10 moves and the last two were
    // replaced, this ends at 8. Testing `known > end` first keeps the access within the simulated
    // moves.
    while (known > 0 && (known > end || &moves.GetMoveUnsafe(known - 1) != ways.GetMove(known - 1)))
        --known; // other moves have taken their place
    if (known < ways.GetMoveCount())
        ways.GoBack(known);
    const qdvAdditionalToolData& toolData = m_list.GetAdditionalToolData();
    std::vector<ToolWays::Part> parts;
    // Starts with null pointers, which no move's tool equals, so the first move always builds the
    // parts.
    std::tuple<const qdvTool*, const VerifierUtil::qdvToolBehavior*, bool, bool> last{}; // what the parts depend on
    for (std::uint64_t i = ways.GetMoveCount(); i < end; ++i)
    {
        const qdvToolMove& move = moves.GetMoveUnsafe(i);
        const qdvTool& tool = m_list.GetToolList().GetToolOfMove(move);
        const VerifierUtil::qdvToolBehavior& behavior = toolData.GetToolBehaviors().Get(tool.GetIndex(), i);
        const bool isRapid = move.GetParameters().isRapid;
        // A rapid move counts as a cut only if it has touched the stock.
        const bool hasCut = !isRapid || (move.GetState() & qdvToolMove::Touched);
        // Rebuilds the parts only when one of these four values changes. The exchange stores the
        // new ones and compares the previous ones in the same step.
        if (const std::tuple own(&tool, &behavior, isRapid, hasCut); std::exchange(last, own) != own)
        {
            parts.clear();
            // An element takes part only if it has a profile and its mode for this kind of move,
            // rapid or not, is to cut.
            for (const qdvToolElement& element : tool.GetElements())
                if (const auto profile = toolData.FindToolElementProfile(element.GetId());
                    hasCut && profile &&
                    GetToolElementBehavior(behavior, element.GetType()).GetMode(isRapid) ==
                        VerifierUtil::qdvMaterialMode::Cut)
                    parts.push_back({profile, static_cast<std::uint32_t>(ToIndex(element.GetType()))});
        }
        // Moves without cutting parts are added as well: the ways' numbering must match the move
        // list for the comparison above.
        ways.Add(&move, parts);
    }
}
catch (...)
{
    ways = ToolWays(); // otherwise a move that was only added in part would count as known
    throw;
}

// Finds the changes in the ways and forgets those in places where the shown stock has no material.
void CurrentSimulation::FindChanges(ToolWays& ways) const
{
    ways.FindChanges();
    qdvWorkpiece& stock = *m_stock.GetShown();
    // One spacing more than the sight: with a sight of 2.5 and a spacing of 0.1, boxes grow by
    // 0.35 to each side, but not in height.
    const float margin = (ways.GetSight() + 1) * ways.GetSpacing();
    const float top = FindUncutTop().value_or(ToolWays::Box::kFar);
    const bool showsThinWalls = !stock.IsExtendedModel(); // which no nail has met
    // Where thin walls may stand that no nail has met, a box that reaches below the uncut top is
    // kept even if the stock seems empty there.
    const auto isInAir = [&](const ToolWays::Box& swept) {
        return !(showsThinWalls && swept.min.z < top) && stock.IsFreeOfMaterial(swept.Grown({margin, margin, 0}), {});
    };
    ways.ForgetChanges(isInAir);
}

/// Whether a cut of this move may still be delayed, given that this is so for all later moves.
bool CurrentSimulation::MayWait(const qdvToolMove& move) const
{
    // At least one move must have been simulated. It is the reference: a different tool, or a
    // change between rapid and cutting moves, ends the delay.
    const qdvToolMove& last = m_list.GetMoveList().GetMoveUnsafe(m_player.GetNextMoveToSimulate() - 1);
    const qdvAdditionalMoveParameters& options = move.GetParameters();
    const bool isRapid = options.isRapid;
    if (options.cutToolIndex != last.GetParameters().cutToolIndex || isRapid != last.GetParameters().isRapid)
        return false;
    const qdvAdditionalToolData& data = m_list.GetAdditionalToolData();
    const VerifierUtil::qdvToolBehavior& behavior =
        data.GetToolBehaviors().Get(options.cutToolIndex, options.moveNumber);
    float reach = 0;
    bool isChecked = false;
    for (const qdvToolElement& element : m_list.GetToolList().GetToolOfMove(move).GetElements())
    {
        const VerifierUtil::qdvToolElementBehavior& part = GetToolElementBehavior(behavior, element.GetType());
        if (!part.MustNotTouch(isRapid))
            continue;
        // The largest radius among the parts that must not touch. At least one of these must also
        // remove material, or there is no cut to delay.
        reach = std::max(reach, data.GetToolElementData(element.GetId()).boundingRadius);
        isChecked |= part.RemovesMaterial;
    }
    const auto way = last.GetTrace().GetEndPosition().position - move.GetTrace().GetEndPosition().position;
    // The positions are so close that the tool may not have left its cut between them.
    return isChecked && Length(way) <= 4 * reach;
}

// Collects two kinds of recent moves by walking back from the last simulated one: those whose cuts
// may still be delayed, and for each active tool those back to its last real movement. Both are
// then followed on the given stock in their original order.
void CurrentSimulation::FollowTools(qdvWorkpiece& stock, RemovedVolumes* removedVolumes) const
{
    constexpr std::uint64_t kMostMoves = 10000; // after so many moves, the tool surely has left its cut
    std::set<std::int64_t> tools;
    for (std::uint64_t i = m_player.GetActiveToolBase(); i < m_list.GetToolList().GetCount(); ++i)
        tools.insert(static_cast<std::int64_t>(i));
    std::vector<std::uint64_t> moves;
    bool mayWait = true; // whether cuts may still be delayed, since the last tool has stayed close to them
    const std::uint64_t end = m_player.GetNextMoveToSimulate();
    const auto events = m_list.GetEventList().GetItems() | std::views::reverse;
    // Deleting chunks and finishing cuts change the stock too, but they don't put material where a
    // tool has been, so the search may pass them.
    const auto mayAdd = [](const SimulationEvent& event)
    {
        return event.ChangesStock() && !dynamic_cast<const DeleteOrKeepChunksEvent*>(&event) &&
               !dynamic_cast<const CutsFinishedEvent*>(&event);
    };
    // Events too far back end the search as well, as the loop below doesn't get there: with 25000
    // moves it stops at move 15000, whatever older events say.
    const auto lastChange = std::ranges::find_if(events,
        [&](const IndexedReplayEvent& item) { return mayAdd(*item.event) || item.moveIndex + kMostMoves < end; });
    // After a change of the stock there may be material where tools were before.
    const std::uint64_t first = lastChange == events.end() ? 0 : lastChange->moveIndex;
    for (std::uint64_t i = end; i-- > first && end - i <= kMostMoves && (mayWait || !tools.empty());)
    {
        const qdvToolMove& move = m_list.GetMoveList().GetMoveUnsafe(i);
        const auto tool = tools.find(move.GetParameters().cutToolIndex);
        // Once false, it stays false: MayWait relies on the answer for all later moves.
        mayWait = mayWait && MayWait(move);
        if (!mayWait && tool == tools.end())
            continue;
        moves.push_back(i);
        if (tool == tools.end())
            continue;
        const float cutLength = m_list.GetParameterList().GetParametersAt(i).collisionTolerances.m_rapidAcceleration;
        // A short rapid move may still lie within the tool's cut, so the tool remains in the set
        // and its earlier moves are collected too. Any cutting move, or a rapid one longer than
        // the limit, settles it.
        if (!move.GetParameters().isRapid || Length(move.GetTrace().GetMoveVector()) > cutLength)
            tools.erase(tool);
    }
    // They were collected from the last to the first.
    std::ranges::reverse(moves);
    qdvMultipleMoveSimulation::FollowTools(m_list, moves, stock, removedVolumes);
}

// Rebuilds the wire cuts of an extended stock from the record. It does nothing if the stock
// already has some, or if no tool is a wire.
void CurrentSimulation::FollowWires(qdvWorkpiece& stock) const
{
    qdvExtFieldWorkpiece* const extended = stock.FindExtended();
    const auto isWire = [&](std::uint64_t tool)
    { return m_list.GetAdditionalToolData().GetWireDiameter(m_list.GetToolList().GetTool(tool).GetIndex()) > 0; };
    if (!extended || !extended->GetWireCuts().IsEmpty() ||
        std::ranges::none_of(std::views::iota(std::uint64_t{0}, m_list.GetToolList().GetCount()), isWire))
        return;
    std::uint64_t next = 0;
    const auto followTo = [&](std::uint64_t end)
    {
        // `next` goes on from the previous call, so each move is remembered once.
        for (; next < end; ++next)
            qdvMoveIntersection::RememberWire(m_list, next, stock);
    };
    for (const IndexedReplayEvent& item : m_list.GetEventList().GetItems())
    {
        const auto* const mesh = dynamic_cast<const MeshBooleanEvent*>(item.event.Get());
        const bool isUnion = mesh && mesh->value.how == MeshBoolean::Unite;
        if (!isUnion && !dynamic_cast<const InversionEvent*>(item.event.Get()))
            continue;
        // Moves before the event must be remembered first, so that the filling affects them but
        // not later ones. The limit keeps out moves that still wait.
        followTo(std::min(item.moveIndex, m_player.GetNextMoveToSimulate()));
        // A union adds material only within the mesh's box, while an inversion concerns the whole
        // stock.
        extended->GetWireCuts().Fill(
            isUnion ? qdvWorkpiece::Box(mesh->value.mesh.GetBoundingBox()) : stock.GetStockBox());
    }
    followTo(m_player.GetNextMoveToSimulate());
    // The cuts may show anywhere, so the whole box is marked, but only if any were found.
    if (!extended->GetWireCuts().IsEmpty())
        stock.MarkChangedInBox(stock.GetStockBox());
}

void CurrentSimulation::RepeatToRestorePoint(
    qdvWorkpiece& stock, std::int64_t time, const std::function<void(qdvWorkpiece&)>& goOn) const
{
    // Only this copy is taken back to `time`; the present record stays.
    qdvSimulationList list = m_list;
    list.Restore(time);
    Repeat(stock, false, list, 0, list.GetMoveList().GetCount());
    // Runs while the copy still exists, so it can use tools that the stock's move memory refers
    // to.
    if (goOn)
        goOn(stock);
    else
        stock.SetMoveMemory(nullptr); // it refers to tools of the list
}

// Simulates the moves from `firstMove` up to, but not including, `endMove`. The list is passed in,
// as it may be a shortened copy instead of m_list.
void CurrentSimulation::Repeat(qdvWorkpiece& stock, bool isPart, const qdvSimulationList& list, std::uint64_t firstMove,
    std::uint64_t endMove) const
{
    qdvMultipleMoveSimulation::SimulateAgain(list, firstMove, endMove, stock, isPart,
        m_parameters.m_collisionColorMode.m_projectedCollisionColor, m_stock.GetProgressHandler());
}
} // namespace Verifier
