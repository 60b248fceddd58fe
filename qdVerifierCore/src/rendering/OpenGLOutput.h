#pragma once

#include "platform/qdOpenGLContext.h"
#include "qdVerifierCore/src/rendering/VisibleLines.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <functional>
#include <optional>
#include <source_location>

/// Drawing into the host's current OpenGL context, with its view and its lights, while an `OpenGLStateGuard` lives.
namespace Verifier::OpenGLOutput
{
/// Whence a picture was seen.
struct View
{
    std::array<double, 16> model{};
    std::array<double, 16> projection{};
    std::array<int, 4> viewport{};
    platform::OpenGLContext context; ///< of the window; whoever looks at it again works there
};
View GetCurrentView();

/// Throws when the current context has a core profile, where hosts can set neither a view nor lights. Takes errors like
/// `CheckErrors`.
void RequireView();

/// Takes the errors that the context has gathered, and logs the first one. With the setting ThrowGlError it throws.
void CheckErrors(const std::source_location& place = std::source_location::current());

/// A point on the screen, and how far it is from there to the next pixel.
struct ScreenPoint
{
    cadcam::qdTPoint3d<float> place;
    float pixelSize;
};

/// What the last picture shows at a pixel, counted from the left top corner; nothing where nothing was drawn and
/// outside of the view.
std::optional<ScreenPoint> FindPoint(const View& view, int x, int y);

/// What can be seen of a picture in a view, as a box; not valid when nothing can. Clears the depth of the host's image.
geom::TAlignedBox3<float> FindVisibleBox(const View& view, const StockPicture& picture);

/// Whether the host mixes what it draws with what lies behind.
bool IsBlending();

/// Opaque things come first and hide what lies behind; then translucent ones, which hide nothing.
void BeginPass(bool isOpaque);

/// Whether each triangle has one colour, or light runs smoothly over all of them.
void SetShading(bool isFlat);

/// Where faces lie in one plane, that of the first layer is seen. Those of tools are in the order of their parts.
enum class Layer : std::uint8_t
{
    Flute,
    Shaft,
    Arbor,
    Holder,
    Stock,
    Others
};

/// A body of one colour. One sees through translucent ones, whatever the host does.
void Draw(const Picture& picture, const MATH::Frame<float>& placement = {}, Layer layer = Layer::Others);

void DrawTriangles(const Picture& triangles);
void DrawSurface(const StockPicture& picture);

/// So that one sees through a translucent surface.
void DrawFromBackToFront(const StockPicture& picture);

/// Cuts things open.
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
    bool hasCaps = true; ///< without them one looks into the hollow surface
    bool isWedge = true; ///< two planes take away only what lies behind both
};

/// Lines on surfaces, cut off by the same planes. All faces are drawn a little deeper than they are, so that one sees
/// what lines lie on them, and none behind. Keeps its memory for the next picture.
class EdgeDrawer
{
public:
    /// Before the surface is drawn: what the host has before it also hides the lines.
    void Begin(const StockPicture& picture);

    /// A solid stock also hides edges in front of which it is too thin for that.
    void Draw(const StockPicture& picture, qdvColorData color, const Section& section, bool isSolid);

private:
    void FindCorners(const StockPicture& picture, const qdvColorData& color, bool isSolid, float lineWidth);

    bool m_hasEdges = false;
    std::vector<float> m_before; ///< depths
    Sight m_sight{};             ///< of all edges
    VisibleLines m_lines;
    std::array<std::vector<PictureVertex>, 2> m_corners; ///< the second ones are seen whatever the depths tell
};

using SurfaceDrawer = std::function<void()>;

/// A closed surface in the box, cut open by the enabled planes. Cuts are filled by means of the host's stencil buffer.
void DrawSection(const Section& section, const geom::TAlignedBox3<float>& box, const SurfaceDrawer& draw);

/// Only the sides of its triangles, without light: dark ones when they lie on the surface itself.
void DrawWires(const StockPicture& picture, const Section& section, bool isSurfaceDrawn);
} // namespace Verifier::OpenGLOutput
