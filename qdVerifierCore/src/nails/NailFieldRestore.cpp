#include "qdVerifierCore/src/nails/NailFieldRestore.h"

#include "foundation/qdException.h"

#include <algorithm>
#include <cstring>
#include <iterator>

namespace Verifier
{
namespace
{
/// Views belong to the full nail, whose points may change. Deviations don't count, as a restored nail loses them.
bool CanShare(const qdvNail& a, const qdvNail& b)
{
    const auto isSame = [](qdvSurfaceElement x, const qdvSurfaceElement& y)
    {
        x.data.gougeExcess = y.data.gougeExcess;
        return std::memcmp(&x, &y, sizeof(x)) == 0;
    };
    return !a.IsView() && !b.IsView() && !a.empty() && std::ranges::equal(a, b, isSame);
}

/// Lets old nails have the points of one beside them, in the same row or in the one before, if these are equal. So they
/// are along a turned bar, and on all plane surfaces that lie along the grid.
void ShareEqualPoints(NailFieldRestore::Difference& changes, std::size_t rowLength)
{
    constexpr std::size_t kFew = 1000; // they hardly need memory, and points after short cuts must be quick
    if (changes.size() < kFew)
        return;
    auto inRowBefore = changes.begin();
    for (std::size_t i = 1; i < changes.size(); ++i)
    {
        while (inRowBefore->index + rowLength < changes[i].index)
            ++inRowBefore;
        qdvNail& nail = changes[i].nail;
        if (const qdvNail& beside = changes[i - 1].nail; CanShare(nail, beside))
            nail = qdvNail::Share(beside);
        else if (CanShare(nail, inRowBefore->nail))
            nail = qdvNail::Share(inRowBefore->nail);
    }
}
} // namespace

bool NailFieldRestore::HasChangesSinceRestorePoint() const
{
    return !m_steps.GetChanges().empty() || !std::ranges::all_of(m_rows, &Difference::empty);
}

void NailFieldRestore::Remember(std::size_t index, const qdvNail& nail)
{
    if (m_isRemembered[index])
        return;
    m_rows[index / m_rowLength].push_back({index, qdvNail::Share(nail)});
    m_isRemembered[index] = true;
}

/// Only the first restore point has to prepare records for all nails: the grid stays the same while there are points.
void NailFieldRestore::StartRecording(std::size_t nailCount, std::size_t rowLength)
{
    m_rowLength = rowLength;
    m_isRemembered.resize(nailCount);
    m_rows.resize(nailCount / rowLength);
}

void NailFieldRestore::CollectChanges()
{
    Difference& changes = m_steps.GetChanges();
    std::size_t count = 0;
    for (const Difference& row : m_rows)
        count += row.size();
    changes.reserve(changes.size() + count); // allocate first: running out of memory later would leave rows half moved
    for (auto row = m_rows.begin(); count > 0; ++row)
    {
        count -= row->size();
        std::ranges::move(*row, std::back_inserter(changes));
        row->clear();
    }
    if (!std::ranges::is_sorted(changes, {}, &OldNail::index)) // they mostly are, after a single cut
        std::ranges::sort(changes, {}, &OldNail::index);
}

void NailFieldRestore::CreateRestorePoint(std::int64_t time, std::size_t nailCount, std::size_t rowLength)
{
    CollectChanges();
    ShareEqualPoints(m_steps.GetChanges(), rowLength);
    StartRecording(nailCount, rowLength);
    m_steps.Create(time, {});
    if (const std::size_t point = m_steps.GetTimes().GetCurrent(); point > 0)
        Mark(m_steps.GetStepAfter(point - 1), false);
}

/// Needs no memory, so nothing can fail when the nails begin to change.
void NailFieldRestore::Restore(
    std::int64_t time, Nails& nails, const std::function<void(std::size_t, const qdvNail&)>& onChange)
{
    const auto exchange = [&](Difference& difference)
    {
        for (auto& [index, nail] : difference)
        {
            std::swap(nail, nails[index]);
            onChange(index, nail);
        }
    };
    m_steps.GetTimes().Find(time); // throws if there is no such point
    for (Difference& row : m_rows)
    {
        exchange(row);
        Mark(row, false);
        row.clear();
    }
    m_steps.Restore(time, exchange);
    Mark(m_steps.GetChanges(), false);
    m_steps.GetChanges().clear();
}

NailFieldRestore::Difference NailFieldRestore::Join(Difference earlier, Difference later)
{
    if (later.empty())
        // No memory is needed here, as this also undoes a restore point that couldn't be created on all boards.
        return earlier;
    Difference joined;
    joined.reserve(std::max(earlier.size(), later.size()));
    auto next = later.begin();
    for (OldNail& old : earlier)
    {
        for (; next != later.end() && next->index < old.index; ++next)
            joined.push_back(std::move(*next));
        if (next != later.end() && next->index == old.index)
            ++next;
        joined.push_back(std::move(old));
    }
    std::move(next, later.end(), std::back_inserter(joined));
    return joined;
}

void NailFieldRestore::RemoveRestorePoint(std::int64_t time)
{
    CollectChanges();
    m_steps.Remove(time, Join);
    if (!IsRecording())
        RemoveAllRestorePoints();
    Mark(m_steps.GetChanges(), true);
}

void NailFieldRestore::Mark(const Difference& nails, bool isRemembered)
{
    for (const OldNail& old : nails)
        m_isRemembered[old.index] = isRemembered;
}

std::vector<std::pair<std::int64_t, const NailFieldRestore::Difference*>> NailFieldRestore::GetHistory()
{
    CollectChanges();
    std::vector<std::pair<std::int64_t, const Difference*>> history;
    for (const std::int64_t time : m_steps.GetTimes().GetPast())
        history.emplace_back(time, &m_steps.GetStepAfter(history.size()));
    return history;
}

void NailFieldRestore::SetHistory(std::vector<Interval> history, std::size_t nailCount, std::size_t rowLength)
{
    RemoveAllRestorePoints();
    for (auto& [time, oldNails] : history)
    {
        const auto isOutOfOrder = [](const OldNail& a, const OldNail& b) { return a.index >= b.index; };
        if (std::ranges::adjacent_find(oldNails, isOutOfOrder) != oldNails.end() ||
            (!oldNails.empty() && oldNails.back().index >= nailCount))
            misc::ThrowException("Verifier::NailFieldRestore::SetHistory: These nails aren't on the board!");
        ShareEqualPoints(oldNails, rowLength);
        m_steps.Create(time, std::move(oldNails));
    }
    if (!IsRecording())
        return;
    StartRecording(nailCount, rowLength);
    Mark(m_steps.GetChanges(), true);
}

void NailFieldRestore::RemoveAllRestorePoints()
{
    m_steps.Clear();
    m_isRemembered = std::vector<std::uint8_t>();
    m_rows = std::vector<Difference>();
}
} // namespace Verifier
