#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"

#include "foundation/qdException.h"

namespace Verifier
{
qdvFieldInterleaving::qdvFieldInterleaving(std::int32_t divisionCount, std::int32_t divisionNumber)
    : m_divisionCount(divisionCount)
{
    if (divisionCount < 1)
        misc::ThrowException("Division-count smaller 1 in FieldInterleaving!");
    SetDivisionNumber(divisionNumber);
}

void qdvFieldInterleaving::SetDivisionNumber(std::int32_t number)
{
    if (number < 0)
        misc::ThrowException("Division-number smaller than 0 in FieldInterleaving!");
    if (number >= m_divisionCount)
        misc::ThrowException("Division-number bigger than DivisionCount in FieldInterleaving!");
    m_divisionNumber = number;
}

std::int32_t qdvFieldInterleaving::GetRowCount(std::int32_t gridRows) const
{
    return gridRows / m_divisionCount + (m_divisionNumber < gridRows % m_divisionCount ? 1 : 0);
}

VerifierUtil::qdFieldCoordinateScaling qdvFieldInterleaving::GetView(
    const VerifierUtil::qdFieldCoordinateScaling& axis) const
{
    const std::int32_t count = GetRowCount(axis.count);
    const float spacing = static_cast<float>(m_divisionCount) * axis.spacing;
    return {count, spacing, static_cast<float>(count) * spacing, axis.GetCoordinate(m_divisionNumber)};
}
} // namespace Verifier
