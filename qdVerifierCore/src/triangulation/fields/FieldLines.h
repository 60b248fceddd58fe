#pragma once

#include "qdVerifierCore/src/triangulation/fields/FieldBorders.h"
#include "qdVerifierCore/src/triangulation/fields/FieldCell.h"
#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

namespace Verifier
{
/// An edge of the grid: from a nail to the next one along X or Y.
struct FieldEdge
{
    GridPoint nail;
    bool isAlongX;

    friend auto operator<=>(const FieldEdge&, const FieldEdge&) = default;
    GridPoint GetEnd() const { return nail + GridPoint{isAlongX, !isAlongX}; }
};

/// Knows for each edge of the grid where a border crosses it, and makes the surface of cells that have borders. As
/// cells side by side use the same line on their common edge, their surfaces fit together.
class FieldLines
{
public:
    using Line = FieldBorders::Line;
    using Around = std::array<std::optional<Line>, 4>; ///< the edges of a cell, counter-clockwise from its first nail
    using BorderFinder = std::function<bool(const FieldEdge&)>;

    /// `hasBorder` tells which edges may have a border. Where several pass between two nails, the cell is divided by
    /// finer nails, which are computed from the moves; and those cells again, up to `finerCount` times.
    FieldLines(const FieldBorders& borders, const BorderFinder& hasBorder, const std::shared_ptr<SweptPlaces>& swept,
        int finerCount = 2)
        : m_borders(borders), m_hasBorder(hasBorder), m_swept(swept), m_finerCount(finerCount)
    {
    }

    static std::array<FieldEdge, 4> GetEdges(GridPoint cell)
    {
        return {{{cell, true}, {cell + GridPoint{1, 0}, false}, {cell + GridPoint{0, 1}, true}, {cell, false}}};
    }

    Around FindAround(GridPoint cell);

    /// Adds the surface of a cell, with the sides of the stock. `hasMore`: something in it crosses none of its edges.
    void AddCell(GridPoint cell, const Around& lines, const FieldTriangleHandler& handle, bool hasMore = false);

    /// Whether finer nails divide a cell.
    bool IsDivided(GridPoint cell, const Around& lines, bool hasMore) const
    {
        return m_finerCount > 0 && (hasMore || HaveMore(cell, lines));
    }

    const Line& Find(const FieldEdge& edge);

    /// Whether nails farther away than those around the cells have had a say in the result.
    bool AreFollowed() const
    {
        return std::ranges::any_of(m_lines, [](const auto& line) { return line.second.isFollowed; });
    }

    void Set(const FieldEdge& edge, const Line& line) { m_lines[edge] = line; }

private:
    bool HaveMore(GridPoint cell, const Around& lines) const;

    const FieldBorders& m_borders;
    BorderFinder m_hasBorder;
    std::shared_ptr<SweptPlaces> m_swept;
    int m_finerCount;
    std::map<FieldEdge, Line> m_lines;
};
} // namespace Verifier
