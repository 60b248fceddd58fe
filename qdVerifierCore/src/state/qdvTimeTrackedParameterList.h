#pragma once

#include "qdVerifierCore/src/history/ChangeMap.h"
#include "qdVerifierCore/src/state/qdvTimeTrackedParameters.h"

namespace Verifier
{
/// Which parameters held for which move, so that old moves can be simulated again as they were.
class qdvTimeTrackedParameterList
{
public:
    qdvTimeTrackedParameterList() { m_changes.SetValue(0, 0, {}); }

    /// Lets the parameters hold from that move on; returns whether anything changed.
    bool SetParameters(std::uint64_t moveIndex, const qdvTimeTrackedParameters& parameters)
    {
        return m_changes.SetValue(0, moveIndex, parameters);
    }

    /// The reference holds until the list changes. Any index beyond the last move gives the current parameters.
    const qdvTimeTrackedParameters& GetParametersAt(std::uint64_t moveIndex) const
    {
        return *m_changes.FindValue(0, moveIndex);
    }
    const qdvTimeTrackedParameters& GetCurrentParameters() const { return *m_changes.FindLastValue(0); }

    const ChangeMap<qdvTimeTrackedParameters>::Changes& GetChanges() const { return m_changes.GetAll().front(); }

    /// The moves from that one on are gone: the current parameters hold for the next one.
    void DiscardFrom(std::uint64_t moveIndex) { m_changes.DiscardFrom(moveIndex); }
    void Reset() { *this = {}; }

    void CreateRestorePoint(std::int64_t time) { m_changes.CreateRestorePoint(time); }
    void Restore(std::int64_t time) { m_changes.Restore(time); }
    void RemoveRestorePoint(std::int64_t time) { m_changes.RemoveRestorePoint(time); }
    void RemoveAllRestorePoints() { m_changes.RemoveAllRestorePoints(); }
    bool HasChangesSinceRestorePoint() const { return m_changes.HasChangesSinceRestorePoint(); }

private:
    /// Of one thing, the first one at move 0.
    ChangeMap<qdvTimeTrackedParameters> m_changes{
        "Verifier::qdvTimeTrackedParameterList::ChangeMap<enum VerifierUtil::TurningRotaryAxis>"};
};
} // namespace Verifier
