#pragma once

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/blocks/CellPatches.h"
#include "qdVerifierCore/src/triangulation/colors/JoinFaces.h"
#include "qdVerifierCore/src/triangulation/fields/FieldBorders.h"

#include <array>
#include <functional>
#include <optional>

namespace Verifier::Dual
{
/// A nail along the spindle: its distance from there, and to which of two sorts it belongs.
using SortedNail = std::pair<float, bool>;

/// Looks for a circle around the spindle that separates two sorts of nails near one of them. Returns the radius at
/// which each sort ends. All nails near the circle tell that far better than the next ones alone.
std::optional<std::array<float, 2>> FindCircle(
    GridPoint nail, const std::function<std::optional<SortedNail>(GridPoint)>& find);

/// Finds where kinds (mostly colours) meet in the smooth surface of a block, if the stock has nails in several
/// directions or intervals. Seen along the nails of one board, what looks to one side is a height field. So the borders
/// are found as for height fields, by `JoinFaces` and `FieldBorders`.
class KindBorders
{
public:
    /// How far from the block nails are asked.
    static constexpr std::int32_t kReach = kReachOfFaces + WallPassage::kSight;

    /// The same for nails of other boards, which may know better what such a nail meets.
    static constexpr std::int32_t kSight = kReach + 2;

    /// Takes the surface that looks to the same side as `place`, as far as the nails around the block end within
    /// its reach. What lies beyond changes nothing, so that the block needn't be made again when that is cut.
    KindBorders(const qdvExtFieldWorkpiece& stock, const qdvListSurface& board, const Place& firstPoint,
        const Crossing& place, const KindFinder& findKind, const ToolWays* ways);

    /// The kind that a crossing shows. `own` is the kind that its own nail tells.
    SurfaceKind FindKind(SurfaceKind own, const Crossing& place) const;

    /// Where a border passes a cell with that box, if it does so in a smooth surface between its four nails.
    /// `isAlongAxis`: only these four nails cross the surface in the cell. If others do, too, they may tell it better.
    std::optional<Vector> FindBorder(const Place& place, const geom::TAlignedBox3<float>& box, bool isAlongAxis) const;

    /// Where the border runs between a floor and a strip beside a wall that the tool of the wall has cleared. Where the
    /// strip is narrow, the nails next to the cell tell it.
    std::optional<Vector> FindBorderOfStrip(
        const Place& place, const geom::TAlignedBox3<float>& box, SurfaceKind ofWall) const;

private:
    /// The radius of the border between two neighbours, if that is an arc around the spindle.
    std::optional<float> FindRadius(GridPoint nail, GridPoint next) const;

    /// Whether this board meets a surface better than the others do, by its normal in the field.
    bool MeetsBest(const Vector& normal) const
    {
        return m_isAlone || normal.z >= std::max(std::abs(normal.x), std::abs(normal.y));
    }

    /// The nail of the board that runs through a grid point.
    GridPoint GetNail(const Place& point) const
    {
        return {point[(m_board.GetDirection() + 1) % 3], point[(m_board.GetDirection() + 2) % 3]};
    }
    Vector ToField(Vector vector) const
    {
        vector[m_board.GetDirection()] *= m_side;
        return util::ToNewZ(m_board.GetDirection(), vector);
    }
    Vector ToStock(const Vector& vector) const
    {
        return util::FromNewZ(m_board.GetDirection(), Vector{vector.x, vector.y, vector.z * m_side});
    }

    const qdvListSurface& m_board;
    float m_side;   ///< 1 if heights grow along the nails, else -1
    bool m_isAlone; ///< no other board meets steep surfaces better
    bool m_isAcrossSpindle;
    const ToolWays* m_ways; ///< the moves over that field, if they are known
    qdvHeightField2d m_field;
    GridPart<SurfaceKind> m_kinds;
    std::optional<FieldBorders> m_borders;
};
} // namespace Verifier::Dual
