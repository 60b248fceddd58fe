#pragma once

#include "foundation/qdstring.h"

#include <cstdint>
#include <map>

namespace Verifier
{
class qdvSimulationList;
class qdvSimulationPlayer;

/// States of the simulation to which it can go back, each with an identifier that goes out with a saved stock. The
/// stock itself isn't kept here.
class SimulationRestore
{
public:
    /// Both must outlive the object. Nobody else may make or remove their restore points.
    SimulationRestore(qdvSimulationList& simulationList, qdvSimulationPlayer& player)
        : m_simulationList(simulationList), m_player(player)
    {
    }

    /// Returns the identifier of the present state: that of the current point when nothing has changed since. It is
    /// empty when the settings file forbids restore points. Without history the moves take no part.
    misc::qdstring CreateRestorePoint(bool hasHistory);

    bool IsValidRestorePoint(const misc::qdstring& identifier) const;

    /// Throws `qdVerifierException` 3326 for an identifier that isn't valid.
    void Restore(const misc::qdstring& identifier, bool hasHistory);

    /// To be called whenever the simulation becomes another one.
    void RemoveAllRestorePoints();

private:
    static constexpr std::int64_t kNoTime = -1;

    qdvSimulationList& m_simulationList;
    qdvSimulationPlayer& m_player;
    std::map<std::int64_t, misc::qdstring> m_identifiers; ///< by time
    std::int64_t m_currentTime = kNoTime;                 ///< at which the simulation stands
};
} // namespace Verifier
