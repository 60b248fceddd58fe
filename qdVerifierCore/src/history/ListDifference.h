#pragma once

#include <algorithm>
#include <iterator>
#include <utility>
#include <vector>

namespace Verifier
{
/// The difference between two states of a list that only changes at its end: the length of their common beginning, and
/// the rest of the other state.
template <class T>
struct ListDifference
{
    std::size_t sharedCount = 0;
    std::vector<T> otherRest;

    bool IsNone(const std::vector<T>& items) const { return items.size() == sharedCount && otherRest.empty(); }

    /// Shortens the list to `count` items. Items that the other state needs are kept here.
    void Truncate(std::vector<T>& items, std::size_t count);

    /// Changes the list to the other state. Afterwards the difference leads back.
    void Exchange(std::vector<T>& items);

    /// Joins two successive differences: this one leads from B to A, and `later` from C to B. Afterwards this one leads
    /// from C to A.
    void Append(const ListDifference& later);
};

template <class T>
void ListDifference<T>::Truncate(std::vector<T>& items, std::size_t count)
{
    if (count >= items.size())
        return;
    const auto end = items.begin() + count;
    if (count < sharedCount)
    {
        otherRest.insert(otherRest.begin(), end, items.begin() + sharedCount);
        sharedCount = count;
    }
    items.erase(end, items.end());
}

template <class T>
void ListDifference<T>::Exchange(std::vector<T>& items)
{
    const auto rest = items.begin() + sharedCount;
    std::vector<T> mine(std::make_move_iterator(rest), std::make_move_iterator(items.end()));
    items.erase(rest, items.end());
    std::move(otherRest.begin(), otherRest.end(), std::back_inserter(items));
    otherRest = std::move(mine);
}

template <class T>
void ListDifference<T>::Append(const ListDifference& later)
{
    if (sharedCount <= later.sharedCount)
        return;
    const auto between = later.otherRest.begin();
    otherRest.insert(otherRest.begin(), between, between + (sharedCount - later.sharedCount));
    sharedCount = later.sharedCount;
}
} // namespace Verifier
