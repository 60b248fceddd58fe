#pragma once

#include "qdVerifierCore/src/nails/GridPoint.h"

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

namespace Verifier
{
/// A value for each point of a grid between two points. A small part of a large grid takes little memory and time.
template <class T>
class GridPart
{
public:
    /// Has no values if the last point lies before the first one.
    GridPart(GridPoint first, GridPoint last)
        : m_first(first),
          m_end{std::max(last.x + 1, first.x), std::max(last.y + 1, first.y)},
          m_values(static_cast<std::size_t>(GetRowLength()) * (m_end.y - first.y))
    {
    }

    bool IsEmpty() const { return m_values.empty(); }
    bool Contains(GridPoint point) const
    {
        return point.x >= m_first.x && point.y >= m_first.y && point.x < m_end.x && point.y < m_end.y;
    }

    /// The first point and the last one.
    std::pair<GridPoint, GridPoint> GetBounds() const { return {m_first, m_end - GridPoint{1, 1}}; }

    T& operator[](GridPoint point) { return m_values[GetIndex(point)]; }
    const T& operator[](GridPoint point) const { return m_values[GetIndex(point)]; }

    /// From a value to that of the next row.
    std::ptrdiff_t GetRowLength() const { return m_end.x - m_first.x; }

private:
    std::size_t GetIndex(GridPoint point) const { return GetRowLength() * (point.y - m_first.y) + point.x - m_first.x; }

    GridPoint m_first;
    GridPoint m_end; ///< behind the last one
    std::vector<T> m_values;
};
} // namespace Verifier
