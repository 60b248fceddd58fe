#pragma once

#include "qdVerifierCore/src/history/qdvRestoreSteps.h"

#include <algorithm>
#include <iterator>
#include <span>
#include <utility>
#include <vector>

namespace Verifier
{
/// A list that changes at its end only, and that can go back to each of its restore points and forward again.
///
/// Two neighbouring states share their beginning; their difference is how long that is, and the rest of the other one.
template <class T>
class qdvRestorableList
{
public:
    explicit qdvRestorableList(const char* owner) : m_steps(owner) {}

    std::span<const T> GetItems() const { return m_items; }

    void Append(T item) { m_items.push_back(std::move(item)); }

    /// Keeps the first items. Those that the restore points need stay alive.
    void Truncate(std::size_t count);
    void Clear();

    void CreateRestorePoint(std::int64_t time);
    void Restore(std::int64_t time);
    void RemoveRestorePoint(std::int64_t time) { m_steps.Remove(time, Join); }
    void RemoveAllRestorePoints() { m_steps.Clear(); }
    bool HasChangesSinceRestorePoint() const;

    /// Of the current restore point and those before it.
    std::span<const std::int64_t> GetPastRestoreTimes() const { return m_steps.GetTimes().GetPast(); }

private:
    struct Difference
    {
        std::size_t sharedCount = 0;
        std::vector<T> otherRest;
    };

    void Exchange(Difference& difference);

    /// What leads from the later of two neighbours past the earlier one.
    static Difference Join(Difference earlier, const Difference& later);

    std::vector<T> m_items;
    qdvRestoreSteps<Difference> m_steps;
};

template <class T>
void qdvRestorableList<T>::Truncate(std::size_t count)
{
    if (count >= m_items.size())
        return;
    const auto end = m_items.begin() + count;
    if (Difference& changes = m_steps.GetChanges(); !m_steps.IsEmpty() && count < changes.sharedCount)
    {
        const auto sharedEnd = m_items.begin() + changes.sharedCount;
        changes.otherRest.insert(changes.otherRest.begin(), end, sharedEnd);
        changes.sharedCount = count;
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
    m_steps.Create(time, {m_items.size(), {}});
}

template <class T>
void qdvRestorableList<T>::Restore(std::int64_t time)
{
    m_steps.Restore(time, [this](Difference& difference) { Exchange(difference); });
    m_steps.GetChanges() = {m_items.size(), {}};
}

template <class T>
bool qdvRestorableList<T>::HasChangesSinceRestorePoint() const
{
    const Difference& changes = m_steps.GetChanges();
    return !m_steps.IsEmpty() && (m_items.size() != changes.sharedCount || !changes.otherRest.empty());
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
auto qdvRestorableList<T>::Join(Difference earlier, const Difference& later) -> Difference
{
    if (earlier.sharedCount <= later.sharedCount)
        return earlier;
    const auto between = later.otherRest.begin();
    earlier.otherRest.insert(earlier.otherRest.begin(), between, between + (earlier.sharedCount - later.sharedCount));
    earlier.sharedCount = later.sharedCount;
    return earlier;
}
} // namespace Verifier
