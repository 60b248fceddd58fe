#pragma once

#include "qdVerifierCore/src/rendering/StockPicture.h"

#include <functional>

/// Pictures that planes cut open.
namespace Verifier::OpenGLOutput
{
/// A plane that cuts the picture open.
struct SectionPlane
{
    cadcam::qdTPoint3d<float> normal; ///< to the side that stays visible
    float distance = 0;               ///< of the plane from the origin, against the normal
    bool isEnabled = false;

    /// Whether a place isn't cut away by this plane.
    bool Shows(const cadcam::qdTPoint3d<float>& place) const { return Dot(Normalized(normal), place) + distance >= 0; }

    /// The other side of the same plane.
    SectionPlane GetReversed() const { return {normal * -1.0f, -distance, isEnabled}; }

    bool operator==(const SectionPlane&) const = default;
};

struct Section
{
    std::array<SectionPlane, 2> planes{{{{0, -1, 0}}, {{0, 0, -1}}}};
    qdvColorData color = qdvColorData::FromFloats(0.9f, 0.2f, 0.2f, 0.5f); ///< of the cut material
    bool hasCaps = true; ///< whether cuts are filled; else one looks into the hollow surface
    bool isWedge = true; ///< whether two planes take away only what lies behind both

    /// Whether a place isn't cut away.
    bool Shows(const cadcam::qdTPoint3d<float>& place) const;
};

using SurfaceDrawer = std::function<void()>;

/// Draws something cut off by the planes: once, or twice if they leave a wedge open.
void DrawInSection(const Section& section, const SurfaceDrawer& draw);

/// Draws a closed surface in a box, cut open by the enabled planes. The host's stencil buffer serves to fill the cuts.
void DrawSection(const Section& section, const geom::TAlignedBox3<float>& box, const SurfaceDrawer& draw);

/// Draws only the sides of the triangles, without light, and in black when the surface is drawn, too.
void DrawWires(const StockPicture& picture, const Section& section, bool isSurfaceDrawn);
} // namespace Verifier::OpenGLOutput
