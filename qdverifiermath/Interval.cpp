/*
 * Cuts a range out of sorted intervals by replacing the run it touches with at most two
 * remainders.
 */
#include "qdverifiermath/Interval.h"

namespace Verifier
{
void RemoveRangeFromIntervals(std::vector<Interval>& intervals, float from, float to)
{
    if (!(from < to))
        return;
    const auto first = std::ranges::find_if(intervals, [from](const Interval& i) { return i.end > from; });
    const auto last = std::find_if(first, intervals.end(), [to](const Interval& i) { return i.start >= to; });
    if (first == last)
        return;

    // Copied before the erasure destroys them: 0 to 10 without 3 to 5 leaves 0 to 3 and 5 to 10.
    const Interval below{first->start, from};
    const Interval above{to, (last - 1)->end};
    auto next = intervals.erase(first, last);
    if (above.start < above.end)
        next = intervals.insert(next, above);
    if (below.start < below.end)
        intervals.insert(next, below);
}
} // namespace Verifier
