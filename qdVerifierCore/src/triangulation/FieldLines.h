#pragma once

#include "qdVerifierCore/src/triangulation/FieldBorders.h"

#include <array>
#include <functional>
#include <map>
#include <optional>

namespace Verifier
{
/// From a nail to the next one along an axis.
struct FieldEdge
{
    GridPoint nail;
    bool isAlongX;

    friend auto operator<=>(const FieldEdge&, const FieldEdge&) = default;
    GridPoint GetEnd() const { return nail + GridPoint{isAlongX, !isAlongX}; }

    /// The two beside it, by their first nails.
    std::array<GridPoint, 2> GetCells() const { return {nail, nail - GridPoint{!isAlongX, isAlongX}}; }
};

/// The lines in which borders cross edges. Cells side by side share them.
class FieldLines
{
public:
    using Line = FieldBorders::Line;
    using BorderFinder = std::function<bool(const FieldEdge&)>;

    static constexpr std::int32_t kReach = 4; ///< along a border: lines farther away don't change one

    FieldLines(const FieldBorders& borders, const BorderFinder& hasBorder);

    /// On the edges of a cell, counter-clockwise from its first nail.
    std::array<std::optional<Line>, 4> FindAround(GridPoint cell);

    /// As only the nails beside it tell: lines around change no more than its heights.
    const Line& FindAlone(const FieldEdge& edge);

private:
    /// The way along a border.
    struct End
    {
        FieldEdge edge;
        GridPoint cell; ///< that comes next
    };

    Line Find(const FieldEdge& edge);
    FieldBorders::Point GetWayToTop(const FieldEdge& edge);
    bool GoOn(End& end);

    const FieldBorders& m_borders;
    BorderFinder m_hasBorder;
    std::map<FieldEdge, Line> m_lines; ///< each alone
};
} // namespace Verifier
