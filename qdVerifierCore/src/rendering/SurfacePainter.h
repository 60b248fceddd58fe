#pragma once

#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include "qdVerifierCore/src/rendering/SurfaceKinds.h"
#include "qdVerifierCore/src/rendering/qdvVertexDataVisualizer.h"
#include "qdVerifierCore/src/triangulation/FieldWalls.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <optional>

namespace Verifier
{
class CornerNormals;
class qdvWorkpiece;

/// A part of the picture with the lines over it.
struct PaintedSurface
{
    Picture triangles;
    PictureEdges::Edges edges;             ///< that run through triangles of the surface
    std::vector<PictureEdges::Side> sides; ///< of those triangles; there are edges where they don't fit together
};

/// Turns the triangles of a surface into those of its picture.
class SurfacePainter
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    /// A fine part of the stock knows nothing of chunks; the whole one does. Besides their colour, kinds may differ by
    /// the attributes that are requested.
    SurfacePainter(const qdvWorkpiece& workpiece, const qdvWorkpiece& whole, const qdvVertexDataVisualizer& visualizer,
        const qdvVertexDataVisualizer::Sources& sources, const VerifierUtil::RenderOptions& options,
        SurfaceKinds& kinds);

    /// Instead of what the visualizer says.
    void PaintAllIn(const qdvColorData& color) { m_color = color; }

    /// For surfaces that are made in kinds.
    Dual::SurfaceKind FindKind(const qdvVertexData& data, const Point& place) const;

    /// The surface may stray from the stock by the tolerance. Triangles of no special kind are cut into smaller ones
    /// where the surface within them changes its kind or bends sharply.
    void Paint(const Dual::Surface& surface, float tolerance, PaintedSurface& picture) const;

private:
    using Triangle = Picture::value_type;

    qdvVertexData FindData(const Point& place, const Point& faceNormal) const;
    void TakeFromWhole(qdvVertexData& data, const Point& place, const Point& normal) const;
    Dual::SurfaceKind FindKindOfData(const qdvVertexData& data, const Point& place) const;
    void SetKind(PictureVertex& vertex, Dual::SurfaceKind kind) const;
    PictureVertex MakeVertex(const Point& place, const Point& faceNormal) const;
    Point FindNormal(const Point& place, const Point& normal) const;
    Point FindWallNormal(const Point& corner, const Point& normal, Dual::SurfaceKind kind) const;
    void PaintWhole(const std::array<Point, 3>& corners, Dual::SurfaceKind kind, const CornerNormals& normals,
        std::size_t triangle, PaintedSurface& picture) const;
    void PaintWall(const std::array<Point, 3>& corners, const Point& normal, PaintedSurface& picture) const;
    void PaintSlope(const std::array<Point, 3>& corners, const Point& normal, PaintedSurface& picture) const;
    bool Split(const Triangle& triangle, const Point& normal, PaintedSurface& picture) const;
    bool IsRound(const PictureVertex& a, const PictureVertex& b) const;
    void Cut(const Triangle& triangle, int odd, PaintedSurface& picture) const;
    void AddSides(const Triangle& triangle, PaintedSurface& picture) const;
    bool IsShown(const Triangle& triangle, const Point& normal) const;
    bool IsShown(const qdvVertexData& data) const;

    const qdvWorkpiece& m_workpiece;
    const qdvWorkpiece& m_whole;
    const qdvVertexDataVisualizer& m_visualizer;
    const qdvVertexDataVisualizer::Sources& m_sources;
    VerifierUtil::RenderOptions m_options;
    SurfaceKinds& m_kinds;
    std::optional<qdvColorData> m_color; ///< of all, if there is one
    float m_fine;
    float m_coarse;
    std::optional<FieldWalls> m_walls; ///< of a height field
    bool m_hidesInitialSurface;
    geom::TAlignedBox3<float> m_shownSpace;
};
} // namespace Verifier
