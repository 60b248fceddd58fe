#pragma once

#include "qdVerifierCore/src/history/ListDifference.h"
#include "qdVerifierCore/src/history/qdvRestoreSteps.h"

#include <cstdint>
#include <map>

namespace Verifier
{
/// From which move on which value holds, for each of several things that are counted from 0. What didn't change since a
/// restore point costs nothing there.
template <class T>
class ChangeMap
{
public:
    /// Of one thing, ascending by the index of the first move. Neighbours always differ.
    using Changes = std::vector<std::pair<std::uint64_t, T>>;

    explicit ChangeMap(const char* owner) : m_steps(owner) {}

    const std::vector<Changes>& GetAll() const { return m_changes; }

    /// Ends all changes of the thing from that move on; returns whether anything changed.
    bool SetValue(std::size_t thing, std::uint64_t moveIndex, const T& value);

    /// Lets the last values hold from that move on, if they didn't yet.
    void DiscardFrom(std::uint64_t moveIndex);

    /// Null before the first change.
    const T* FindValue(std::size_t thing, std::uint64_t moveIndex) const;
    const T* FindLastValue(std::size_t thing) const;

    void Clear();

    void CreateRestorePoint(std::int64_t time) { m_steps.Create(time, {}); }
    void Restore(std::int64_t time);
    void RemoveRestorePoint(std::int64_t time);
    void RemoveAllRestorePoints() { m_steps.Clear(); }
    bool HasChangesSinceRestorePoint() const;

private:
    using Difference = ListDifference<std::pair<std::uint64_t, T>>;
    using Differences = std::map<std::size_t, Difference>; ///< by thing

    /// How many changes begin before that move.
    static std::size_t CountBefore(const Changes& changes, std::uint64_t moveIndex)
    {
        return std::ranges::lower_bound(changes, moveIndex, {}, &Changes::value_type::first) - changes.begin();
    }

    std::vector<Changes> m_changes;
    std::uint64_t m_latest = 0; ///< no change begins later
    qdvRestoreSteps<Differences> m_steps;
};

template <class T>
bool ChangeMap<T>::SetValue(std::size_t thing, std::uint64_t moveIndex, const T& value)
{
    if (thing >= m_changes.size())
        m_changes.resize(thing + 1);
    Changes& changes = m_changes[thing];
    const std::size_t kept = CountBefore(changes, moveIndex);
    const bool endsChanges = kept < changes.size();
    const bool holdsBefore = kept > 0 && changes[kept - 1].second == value;
    if (holdsBefore ? !endsChanges : endsChanges && changes.back() == std::pair(moveIndex, value))
        return false;

    std::pair<std::uint64_t, T> change(moveIndex, value); // the value may be one of those that go
    Difference unused;
    Difference& difference =
        m_steps.IsEmpty() ? unused : m_steps.GetChanges().try_emplace(thing, changes.size()).first->second;
    difference.Truncate(changes, kept);
    if (!holdsBefore)
        changes.push_back(std::move(change));
    m_latest = std::max(m_latest, moveIndex);
    return true;
}

template <class T>
void ChangeMap<T>::DiscardFrom(std::uint64_t moveIndex)
{
    if (m_latest <= moveIndex)
        return;
    for (std::size_t thing = 0; thing < m_changes.size(); ++thing)
        if (const Changes& changes = m_changes[thing]; !changes.empty() && changes.back().first > moveIndex)
            SetValue(thing, moveIndex, changes.back().second);
    m_latest = moveIndex;
}

template <class T>
const T* ChangeMap<T>::FindValue(std::size_t thing, std::uint64_t moveIndex) const
{
    const T* const last = FindLastValue(thing);
    if (!last || m_changes[thing].back().first <= moveIndex) // nearly all look-ups
        return last;
    const std::size_t begun = CountBefore(m_changes[thing], moveIndex + 1);
    return begun ? &m_changes[thing][begun - 1].second : nullptr;
}

template <class T>
const T* ChangeMap<T>::FindLastValue(std::size_t thing) const
{
    return thing < m_changes.size() && !m_changes[thing].empty() ? &m_changes[thing].back().second : nullptr;
}

template <class T>
void ChangeMap<T>::Clear()
{
    m_changes.clear();
    m_latest = 0;
    RemoveAllRestorePoints();
}

template <class T>
void ChangeMap<T>::Restore(std::int64_t time)
{
    m_steps.Restore(time,
        [this](Differences& differences)
        {
            for (auto& [thing, difference] : differences)
            {
                Changes& changes = m_changes[thing];
                difference.Exchange(changes);
                if (!changes.empty())
                    m_latest = std::max(m_latest, changes.back().first);
            }
        });
    m_steps.GetChanges().clear();
}

template <class T>
void ChangeMap<T>::RemoveRestorePoint(std::int64_t time)
{
    m_steps.Remove(time,
        [](Differences earlier, Differences later)
        {
            earlier.merge(later); // which keeps those that both have
            for (const auto& [thing, difference] : later)
                earlier[thing].Append(difference);
            return earlier;
        });
}

template <class T>
bool ChangeMap<T>::HasChangesSinceRestorePoint() const
{
    return std::ranges::any_of(
        m_steps.GetChanges(), [this](const auto& change) { return !change.second.IsNone(m_changes[change.first]); });
}
} // namespace Verifier
