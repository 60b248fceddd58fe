#pragma once

#include "qdVerifierCore/src/rendering/GetShownSpace.h"
#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include "qdVerifierCore/src/rendering/SurfaceKinds.h"
#include "qdVerifierCore/src/rendering/qdvVertexDataVisualizer.h"
#include "qdVerifierCore/src/triangulation/qdvSurfacePieces.h"

#include <atomic>

namespace Verifier
{
/// The settings that change pictures. They are read once for each picture, when this object is made.
struct PictureSettings
{
    geom::TAlignedBox3<float> space = GetShownSpace();
    bool hidesInitialSurface = qdDebugSettings::GetHideInitialSurface();
    bool isOnlyRefined = qdDebugSettings::GetShowOnlyRefined();
    bool showsFactors = qdDebugSettings::GetDebugRefine(); ///< shows refined parts in colours of their own
    PictureEdges edges{};

    friend bool operator==(const PictureSettings&, const PictureSettings&) = default;
};

/// All that decides how the picture of a stock looks.
struct PictureLook
{
    int quality; ///< as for `qdvTriangulator::GetTolerance`
    const VerifierUtil::RenderOptions& options;
    const qdvVertexDataVisualizer& visualizer;
    qdvVertexDataVisualizer::Sources sources;
    std::optional<qdvSurfacePieces::Reduction> reduction;
    int refineFactor; ///< for stocks that turn, see `CreateRotationalField`
    PictureSettings settings;
    geom::TAlignedBox3<float> section; ///< the part that is cut away; not valid if the stock is shown whole
    const ToolWays* toolWays;
};

struct PaintedSurface
{
    Picture triangles;
    std::vector<PictureEdges::Side> sides; ///< the sides of the triangles, from which `PictureEdges` finds the edges
};

/// Gives the triangles of a surface their colours, and the normals with which they are lit.
class SurfacePainter
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    /// `workpiece` is the stock or a fine part of it. `whole` is the whole stock, which alone knows chunks. Surfaces
    /// have different kinds if their colours differ, or attributes that the host has requested.
    SurfacePainter(
        const qdvWorkpiece& workpiece, const qdvWorkpiece& whole, const PictureLook& look, SurfaceKinds& kinds);

    /// Gives all triangles one colour, instead of what the visualizer says.
    void PaintAllIn(const qdvColorData& color) { m_color = color; }

    /// Returns the kind of the surface at a point, as a `Dual::KindFinder` does; `Dual::kHidden` if it isn't shown.
    Dual::SurfaceKind FindKind(const qdvVertexData& data, const Point& point) const;

    /// The surface may lie `tolerance` off the stock.
    PaintedSurface Paint(const Dual::Surface& surface, float tolerance) const;

    /// Whether a stroke lies in the round end of a groove, where the tool stopped. That has no lines, even if its
    /// triangles have edges. Only there a hollow edge rises along the tool that has cut both sides.
    bool IsInRoundEnd(const PictureEdges::Stroke& stroke) const;

private:
    Dual::SurfaceKind FindKindOfData(const qdvVertexData& data, const Point& point) const;
    PictureEdges::Side MakeSide(PictureVertex a, PictureVertex b) const;

    const qdvWorkpiece& m_workpiece;
    const qdvWorkpiece& m_whole;
    const PictureLook& m_look;
    VerifierUtil::RenderOptions m_options;
    SurfaceKinds& m_kinds;
    static inline std::atomic<std::uint64_t> s_last = 0;
    std::uint64_t m_number = ++s_last;   ///< no other painter has or had it
    std::optional<qdvColorData> m_color; ///< the colour of all triangles, if `PaintAllIn` has set one
};
} // namespace Verifier
