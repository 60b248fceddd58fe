#pragma once

#include "qdVerifierCore/src/simulation/qdvFieldInterleaving.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <vector>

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

/// Between two ends in any order.
template <class T>
Range<T> MakeRange(T a, T b)
{
    return a < b ? Range<T>{a, b} : Range<T>{b, a};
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
    const Range<T> reached = MakeRange((bounds.first - offset) * inverse, (bounds.last - offset) * inverse);
    range = {std::max(range.first, reached.first), std::min(range.last, reached.last)};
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

inline std::int32_t FindNearestLine(const VerifierUtil::qdFieldCoordinateScaling& axis, float place)
{
    const float line = std::round((place - axis.start) / axis.spacing);
    return static_cast<std::int32_t>(std::clamp(line, 0.0f, static_cast<float>(axis.count - 1)));
}

/// The places of a grid's columns, for loops that take several at once: behind the last there is room for more.
class GridColumns
{
public:
    static constexpr std::int32_t kPadding = 16;

    explicit GridColumns(const VerifierUtil::qdFieldCoordinateScaling& axis)
        : m_places(axis.count + kPadding), m_count(axis.count), m_start(axis.start), m_inverseSpacing(1 / axis.spacing)
    {
        for (std::int32_t i = 0; i < axis.count; ++i)
            m_places[i] = axis.GetCoordinate(i);
    }

    const double* GetPlaces() const { return m_places.data(); }
    double GetPlace(std::int32_t column) const { return m_places[column]; }

    /// The columns within a range of places.
    Range<std::int32_t> Find(const Range<double>& places) const
    {
        const double first = std::ceil((places.first - m_start) * m_inverseSpacing);
        const double last = std::floor((places.last - m_start) * m_inverseSpacing);
        return {static_cast<std::int32_t>(std::clamp(first, 0.0, m_count)),
            static_cast<std::int32_t>(std::clamp(last, -1.0, m_count - 1))};
    }

private:
    std::vector<double> m_places;
    double m_count;
    double m_start;
    double m_inverseSpacing;
};

/// Calls `scan` with those rows of the lines that are in the slice: with the index and the place of each.
template <class Scan>
void ForRowsOfSlice(const VerifierUtil::qdFieldCoordinateScaling& axis, const qdvFieldInterleaving& slice,
    const Range<std::int32_t>& rows, const Scan& scan)
{
    const std::int32_t last = std::min(rows.last, slice.GetEndRow() - 1);
    for (std::int32_t j = slice.FindRow(rows.first); j <= last; j += slice.GetRowStep())
        scan(j, axis.GetCoordinate(j));
}
} // namespace Verifier::SI
