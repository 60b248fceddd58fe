#pragma once

#include <algorithm>
#include <vector>

namespace Verifier
{
/// The numbers from `start` to `end`; none when the end comes first.
struct Interval
{
    float start = 0;
    float end = 0;

    bool IsEmpty() const { return !(start <= end); }
    void Intersect(const Interval& other)
    {
        start = std::max(start, other.start);
        end = std::min(end, other.end);
    }

    friend bool operator==(const Interval&, const Interval&) = default;
};

/// Takes what lies between two numbers out of sorted intervals that have nothing in common. Intervals that would keep
/// no length go.
void RemoveRangeFromIntervals(std::vector<Interval>& intervals, float from, float to);
} // namespace Verifier
