#include "qdVerifierCore/src/workpiece/StockChanges.h"

#include <algorithm>
#include <iterator>
#include <limits>

namespace Verifier
{
/// Those two of the earlier changes are merged whose common box grows least.
void StockChanges::Add(const ChangedSpace& space)
{
    constexpr std::ptrdiff_t kCount = 64; // of exact and of merged boxes
    m_changes.reserve(2 * kCount + 1); // at the first change, which creates the stock: later ones must not lack memory
    m_changes.push_back({space, ++m_count});
    if (std::ssize(m_changes) <= 2 * kCount)
        return;

    const auto getArea = [](const Box& box) { return double{box.GetSize().x} * box.GetSize().y; };
    std::ptrdiff_t best = 0;
    double leastAdded = std::numeric_limits<double>::infinity();
    for (std::ptrdiff_t i = 0; i < kCount; ++i)
    {
        Box both = m_changes[i].box;
        both.Extend(m_changes[i + 1].box);
        if (const double added = getArea(both) - getArea(m_changes[i + 1].box); added < leastAdded)
        {
            leastAdded = added;
            best = i;
        }
    }
    m_changes[best + 1].Extend(m_changes[best]);
    m_changes.erase(m_changes.begin() + best);
}

std::span<const StockChanges::Change> StockChanges::FindSince(std::uint64_t count) const
{
    return {std::ranges::upper_bound(m_changes, count, {}, &Change::number), m_changes.end()};
}

std::vector<StockChanges::Box> StockChanges::GetBoxesSince(std::uint64_t count) const
{
    std::vector<Box> boxes;
    std::ranges::transform(FindSince(count), std::back_inserter(boxes), &Change::box);
    return boxes;
}

ChangedSpace StockChanges::GetSpaceSince(std::uint64_t count) const
{
    ChangedSpace space;
    for (const Change& change : FindSince(count))
        space.Extend(change);
    return space;
}
} // namespace Verifier
