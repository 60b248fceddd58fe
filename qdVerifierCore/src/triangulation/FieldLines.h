#pragma once

#include "qdVerifierCore/src/triangulation/FieldBorders.h"
#include "qdVerifierCore/src/triangulation/SweptPlaces.h"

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
};

/// The lines in which borders cross edges. Cells side by side share them.
class FieldLines
{
public:
    using Line = FieldBorders::Line;
    using Around = std::array<std::optional<Line>, 4>; ///< a cell, counter-clockwise from its first nail
    using BorderFinder = std::function<bool(const FieldEdge&)>;

    FieldLines(const FieldBorders& borders, const BorderFinder& hasBorder, const ToolWays* toolWays);

    Around FindAround(GridPoint cell);

    const Line& Find(const FieldEdge& edge);

private:
    const FieldBorders& m_borders;
    BorderFinder m_hasBorder;
    SweptPlaces m_swept;
    std::map<FieldEdge, Line> m_lines;
};
} // namespace Verifier
