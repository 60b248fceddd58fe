#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

namespace Verifier::SI
{
/// Sorts intervals of any kind and joins those that overlap or nearly touch. `getPlace` returns the position of an
/// interval's end.
template <class Interval, class GetPlace>
void UniteIntervals(std::vector<Interval>& intervals, double tolerance, const GetPlace& getPlace)
{
    std::ranges::sort(intervals, {}, [&](const Interval& interval) { return getPlace(interval.low); });
    std::size_t count = 0;
    for (const Interval& interval : intervals)
        if (count == 0 || getPlace(interval.low) > getPlace(intervals[count - 1].high) + tolerance)
            intervals[count++] = interval;
        else if (getPlace(interval.high) > getPlace(intervals[count - 1].high))
            intervals[count - 1].high = interval.high;
    intervals.resize(count);
}
} // namespace Verifier::SI
