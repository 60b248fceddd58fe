#pragma once

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/colors/JoinFaces.h"
#include "qdVerifierCore/src/triangulation/crossings/BlockCrossings.h"
#include "qdVerifierCore/src/triangulation/fields/FieldBorders.h"

#include <array>
#include <functional>
#include <optional>

namespace Verifier::Dual
{
/// A nail parallel to the spindle: its distance from the axis, and to which of two sorts it belongs.
using SortedNail = std::pair<float, bool>;

/// Looks for a circle around the spindle that separates two sorts of nails. All nails near `nail` tell it together.
/// Returns the radius at which each sort ends. `find` returns nothing for nails of neither sort.
std::optional<std::array<float, 2>> FindCircle(
    GridPoint nail, const std::function<std::optional<SortedNail>(GridPoint)>& find);

/// Finds where two kinds (mostly colours) meet in the smooth surface within a part of the grid, if the stock is no
/// height field. But what one sees when looking along the nails of one board is a height field. So this class makes one
/// from the ends of these nails around the part, and lets `JoinFaces` and `FieldBorders` find the borders in it.
class KindBorders
{
public:
    /// Takes the surface that looks up or down along an axis, between two grid points. Where it has several levels, the
    /// one counts that is nearest to the middle between these points.
    KindBorders(NailsInSight& nails, int axis, bool looksUp, const Place& firstPoint, const Place& lastPoint,
        const KindFinder& findKind, const ToolWays* ways);

    /// The kind that a crossing shows. `own` is the kind that its own nail has. `isTurned`: an insert has left it.
    SurfaceKind FindKind(SurfaceKind own, const Crossing& crossing, bool isTurned) const;

    /// Returns a point of the border in a cell with that box, if one passes there in a smooth surface that all four
    /// nails meet. `isAlongAxis`: no other board meets the surface in the cell, which might know better.
    std::optional<Vector> FindBorder(const Place& cell, const geom::TAlignedBox3<float>& box, bool isAlongAxis) const;

    /// A tool that cuts a wall also clears a strip of the floor beside it. Returns a point of the border between this
    /// strip and the rest of the floor, as the nails of the cell tell it, or else those next to them.
    std::optional<Vector> FindBorderOfStrip(
        const Place& cell, const geom::TAlignedBox3<float>& box, SurfaceKind ofWall) const;

private:
    /// How many grid lines around the part matter: what is cut farther away can't change its borders.
    static constexpr std::int32_t kReach = kReachOfFaces + WallPassage::kSight;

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
    bool m_isAlone; ///< whether there is no other board
    bool m_isAcrossSpindle;
    const ToolWays* m_ways; ///< the moves over that field, if they are known
    qdvHeightField2d m_field;
    GridPart<SurfaceKind> m_kinds;
    std::optional<FieldBorders> m_borders;
};
} // namespace Verifier::Dual
