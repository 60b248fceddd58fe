/*
 * Cuts a span out of sorted float ranges, replacing the run it touches with what is left at either
 * end.
 */
#include "qdverifiermath/Range.h"

namespace Verifier
{
void RemoveRangeFromIntervals(std::vector<Range<float>>& intervals, float from, float to)
{
    if (!(from < to))
        return;
    const auto first = std::ranges::find_if(intervals, [from](const Range<float>& i) { return i.last > from; });
    const auto last = std::find_if(first, intervals.end(), [to](const Range<float>& i) { return i.first >= to; });
    if (first == last)
        return;

    // Taken before the erasure. A span starting in a gap makes this one run backwards, and it is
    // dropped below.
    const Range<float> below{first->first, from};
    const Range<float> above{to, (last - 1)->last};
    auto next = intervals.erase(first, last);
    // Goes in first, so that the lower remainder can be inserted before it.
    if (above.first < above.last)
        next = intervals.insert(next, above);
    if (below.first < below.last)
        intervals.insert(next, below);
}
} // namespace Verifier
