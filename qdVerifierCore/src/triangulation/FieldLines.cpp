#include "qdVerifierCore/src/triangulation/FieldLines.h"

#include "qdVerifierCore/src/triangulation/AddFinerCell.h"

#include <algorithm>

namespace Verifier
{
FieldLines::FieldLines(const FieldBorders& borders, const BorderFinder& hasBorder,
    const std::shared_ptr<SweptPlaces>& swept, int finerCount)
    : m_borders(borders), m_hasBorder(hasBorder), m_swept(swept), m_finerCount(finerCount)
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

void FieldLines::AddCell(GridPoint cell, const Around& lines, const FieldTriangleHandler& handle, bool hasMore)
{
    if (m_finerCount > 0 &&
        (hasMore || std::ranges::any_of(lines, [](const auto& line) { return line && line->hasMore; })))
        return AddFinerCell(m_borders, cell, lines, m_swept, m_finerCount - 1, handle);
    const FieldCell shape(m_borders, cell, lines);
    shape.AddTriangles(handle);
    for (int edge = 0; edge < 4; ++edge)
        if (m_borders.IsSide(cell, edge))
            shape.AddSide(edge, handle);
}

const FieldLines::Line& FieldLines::Find(const FieldEdge& edge)
{
    const auto [line, isNew] = m_lines.try_emplace(edge);
    if (isNew)
        line->second = m_borders.Find(edge.nail, edge.GetEnd(), *m_swept);
    return line->second;
}
} // namespace Verifier
