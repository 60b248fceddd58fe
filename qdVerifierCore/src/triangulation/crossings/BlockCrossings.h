#pragma once

#include "qdVerifierCore/src/triangulation/crossings/PlaceSet.h"
#include "qdVerifierCore/src/triangulation/crossings/SharpNails.h"
#include "qdVerifierCore/src/triangulation/crossings/UprightNails.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <optional>
#include <vector>

namespace Verifier::Dual
{
struct EdgeHit;
struct GridShare;
class BoardReader;
class UprightSides;

using Vector = cadcam::qdTPoint3d<float>;

/// The least cosine between normals of one smooth surface; at ridges between passes they turn less.
constexpr float kSmooth = 0.9f;

/// A place where the surface passes through an edge of the grid, which runs from one grid point to the next.
struct Crossing
{
    static constexpr std::uint32_t kNone = 0xFFFFFFFF;

    Vector position;
    Vector normal{};                     ///< out of the material; of length 0 when no nail tells it
    std::uint32_t next = kNone;          ///< the crossing above it on the same edge
    bool isExit = false;                 ///< the material lies below it
    const qdvVertexData* data = nullptr; ///< of the nail

    /// Its normal. Where no nail tells it, the surface is taken to lie across the edge, which runs along that axis.
    Vector GetNormal(int axis) const
    {
        Vector known = normal;
        if (known == Vector())
            known[axis] = isExit ? 1.0f : -1.0f;
        return known;
    }

    /// The height of the plane that touches the surface at this crossing, at another place.
    float GetHeight(const Vector& place) const
    {
        return position.z - (normal.x * (place.x - position.x) + normal.y * (place.y - position.y)) / normal.z;
    }
};

/// A crossing, seen from one of the four cells (or from one of the four cell faces) around its edge.
struct CrossingCorner
{
    std::uint32_t crossing;
    int place; ///< which of the four it is, counter-clockwise around the edge
};

/// Where the surface crosses the edges of the grid in one block, worked out from the nails in three steps:
/// 1. Each board says which grid points lie in material, see `BoardReader`. Where nails disagree that meet in a point,
///    they vote.
/// 2. Each end of a nail is a crossing on the edge along which the nail runs there.
/// 3. Crossings that contradict the grid points are dropped, and missing ones are added.
///
/// So along each edge, crossings lead out of the stock and into it by turns. That alone makes the surface through them
/// closed, whatever the nails hold. An edge is named by its axis and its lower grid point.
class BlockCrossings
{
public:
    /// `firstPoint` is the lowest grid point of the block, and `size` counts its grid points along each axis. The block
    /// may reach beyond the grid, where there is no material. `ofPicture` is given for pictures only.
    BlockCrossings(const qdvExtFieldWorkpiece& stock, const Place& firstPoint, SweptPlaces* ofPicture = nullptr,
        const GridShare* share = nullptr, const Place& size = kWholeBlock);

    const qdvExtFieldWorkpiece& GetStock() const { return m_stock; }
    const Place& GetFirstPoint() const { return m_first; }
    Place GetLastCell() const { return m_size - Place{2, 2, 2}; } ///< the first one is 0

    /// Whether the crossings come from nails that `SharpNails` has corrected, as they do for pictures of a single grid.
    bool HasSharpNails() const { return m_sharpNails.has_value(); }

    /// The axis of the spindle if a picture shows a bar around it, else -1.
    int GetSpindle() const { return m_spindle; }

    /// Whether there may be a thread around the spindle; only known for pictures.
    bool MayHaveThread() const { return m_sharpNails && m_sharpNails->MayHaveThread(); }

    const PlaceSet& GetInside() const { return m_inside; }
    bool IsInside(const Place& point) const { return m_inside.Contains(point); }

    Vector GetPosition(const Place& p) const { return {m_lines[0][p[0]], m_lines[1][p[1]], m_lines[2][p[2]]}; }

    /// The box between two grid points, cut off at the workspace: outside of that nothing can be.
    geom::TAlignedBox3<float> GetBox(const Place& low, const Place& high) const;

    /// The same box, a little smaller. It is for cells and faces that get several vertices: on its sides, some of them
    /// could coincide with those of the next cell.
    geom::TAlignedBox3<float> GetInnerBox(const Place& low, const Place& high) const;

