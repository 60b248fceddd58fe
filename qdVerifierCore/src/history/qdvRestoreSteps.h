#pragma once

#include "qdVerifierCore/src/history/qdvRestoreTimes.h"

#include <utility>
#include <vector>

namespace Verifier
{
/// Leads from each restore point of something to the next.
///
/// A difference of two neighbouring states holds what the one has that is farther away from the present state. A step
/// to the neighbour exchanges that with what is there now, so the same difference leads back again.
template <class Difference>
class qdvRestoreSteps
{
public:
    /// The owner's qualified name begins the texts of its errors.
    explicit qdvRestoreSteps(const char* owner) : m_times(owner) {}

    const qdvRestoreTimes& GetTimes() const { return m_times; }
    bool IsEmpty() const { return m_times.IsEmpty(); }

    /// Since the current restore point; unused without one.
    Difference& GetChanges() { return m_changes; }
    const Difference& GetChanges() const { return m_changes; }

    /// What leads from the state after that past point back to it.
    const Difference& GetStepAfter(std::size_t point) const
    {
        return point < m_times.GetCurrent() ? m_steps[point] : m_changes;
    }

    /// The difference is that of the present state to itself.
    void Create(std::int64_t time, Difference none);

    /// Calls `exchange(difference)` for every step on the way. Throws before the first when there is no such point.
    /// Afterwards the changes are whatever the owner sets.
    template <class Exchange>
    void Restore(std::int64_t time, const Exchange& exchange);

    /// Calls `join(earlier, later)` when two neighbouring steps become one. Both hold parts of earlier states.
    template <class Join>
    void Remove(std::int64_t time, const Join& join);

    void Clear();

private:
    qdvRestoreTimes m_times;
    std::vector<Difference> m_steps; ///< between each restore point and the next
    Difference m_changes;
};

template <class Difference>
void qdvRestoreSteps<Difference>::Create(std::int64_t time, Difference none)
{
    const bool isFirst = IsEmpty();
    const std::size_t previous = m_times.GetCurrent();
    if (!isFirst)
        m_steps.emplace_back(); // first: nothing may fail once there is another time
    m_times.Create(time);
    if (!isFirst)
    {
        m_steps[previous] = std::move(m_changes);
        m_steps.erase(m_steps.begin() + previous + 1, m_steps.end());
    }
    m_changes = std::move(none);
}

template <class Difference>
template <class Exchange>
void qdvRestoreSteps<Difference>::Restore(std::int64_t time, const Exchange& exchange)
{
    const std::size_t target = m_times.Find(time);
    exchange(m_changes);
    for (std::size_t at = m_times.GetCurrent(); at < target; ++at)
        exchange(m_steps[at]);
    for (std::size_t at = m_times.GetCurrent(); at > target; --at)
        exchange(m_steps[at - 1]);
    m_times.SetCurrent(target);
}

template <class Difference>
template <class Join>
void qdvRestoreSteps<Difference>::Remove(std::int64_t time, const Join& join)
{
    if (IsEmpty())
        return;
    m_steps.erase(m_steps.begin() + m_times.GetCurrent(), m_steps.end());
    const auto removed = m_times.Remove(time);
    if (!removed)
        return;

    Difference& toLater = *removed < m_steps.size() ? m_steps[*removed] : m_changes;
    if (*removed > 0)
    {
        toLater = join(std::move(m_steps[*removed - 1]), std::move(toLater));
        m_steps.erase(m_steps.begin() + *removed - 1);
    }
    else if (!m_steps.empty())
        m_steps.erase(m_steps.begin());
    else
        m_changes = {};
}

template <class Difference>
void qdvRestoreSteps<Difference>::Clear()
{
    m_times.Clear();
    m_steps.clear();
    m_changes = {};
}
} // namespace Verifier
