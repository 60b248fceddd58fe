#pragma once

#include "qdVerifierCore/src/history/ListDifference.h"
#include "qdVerifierCore/src/history/qdvRestoreSteps.h"

#include <span>

namespace Verifier
{
/// A list that only changes at its end, with restore points to go back to and forward again.
template <class T>
class qdvRestorableList
{
public:
    explicit qdvRestorableList(const char* owner) : m_steps(owner) {}

    std::span<const T> GetItems() const { return m_items; }
    void Clear();

    void CreateRestorePoint(std::int64_t time) { m_steps.Create(time, {m_items.size(), {}}); }

    /// Returns the number of items at the beginning that are the same before and after, and at all points between.
    std::size_t Restore(std::int64_t time);
    void RemoveRestorePoint(std::int64_t time);
    void RemoveAllRestorePoints() { m_steps.Clear(); }
    bool HasChangesSinceRestorePoint() const { return !m_steps.IsEmpty() && !m_steps.GetChanges().IsNone(m_items); }

    /// The times of the current restore point and those before it.
    std::span<const std::int64_t> GetPastRestoreTimes() const { return m_steps.GetTimes().GetPast(); }

protected:
    void Append(T item) { m_items.push_back(std::move(item)); }

    /// Shortens the list to `count` items. Items that restore points need are kept.
    void Truncate(std::size_t count) { m_steps.GetChanges().Truncate(m_items, count); }

private:
    std::vector<T> m_items;
    qdvRestoreSteps<ListDifference<T>> m_steps;
};

template <class T>
void qdvRestorableList<T>::Clear()
{
    m_items.clear();
    RemoveAllRestorePoints();
}

template <class T>
std::size_t qdvRestorableList<T>::Restore(std::int64_t time)
{
    std::size_t stayed = m_items.size();
    m_steps.Restore(time,
        [&](ListDifference<T>& difference)
        {
            stayed = std::min(stayed, difference.sharedCount);
            difference.Exchange(m_items);
        });
    m_steps.GetChanges() = {m_items.size(), {}};
    return stayed;
}

template <class T>
void qdvRestorableList<T>::RemoveRestorePoint(std::int64_t time)
{
    m_steps.Remove(time,
        [](ListDifference<T> earlier, const ListDifference<T>& later)
        {
            earlier.Append(later);
            return earlier;
        });
}
} // namespace Verifier
