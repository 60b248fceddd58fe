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

/// One line may not tell all of its edge, and two not all of a rim that turns between them, as at the end of a slot.
/// Four don't tell which nails hang together where two that face each other are the higher ones.
bool FieldLines::HaveMore(GridPoint cell, const Around& lines) const
{
    constexpr float kLevel = 0.999f;
    constexpr float kLeastTurn = 0.15f; // 1 less the cosine of the angle
    const auto isKnown = [this](const auto& line)
    { return m_swept->Knows(line->moveWord) && m_swept->GetUncutTop() < SweptPlaces::kUnknown; };
    const auto isRound = [&](const Line& a, const Line& b)
    {
        return !a.isFollowed && !b.isFollowed && Dot(a.normal, b.normal) < 1 - kLeastTurn &&
               std::min(a.top.normal.z, b.top.normal.z) > kLevel && a.moveWord == b.moveWord && isKnown(&a);
    };
    const Line* first = nullptr;
    int count = 0;
    bool turns = false;
    for (const auto& line : lines)
        if (line && line->hasMore)
            return true;
        else if (line && line->isBorder && ++count == 1)
            first = &*line;
        else if (line && line->isBorder)
            turns = isRound(*first, *line);
    return count == 4 ? m_borders.IsSaddle(cell) && std::ranges::all_of(lines, isKnown) : count == 2 && turns;
}

void FieldLines::AddCell(GridPoint cell, const Around& lines, const FieldTriangleHandler& handle, bool hasMore)
{
    if (m_finerCount > 0 && (hasMore || HaveMore(cell, lines)))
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
