#pragma once

#include <algorithm>
#include <vector>

namespace Verifier
{
/// From the first to the last, of grid lines or of coordinates; none when the last comes before the first.
template <class T>
struct Range
{
    T first;
    T last;

    bool IsEmpty() const { return !(first <= last); }

    friend bool operator==(const Range&, const Range&) = default;
};

/// Between two ends in any order.
template <class T>
Range<T> MakeRange(T a, T b)
{
    return a < b ? Range<T>{a, b} : Range<T>{b, a};
}

template <class T>
void Keep(Range<T>& range, const Range<T>& other)
{
    range = {std::max(range.first, other.first), std::min(range.last, other.last)};
}

/// Keeps the part of a range where `offset + rate·x` lies within the bounds.
template <class T>
void Clip(Range<T>& range, T offset, T rate, const Range<T>& bounds)
{
    if (rate == 0)
    {
        if (!(offset >= bounds.first && offset <= bounds.last))
            range = {1, -1};
        return;
    }
    const T inverse = 1 / rate;
    Keep(range, MakeRange((bounds.first - offset) * inverse, (bounds.last - offset) * inverse));
}

/// Takes what lies between two numbers out of sorted intervals that have nothing in common. Intervals that would keep
/// no length go.
void RemoveRangeFromIntervals(std::vector<Range<float>>& intervals, float from, float to);
} // namespace Verifier
