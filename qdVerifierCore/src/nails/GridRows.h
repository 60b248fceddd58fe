#pragma once

#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"
#include "qdverifiermath/Range.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <vector>

/// Finds the nails of a grid within ranges of coordinates.
namespace Verifier::SI
{
using Verifier::Range;

/// The limit for coordinates of unbounded ranges. Larger ones, divided by a small spacing, would become infinite.
constexpr float kFarthest = 1e20f;

/// The grid lines within a range of coordinates; `first > last` if there are none. The spacing gives an estimate, which
/// is then corrected by comparing with the lines' own, rounded coordinates.
template <class T, class GetPlace>
Range<std::int32_t> FindLines(
    std::int32_t count, T start, T inverseSpacing, const Range<T>& range, const GetPlace& getPlace)
{
    const auto estimate = [&](T place)
    {
        const T lines = std::clamp(place - start, T(0), T(kFarthest)) * inverseSpacing;
        return static_cast<std::int32_t>(std::min(lines, static_cast<T>(count)));
    };
    std::int32_t first = estimate(range.first);
    while (first > 0 && getPlace(first - 1) >= range.first)
        --first;
    while (first < count && getPlace(first) < range.first)
        ++first;
    std::int32_t end = estimate(range.last);
    while (end > 0 && getPlace(end - 1) > range.last)
        --end;
    while (end < count && getPlace(end) <= range.last)
        ++end;
    return {first, end - 1};
}

inline Range<std::int32_t> FindLines(
    const VerifierUtil::qdFieldCoordinateScaling& axis, float inverseSpacing, const Range<float>& range)
{
    return FindLines(
        axis.count, axis.start, inverseSpacing, range, [&axis](std::int32_t i) { return axis.GetCoordinate(i); });
}

/// The lines whose nails lie in a body that extends from `range.first` to `range.last`.
inline Range<std::int32_t> FindLines(const VerifierUtil::qdFieldCoordinateScaling& axis, const Range<float>& range)
{
    return FindLines(axis, 1 / axis.spacing, range);
}

inline std::int32_t FindNearestLine(const VerifierUtil::qdFieldCoordinateScaling& axis, float place)
{
    const float line = std::round(std::clamp(place - axis.start, 0.0f, kFarthest) / axis.spacing);
    return static_cast<std::int32_t>(std::clamp(line, 0.0f, static_cast<float>(axis.count - 1)));
}

/// Also the nearest line, but -1 or the number of lines for coordinates beyond the grid.
inline std::int32_t FindLine(const VerifierUtil::qdFieldCoordinateScaling& axis, float place)
{
    const float line = std::round((place - axis.start) / axis.spacing);
    return static_cast<std::int32_t>(std::clamp(line, -1.0f, static_cast<float>(axis.count)));
}

/// The coordinates of a grid's columns. Loops that compute several columns at once may read up to `kPadding` elements
/// past the last one.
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
    std::int32_t GetCount() const { return m_count; }

    /// The columns within a range of coordinates.
    Range<std::int32_t> Find(const Range<double>& places) const
    {
        return FindLines(
            m_count, m_start, m_inverseSpacing, places, [this](std::int32_t column) { return m_places[column]; });
    }

private:
    std::vector<double> m_places;
    std::int32_t m_count;
    double m_start;
    double m_inverseSpacing;
};

/// Neighbouring rows of a slice.
struct RowsOfSlice
{
    std::int32_t first;
    std::int32_t last;
    std::int32_t step;
    /// False if other rows lose the same, even if they belong to other slices: all threads must treat such rows alike.
    bool isSingle = true;
};

/// The nails where some columns meet some rows. Nails with no material above the height `above` are skipped.
struct NailBlock
{
    Range<std::int32_t> columns;
    RowsOfSlice rows;
    float above = -kFarthest;

    bool IsSingle() const { return columns.first == columns.last && rows.isSingle; }
};

/// Calls `scan(row, coordinate)` for those of the rows that belong to the slice.
template <class Scan>
void ForRowsOfSlice(const VerifierUtil::qdFieldCoordinateScaling& axis, const qdvFieldInterleaving& slice,
    const Range<std::int32_t>& rows, const Scan& scan)
{
    const std::int32_t last = std::min(rows.last, slice.GetEndRow() - 1);
    for (std::int32_t j = slice.FindRow(rows.first); j <= last; j += slice.GetRowStep())
        scan(j, axis.GetCoordinate(j));
}
} // namespace Verifier::SI
