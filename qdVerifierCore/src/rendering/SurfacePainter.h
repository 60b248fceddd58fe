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

/// A part of the picture with the lines over it.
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

    /// `workpiece` is the stock or a fine part of it. `whole` is the whole stock, which alone knows chunks. Two places
    /// have different kinds if their colours differ, or attributes that the host has requested.
    SurfacePainter(
        const qdvWorkpiece& workpiece, const qdvWorkpiece& whole, const PictureLook& look, SurfaceKinds& kinds);

    /// Gives all triangles one colour, instead of what the visualizer says.
    void PaintAllIn(const qdvColorData& color) { m_color = color; }

    /// Returns what a place shows, as a `Dual::KindFinder` does. Hidden places get `Dual::kHidden`.
    Dual::SurfaceKind FindKind(const qdvVertexData& data, const Point& place) const;

    /// Adds the triangles of a surface to the picture. `tolerance` is how far the surface may lie from the stock.
    void Paint(const Dual::Surface& surface, float tolerance, PaintedSurface& picture) const;

    /// Whether a stroke lies in the round end of a cut, where the tool stopped. However few nails meet that end, it is
    /// round and gets no line. Other hollow edges can't run up between sides that one tool has left.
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
    static inline std::atomic<std::uint64_t> s_last = 0;
    std::uint64_t m_number = ++s_last;   ///< no other painter has or had it
    std::optional<qdvColorData> m_color; ///< the colour of all triangles, if `PaintAllIn` has set one
};
} // namespace Verifier
