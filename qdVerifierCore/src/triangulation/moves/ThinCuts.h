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
/// upright nails miss one of their sides, or all, or meet each only here and there. But the moves know how the surface
/// runs across a line, unless others meet it there:
///
///     rim ____            ____ rim
///             \          /
///              \________/
///             foot      foot
///
/// Level nails that pass through a line know both of its sides all along. So only lines between two layers of them
/// count, unless the tool was round: nails know the planes that touch its sides, which don't meet in the rims. Of round
/// tools, lines twice as wide count, too, but not the rows of a milled surface: they have no rims, and may be
/// thousands.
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

    /// Whether a line may have changed a face in a cell or in one of those beside it. `top` is where the face ends in
    /// the cell. Only the moves tell it, as the block beside this one must find the same, which may be from before
    /// moves that have cut nothing here.
    bool AreNear(const Place& cell, const Vector& normal, float top);

private:
    using Cutter = ToolWays::Cutter;
    using Piece = ToolWays::Piece;

    struct Corner
    {
        float aside; ///< how far to the left of the line
        Vector place;
        SweptPlaces::Place behind; ///< the surface to the left of it
    };

    /// What is known of a column of cells.
    struct Column
    {
        std::vector<Piece> pieces{};   ///< of the line, the nearest one first
        Vector along{};                ///< the line
        float middle = 0;              ///< how far that of the cells is to the left of the line
        Crossing uncut{};              ///< the surface that nobody has cut
        std::vector<Corner> corners{}; ///< from right to left

        /// How far to the left of the line a place is.
        float GetAside(const Vector& place) const;
    };

    /// What the nails beside a line tell, in heights.
    struct Material
    {
        float low; ///< from here up to the top, there is only material
        float top;
        Crossing uncut; ///< the nearest surface that nobody has cut; unknown if everything was
    };

    float GetWidest(const Cutter& cutter) const;
    const Column& GetColumn(const Place& cell);
    void FindPieces();
    bool HavePieces();
    Material FindMaterial(const Vector& place);
    bool HasLevelNails(float bottom, float top) const;
    std::vector<Piece> FindLine(const Vector& middle);
    Column MakeColumn(const Vector& middle);
    SweptSection::Limits GetLimits() const;
    void AddCorners(const Vector& start, const Vector& way, Column& column);
    void AddFloor(const Vector& start, const Vector& way, const SweptPlaces::Place& uncut, Column& column);
    void AddBottom(const SweptSection& section, const Vector& start, const Vector& way, Column& column);
    bool IsAlone(const SweptSection& section, const Vector& start, const Vector& way, const Piece& line) const;
    void AddCorner(const SweptSection::Break& found, const Vector& start, const Vector& way, Column& column) const;
    bool IsKnown(const Crossing& end, const Crossing& uncut) const;
    bool HasRows(std::span<const CrossingCorner> patch) const;
    bool IsEngraved(std::span<const CrossingCorner> patch, const Cutter& ofRows) const;

    NailsInSight& m_nails;
    const BlockCrossings& m_crossings;
    SweptPlaces& m_swept;
    std::optional<std::vector<std::pair<const Cutter*, Piece>>> m_pieces; ///< those near the block that may cut lines
    OrderedBoxes m_boxes;                                                 ///< around each of them
    std::map<std::pair<std::int32_t, std::int32_t>, Column> m_columns;
};
} // namespace Verifier::Dual
