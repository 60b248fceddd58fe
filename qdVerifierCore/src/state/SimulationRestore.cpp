#include "qdVerifierCore/src/state/SimulationRestore.h"

#include "foundation/qdVerifierException.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/state/qdvSimulationPlayer.h"
#include "settings/qdDebugSettings.h"

#include <boost/uuid/random_generator.hpp>
#include <boost/uuid/uuid_io.hpp>

#include <algorithm>

namespace Verifier
{
misc::qdstring SimulationRestore::CreateRestorePoint(bool hasHistory)
{
    if (!qdDebugSettings::GetSimulationStateManagement())
        return {};
    const auto current = m_identifiers.find(m_currentTime);
    if (current != m_identifiers.end() && !(hasHistory && m_simulationList.HasChangesSinceRestorePoint()))
        return current->second;

    const std::int64_t time = m_currentTime + 1;
    m_identifiers.erase(m_identifiers.lower_bound(time), m_identifiers.end());
    if (hasHistory)
    {
        m_player.CreateRestorePoint(time);
        m_simulationList.CreateRestorePoint(time);
    }
    m_currentTime = time;
    return m_identifiers[time] = boost::uuids::to_wstring(boost::uuids::random_generator()());
}

bool SimulationRestore::IsValidRestorePoint(const misc::qdstring& identifier) const
{
    return qdDebugSettings::GetSimulationStateManagement() &&
           std::ranges::any_of(m_identifiers, [&](const auto& point) { return point.second == identifier; });
}

void SimulationRestore::Restore(const misc::qdstring& identifier, bool hasHistory)
{
    constexpr std::uint32_t kInvalidRestorePoint = 3326;
    if (!IsValidRestorePoint(identifier))
        throw qdVerifierException(kInvalidRestorePoint);
    const std::int64_t time =
        std::ranges::find_if(m_identifiers, [&](const auto& point) { return point.second == identifier; })->first;
    if (hasHistory)
    {
        m_simulationList.Restore(time);
        m_player.Restore(time);
    }
    m_currentTime = time;
}

void SimulationRestore::RemoveAllRestorePoints()
{
    m_player.RemoveAllRestorePoints();
    m_simulationList.RemoveAllRestorePoints();
    m_identifiers.clear();
    m_currentTime = kNoTime;
}
} // namespace Verifier
