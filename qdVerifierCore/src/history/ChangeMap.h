#pragma once

#include "qdVerifierCore/src/history/ListDifference.h"
#include "qdVerifierCore/src/history/qdvRestoreSteps.h"

#include <cstdint>
#include <map>

namespace Verifier
{
/// Stores values that change with the moves, for several numbered things (such as tools): for each thing, which value
/// holds from which move on. A restore point only stores what changes after it.
template <class T>
class ChangeMap
{
public:
    /// The values of one thing, each with the first move for which it holds. Successive values always differ.
    using Changes = std::vector<std::pair<std::uint64_t, T>>;

    explicit ChangeMap(const char* owner) : m_steps(owner) {}

    const std::vector<Changes>& GetAll() const { return m_changes; }

    /// Sets the value for this and all later moves. Returns whether anything changed.
    bool SetValue(std::size_t thing, std::uint64_t moveIndex, const T& value);

    /// Makes the latest value of each thing hold from this move on, and deletes all later changes.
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

    /// The number of changes that begin before a move.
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

    std::pair<std::uint64_t, T> change(moveIndex, value); // `value` may refer to an element that is deleted below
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
    if (!last || m_changes[thing].back().first <= moveIndex) // true for nearly all calls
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
            earlier.merge(later); // `merge` keeps the earlier element where both have one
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
