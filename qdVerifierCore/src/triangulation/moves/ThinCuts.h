#pragma once

#include "qdVerifierCore/src/triangulation/NailsInSight.h"
#include "qdVerifierCore/src/triangulation/blocks/BlockSurface.h"
#include "qdVerifierCore/src/triangulation/crossings/BlockCrossings.h"
#include "qdVerifierCore/src/triangulation/moves/SweptSection.h"
#include "qdVerifierCore/src/triangulation/outline/OutlineCorners.h"

#include <map>
#include <optional>
#include <span>
#include <utility>
#include <vector>

namespace Verifier::Dual
{
/// Finds the corners of engraved lines in the cells of a block. Such lines are less than two nail distances wide, so
/// nails miss one of their sides, or all, or meet each only here and there. But the moves know how the surface runs
/// across a line, unless others meet it there:
///
///     rim ____            ____ rim
///             \          /
///              \________/
///             foot      foot
///
/// All cells above each other have the same corners.
class ThinCuts
{
public:
    /// All arguments must outlive this object. Without moves, no cell has such corners.
    ThinCuts(NailsInSight& nails, const BlockCrossings& crossings, SweptPlaces& swept)
        : m_nails(nails), m_crossings(crossings), m_swept(swept)
    {
    }

    /// Returns the corners between some crossings of a cell, and which of them is beside each crossing.
    std::optional<Outline::OutlineCorners> Find(const Place& cell, std::span<const CrossingCorner> patch);

private:
    using Cutter = ToolWays::Cutter;
    using Piece = ToolWays::Piece;

    struct Corner
    {
        float share; ///< of the section
        Vector place;
        SweptPlaces::Place behind;
    };

    /// The section through a column of cells, along that axis of the grid which leads more straight across the line.
    struct Column
    {
        Vector from{};
        Vector way{};
        Vector along{};                         ///< the line
        float uncutTop = SweptPlaces::kUnknown; ///< the height of what nobody has cut
        std::vector<Corner> corners{};
        geom::TAlignedBox3<float> space{}; ///< around the corners

        /// Where a place lies in the section once it has moved there along the line.
        float GetShare(const Vector& place) const
        {
            const Vector across(along.y, -along.x, 0);
            return Dot(place - from, across) / Dot(way, across);
        }
    };

    /// What the nails beside a line tell, in heights.
    struct Material
    {
        float low; ///< from here up to the top, there is only material
        float top;
        float uncutTop; ///< of what nobody has cut; unknown if everything was
    };

    const Column& GetColumn(const Place& cell);
    void FindPieces();
    Material FindMaterial(const Vector& place);
    std::optional<Piece> FindLine(const Vector& middle);
    Column MakeColumn(const Vector& middle);
    bool IsAlone(const SweptSection& section, const Column& column, const Vector& tip) const;
    void AddCorners(const SweptSection::Break& found, Column& column) const;
    bool IsKnown(const Crossing& end, float uncutTop) const;

    NailsInSight& m_nails;
    const BlockCrossings& m_crossings;
    SweptPlaces& m_swept;
    std::optional<std::vector<std::pair<const Cutter*, Piece>>> m_pieces; ///< those near the block that may cut lines
    OrderedBoxes m_boxes;                                                 ///< around each of them
    std::map<std::pair<std::int32_t, std::int32_t>, Column> m_columns;
};
} // namespace Verifier::Dual
