#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdstring.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/workpiece/StockForm.h"

#include <cstdint>
#include <functional>
#include <map>
#include <optional>

namespace Verifier
{
/// The restore points of the simulation. The host names them by identifiers, and can go back to each of them and
/// forward again.
///
/// A restore point contains the stock, the tools and the moves. `stock` is null if the nails are saved in a file
/// instead. `hasHistory` is false if the engine keeps no history of cuts: then tools and moves aren't included.
class SimulationRestore
{
public:
    /// Both must outlive this object, and get their restore points only from it.
    SimulationRestore(qdvSimulationList& simulationList, qdvSimulationPlayer& player)
        : m_simulationList(simulationList), m_player(player)
    {
    }

    /// Creates a restore point and returns its identifier: the requested one if no other point has it. If nothing has
    /// changed since the current point, returns that one instead. Returns an empty identifier if the setting
    /// `SimulationStateManagement` is off.
    misc::qdstring CreateRestorePoint(bool hasHistory, qdvWorkpiece* stock, const StockForm& stockForm,
        const misc::qdstring& requestedIdentifier = {});

    bool IsValidRestorePoint(const misc::qdstring& identifier) const;
    std::optional<std::int64_t> FindTime(const misc::qdstring& identifier) const;

    /// A function that gives a restored stock the tool positions and delayed cuts of this point. It is empty for points
    /// from files. The identifier must exist.
    std::function<void(qdvWorkpiece&)>& GetTools(const misc::qdstring& identifier)
    {
        return m_known.at(identifier).tools;
    }
    void ForgetTools(); ///< empties these functions, since they refer to tools that will be deleted

    /// How the stock was made that was there. The identifier must exist.
    const StockForm& GetStockForm(const misc::qdstring& identifier) const { return m_known.at(identifier).stockForm; }

    /// Throws `qdVerifierException` 3326 for an unknown identifier. If it throws, nothing has changed.
    void Restore(const misc::qdstring& identifier, bool hasHistory, qdvWorkpiece* stock);

    /// Removes one point, and also all points after the current one. The host can still go back to earlier points.
    void RemoveRestorePoint(const misc::qdstring& identifier, bool hasHistory, qdvWorkpiece* stock);

    /// Must be called when the simulation is replaced by another one.
    void RemoveAllRestorePoints(qdvWorkpiece* stock);

    using Identifiers = std::map<std::int64_t, misc::qdstring>; ///< by time

    /// The part of the restore points that this class adds to files; stock, tools and moves save their own parts.
    struct Points
    {
        Identifiers identifiers;
        std::int64_t currentTime = -1; ///< time of the current point; -1 if there is none
    };

    /// The identifier of the point that was created or restored last; empty if there is none.
    misc::qdstring GetCurrentIdentifier() const;

    /// The current point and those before it.
    Points GetPastPoints() const;

    /// Must be called after a simulation was loaded with its restore points. Identifiers of points that weren't loaded
    /// are dropped. Without any identifiers, all restore points are removed.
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
        StockForm stockForm;
    };
    std::map<misc::qdstring, Known> m_known; ///< by identifier
};
} // namespace Verifier
