#pragma once

#include "qdVerifierCore/src/simulation/qdvFieldInterleaving.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

/// The nails of a grid that lie within stretches of coordinates.
namespace Verifier::SI
{
/// From the first to the last, of grid lines or of coordinates.
template <class T>
struct Range
{
    T first;
    T last;
};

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
    const auto [from, to] = std::minmax({(bounds.first - offset) / rate, (bounds.last - offset) / rate});
    range.first = std::max(range.first, from);
    range.last = std::min(range.last, to);
}

/// No lines when the last coordinate comes before the first.
inline Range<std::int32_t> FindLines(
    const VerifierUtil::qdFieldCoordinateScaling& axis, float inverseSpacing, Range<float> range)
{
    const float count = static_cast<float>(axis.count);
    const float first = std::ceil((range.first - axis.start) * inverseSpacing);
    const float last = std::floor((range.last - axis.start) * inverseSpacing);
    return {static_cast<std::int32_t>(std::clamp(first, 0.0f, count)),
        static_cast<std::int32_t>(std::clamp(last, -1.0f, count - 1))};
}

/// Calls `scan` with those rows of the lines that are in the slice: with the index and the place of each.
template <class Scan>
void ForRowsOfSlice(const VerifierUtil::qdFieldCoordinateScaling& axis, const qdvFieldInterleaving& slice,
    const Range<std::int32_t>& rows, const Scan& scan)
{
    const std::int32_t step = slice.GetDivisionCount();
    const std::int32_t toSlice = (slice.GetDivisionNumber() - rows.first % step + step) % step;
    for (std::int32_t j = rows.first + toSlice; j <= rows.last; j += step)
        scan(j, axis.GetCoordinate(j));
}
} // namespace Verifier::SI
