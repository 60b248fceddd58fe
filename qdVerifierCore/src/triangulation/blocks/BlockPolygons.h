#pragma once

#include "qdVerifierCore/src/triangulation/blocks/BlockSurface.h"
#include "qdVerifierCore/src/triangulation/cells/CellPatches.h"
#include "qdVerifierCore/src/triangulation/colors/CrossingKinds.h"
#include "qdVerifierCore/src/triangulation/moves/SweptCorners.h"

#include <array>
#include <map>
#include <span>
#include <utility>
#include <vector>

namespace Verifier::Dual
{
/// The polygons of a block, one around each crossing. First, all cells around its edge tell their vertices; then the
/// polygon becomes triangles. Where the cells beside a face have several vertices, more triangles close the gap.
class BlockPolygons
{
public:
    /// Adds vertices and triangles to `surface`. `share` is null if there is only one grid. All arguments must outlive
    /// this object.
    BlockPolygons(const BlockCrossings& crossings, const CrossingKinds& kinds, const SurfaceTolerance& tolerance,
        const GridShare* share, BlockSurface& surface);

    /// The vertex of one of the four cells around a crossing.
    std::uint32_t& operator[](const CrossingCorner& corner)
    {
        return m_polygons[corner.crossing].corners[corner.place];
    }

    /// Adds the vertex of a cell that has only this patch.
    void AddVertex(std::span<const CrossingCorner> patch, const Vector& vertex)
    {
        for (const CrossingCorner& corner : patch)
            (*this)[corner] = static_cast<std::uint32_t>(m_surface.vertices.size());
        m_surface.vertices.push_back(vertex);
    }

    /// Adds a vertex for each upright nail of a cell, and the surface between.
    void AddVertices(const Place& cell, std::span<const CrossingCorner> nails, const SweptCorners& corners);

    /// Adds all vertices of a cell with one patch or more.
    void AddVertices(const Place& cell, std::span<const Patch> patches);

    /// Adds all vertices of a cell where grids meet.
    void AddBorderVertices(const Place& cell);

    /// Calls `use(vertex, next)` for the vertices on both sides of each strip that is narrower than its cell.
    template <class Use>
    void ForEachStrip(const Use& use) const
    {
        for (const auto& [vertex, kind] : m_strips)
            use(vertex, vertex + 1);
    }

    /// Adds the triangles, once all cells have their vertices.
    void AddTriangles();

private:
    /// The corners of a polygon counter-clockwise around its edge, and vertices on the faces between the cells.
    struct Polygon
    {
        std::array<std::uint32_t, 4> corners{Crossing::kNone, Crossing::kNone, Crossing::kNone, Crossing::kNone};
        std::array<std::uint32_t, 4> between{Crossing::kNone, Crossing::kNone, Crossing::kNone, Crossing::kNone};
        bool isOfLine = false; ///< then it knows its normal better than the nail
    };
    using Line = std::array<Vector, 2>;

    /// Whether this block has the polygons around an edge, or those that meet in a face.
    bool Owns(const Place& place) const;
    void AddGap(int normalAxis, const Place& face, SurfaceKind kind);
    std::uint32_t AddVertexNear(const Crossing& end, const Vector& place);
    void AddPolygons(int axis, const Place& edge);
    Vector FindNormal(int axis, std::uint32_t crossing) const;
    void AddPolygon(std::uint32_t crossing, const Vector& place, const Line* edge, const Vector& normal);
    bool AddQuad(
        const Line& edge, std::array<std::uint32_t, 4> corners, bool isExit, const Vector& normal, SurfaceKind kind);
    bool StaysAround(const Line& edge, const std::array<std::uint32_t, 4>& corners) const;
    void AddTriangle(const std::array<std::uint32_t, 3>& corners, const Vector& normal, SurfaceKind kind);
    void CloseGap(int normalAxis, const Place& face, SurfaceKind kind);
    std::pair<std::uint32_t, SurfaceKind> GetNextOnOutline(
        std::uint32_t from, std::uint32_t to, SurfaceKind kind) const;

    const BlockCrossings& m_crossings;
    const CrossingKinds& m_kinds;
    const SurfaceTolerance& m_tolerance;
    const GridShare* m_share;
    std::array<qdvWorkpiece::Scaling, 3> m_axes;
    BlockSurface& m_surface;
    std::vector<Polygon> m_polygons; ///< by crossing
    /// Faces where polygons of a patch have different vertices, with the axis across, and what shows between these.
    std::map<std::pair<int, Place>, SurfaceKind> m_gaps;
    std::map<std::uint32_t, SurfaceKind> m_strips; ///< from a vertex on an outline to the next one
};
} // namespace Verifier::Dual
