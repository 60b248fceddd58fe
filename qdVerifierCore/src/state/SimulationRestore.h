#pragma once

#include "foundation/qdstring.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <cstdint>
#include <functional>
#include <map>
#include <optional>

namespace Verifier
{
/// States to which the simulation can go back, and from there forward again, each with an identifier for the host.
///
/// The stock may take part or not: saved stocks have identifiers, too, and bring their nails along. All operations take
/// it as a pointer, null when it doesn't. Without history the tools and moves take no part.
class SimulationRestore
{
public:
    /// Both must outlive the object. Nobody else may make or remove their restore points.
    SimulationRestore(qdvSimulationList& simulationList, qdvSimulationPlayer& player)
        : m_simulationList(simulationList), m_player(player)
    {
    }

    /// Returns the identifier of the present state: that of the current point when nothing has changed since. A new
    /// point gets the requested one if that is free. It is empty when the settings file forbids restore points.
    misc::qdstring CreateRestorePoint(
        bool hasHistory, qdvWorkpiece* stock, const misc::qdstring& requestedIdentifier = {});

    bool IsValidRestorePoint(const misc::qdstring& identifier) const;
    std::optional<std::int64_t> FindTime(const misc::qdstring& identifier) const;

    /// Lets a stock go on from that point as the one did that was there; empty for points from files. The identifier
    /// must be known.
    std::function<void(qdvWorkpiece&)>& GetTools(const misc::qdstring& identifier)
    {
        return m_known.at(identifier).tools;
    }
    void ForgetTools(); ///< they aren't those of the simulation any more

    /// Throws `qdVerifierException` 3326 for an unknown identifier. Whatever it throws, nothing has changed.
    void Restore(const misc::qdstring& identifier, bool hasHistory, qdvWorkpiece* stock);

    /// What lay between the point before it and the next one stays undoable.
    void RemoveRestorePoint(const misc::qdstring& identifier, bool hasHistory, qdvWorkpiece* stock);

    /// To be called whenever the simulation becomes another one.
    void RemoveAllRestorePoints(qdvWorkpiece* stock);

    using Identifiers = std::map<std::int64_t, misc::qdstring>; ///< by time

    /// What a file keeps besides the restore points of stock, tools and moves.
    struct Points
    {
        Identifiers identifiers;
        std::int64_t currentTime = -1; ///< at which the simulation stands; -1 without points
    };

    /// Of the point that was made, restored or saved last; empty without points.
    misc::qdstring GetCurrentIdentifier() const;

    /// The current one and those before it.
    Points GetPastPoints() const;

    /// For a simulation that was loaded with its restore points. Those that aren't there are left out; without any
    /// identifiers all are removed.
    void SetPoints(Points points, bool hasHistory, qdvWorkpiece* stock);

private:
    bool IsAtCurrentPoint(bool hasHistory, const qdvWorkpiece* stock) const;
    misc::qdstring MakeIdentifier(const misc::qdstring& requested) const;
    void ForgetIdentifiers(Identifiers::iterator first, Identifiers::iterator end);
    void RemoveFromAll(std::int64_t time, bool hasHistory, qdvWorkpiece* stock);

    qdvSimulationList& m_simulationList;
    qdvSimulationPlayer& m_player;
    Points m_points;

    struct Known
    {
        std::int64_t time;
        std::function<void(qdvWorkpiece&)> tools;
    };
    std::map<misc::qdstring, Known> m_known; ///< by identifier
};
} // namespace Verifier
