#pragma once

#include "qdVerifierCore/src/rendering/VisibleLines.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <functional>
#include <source_location>

/// Drawing into the host's current OpenGL context, with its view and its lights, while an `OpenGLStateGuard` lives.
namespace Verifier::OpenGLOutput
{
/// Throws when the current context has a core profile, where hosts can set neither a view nor lights. Takes errors like
/// `CheckErrors`.
void RequireView();

/// Takes the errors that the context has gathered, and logs the first one. With the setting ThrowGlError it throws.
void CheckErrors(const std::source_location& place = std::source_location::current());

/// Whether the host mixes what it draws with what lies behind.
bool IsBlending();

/// Opaque things come first and hide what lies behind; then translucent ones, which hide nothing.
void BeginPass(bool isOpaque);

/// Whether each triangle has one colour, or light runs smoothly over all of them.
void SetShading(bool isFlat);

/// Where faces of several bodies coincide, that of the first layer is seen. Tools have a layer for each of their parts.
enum class Layer : std::uint8_t
{
    Flute,
    Shaft,
    Arbor,
    Holder,
    Stock,
    Others
};

/// Draws a body of one colour. Translucent ones are seen through even if the host doesn't blend.
void Draw(const Picture& picture, const MATH::Frame<float>& placement = {}, Layer layer = Layer::Others);

void DrawTriangles(const Picture& triangles);
void DrawSurface(const StockPicture& picture);

/// Draws the triangles from back to front, as a translucent surface needs it.
void DrawFromBackToFront(const StockPicture& picture);

/// A plane that cuts the picture open.
struct SectionPlane
{
    cadcam::qdTPoint3d<float> normal; ///< to the side that stays visible
    float distance = 0;               ///< of the plane from the origin, against the normal
    bool isEnabled = false;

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
};

/// Draws the lines on surfaces, cut off by the same planes. Faces are drawn a little deeper than they are, so that the
/// lines on them are seen, and none behind. What the host has drawn before hides them, too. Keeps its memory for the
/// next picture.
class EdgeDrawer
{
public:
    /// `isSolid`: see `VisibleLines::Find`.
    void Draw(const StockPicture& picture, qdvColorData color, const Section& section, bool isSolid);

private:
    void Look(const StockPicture& picture);
    void FindCorners(const StockPicture& picture, const qdvColorData& color, bool isSolid, float lineWidth);

    Sight m_sight{}; ///< of all edges
    VisibleLines m_lines;
    std::array<std::vector<PictureVertex>, 2>
        m_corners; ///< of lines whose depths are tested, and of those that are surely seen
};

using SurfaceDrawer = std::function<void()>;

/// Draws a closed surface in a box, cut open by the enabled planes. The host's stencil buffer serves to fill the cuts.
void DrawSection(const Section& section, const geom::TAlignedBox3<float>& box, const SurfaceDrawer& draw);

/// Draws only the sides of the triangles, without light, and in black when the surface is drawn, too.
void DrawWires(const StockPicture& picture, const Section& section, bool isSurfaceDrawn);
} // namespace Verifier::OpenGLOutput
