#pragma once

#include "qdVerifierCore/src/triangulation/colors/JoinFaces.h"
#include "qdVerifierCore/src/triangulation/fields/FieldCell.h"
#include "qdVerifierCore/src/triangulation/fields/FieldLines.h"
#include "qdVerifierCore/src/triangulation/fields/qdvROAMPatchGrid.h"
#include "qdVerifierCore/src/workpiece/FindSmoothNormal.h"
#include "qdVerifierGeom/OrderedBoxes.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <algorithm>

namespace Verifier::Roam
{
/// The closed surface of a height field: its top, its flat bottom and the walls between them. It is made in three
/// steps:
/// 1. `qdvROAMPatchGrid` divides the grid into triangles whose corners are nails. They are large where the field is
///    flat.
/// 2. Between neighbouring nails with a wall, an edge or two colours between them, a border is marked.
/// 3. Cells with borders get their triangles from `FieldLines`, the others are simply two triangles or a part of larger
///    ones.
class qdvROAMTerrain
{
public:
    using AlignedBox = geom::TAlignedBox3<float>;

    /// No nail ends farther than twice the tolerance from the triangles around it. The field must not change as long as
    /// the terrain exists.
    /// - `part`: only patches in this part of space may be asked for, which saves time.
    /// - `findKind`: if given, each triangle of the top shows one kind.
    /// - `toolWays`: if given, the moves tell how the surface runs between the nails.
    /// - `known`: what an earlier terrain has found of the patches. It must hold outside of `changed`, and is brought
    ///   up to date.
    qdvROAMTerrain(const qdvHeightField2d& field, float tolerance, std::int32_t threadCount, const AlignedBox& part,
        const Dual::KindFinder& findKind = {}, const ToolWays* toolWays = nullptr,
        qdvROAMPatchGrid::KnownPatches* known = nullptr, const AlignedBox& changed = {});

    /// The surface comes in patches, which several threads may ask for. `GetLines` returns a store for borders between
    /// nails; use the same one for all questions about a patch.
    std::int32_t GetPatchCount() const { return m_grid.GetPatchCount(); }
    FieldLines GetLines() const;
    void ForEachTriangle(std::int32_t patch, FieldLines& lines, const FieldTriangleHandler& handle) const;

    /// Hands out the seams on the border of a patch that belong to cells beyond it.
    void ForEachSeamBeside(std::int32_t patch, FieldLines& lines, const FieldTriangleHandler& handle) const;

    /// Leaves out borders beyond the part, since they take the most time.
    void LeaveOutBorders() { m_hasBordersBeyond = false; }

    std::vector<std::int32_t> FindPatches() const { return FindPatches(m_first, m_end); }

    /// The first and the last one around the cells of a patch.
    std::pair<GridPoint, GridPoint> GetNails(std::int32_t patch) const
    {
        const GridPoint first = m_grid.GetFirstPoint(patch);
        return {first, first + GridPoint{1, 1} * qdvROAMPatchGrid::kPatchSize};
    }

    /// The corners of all triangles in the part lie at nails from the first to the last one, or between these.
    GridPoint GetFirstNail() const { return GetFirstNail(qdvROAMPatchGrid::kPatchSize); }
    GridPoint GetLastNail() const { return GetLastNail(qdvROAMPatchGrid::kPatchSize); }

    const FieldBorders& GetBorders() const { return m_borders; }
    bool IsOnSide(GridPoint nail) const
    {
        return nail.x == 0 || nail.y == 0 || nail.x == m_last.x || nail.y == m_last.y;
    }

    /// The space around a patch outside of which no nail changes its triangles, unless `GetDivision` changes, too.
    AlignedBox GetSpace(std::int32_t patch) const;
    static constexpr std::int32_t kNear = kReachOfLight; ///< the triangles themselves depend on nearer nails
    /// The same where borders are followed past the nails around.
    static constexpr std::int32_t kSight = WallPassage::kSight + 6;

    /// A number that changes when the triangles of a patch lie otherwise or show something else. It is odd if borders
    /// are followed. Nails up to `kReachOfDivision` away can change it: those of the patches around, and of the faces
    /// there.
    std::uint64_t GetDivision(std::int32_t patch, bool isFollowed) const;
    static constexpr std::int32_t kReachOfDivision = qdvROAMPatchGrid::kPatchSize + 1 + kReachOfFaces;

private:
    using Marks = qdvROAMPatchGrid::Marks;

    /// What is known of a nail. `kBorderAlongX` is a border between the nail and the next one along X. A cell has its
    /// marks at its first nail.
    enum Mark : std::uint8_t
    {
        kBorderAlongX = 1,
        kBorderAlongY = 2,
        kCellWithBorders = 4,
        kCellWithCut = 8,  ///< with a cut that none of its nails has met
        kKnownAlongX = 16, ///< it is known whether there is a border
        kKnownAlongY = 32,
        kTop = 64, ///< the nail is a corner of triangles
        kBottom = 128
    };

    /// Nails with a lower one beside them, and the space from where each of them ends down to there.
    struct Slopes
    {
        std::vector<GridPoint> nails;
        OrderedBoxes falls;
    };

    GridPoint FindNail(const AlignedBox::Vector& place) const;
    bool IsInPart(GridPoint cell) const;
    bool HasHiddenCut(GridPoint cell, const FieldLines::Around& lines) const;
    GridPoint GetFirstNail(std::int32_t reach) const;
    GridPoint GetLastNail(std::int32_t reach) const;
    std::vector<std::int32_t> FindPatches(GridPoint low, GridPoint high) const;
    void FindKinds(const Dual::KindFinder& findKind, std::int32_t threadCount);
    Marks RefinePatch(std::int32_t patch, float tolerance) const;
    bool IsTooLarge(const GridTriangle& triangle, float tolerance) const;
    void MarkCell(GridPoint cell, std::uint8_t bits, bool hasBottom, Marks& marks) const;
    void MarkBorder(const FieldEdge& edge, Marks& marks) const;
    void MarkBorders(const GridTriangle& triangle, Marks& marks) const;
    void MarkThinCuts(std::int32_t patch, Marks& marks) const;
    Slopes FindSlopes(std::int32_t patch) const;
    void MarkNotches(std::int32_t patch, Marks& marks) const;
    void MarkNotch(const ToolWays::Cutter& cutter, const ToolWays::Piece& piece, GridPoint nail, Marks& marks) const;
    void MarkThinCut(const ToolWays::Cutter& cutter, float thin, const AlignedBox::Vector& tip, Marks& marks) const;
    void KeepBorderTogether();

    bool IsFilled(GridPoint point) const { return m_borders.GetHeight(point) > 0; }
    bool HasMark(GridPoint nail, std::uint8_t mark) const { return (m_grid[nail] & mark) != 0; }

    /// Corners beyond the field stand for its last nails, so that triangles needn't become small there.
    GridPoint Fit(GridPoint point) const { return {std::min(point.x, m_last.x), std::min(point.y, m_last.y)}; }
    GridTriangle Fit(const GridTriangle& t) const { return {Fit(t.start), Fit(t.end), Fit(t.apex)}; }

    /// A little more than from a nail to the next one.
    float GetWayBeside() const { return 1.001f * std::max(m_field.GetAxisX().spacing, m_field.GetAxisY().spacing); }

    /// Whether anything is left of a triangle then.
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
