#pragma once

#include "qdVerifierCore/src/triangulation/RegionCrossings.h"

namespace Verifier::Dual
{
/// The surface of the stock in a block of the grid, as triangles that close up with those of the blocks around it.
///
/// Each patch of surface in a cell becomes a vertex, where the planes of its crossings meet, so that the edges and
/// corners of the part stay sharp. Each crossing becomes a polygon between the vertices of the four cells around its
/// edge. Two polygons meet wherever the surface passes from one cell to the next, and nowhere else: that makes it
/// closed, whatever the crossings are.
class RegionSurface
{
public:
    /// Cells a side. A block reads one more below them: its own polygons have vertices there.
    static constexpr std::int32_t kCells = PlaceSet::kSide - 2;

    struct Triangle
    {
        std::array<std::uint32_t, 3> corners; ///< counter-clockwise, seen from outside
        Vector normal;                        ///< of the surface where its nail passes through
    };

    /// Vertices of a cell at the border of a block. The blocks that know the cell list the same ones.
    struct SharedVertices
    {
        Place cell;
        std::uint32_t first;
        std::uint32_t count;
    };

    /// The place is that of the lowest of the block's own cells in the grid.
    RegionSurface(const qdvExtFieldWorkpiece& stock, const Place& firstCell);

    const std::vector<Vector>& GetVertices() const { return m_vertices; }
    const std::vector<Triangle>& GetTriangles() const { return m_triangles; }
    const std::vector<SharedVertices>& GetSharedVertices() const { return m_sharedVertices; }

private:
    /// Around a crossing, counter-clockwise along its edge's axis.
    struct Polygon
    {
        std::array<std::uint32_t, 4> corners;
        std::array<std::uint32_t, 4> between{Crossing::kNone, Crossing::kNone, Crossing::kNone, Crossing::kNone};
    };

    void AddVertices(const Place& cell);
    void AddPatch(const Place& cell, unsigned corners);
    void AddPatches(const Place& cell);
    void AddFaceVertices(int normalAxis, const Place& face);
    std::uint32_t AddVertex(const Vector& position);
    geom::TAlignedBox3<float> GetBox(const Place& low, const Place& high) const;

    void AddPolygons(int axis, const Place& edge);
    void AddPolygon(std::uint32_t crossing, bool isAlone, const Vector& normal);
    void AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c, const Vector& normal);

    std::array<qdvWorkpiece::Scaling, 3> m_axes;
    Place m_firstPoint;
    RegionCrossings m_crossings;
    std::vector<Polygon> m_polygons; ///< by crossing
    std::vector<Vector> m_vertices;
    std::vector<Triangle> m_triangles;
    std::vector<SharedVertices> m_sharedVertices;
};
} // namespace Verifier::Dual
