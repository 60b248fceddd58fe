#pragma once

#include "qdVerifierCore/src/history/qdvRestorableList.h"

#include <cstdint>

namespace Verifier
{
/// From which move on which value holds. Neighbouring changes always differ.
template <class T>
class ChangeMap : private qdvRestorableList<std::pair<std::uint64_t, T>>
{
    using Base = qdvRestorableList<std::pair<std::uint64_t, T>>;

public:
    using Base::Base;
    using Base::Clear;
    using Base::CreateRestorePoint;
    using Base::HasChangesSinceRestorePoint;
    using Base::RemoveAllRestorePoints;
    using Base::RemoveRestorePoint;
    using Base::Restore;

    /// Ascending by the index of the first move.
    using Base::GetItems;

    /// Ends all changes from that move on; returns whether anything changed.
    bool SetValue(std::uint64_t moveIndex, const T& value);

    /// Lets the last value hold from that move on, if it didn't yet.
    void DiscardFrom(std::uint64_t moveIndex);

    /// Null before the first change.
    const T* FindValue(std::uint64_t moveIndex) const;
    const T* FindLastValue() const { return GetItems().empty() ? nullptr : &GetItems().back().second; }

private:
    /// How many changes begin before that move.
    std::size_t CountBefore(std::uint64_t moveIndex) const
    {
        return std::ranges::lower_bound(GetItems(), moveIndex, {}, &std::pair<std::uint64_t, T>::first) -
               GetItems().begin();
    }
};

template <class T>
bool ChangeMap<T>::SetValue(std::uint64_t moveIndex, const T& value)
{
    const auto changes = GetItems();
    const std::size_t kept = CountBefore(moveIndex);
    const bool endsChanges = kept < changes.size();
    if (endsChanges && changes.back().first == moveIndex && changes.back().second == value)
        return false;
    if (kept > 0 && changes[kept - 1].second == value)
    {
        this->Truncate(kept);
        return endsChanges;
    }
    std::pair<std::uint64_t, T> change(moveIndex, value); // the value may be one of those that go
    this->Truncate(kept);
    this->Append(std::move(change));
    return true;
}

template <class T>
void ChangeMap<T>::DiscardFrom(std::uint64_t moveIndex)
{
    const auto changes = GetItems();
    if (!changes.empty() && changes.back().first > moveIndex)
        SetValue(moveIndex, changes.back().second);
}

template <class T>
const T* ChangeMap<T>::FindValue(std::uint64_t moveIndex) const
{
    const auto changes = GetItems();
    if (changes.empty() || changes.back().first <= moveIndex) // nearly all look-ups
        return FindLastValue();
    const std::size_t begun = CountBefore(moveIndex + 1);
    return begun ? &changes[begun - 1].second : nullptr;
}
} // namespace Verifier
