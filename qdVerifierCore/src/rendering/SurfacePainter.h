#pragma once

#include "qdVerifierCore/src/rendering/Picture.h"
#include "qdVerifierCore/src/rendering/SurfaceKinds.h"
#include "qdVerifierCore/src/rendering/qdvVertexDataVisualizer.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierGeom/TAlignedBox3.h"

namespace Verifier
{
class qdvWorkpiece;

/// Turns the triangles of a surface into those of its picture.
class SurfacePainter
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    /// A fine part of the stock knows nothing of chunks and targets; the whole one does. Besides their colour, kinds
    /// may differ by the attributes that are requested.
    SurfacePainter(const qdvWorkpiece& workpiece, const qdvWorkpiece& whole, const qdvVertexDataVisualizer& visualizer,
        const qdvVertexDataVisualizer::Sources& sources, const VerifierUtil::RenderOptions& options,
        SurfaceKinds& kinds);

    /// For surfaces that are made in kinds.
    Dual::SurfaceKind FindKind(const qdvVertexData& data, const Point& place) const;

    /// A triangle of no special kind is cut into smaller ones where the kinds change within it.
    void Paint(const qdvTriangulator::Triangle& triangle, Picture& picture) const;

private:
    using Triangle = Picture::value_type;

    qdvVertexData FindData(const Point& place, const Point& faceNormal) const;
    void TakeFromWhole(qdvVertexData& data, const Point& place, const Point& normal) const;
    Dual::SurfaceKind FindKindOfData(const qdvVertexData& data, const Point& place) const;
    PictureVertex MakeVertex(const Point& place, const Point& faceNormal) const;
    bool Split(const Triangle& triangle, const Point& normal, Picture& picture) const;
    bool IsShown(const Triangle& triangle, const Point& normal) const;
    bool IsShown(const qdvVertexData& data) const;

    const qdvWorkpiece& m_workpiece;
    const qdvWorkpiece& m_whole;
    const qdvVertexDataVisualizer& m_visualizer;
    const qdvVertexDataVisualizer::Sources& m_sources;
    VerifierUtil::RenderOptions m_options;
    SurfaceKinds& m_kinds;
    float m_fine;
    float m_coarse;
    bool m_hidesInitialSurface;
    geom::TAlignedBox3<float> m_shownSpace;
};
} // namespace Verifier
