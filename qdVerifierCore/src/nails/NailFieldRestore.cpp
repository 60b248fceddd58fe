#include "qdVerifierCore/src/nails/NailFieldRestore.h"

#include "foundation/qdException.h"

#include <algorithm>
#include <iterator>

namespace Verifier
{
bool NailFieldRestore::HasChangesSinceRestorePoint() const
{
    return !m_steps.GetChanges().empty() || !std::ranges::all_of(m_rows, &Difference::empty);
}

void NailFieldRestore::Remember(std::size_t index, const qdvNail& nail)
{
    if (m_isRemembered[index])
        return;
    m_rows[index / m_rowLength].push_back({index, nail.IsView() ? qdvNail::MakeView(nail) : nail});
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
    std::size_t count = changes.size();
    for (const Difference& row : m_rows)
        count += row.size();
    changes.reserve(count); // allocate first: running out of memory later would leave rows half moved
    for (Difference& row : m_rows)
    {
        std::ranges::move(row, std::back_inserter(changes));
        row.clear();
    }
    std::ranges::sort(changes, {}, &OldNail::index);
}

void NailFieldRestore::CreateRestorePoint(std::int64_t time, std::size_t nailCount, std::size_t rowLength)
{
    CollectChanges();
    StartRecording(nailCount, rowLength);
    m_steps.Create(time, {});
    if (const std::size_t point = m_steps.GetTimes().GetCurrent(); point > 0)
        Mark(m_steps.GetStepAfter(point - 1), false);
}

void NailFieldRestore::Restore(
    std::int64_t time, Nails& nails, const std::function<void(std::size_t, const qdvNail&)>& onChange)
{
    CollectChanges();
    m_steps.Restore(time,
        [&](Difference& difference)
        {
            for (auto& [index, nail] : difference)
            {
                std::swap(nail, nails[index]);
                onChange(index, nail);
            }
        });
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
