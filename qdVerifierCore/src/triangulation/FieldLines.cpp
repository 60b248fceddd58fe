#include "qdVerifierCore/src/triangulation/FieldLines.h"

#include <algorithm>

namespace Verifier
{
namespace
{
std::array<FieldEdge, 4> GetEdges(GridPoint cell)
{
    return {{{cell, true}, {cell + GridPoint{1, 0}, false}, {cell + GridPoint{0, 1}, true}, {cell, false}}};
}
} // namespace

FieldLines::FieldLines(const FieldBorders& borders, const BorderFinder& hasBorder, const ToolWays* toolWays)
    : m_borders(borders), m_hasBorder(hasBorder), m_swept(toolWays)
{
}

FieldLines::Around FieldLines::FindAround(GridPoint cell)
{
    Around lines;
    std::ranges::transform(GetEdges(cell), lines.begin(),
        [this](const FieldEdge& edge)
        { return m_hasBorder(edge) && Find(edge).IsThere() ? std::optional(Find(edge)) : std::nullopt; });
    return lines;
}

const FieldLines::Line& FieldLines::Find(const FieldEdge& edge)
{
    const auto [line, isNew] = m_lines.try_emplace(edge);
    if (isNew)
        line->second = m_borders.Find(edge.nail, edge.GetEnd(), m_swept);
    return line->second;
}
} // namespace Verifier
