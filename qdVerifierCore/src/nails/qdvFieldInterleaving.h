#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <optional>

namespace Verifier
{
/// One slice of a stock, for threads that cut at the same time: each works on its own slice. With n slices, slice k has
/// either the rows k, k + n, k + 2n ... of all boards or a strip of neighbouring rows of one. The default is the whole
/// stock.
class qdvFieldInterleaving
{
public:
    qdvFieldInterleaving() = default;
    qdvFieldInterleaving(std::int32_t divisionCount, std::int32_t divisionNumber);

    /// A strip: the rows from `firstRow` to `endRow - 1` of the board with nails along X (0), Y (1) or Z (2).
    qdvFieldInterleaving(std::int32_t divisionCount, std::int32_t divisionNumber, std::int32_t firstRow,
        std::int32_t endRow, std::uint32_t direction = 2);

    std::int32_t GetDivisionCount() const { return m_divisionCount; }
    std::int32_t GetDivisionNumber() const { return m_divisionNumber; }

    /// Whether the slice has nails in this direction.
    bool HasBoard(std::uint32_t direction) const { return !m_direction || *m_direction == direction; }
    bool HasAllBoards() const { return !m_direction; }

    std::int32_t GetFirstRow() const { return m_firstRow; }
    std::int32_t GetRowStep() const { return m_rowStep; } ///< distance between successive rows of the slice
    std::int32_t GetEndRow() const { return m_endRow; }   ///< may be greater than the number of rows in the grid

    /// The first row of the slice that isn't before `gridRow`.
    std::int32_t FindRow(std::int32_t gridRow) const
    {
        return m_firstRow + (std::max(gridRow - m_firstRow, 0) + m_rowStep - 1) / m_rowStep * m_rowStep;
    }

    friend bool operator==(const qdvFieldInterleaving&, const qdvFieldInterleaving&) = default;

private:
    std::int32_t m_divisionCount = 1;
    std::int32_t m_divisionNumber = 0;
    std::int32_t m_firstRow = 0;
    std::int32_t m_rowStep = 1;
    std::int32_t m_endRow = std::numeric_limits<std::int32_t>::max();
    std::optional<std::uint32_t> m_direction; ///< all boards if there is none
};
} // namespace Verifier
