#pragma once

#include "qdVerifierCore/src/history/qdvRestoreTimes.h"

#include <utility>
#include <vector>

namespace Verifier
{
/// The steps between successive restore points of an object.
///
/// Each difference stores the old values of what changed between two restore points. Applying it exchanges them with
/// the present values, so applying it again undoes it.
template <class Difference>
class qdvRestoreSteps
{
public:
    /// `owner` is the qualified name of the class that uses this, for error texts.
    explicit qdvRestoreSteps(const char* owner) : m_times(owner) {}

    const qdvRestoreTimes& GetTimes() const { return m_times; }
    bool IsEmpty() const { return m_times.IsEmpty(); }

    /// What has changed since the current restore point. Unused if there is none.
    Difference& GetChanges() { return m_changes; }
    const Difference& GetChanges() const { return m_changes; }

    /// The difference that leads back to this past restore point from the one after it.
    const Difference& GetStepAfter(std::size_t point) const
    {
        return point < m_times.GetCurrent() ? m_steps[point] : m_changes;
    }

    /// `none` is an empty difference.
    void Create(std::int64_t time, Difference none);

    /// Calls `exchange(difference)` for each step to the restore point. If there is no such point, it throws before.
    /// Afterwards the caller must reset `GetChanges()`.
    template <class Exchange>
    void Restore(std::int64_t time, const Exchange& exchange);

    /// Deletes a restore point. If two steps become one by that, it calls `join(earlier, later)`.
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
        m_steps.emplace_back(); // comes first, as nothing may fail after the time is added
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
