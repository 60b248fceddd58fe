#pragma once

#include "qdVerifierCore/src/nails/qdvHeightField2d.h"
#include "qdVerifierCore/src/triangulation/FieldWalls.h"
#include "qdVerifierCore/src/triangulation/qdvROAMPatchGrid.h"

#include <array>
#include <utility>

namespace Verifier::Roam
{
/// The closed surface of a height field: its top, its flat bottom and the walls between them at the border of the grid.
/// The corners of its triangles are nails, and where the field is flat the triangles are large.
class qdvROAMTerrain
{
public:
    /// A nail, at the end of its material or at its base.
    struct Corner
    {
        std::int32_t x;
        std::int32_t y;
        float height;             ///< above the base, where it is 0
        std::int32_t stretch = 0; ///< where several pieces of material end at a nail without any: which one it is

        friend bool operator==(const Corner&, const Corner&) = default;
    };
    using Triangle = std::array<Corner, 3>;

    /// No nail ends further than twice the tolerance from the planes of the triangles at it. The field must stay as it
    /// is while there is a terrain of it.
    ///
    /// Only patches between the first and the last point of the part may be asked for, which saves time.
    qdvROAMTerrain(const qdvHeightField2d& field, float tolerance, std::int32_t threadCount,
        const std::pair<GridPoint, GridPoint>& part);

    /// The surface comes in patches, which may be asked for by several threads.
    std::int32_t GetPatchCount() const { return m_top.GetPatchCount(); }
    std::vector<Triangle> GetTriangles(std::int32_t patch) const;
    std::vector<std::int32_t> FindPatches(const std::pair<GridPoint, GridPoint>& part) const;

    /// How far a corner lies from its nail, in nail distances: pieces of material that end at the same one stay apart.
    std::pair<float, float> GetShift(const Corner& corner) const;

    /// No nail before or behind both points changes the triangles of the patch, unless its division changes, too.
    std::pair<GridPoint, GridPoint> GetReach(std::int32_t patch) const;

    /// A number for the places of the patch's triangles. Nails up to `kReachOfDivision` away have a say in it.
    std::uint64_t GetDivision(std::int32_t patch) const;
    static constexpr std::int32_t kReachOfDivision = 3 * qdvROAMPatchGrid::kPatchSize + 1;

private:
    void RefinePatch(std::int32_t patch, float tolerance);
    bool IsTooLarge(const GridTriangle& triangle, float tolerance) const;
    void KeepBorderTogether();

    bool IsFilled(float height) const { return height > m_leastHeight; }
    Corner GetTop(GridPoint point) const;
    Triangle GetTop(const GridTriangle& place) const;
    void FindStretches(Triangle& triangle) const;
    std::vector<GridPoint> GetNeighbours(GridPoint point) const;
    bool IsFilled(GridPoint point) const;
    GridTriangle ChooseDiagonal(const GridTriangle& half) const;
    bool IsTurned(const GridTriangle& half, GridPoint opposite) const;

    /// Whether a cell's diagonal, and so each of its halves, has material only at one end.
    bool IsAtRim(const GridTriangle& half) const;
    bool IsInField(const GridTriangle& triangle) const;
    bool IsOnBorder(const Corner& a, const Corner& b) const;

    const qdvHeightField2d& m_field;
    FieldWalls m_walls;
    float m_leastHeight; ///< lower material has its top and its base in one place
    GridPoint m_last;    ///< nail
    qdvROAMPatchGrid m_top;
    qdvROAMPatchGrid m_bottom;
};
} // namespace Verifier::Roam