    /// The grid in which the surface is made. A stock that only has upright nails gets grid lines across them, too, at
    /// heights where surfaces seldom are.
    static std::array<qdvWorkpiece::Scaling, 3> GetAxes(const qdvExtFieldWorkpiece& stock);

    /// Which corners of a cell lie in material: a bit for each, in the order of x, y and z.
    unsigned GetCorners(const Place& cell) const
    {
        const auto getPair = [&](int y, int z) { return m_inside.GetRow(cell[1] + y, cell[2] + z) >> cell[0] & 3; };
        return getPair(0, 0) | getPair(1, 0) << 2 | getPair(0, 1) << 4 | getPair(1, 1) << 6;
    }

    /// Which cells of a row along x have an edge that the surface crosses.
    PlaceSet::Row FindCrossedCells(std::int32_t y, std::int32_t z) const;

    /// Where nails around the block were asked, see `BlockSurface::sight`.
    geom::TAlignedBox3<float> GetSight() const
    {
        if (m_uprightNails)
            return m_uprightNails->GetSight();
        return m_sharpNails ? m_sharpNails->GetSight() : geom::TAlignedBox3<float>();
    }

    /// Whether an edge of any cell is crossed more than once.
    bool HasThinParts() const { return !m_cellsWithThinParts.IsEmpty(); }

    /// Whether an edge of the cell is crossed more than once.
    bool HasThinPart(const Place& cell) const { return m_cellsWithThinParts.Contains(cell); }

    /// The lowest crossing of an edge, or `kNone`.
    std::uint32_t FindCrossing(int axis, const Place& edge) const
    {
        return m_crossedEdges[axis].Contains(edge) ? m_crossedEdges[axis].GetNumber(edge) : Crossing::kNone;
    }
    const PlaceSet& GetCrossedEdges(int axis) const { return m_crossedEdges[axis]; }

    /// Calls `use(axis, edge)`.
    template <class Use>
    void ForEachCrossedEdge(const Use& use) const
    {
        for (int axis = 0; axis < 3; ++axis)
            for (std::int32_t z = 0; z < PlaceSet::kSide; ++z)
                for (std::int32_t y = 0; y < PlaceSet::kSide; ++y)
                    ForEachPlace(m_crossedEdges[axis].GetRow(y, z), [&](std::int32_t x) { use(axis, Place{x, y, z}); });
    }
    const std::vector<Crossing>& GetCrossings() const { return m_crossings; }
    const Crossing& operator[](std::uint32_t crossing) const { return m_crossings[crossing]; }
    const Crossing& operator[](const CrossingCorner& corner) const { return m_crossings[corner.crossing]; }

private:
    geom::TAlignedBox3<float> GetBox(const Place& low, const Place& high, const Vector& margins) const;

    static PlaceSet::Row Vote(const std::vector<BoardReader>& boards, std::int32_t y, std::int32_t z);
    void MakeAgree(std::vector<EdgeHit>& hits);
    bool HasWirePassed(int axis, const Place& edge) const;
    void AddGrooves(const std::vector<BoardReader>& boards, const SweptPlaces& swept, std::vector<EdgeHit>& hits);
    void AddMissing(const std::vector<BoardReader>& boards, SweptPlaces* ofPicture, std::vector<EdgeHit>& hits);
    void AddSheets(UprightSides& sides, std::vector<EdgeHit>& hits);
    Crossing FindMissing(int axis, const Place& edge, const std::vector<BoardReader>& boards) const;
    void SetCrossings(const std::vector<EdgeHit>& hits);
    void MarkThinPart(int axis, const Place& edge);

    const qdvExtFieldWorkpiece& m_stock;
    std::array<qdvWorkpiece::Scaling, 3> m_axes;
    std::array<std::array<float, PlaceSet::kSide + 1>, 3> m_lines; ///< where the lines of the grid lie along each axis
    Place m_first;                                                 ///< grid point
    Place m_size;
    std::optional<UprightNails> m_uprightNails; ///< if the stock has no others; crossings point to their data
    std::optional<SharpNails> m_sharpNails;     ///< for pictures; crossings point to their data, too
    int m_spindle = -1;
    PlaceSet m_inside;
    std::array<PlaceSet, 3> m_crossedEdges; ///< by the axis along which they run
    PlaceSet m_cellsWithThinParts;
    std::vector<Crossing> m_crossings;
};
} // namespace Verifier::Dual
