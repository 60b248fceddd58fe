#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/engine/CurrentStock.h"
#include "qdVerifierCore/src/intersection/qdvSweptBoxFinder.h"
#include "qdVerifierCore/src/state/qdvSimulationPlayer.h"
#include "qdVerifierCore/src/triangulation/blocks/FineParts.h"

#include <functional>
#include <map>
#include <optional>

namespace Verifier
{
class ToolWays;

/// The simulation of the current stock: the list of everything that the host did, move by move, and how far it is
/// simulated.
class CurrentSimulation
{
public:
    CurrentSimulation(qdvParameters& parameters, CurrentStock& stock) : m_parameters(parameters), m_stock(stock) {}

    const qdvSimulationList& GetList() const { return m_list; }
    qdvSimulationList& GetList() { return m_list; }
    const qdvSimulationPlayer& GetPlayer() const { return m_player; }
    qdvSimulationPlayer& GetPlayer() { return m_player; }

    /// Stores the host's present settings in the list: they hold from the next move on.
    void TakeParameters();

    /// Takes the host's settings from the list, after another simulation was loaded. Tolerances and distances that the
    /// host hasn't set depend on the stock and the settings file, so only values that differ from these are taken.
    void RestoreParameters();

    /// Must be called after the stock was changed without a tool. The change is repeated when the moves are simulated
    /// again, before those moves that aren't simulated yet.
    void AddStockChange(const misc::qdAutoPointer<SimulationEvent>& change)
    {
        m_list.AddEvent(change, m_player.GetNextMoveToSimulate());
    }

    /// Must be called before the moves are stored or simulated again. Stores that no cut is delayed, if the last move
    /// looks as if its own were, and the volume that the next report of removed volumes will include.
    void KeepFinishedCuts(double untoldVolume);

    // The spindle that turns the stock. Height fields can't turn.
    void ChangeSpindle(const misc::qdAutoPointer<SimulationEvent>& change);
    void AdoptSpindle(); ///< a new stock turns about its axis of symmetry, whatever the host has chosen
    void KeepSpindle();  ///< stores its state, for restore points that go through a file
    void RepeatSpindle(qdvWorkpiece& stock) const;  ///< as it was at such a point
    void RestoreSpindle(const qdvWorkpiece& stock); ///< takes the spindle state of a stock that the host returns to
    /// Called before each call: applies what the host and the settings want, also to a zoomed part.
    void ApplySpindle();

    /// Starts a new simulation with the current stock. The tools stay.
    void StartAnew();

    // Moves in the list may not be simulated yet. The positions of their tools are already those at their ends.
    void MoveTool(std::uint64_t toolIndex, const MATH::Frame<float>& end);
    /// Otherwise the tool is still at the origin, which lies within many parts.
    bool HasMoved(std::uint64_t toolIndex) const;
    void OnMovesSimulated(std::uint64_t firstMove, bool areOthersWaiting);
    void DiscardPendingMoves();             ///< the tools return to their positions before these moves
    StoredPlayer GetSimulatedState() const; ///< without the moves that aren't simulated yet

    /// Deletes all moves, for a simulation without history.
    void ForgetMoves();
    void Clear();

    /// Replaces the list by another one. Moves that weren't simulated yet are lost.
    void Adopt(qdvSimulationList list, const StoredPlayer& player);

    /// Copies another simulation with its tools and moves, except moves that aren't simulated there yet.
    void CopyFrom(const CurrentSimulation& other);

    void OnStockInverted();

    // Whether moves of the current stock were deleted. Some operations need all of them.
    bool HasForgottenMoves() const;
    void RequireCutHistory(const char* operation) const;
    [[noreturn]] static void RefuseWithoutCutHistory(const char* operation);
    bool CanRepeat() const; ///< whether all moves are there and go on being kept

    /// Whether a part of the stock can be created again by repeating all moves and events.
    bool CanRepeatParts() const;

    /// Simulates the moves again on another stock, or on a part of it, up to the state of the current one. Throws if
    /// the host stops it.
    void Repeat(qdvWorkpiece& stock, bool isPart, std::uint64_t firstMove = 0) const;

    /// The same for refined parts, each from its present state. Returns up to which move they are simulated.
    std::uint64_t Repeat(const FineParts& parts) const;

    /// The height of the stock where no move has cut; infinite if that isn't flat. Nothing if its surface may have been
    /// made by something else than known moves.
    std::optional<float> FindUncutTop() const;

    /// Lets the shown stock find out how high it was before the first move.
    void FindUncut() const;

    /// Adds all moves that have cut the stock to `ways`.
    void Follow(ToolWays& ways) const;

    /// Looks where these may have changed the surface since the last call.
    void FindChanges(ToolWays& ways) const;

    /// Finds the tool positions and delayed cuts of a stock that was loaded or restored. `removedVolumes` gets the
    /// volumes of the delayed cuts, unless they were counted before.
    void FollowTools(qdvWorkpiece& stock, RemovedVolumes* removedVolumes = nullptr) const;

    /// Lets a stock know where wires have gone, if it has forgotten that or was loaded.
    void FollowWires(qdvWorkpiece& stock) const;

    /// Simulates the moves on a new stock up to a restore point. `goOn` restores tool positions and delayed cuts, if
    /// the point has them.
    void RepeatToRestorePoint(
        qdvWorkpiece& stock, std::int64_t time, const std::function<void(qdvWorkpiece&)>& goOn) const;

private:
    bool MayWait(const qdvToolMove& move) const;
    void Repeat(qdvWorkpiece& stock, bool isPart, const qdvSimulationList& list, std::uint64_t firstMove,
        std::uint64_t endMove) const;

    qdvParameters& m_parameters;
    CurrentStock& m_stock;
    qdvSimulationList m_list;
    qdvSimulationPlayer m_player{m_list};
    std::map<std::uint64_t, MATH::Frame<float>> m_positionsBeforePendingMoves; ///< by tool index
    bool m_hasForgottenMoves = false; ///< or other changes of the current stock
};
} // namespace Verifier
