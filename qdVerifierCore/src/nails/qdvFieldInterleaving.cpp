/*
 * Sets up which rows a slice walks, either every n-th row of all boards or a strip of one, and
 * rejects slice numbers outside 0 to n - 1.
 */
#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"

#include "foundation/Require.h"

namespace Verifier
{
// With 4 slices, slice 1 starts at row 1 and steps by 4, so `FindRow(6)` gives 9.
qdvFieldInterleaving::qdvFieldInterleaving(std::int32_t divisionCount, std::int32_t divisionNumber)
    : m_divisionCount(divisionCount),
      m_divisionNumber(divisionNumber),
      m_firstRow(divisionNumber),
      m_rowStep(divisionCount)
{
    misc::Require(divisionCount >= 1, "Division-count smaller 1 in FieldInterleaving!");
    misc::Require(divisionNumber >= 0, "Division-number smaller than 0 in FieldInterleaving!");
    misc::Require(divisionNumber < divisionCount, "Division-number bigger than DivisionCount in FieldInterleaving!");
}

qdvFieldInterleaving::qdvFieldInterleaving(std::int32_t divisionCount, std::int32_t divisionNumber,
    std::int32_t firstRow, std::int32_t endRow, std::uint32_t direction)
    : qdvFieldInterleaving(divisionCount, divisionNumber)
{
    // The delegated constructor has checked the division and set interleaved rows, which the strip
    // now replaces.
    m_firstRow = firstRow;
    m_rowStep = 1;
    m_endRow = endRow;
    m_direction = direction;
}
} // namespace Verifier
