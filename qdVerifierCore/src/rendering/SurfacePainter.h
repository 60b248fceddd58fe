#pragma once

#include "qdVerifierCore/src/rendering/GetShownSpace.h"
#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include "qdVerifierCore/src/rendering/SurfaceKinds.h"
#include "qdVerifierCore/src/rendering/qdvVertexDataVisualizer.h"
#include "qdVerifierCore/src/triangulation/qdvSurfacePieces.h"

namespace Verifier
{
/// The settings that change pictures. They are read when this is made, once for all that is drawn.
struct PictureSettings
{
    geom::TAlignedBox3<float> space = GetShownSpace();
    bool hidesInitialSurface = qdDebugSettings::GetHideInitialSurface();
    bool isOnlyRefined = qdDebugSettings::GetShowOnlyRefined();
    bool showsFactors = qdDebugSettings::GetDebugRefine(); ///< of refined parts
    PictureEdges edges{};

    friend bool operator==(const PictureSettings&, const PictureSettings&) = default;
};

/// How the host wants its picture.
struct PictureLook
{
    int quality; ///< that of triangulators
    const VerifierUtil::RenderOptions& options;
    const qdvVertexDataVisualizer& visualizer;
    qdvVertexDataVisualizer::Sources sources;
    std::optional<qdvSurfacePieces::Reduction> reduction;
    int refineFactor; ///< of turning stocks, see `CreateRotationalField`
    PictureSettings settings;
    geom::TAlignedBox3<float> section; ///< that it leaves out; see `GetTurningSection`
    const ToolWays* toolWays;
};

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
    SurfacePainter(
        const qdvWorkpiece& workpiece, const qdvWorkpiece& whole, const PictureLook& look, SurfaceKinds& kinds);

    /// Instead of what the visualizer says.
    void PaintAllIn(const qdvColorData& color) { m_color = color; }

    /// For surfaces that are made in kinds.
    Dual::SurfaceKind FindKind(const qdvVertexData& data, const Point& place) const;

    /// The surface may stray from the stock by the tolerance.
    void Paint(const Dual::Surface& surface, float tolerance, PaintedSurface& picture) const;

    /// Whether a stroke lies in what a tool has left around itself where its way ends, which is round however few nails
    /// meet it. Where cuts meet the stock sticks out, so no other hollow edge runs up between sides of one tool.
    bool IsInRoundEnd(const PictureEdges::Stroke& stroke) const;

private:
    using Triangle = Picture::value_type;

    Dual::SurfaceKind FindKindOfData(const qdvVertexData& data, const Point& place) const;
    PictureEdges::Side MakeSide(PictureVertex a, PictureVertex b) const;
    bool IsShown(const qdvVertexData& data) const;

    const qdvWorkpiece& m_workpiece;
    const qdvWorkpiece& m_whole;
    const PictureLook& m_look;
    VerifierUtil::RenderOptions m_options;
    SurfaceKinds& m_kinds;
    std::optional<qdvColorData> m_color; ///< of all, if there is one
};
} // namespace Verifier
