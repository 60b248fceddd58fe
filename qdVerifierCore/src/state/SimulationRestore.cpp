/*
 * Gives the host identifiers for points that stock, player and simulation list each save under a
 * common time number. `m_points` leads from time to identifier and `m_known` back from identifier
 * to time, so both have to change together. Creating a point numbers it one after the current one
 * and drops the points that lay ahead. Restoring moves only the current time, so later points stay
 * reachable.
 */
#include "qdVerifierCore/src/state/SimulationRestore.h"

#include "qdVerifierCore/src/state/qdvSimulationPlayer.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdVerifierException.h"
#include "settings/qdDebugSettings.h"

#include <boost/uuid/random_generator.hpp>
#include <boost/uuid/uuid_io.hpp>

#include <algorithm>

namespace Verifier
{
std::optional<std::int64_t> SimulationRestore::FindTime(const misc::qdstring& identifier) const
{
    const auto found = m_known.find(identifier);
    return found == m_known.end() ? std::nullopt : std::optional(found->second.time);
}

void SimulationRestore::ForgetIdentifiers(Identifiers::iterator first, Identifiers::iterator end)
{
    // `m_known` goes first, because its keys are read from the points that are erased below.
    for (auto point = first; point != end; ++point)
        m_known.erase(point->second);
    m_points.identifiers.erase(first, end);
}

/// Always false without a history of cuts, as it is then unknown whether tools have moved.
bool SimulationRestore::IsAtCurrentPoint(bool hasHistory, const qdvWorkpiece* stock) const
{
    if (!hasHistory || !m_points.identifiers.contains(m_points.currentTime) ||
        m_simulationList.HasChangesSinceRestorePoint() || m_player.HasChangesSinceRestorePoint())
        return false;
    return !stock || (stock->HasRestorePoint(m_points.currentTime) && !stock->HasChangesSinceRestorePoint());
}

misc::qdstring SimulationRestore::MakeIdentifier(const misc::qdstring& requested) const
{
    // An empty or taken name is replaced by a random UUID, so a new point doesn't overwrite the
    // entry of another one in `m_known`.
    if (!requested.empty() && !FindTime(requested))
        return requested;
    return boost::uuids::to_wstring(boost::uuids::random_generator()());
}

misc::qdstring SimulationRestore::CreateRestorePoint(
    bool hasHistory, qdvWorkpiece* stock, const StockForm& stockForm, const misc::qdstring& requestedIdentifier)
{
    if (!qdDebugSettings::GetSimulationStateManagement())
        return {};
    if (IsAtCurrentPoint(hasHistory, stock))
        return m_points.identifiers.at(m_points.currentTime);

    // The first point gets time 0, as the current time is -1 without one. With points 0 to 4 and
    // the current one at 2, the new point gets 3; the old 3 and 4 are forgotten.
    const std::int64_t time = m_points.currentTime + 1;
    if (stock)
        stock->CreateRestorePoint(time); // first, as it throws for some stocks
    try
    {
        if (hasHistory)
        {
            m_player.CreateRestorePoint(time);
            m_simulationList.CreateRestorePoint(time);
        }
        // Must come before `MakeIdentifier`, so that a name held only by a dropped later point is
        // free again.
        ForgetIdentifiers(m_points.identifiers.lower_bound(time), m_points.identifiers.end());
        m_known[m_points.identifiers[time] = MakeIdentifier(requestedIdentifier)] = {time, {}, stockForm};
    }
    catch (...)
    {
        // Also removes an entry that was made only halfway. `currentTime` hasn't been advanced
        // yet, so the current point stays the same.
        ForgetIdentifiers(m_points.identifiers.lower_bound(time), m_points.identifiers.end());
        RemoveFromAll(time, hasHistory, stock);
        throw;
    }
    m_points.currentTime = time;
    return m_points.identifiers[time];
}

bool SimulationRestore::IsValidRestorePoint(const misc::qdstring& identifier) const
{
    return qdDebugSettings::GetSimulationStateManagement() && !identifier.empty() && FindTime(identifier);
}

void SimulationRestore::Restore(const misc::qdstring& identifier, bool hasHistory, qdvWorkpiece* stock)
{
    const auto time = FindTime(identifier);
    if (!time)
        throw qdVerifierException(qdVerifierException::InvalidRestorePoint);
    if (stock)
        stock->Restore(*time); // first, as it throws if the stock doesn't have this point
    if (hasHistory)
    {
        m_simulationList.Restore(*time);
        // Needs the restored tool list, since it assigns the ids in the order in which those tools
        // were set.
        m_simulationList.UpdateCustomIdsOfTools();
        m_player.Restore(*time);
    }
    m_points.currentTime = *time;
}

void SimulationRestore::RemoveFromAll(std::int64_t time, bool hasHistory, qdvWorkpiece* stock)
{
    if (hasHistory)
    {
        m_player.RemoveRestorePoint(time);
        m_simulationList.RemoveRestorePoint(time);
    }
    if (stock)
        stock->RemoveRestorePoint(time);
}

void SimulationRestore::RemoveRestorePoint(const misc::qdstring& identifier, bool hasHistory, qdvWorkpiece* stock)
{
    const auto time = FindTime(identifier);
    if (!time)
        return;
    RemoveFromAll(*time, hasHistory, stock);
    // Later points go before the range of this time is looked up; if the removed point was one of
    // them, that range is empty. If it was the current one, `currentTime` keeps its number without
    // an identifier, and the next point still gets the number after it.
    ForgetIdentifiers(m_points.identifiers.upper_bound(m_points.currentTime), m_points.identifiers.end());
    const auto [first, end] = m_points.identifiers.equal_range(*time);
    ForgetIdentifiers(first, end);
}

void SimulationRestore::RemoveAllRestorePoints(qdvWorkpiece* stock)
{
    // Times start at 0 again after this, so no part may keep a point under an old number.
    m_player.RemoveAllRestorePoints();
    m_simulationList.RemoveAllRestorePoints();
    if (stock)
        stock->RemoveAllRestorePoints();
    m_points = {};
    m_known.clear();
}

void SimulationRestore::ForgetTools()
{
    for (auto& [identifier, known] : m_known)
        known.tools = {};
}

misc::qdstring SimulationRestore::GetCurrentIdentifier() const
{
    // The current time has no entry before the first point, or after its own point was removed.
    const auto current = m_points.identifiers.find(m_points.currentTime);
    return current == m_points.identifiers.end() ? misc::qdstring() : current->second;
}

SimulationRestore::Points SimulationRestore::GetPastPoints() const
{
    Points past = m_points;
    past.identifiers.erase(past.identifiers.upper_bound(past.currentTime), past.identifiers.end());
    return past.identifiers.empty() ? Points() : past;
}

void SimulationRestore::SetPoints(Points points, bool hasHistory, qdvWorkpiece* stock)
{
    if (points.identifiers.empty())
    {
        RemoveAllRestorePoints(stock);
        return;
    }
    // The binary search needs these times in ascending order. With a history they decide which
    // points were loaded, otherwise the stock does; with neither, no identifier remains.
    const auto times = m_simulationList.GetMoveList().GetPastRestoreTimes();
    std::erase_if(points.identifiers,
        [&](const auto& point)
        {
            return hasHistory ? !std::ranges::binary_search(times, point.first)
                              : !stock || !stock->HasRestorePoint(point.first);
        });
    m_points = std::move(points);
    m_known.clear();
    // The loaded points all get the form of the present stock, and their functions for tools stay
    // empty.
    const StockForm form = stock ? StockForm::Of(*stock) : StockForm();
    for (const auto& [time, identifier] : m_points.identifiers)
        m_known[identifier] = {time, {}, form};
}
} // namespace Verifier
