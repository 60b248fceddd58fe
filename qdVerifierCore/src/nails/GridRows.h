#pragma once

#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"
#include "qdverifiermath/Range.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <vector>

/// The nails of a grid that lie within stretches of coordinates.
namespace Verifier::SI
{
using Verifier::Range;

/// Ranges without end have ends that a fine spacing would turn into infinity.
constexpr float kFarthest = 1e20f;

/// The lines within a range of places; none when the last place comes before the first. What the spacing tells is put
/// right by the places themselves, which may be rounded the other way.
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

/// Of the nails that a body with these sides takes.
inline Range<std::int32_t> FindLines(const VerifierUtil::qdFieldCoordinateScaling& axis, const Range<float>& range)
{
    return FindLines(axis, 1 / axis.spacing, range);
}

inline std::int32_t FindNearestLine(const VerifierUtil::qdFieldCoordinateScaling& axis, float place)
{
    const float line = std::round(std::clamp(place - axis.start, 0.0f, kFarthest) / axis.spacing);
    return static_cast<std::int32_t>(std::clamp(line, 0.0f, static_cast<float>(axis.count - 1)));
}

/// The nearest one as well, but -1 or the count of lines for places beyond the grid.
inline std::int32_t FindLine(const VerifierUtil::qdFieldCoordinateScaling& axis, float place)
{
    const float line = std::round((place - axis.start) / axis.spacing);
    return static_cast<std::int32_t>(std::clamp(line, -1.0f, static_cast<float>(axis.count)));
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
        return FindLines(
            m_count, m_start, m_inverseSpacing, places, [this](std::int32_t column) { return m_places[column]; });
    }

private:
    std::vector<double> m_places;
    std::int32_t m_count;
    double m_start;
    double m_inverseSpacing;
};

/// Neighbours among the rows of a slice.
struct RowsOfSlice
{
    std::int32_t first;
    std::int32_t last;
    std::int32_t step;
    bool isSingle = true; ///< and like no other, also of other slices: each thread must cut it in the same way
};

/// The nails where some columns meet some rows, as far as their material reaches above a height.
struct NailBlock
{
    Range<std::int32_t> columns;
    RowsOfSlice rows;
    float above = -kFarthest;

    bool IsSingle() const { return columns.first == columns.last && rows.isSingle; }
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
