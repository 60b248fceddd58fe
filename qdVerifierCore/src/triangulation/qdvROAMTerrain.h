#pragma once

#include "qdVerifierCore/src/triangulation/FieldCell.h"
#include "qdVerifierCore/src/triangulation/FieldLines.h"
#include "qdVerifierCore/src/triangulation/JoinFaces.h"
#include "qdVerifierCore/src/triangulation/qdvROAMPatchGrid.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <algorithm>

namespace Verifier::Roam
{
/// The closed surface of a height field: its top, its flat bottom and the walls between them. Where the field is flat,
/// the triangles are large. Their corners are nails, except at borders.
class qdvROAMTerrain
{
public:
    using AlignedBox = geom::TAlignedBox3<float>;

    /// No nail ends further than twice the tolerance from the planes of the triangles at it. The field must stay as it
    /// is while there is a terrain of it. Only patches in a part of space may be asked for, which saves time. Triangles
    /// of the top are of one kind, if there are kinds. Moves tell how it runs between the nails, if they are known.
    /// What is known of patches holds where the field hasn't changed since then, and is brought up to date.
    qdvROAMTerrain(const qdvHeightField2d& field, float tolerance, std::int32_t threadCount, const AlignedBox& part,
        const Dual::KindFinder& findKind = {}, const ToolWays* toolWays = nullptr,
        qdvROAMPatchGrid::KnownPatches* known = nullptr, const AlignedBox& changed = {});

    /// The surface comes in patches, which may be asked for by several threads. All questions about a patch share what
    /// they find of its lines.
    std::int32_t GetPatchCount() const { return m_grid.GetPatchCount(); }
    FieldLines GetLines() const;
    void ForEachTriangle(std::int32_t patch, FieldLines& lines, const FieldTriangleHandler& handle) const;

    /// Borders take the longest, so who needs no more than the part leaves them out beyond it.
    void LeaveOutBorders() { m_hasBordersBeyond = false; }

    std::vector<std::int32_t> FindPatches() const { return FindPatches(m_first, m_end); }

    /// The first and the last one around the cells of a patch.
    std::pair<GridPoint, GridPoint> GetNails(std::int32_t patch) const
    {
        const GridPoint first = m_grid.GetFirstPoint(patch);
        return {first, first + GridPoint{1, 1} * qdvROAMPatchGrid::kPatchSize};
    }

    /// The corners of all triangles in the part lie at nails from the first to the last one, or between them.
    GridPoint GetFirstNail() const { return GetFirstNail(qdvROAMPatchGrid::kPatchSize); }
    GridPoint GetLastNail() const { return GetLastNail(qdvROAMPatchGrid::kPatchSize); }

    const FieldBorders& GetBorders() const { return m_borders; }
    bool IsOnSide(GridPoint nail) const
    {
        return nail.x == 0 || nail.y == 0 || nail.x == m_last.x || nail.y == m_last.y;
    }

    /// No nail outside of it changes the triangles of the patch, unless its division changes, too.
    AlignedBox GetSpace(std::int32_t patch) const;
    static constexpr std::int32_t kNear = 3;                        ///< beyond the patch: normals count
    static constexpr std::int32_t kSight = WallPassage::kSight + 6; ///< where lines are followed

    /// A number for the places of the patch's triangles, and for what these show. It is odd if lines are followed.
    /// Nails up to `kReachOfDivision` away have a say in it: those of the patches around, next to them, and of the
    /// faces there.
    std::uint64_t GetDivision(std::int32_t patch, bool isFollowed) const;
    static constexpr std::int32_t kReachOfDivision = qdvROAMPatchGrid::kPatchSize + 1 + kReachOfFaces;

private:
    using Marks = qdvROAMPatchGrid::Marks;

    /// Borders stand between a nail and the next one. A cell has the mark at its first nail.
    enum Mark : std::uint8_t
    {
        kBorderAlongX = 1,
        kBorderAlongY = 2,
        kCellWithBorders = 4,
        kCellWithCut = 8,  ///< that none of its nails knows
        kKnownAlongX = 16, ///< whether there is a border
        kKnownAlongY = 32,
        kTop = 64, ///< corners
        kBottom = 128
    };

    GridPoint FindNail(const AlignedBox::Vector& place) const;
    bool IsInPart(GridPoint cell) const;
    GridPoint GetFirstNail(std::int32_t reach) const;
    GridPoint GetLastNail(std::int32_t reach) const;
    std::vector<std::int32_t> FindPatches(GridPoint low, GridPoint high) const;
    void FindKinds(const Dual::KindFinder& findKind, std::int32_t threadCount);
    Marks RefinePatch(std::int32_t patch, float tolerance) const;
    bool IsTooLarge(const GridTriangle& triangle, float tolerance) const;
    bool IsLitAlike(const GridTriangle& triangle) const;
    void MarkCell(GridPoint cell, std::uint8_t bits, bool hasBottom, Marks& marks) const;
    void MarkBorder(const FieldEdge& edge, Marks& marks) const;
    void MarkBorders(const GridTriangle& triangle, Marks& marks) const;
    void MarkThinCuts(std::int32_t patch, Marks& marks) const;
    void MarkNotches(std::int32_t patch, Marks& marks) const;
    void MarkThinCut(const ToolWays::Cutter& cutter, float thin, const AlignedBox::Vector& tip, Marks& marks) const;
    void KeepBorderTogether();

    bool IsFilled(GridPoint point) const { return m_borders.GetHeight(point) > 0; }
    bool HasMark(GridPoint nail, std::uint8_t mark) const { return (m_grid[nail] & mark) != 0; }
    bool IsInField(const GridTriangle& triangle) const;
    bool IsOnBorder(GridPoint a, GridPoint b) const;

    const qdvHeightField2d& m_field;
    GridPoint m_last;  ///< nail
    GridPoint m_first; ///< of the part
    GridPoint m_end;   ///< the last one of the part
    bool m_hasBordersBeyond = true;
    GridPart<Dual::SurfaceKind> m_kinds; ///< of the nails
    FieldBorders m_borders;
    const ToolWays* m_toolWays;
    qdvROAMPatchGrid m_grid;
};
} // namespace Verifier::Roam
