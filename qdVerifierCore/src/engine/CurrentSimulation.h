#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/engine/CurrentStock.h"
#include "qdVerifierCore/src/intersection/qdvSweptBoxFinder.h"
#include "qdVerifierCore/src/state/qdvSimulationPlayer.h"
#include "qdVerifierCore/src/triangulation/FineParts.h"

#include <functional>
#include <map>
#include <optional>

namespace Verifier
{
class ToolWays;

/// The simulation that has made the current stock: all that the host did, move by move, and how far it is simulated.
class CurrentSimulation
{
public:
    CurrentSimulation(qdvParameters& parameters, const CurrentStock& stock) : m_parameters(parameters), m_stock(stock)
    {
    }

    const qdvSimulationList& GetList() const { return m_list; }
    qdvSimulationList& GetList() { return m_list; }
    const qdvSimulationPlayer& GetPlayer() const { return m_player; }
    qdvSimulationPlayer& GetPlayer() { return m_player; }

    /// Lets what the host has set hold from the next move on.
    void TakeParameters();

    /// The other way round, when the simulation has become another one. Tolerances and distances that the host hasn't
    /// set follow the stock and the settings file, so only those that are others now are taken over.
    void RestoreParameters();

    /// The stock was changed. That happens again when the moves are simulated again, before those that wait now.
    void AddStockChange(const misc::qdAutoPointer<SimulationEvent>& change)
    {
        m_list.AddEvent(change, m_player.GetNextMoveToSimulate());
    }

    // The spindle that turns the stock. Only the models with overhangs can turn.
    void ChangeSpindle(const misc::qdAutoPointer<SimulationEvent>& change);
    void AdoptSpindle(); ///< a new stock turns about the axis that it is symmetric about, whatever the host chose
    void RestoreSpindle(const qdvWorkpiece& stock); ///< as that turned, when the host goes back to it
    void ApplySpindle(); ///< before each call: as host and settings want it now, also the part that is shown

    /// Begins with the current stock. Tools stay.
    void StartAnew();

    // Moves may wait in the list to be simulated. Their tools already stand at the end of them.
    void MoveTool(std::uint64_t toolIndex, const MATH::Frame<float>& end);
    bool HasMoved(std::uint64_t toolIndex) const; ///< or else the tool stands at the origin, in the midst of many parts
    void OnMovesSimulated(std::uint64_t firstMove, bool areOthersWaiting);
    void DiscardPendingMoves();             ///< their tools go back
    StoredPlayer GetSimulatedState() const; ///< without them

    /// For a simulation without history.
    void ForgetMoves();
    void Clear();

    /// Moves that weren't simulated yet are gone.
    void Adopt(qdvSimulationList list, const StoredPlayer& player);

    /// As the other one is, with tools and moves of its own, but without those that aren't simulated there.
    void CopyFrom(const CurrentSimulation& other);

    void OnStockInverted();

    // Some operations need all moves since the stock was new.
    bool HasForgottenMoves() const;
    void RequireCutHistory(const char* operation) const;
    [[noreturn]] static void RefuseWithoutCutHistory(const char* operation);

    /// Whether the moves can make a part of the stock anew, with all else that has changed it.
    bool CanRepeatParts() const;

    /// Lets another stock, or a part of it, follow up to where the current one is. Throws when the host stops it.
    void Repeat(qdvWorkpiece& stock, bool isPart, std::uint64_t firstMove = 0) const;

    /// The same for the stocks of finer parts, each from where it is. Returns up to which move.
    std::uint64_t Repeat(const FineParts& parts) const;

    /// How high the stock is where no move has cut: infinite unless that is flat. None if others than known moves may
    /// have made its surface.
    std::optional<float> FindUncutTop() const;

    /// Lets them tell all that is known to have cut it.
    void Follow(ToolWays& ways) const;

    /// Tells a stock that has come back how its tools have got to where they stand: the way out of a cut counts as cut.
    /// Who counts volumes gets those of the cuts that wait, unless they were counted before.
    void FollowTools(qdvWorkpiece& stock, RemovedVolumes* removedVolumes = nullptr) const;

    /// Lets a new stock become what it was at a restore point, and go on from there if the point knows how.
    void RepeatToRestorePoint(
        qdvWorkpiece& stock, std::int64_t time, const std::function<void(qdvWorkpiece&)>& goOn) const;

private:
    bool MayWait(const qdvToolMove& move) const;
    void Repeat(qdvWorkpiece& stock, bool isPart, const qdvSimulationList& list, std::uint64_t firstMove,
        std::uint64_t endMove) const;

    qdvParameters& m_parameters;
    const CurrentStock& m_stock;
    qdvSimulationList m_list;
    qdvSimulationPlayer m_player{m_list};
    std::map<std::uint64_t, MATH::Frame<float>> m_positionsBeforePendingMoves; ///< by tool
    bool m_hasForgottenMoves = false;                                          ///< that cut the current stock
};
} // namespace Verifier
