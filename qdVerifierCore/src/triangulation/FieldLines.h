#pragma once

#include "qdVerifierCore/src/triangulation/FieldBorders.h"
#include "qdVerifierCore/src/triangulation/FieldCell.h"
#include "qdVerifierCore/src/triangulation/SweptPlaces.h"

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

namespace Verifier
{
/// From a nail to the next one along an axis.
struct FieldEdge
{
    GridPoint nail;
    bool isAlongX;

    friend auto operator<=>(const FieldEdge&, const FieldEdge&) = default;
    GridPoint GetEnd() const { return nail + GridPoint{isAlongX, !isAlongX}; }
};

/// The lines in which borders cross edges, and the surface between them. Cells side by side share lines.
class FieldLines
{
public:
    using Line = FieldBorders::Line;
    using Around = std::array<std::optional<Line>, 4>; ///< a cell, counter-clockwise from its first nail
    using BorderFinder = std::function<bool(const FieldEdge&)>;

    /// Where one line doesn't tell all, finer nails are looked at, and between them again, so many times.
    FieldLines(const FieldBorders& borders, const BorderFinder& hasBorder, const std::shared_ptr<SweptPlaces>& swept,
        int finerCount = 2);

    static std::array<FieldEdge, 4> GetEdges(GridPoint cell)
    {
        return {{{cell, true}, {cell + GridPoint{1, 0}, false}, {cell + GridPoint{0, 1}, true}, {cell, false}}};
    }

    Around FindAround(GridPoint cell);

    /// The surface of a cell that some lines cross, or that has more than they tell, with the sides of the stock.
    void AddCell(GridPoint cell, const Around& lines, const FieldTriangleHandler& handle, bool hasMore = false);

    const Line& Find(const FieldEdge& edge);

    /// Whether farther nails than those around have a say in what was found.
    bool AreFollowed() const
    {
        return std::ranges::any_of(m_lines, [](const auto& line) { return line.second.isFollowed; });
    }

    /// When it is known from elsewhere.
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
