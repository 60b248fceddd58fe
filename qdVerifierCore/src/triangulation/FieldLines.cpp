#include "qdVerifierCore/src/triangulation/FieldLines.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
namespace
{
std::array<FieldEdge, 4> GetEdges(GridPoint cell)
{
    return {{{cell, true}, {cell + GridPoint{1, 0}, false}, {cell + GridPoint{0, 1}, true}, {cell, false}}};
}
} // namespace

FieldLines::FieldLines(const FieldBorders& borders, const BorderFinder& hasBorder)
    : m_borders(borders), m_hasBorder(hasBorder)
{
}

std::array<std::optional<FieldLines::Line>, 4> FieldLines::FindAround(GridPoint cell)
{
    std::array<std::optional<Line>, 4> lines;
    std::ranges::transform(GetEdges(cell), lines.begin(),
        [this](const FieldEdge& edge) { return m_hasBorder(edge) ? std::optional(Find(edge)) : std::nullopt; });
    return lines;
}

const FieldLines::Line& FieldLines::FindAlone(const FieldEdge& edge)
{
    const auto [line, isNew] = m_lines.try_emplace(edge);
    if (isNew)
        line->second = m_borders.Find(edge.nail, edge.GetEnd());
    return line->second;
}

/// One nail can't tell how far a steep surface falls before it ends in a wall. But its rim is smooth, so the lines to
/// both sides tell it, too: the less, the farther the surface falls from their nails.
FieldLines::Line FieldLines::Find(const FieldEdge& edge)
{
    constexpr float kSteep = 1;
    constexpr float kSure = 0.3f; // nail distances: nails that are so little higher than the rim all know it well
    Line line = FindAlone(edge);
    const FieldBorders::Point way = GetWayToTop(edge);
    if (!line.IsWall() || line.IsLeaning() || -way.z < kSteep * std::hypot(way.x, way.y))
        return line;
    const float length = Length(m_borders.GetBase(edge.GetEnd()) - m_borders.GetBase(edge.nail));
    float sum = 0;
    float weights = 0;
    const auto add = [&](const FieldEdge& other, float share)
    {
        const float fall = GetWayToTop(other).z / length;
        const float weight = share / (fall * fall + kSure * kSure);
        sum += FindAlone(other).top.position.z * weight;
        weights += weight;
    };
    add(edge, 1);
    std::array<End, 2> ends{{{edge, edge.GetCells()[0]}, {edge, edge.GetCells()[1]}}};
    for (std::int32_t i = 1; i <= kReach && GoOn(ends[0]) && GoOn(ends[1]); ++i)
        for (const End& end : ends)
            add(end.edge, 1 - static_cast<float>(i) / (kReach + 1));
    const float height = std::max(sum / weights, line.foot.position.z);
    float& bend = line.top.bend.position.z;
    bend = line.top.bend.position == line.top.position ? height : std::max(bend, height);
    line.top.position.z = height;
    return line;
}

/// From the nail above the wall.
FieldBorders::Point FieldLines::GetWayToTop(const FieldEdge& edge)
{
    const bool isFirst = m_borders.IsUpper(edge.nail, edge.GetEnd());
    return FindAlone(edge).top.position - m_borders.GetTop(isFirst ? edge.nail : edge.GetEnd());
}

/// To the next edge that the same wall crosses.
bool FieldLines::GoOn(End& end)
{
    std::optional<FieldEdge> next;
    for (const FieldEdge& edge : GetEdges(end.cell))
    {
        if (edge == end.edge || !m_hasBorder(edge))
            continue;
        if (next)
            return false;
        next = edge;
    }
    if (!next || !FindAlone(*next).IsWall() || FindAlone(*next).IsLeaning())
        return false;
    const auto [first, second] = next->GetCells();
    end = {*next, first == end.cell ? second : first};
    return true;
}
} // namespace Verifier
