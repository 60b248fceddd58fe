#pragma once

#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

#include <algorithm>
#include <cstdint>
#include <limits>

namespace Verifier
{
/// One slice of a nail grid, for threads that cut at the same time: each works on its own slice. With n slices, slice k
/// has either the rows k, k + n, k + 2n ... or a strip of neighbouring rows. The default is the whole grid.
class qdvFieldInterleaving
{
public:
    qdvFieldInterleaving() = default;
    qdvFieldInterleaving(std::int32_t divisionCount, std::int32_t divisionNumber);

    /// A strip: the rows from `firstRow` to `endRow - 1`.
    qdvFieldInterleaving(
        std::int32_t divisionCount, std::int32_t divisionNumber, std::int32_t firstRow, std::int32_t endRow);

    std::int32_t GetDivisionCount() const { return m_divisionCount; }
    std::int32_t GetDivisionNumber() const { return m_divisionNumber; }

    std::int32_t GetFirstRow() const { return m_firstRow; }
    std::int32_t GetRowStep() const { return m_rowStep; } ///< distance between successive rows of the slice
    std::int32_t GetEndRow() const { return m_endRow; }   ///< may be greater than the number of rows in the grid

    /// The first row of the slice that isn't before `gridRow`.
    std::int32_t FindRow(std::int32_t gridRow) const
    {
        return m_firstRow + (std::max(gridRow - m_firstRow, 0) + m_rowStep - 1) / m_rowStep * m_rowStep;
    }

    /// How many of the grid's rows are in the slice.
    std::int32_t GetRowCount(std::int32_t gridRows) const;

    /// The slice's rows as an axis of their own.
    VerifierUtil::qdFieldCoordinateScaling GetView(const VerifierUtil::qdFieldCoordinateScaling& axis) const;
    std::int32_t GetGridRow(std::int32_t sliceRow) const { return m_firstRow + sliceRow * m_rowStep; }

    friend bool operator==(const qdvFieldInterleaving&, const qdvFieldInterleaving&) = default;

private:
    std::int32_t m_divisionCount = 1;
    std::int32_t m_divisionNumber = 0;
    std::int32_t m_firstRow = 0;
    std::int32_t m_rowStep = 1;
    std::int32_t m_endRow = std::numeric_limits<std::int32_t>::max();
};
} // namespace Verifier
