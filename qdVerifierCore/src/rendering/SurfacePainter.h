#pragma once

#include "qdVerifierCore/src/rendering/Picture.h"
#include "qdVerifierCore/src/rendering/qdvVertexDataVisualizer.h"
#include "qdVerifierGeom/TAlignedBox3.h"

namespace Verifier
{
class qdvWorkpiece;

/// Colours triangles, and cuts them into smaller ones where the colours change within them.
class SurfacePainter
{
public:
    using Point = cadcam::qdTPoint3d<float>;
    using Corners = std::array<Point, 3>;

    /// A fine part of the stock knows nothing of chunks and targets; the whole one does.
    SurfacePainter(const qdvWorkpiece& workpiece, const qdvWorkpiece& whole, const qdvVertexDataVisualizer& visualizer,
        const qdvVertexDataVisualizer::Sources& sources);

    void Paint(const Corners& corners, Picture& picture) const;

private:
    using Triangle = Picture::value_type;

    qdvVertexData FindData(const Point& place, const Point& faceNormal) const;
    PictureVertex MakeVertex(const Point& place, const Point& faceNormal) const;
    bool Split(const Triangle& triangle, const Point& normal, Picture& picture) const;
    bool IsShown(const Triangle& triangle, const Point& normal) const;

    const qdvWorkpiece& m_workpiece;
    const qdvWorkpiece& m_whole;
    const qdvVertexDataVisualizer& m_visualizer;
    const qdvVertexDataVisualizer::Sources& m_sources;
    float m_fine;
    float m_coarse;
    bool m_hidesInitialSurface;
    geom::TAlignedBox3<float> m_shownSpace;
};
} // namespace Verifier
