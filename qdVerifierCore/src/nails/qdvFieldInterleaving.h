#pragma once

#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

#include <cstdint>

namespace Verifier
{
/// One slice of a nail grid: the rows whose index leaves the slice's number when divided by the count of slices.
/// Threads that cut together work on a slice each; the default is the whole grid.
class qdvFieldInterleaving
{
public:
    qdvFieldInterleaving() = default;
    qdvFieldInterleaving(std::int32_t divisionCount, std::int32_t divisionNumber);

    std::int32_t GetDivisionCount() const { return m_divisionCount; }
    std::int32_t GetDivisionNumber() const { return m_divisionNumber; }
    void SetDivisionNumber(std::int32_t number);

    /// How many of the grid's rows are in the slice.
    std::int32_t GetRowCount(std::int32_t gridRows) const;

    /// The slice's rows as an axis of their own.
    VerifierUtil::qdFieldCoordinateScaling GetView(const VerifierUtil::qdFieldCoordinateScaling& axis) const;
    std::int32_t GetGridRow(std::int32_t sliceRow) const { return sliceRow * m_divisionCount + m_divisionNumber; }

    friend bool operator==(const qdvFieldInterleaving&, const qdvFieldInterleaving&) = default;

private:
    std::int32_t m_divisionCount = 1;
    std::int32_t m_divisionNumber = 0;
};
} // namespace Verifier
