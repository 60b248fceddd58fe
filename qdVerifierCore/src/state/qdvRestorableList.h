#pragma once

#include "qdVerifierCore/src/state/qdvRestoreTimes.h"

#include <algorithm>
#include <iterator>
#include <span>
#include <utility>
#include <vector>

namespace Verifier
{
/// A list that changes at its end only, and that can go back to each of its restore points and forward again.
///
/// Two neighbouring states share their beginning. For each pair the list keeps how long that is, and the rest of the
/// state that is farther away from the present one. A step to the neighbour exchanges the two rests.
template <class T>
class qdvRestorableList
{
public:
    explicit qdvRestorableList(const char* owner) : m_times(owner) {}

    std::span<const T> GetItems() const { return m_items; }

    void Append(T item) { m_items.push_back(std::move(item)); }

    /// Keeps the first items. Those that the restore points need stay alive.
    void Truncate(std::size_t count);
    void Clear();

    void CreateRestorePoint(std::int64_t time);
    void Restore(std::int64_t time);
    void RemoveRestorePoint(std::int64_t time);
    void RemoveAllRestorePoints();
    bool HasChangesSinceRestorePoint() const;

private:
    struct Difference
    {
        std::size_t sharedCount = 0;
        std::vector<T> otherRest;
    };

    void Exchange(Difference& difference);

    /// What leads from the later of two neighbours past the earlier one; all rests are of the earlier states.
    static Difference Join(const Difference& earlier, const Difference& later);

    std::vector<T> m_items;
    qdvRestoreTimes m_times;
    std::vector<Difference> m_steps; ///< between each restore point and the next
    Difference m_changes;            ///< since the current restore point; unused without one
};

template <class T>
void qdvRestorableList<T>::Truncate(std::size_t count)
{
    if (count >= m_items.size())
        return;
    const auto end = m_items.begin() + count;
    if (!m_times.IsEmpty() && count < m_changes.sharedCount)
    {
        const auto sharedEnd = m_items.begin() + m_changes.sharedCount;
        m_changes.otherRest.insert(m_changes.otherRest.begin(), end, sharedEnd);
        m_changes.sharedCount = count;
    }
    m_items.erase(end, m_items.end());
}

template <class T>
void qdvRestorableList<T>::Clear()
{
    m_items.clear();
    RemoveAllRestorePoints();
}

template <class T>
void qdvRestorableList<T>::CreateRestorePoint(std::int64_t time)
{
    const bool isFirst = m_times.IsEmpty();
    const std::size_t previous = m_times.GetCurrent();
    m_times.Create(time);
    if (!isFirst)
    {
        m_steps.resize(previous);
        m_steps.push_back(std::move(m_changes));
    }
    m_changes = {m_items.size(), {}};
}

template <class T>
void qdvRestorableList<T>::Restore(std::int64_t time)
{
    const std::size_t target = m_times.Find(time);
    Exchange(m_changes);
    for (std::size_t at = m_times.GetCurrent(); at < target; ++at)
        Exchange(m_steps[at]);
    for (std::size_t at = m_times.GetCurrent(); at > target; --at)
        Exchange(m_steps[at - 1]);
    m_times.SetCurrent(target);
    m_changes = {m_items.size(), {}};
}

template <class T>
void qdvRestorableList<T>::RemoveRestorePoint(std::int64_t time)
{
    if (m_times.IsEmpty())
        return;
    m_steps.resize(m_times.GetCurrent());
    const auto removed = m_times.Remove(time);
    if (!removed)
        return;

    Difference& toLater = *removed < m_steps.size() ? m_steps[*removed] : m_changes;
    if (*removed > 0)
    {
        toLater = Join(m_steps[*removed - 1], toLater);
        m_steps.erase(m_steps.begin() + *removed - 1);
    }
    else if (!m_steps.empty())
        m_steps.erase(m_steps.begin());
    else
        m_changes = {};
}

template <class T>
void qdvRestorableList<T>::RemoveAllRestorePoints()
{
    m_times.Clear();
    m_steps.clear();
    m_changes = {};
}

template <class T>
bool qdvRestorableList<T>::HasChangesSinceRestorePoint() const
{
    return !m_times.IsEmpty() && (m_items.size() != m_changes.sharedCount || !m_changes.otherRest.empty());
}

template <class T>
void qdvRestorableList<T>::Exchange(Difference& difference)
{
    const auto rest = m_items.begin() + difference.sharedCount;
    std::vector<T> mine(std::make_move_iterator(rest), std::make_move_iterator(m_items.end()));
    m_items.erase(rest, m_items.end());
    std::move(difference.otherRest.begin(), difference.otherRest.end(), std::back_inserter(m_items));
    difference.otherRest = std::move(mine);
}

template <class T>
auto qdvRestorableList<T>::Join(const Difference& earlier, const Difference& later) -> Difference
{
    if (earlier.sharedCount <= later.sharedCount)
        return earlier;
    Difference joined{later.sharedCount, earlier.otherRest};
    const auto between = later.otherRest.begin();
    joined.otherRest.insert(joined.otherRest.begin(), between, between + (earlier.sharedCount - later.sharedCount));
    return joined;
}
} // namespace Verifier
