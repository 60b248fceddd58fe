#pragma once

#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include "qdVerifierCore/src/rendering/SurfaceKinds.h"
#include "qdVerifierCore/src/rendering/qdvVertexDataVisualizer.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <optional>

namespace Verifier
{
class qdvWorkpiece;

/// A part of the picture with the lines over it.
struct PaintedSurface
{
    Picture triangles;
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

    /// The surface may stray from the stock by the tolerance.
    void Paint(const Dual::Surface& surface, float tolerance, PaintedSurface& picture) const;

private:
    using Triangle = Picture::value_type;

    void TakeFromWhole(qdvVertexData& data, const Point& place, const Point& normal) const;
    Dual::SurfaceKind FindKindOfData(const qdvVertexData& data, const Point& place) const;
    PictureEdges::Side MakeSide(PictureVertex a, PictureVertex b) const;
    bool IsShown(const qdvVertexData& data) const;

    const qdvWorkpiece& m_workpiece;
    const qdvWorkpiece& m_whole;
    const qdvVertexDataVisualizer& m_visualizer;
    const qdvVertexDataVisualizer::Sources& m_sources;
    VerifierUtil::RenderOptions m_options;
    SurfaceKinds& m_kinds;
    std::optional<qdvColorData> m_color; ///< of all, if there is one
    bool m_hidesInitialSurface;
    geom::TAlignedBox3<float> m_shownSpace;
};
} // namespace Verifier
