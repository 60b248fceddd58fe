/*
 * Stores repeated tools as runs at equal distances, and counts how many tools were set again up to
 * a move. Each item also holds the number of tools before it, so a count needs only the last item
 * that begins early enough. A new repeat is joined with the last item if it continues it. To
 * change stored items, the list is cut short and the changed ones are appended.
 */
#include "qdVerifierCore/src/state/RepeatedToolList.h"

#include <algorithm>

namespace Verifier
{
namespace
{
/// Whether one item can tell of both.
bool CanJoin(const RepeatedTools& last, const RepeatedTools& next)
{
    if (last.firstTool != next.firstTool || last.toolCount != next.toolCount)
        return false;
    if (last.step == 0 && last.firstMove == next.firstMove)
        return true;
    // A single repeat can be joined at any distance, which then becomes the step. After moves 10,
    // 15 and 20, only 25 fits.
    return next.times == 1 && (last.times == 1 || next.firstMove == last.firstMove + last.times * last.step);
}
} // namespace

std::uint64_t RepeatedTools::CountUpTo(std::uint64_t move) const
{
    if (move < firstMove)
        return 0;
    // With first move 10, step 5 and 3 times, move 17 gives 1 + 1 = 2, and move 100 gives 3.
    return step == 0 ? times : 1 + std::min(times - 1, (move - firstMove) / step);
}

RepeatedToolList::RepeatedToolList() : qdvRestorableList("Verifier::RepeatedToolList") {}

void RepeatedToolList::Add(RepeatedTools next)
{
    if (next.toolCount == 0)
        return;
    next.earlierTools = CountTools();
    if (!GetItems().empty() && CanJoin(GetItems().back(), next))
    {
        RepeatedTools joined = GetItems().back();
        if (joined.times == 1)
            joined.step = next.firstMove - joined.firstMove;
        joined.times += next.times;
        next = joined;
        Truncate(GetItems().size() - 1);
    }
    Append(next);
}

std::uint64_t RepeatedToolList::CountTools(std::uint64_t move) const
{
    const auto later = std::ranges::upper_bound(GetItems(), move, {}, &RepeatedTools::firstMove);
    if (later == GetItems().begin())
        return 0;
    const RepeatedTools& last = *std::prev(later);
    return last.earlierTools + last.toolCount * last.CountUpTo(move);
}

bool RepeatedToolList::HasGrownFrom(const RepeatedToolList& earlier) const
{
    const std::size_t count = earlier.GetItems().size();
    if (count == 0 || count > GetItems().size())
        return count == 0;
    // Comparing this one item is enough, as its earlierTools stands for the items before it.
    RepeatedTools now = GetItems()[count - 1];
    const RepeatedTools& then = earlier.GetItems().back();
    if (now.times < then.times)
        return false;
    now.times = then.times; // may have become more since
    // With one repeat, the step isn't settled yet, so it mustn't make a difference.
    now.step = then.times == 1 ? then.step : now.step;
    return now == then;
}

void RepeatedToolList::GrowTo(std::span<const RepeatedTools> all, std::uint64_t toolCount)
{
    if (!GetItems().empty())
        Truncate(GetItems().size() - 1); // there may be more of the last one
    for (std::size_t i = GetItems().size(); i < all.size() && all[i].earlierTools + all[i].toolCount <= toolCount; ++i)
    {
        RepeatedTools next = all[i];
        // With 4 earlier tools, 2 in each repeat and a limit of 9, (9 - 4) / 2 = 2 repeats fit.
        next.times = std::min(next.times, (toolCount - next.earlierTools) / next.toolCount);
        Append(next);
    }
}

void RepeatedToolList::DiscardFrom(std::uint64_t move)
{
    const auto isOver = [move](const RepeatedTools& item) { return item.CountUpTo(move) == item.times; };
    const auto first = std::ranges::partition_point(GetItems(), isOver);
    const std::vector<RepeatedTools> later(first, GetItems().end());
    Truncate(first - GetItems().begin());
    for (const RepeatedTools& item : later)
    {
        RepeatedTools kept = item;
        kept.times = item.CountUpTo(move);
        if (kept.times > 0)
            Append(kept);
        // If repeats at 10, 15 and 20 are discarded from 17, two are kept and the third is added
        // at 17, so the number of tools stays the same.
        Add({item.firstTool, item.toolCount, move, 0, item.times - kept.times});
    }
}
} // namespace Verifier
