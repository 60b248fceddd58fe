/*
 * Cuts a surface open with up to two clip planes and fills the cuts. DrawSection first draws the
 * surface through DrawInSection, which sets the planes and calls the drawer once or twice. DrawCap
 * then draws the surface again for each enabled plane to count faces in the stencil buffer, and
 * paints a square where the count is odd. The secondary plane matters only while the primary one
 * is enabled. Clip planes are claimed by enabling them and given back when the calling function's
 * AttributeGuard ends.
 */
#include "qdVerifierCore/src/rendering/OpenGLSection.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/rendering/OpenGLOutput.h"
#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"

#include <GL/gl.h>

#include <cmath>

namespace Verifier::OpenGLOutput
{
namespace
{
/// Returns a clip plane that the host doesn't use.
GLenum TakeFreeClipPlane()
{
    for (GLint i = 0; i < GetOpenGLInteger(GL_MAX_CLIP_PLANES); ++i)
    {
        const GLenum clipPlane = GL_CLIP_PLANE0 + i;
        if (glIsEnabled(clipPlane))
            continue;
        // Enabling marks the plane as taken, so the next call finds another: if the host uses 0
        // and 2, two calls return 1 and 3. The caller needs a guard that restores the enabled
        // state.
        glEnable(clipPlane);
        return clipPlane;
    }
    misc::ThrowException("OpenGL Output - Draw - No more free clip planes available!");
}

void SetClipPlane(GLenum clipPlane, const SectionPlane& plane)
{
    const auto normal = Normalized(plane.normal);
    // The small addition keeps what lies exactly in the plane from being lost to rounding. OpenGL
    // transforms the equation by the current model view matrix, so that must already be the one
    // used for drawing.
    const GLdouble equation[] = {normal.x, normal.y, normal.z, plane.distance + 1e-5f};
    glClipPlane(clipPlane, equation);
}

/// Draws a square where the plane cuts the box, seen from the side that was taken away.
void DrawPlane(const SectionPlane& plane, const geom::TAlignedBox3<float>& box)
{
    using Point = cadcam::qdTPoint3d<float>;
    const Point away = Normalized(plane.normal) * -1.0f;
    const Point center(box.GetCenter());
    // Shifts the box's centre along the normal into the plane: with normal (0, -1, 0) and distance
    // 5, away is (0, 1, 0) and the result has y = 5.
    const Point middle = center + away * (plane.distance - Dot(center, away));
    const Point side = Normalized(Cross(away, std::abs(away.z) < 0.9f ? Point{0, 0, 1} : Point{1, 0, 0}));
    const float reach = Length(Point(box.GetSize())); // more than enough
    const Point x = side * reach;
    const Point y = Cross(away, side) * reach;
    glBegin(GL_QUADS);
    glNormal3f(away.x, away.y, away.z);
    // The corners go counterclockwise as seen from the removed side, so culling back faces keeps
    // the square.
    for (const Point& corner : {middle - x - y, middle + x - y, middle + x + y, middle - x + y})
        glVertex3f(corner.x, corner.y, corner.z);
    glEnd();
}

/// Fills a cut. The stencil buffer tells at each pixel whether an odd number of faces lies behind the plane: there the
/// plane lies in material.
void DrawCap(const SectionPlane& plane, const SectionPlane& other, const Section& section,
    const geom::TAlignedBox3<float>& box, const SurfaceDrawer& draw)
{
    const AttributeGuard attributes(GL_ENABLE_BIT | GL_TRANSFORM_BIT | GL_POLYGON_BIT | GL_STENCIL_BUFFER_BIT |
                                    GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_CURRENT_BIT);
    const GLenum clipPlane = TakeFreeClipPlane();
    SetClipPlane(clipPlane, plane);
    // Limits both clearing and inverting to the lowest bit; the other stencil bits keep their
    // values.
    glStencilMask(1);
    glClearStencil(0);
    glClear(GL_STENCIL_BUFFER_BIT);
    glEnable(GL_STENCIL_TEST);
    glStencilFunc(GL_ALWAYS, 1, 1);
    // Inverts whether or not the depth test passes, so hidden faces count too: two faces leave 0,
    // three leave 1.
    glStencilOp(GL_KEEP, GL_INVERT, GL_INVERT);
    {
        const AttributeGuard colors(GL_ENABLE_BIT | GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        // Faces turned away must be counted as well, or the parity would be wrong.
        glDisable(GL_CULL_FACE);
        glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
        glDepthMask(GL_FALSE);
        draw();
    }
    glStencilFunc(GL_EQUAL, 1, 1);
    // In a wedge, only the part of this plane behind the other one borders on removed material;
    // otherwise only the part that the other plane leaves visible may be filled.
    if (other.isEnabled)
        SetClipPlane(clipPlane, section.isWedge ? other.GetReversed() : other);
    else
        glDisable(clipPlane);
    glColor4ub(section.color.red, section.color.green, section.color.blue, section.color.alpha);
    DrawPlane(plane, box);
}
} // namespace

bool Section::Shows(const cadcam::qdTPoint3d<float>& place) const
{
    const auto& [primary, secondary] = planes;
    if (!primary.isEnabled)
        return true;
    if (!secondary.isEnabled)
        return primary.Shows(place);
    return isWedge ? primary.Shows(place) || secondary.Shows(place) : primary.Shows(place) && secondary.Shows(place);
}

void DrawInSection(const Section& section, const SurfaceDrawer& draw)
{
    const auto& [primary, secondary] = section.planes;
    if (!primary.isEnabled)
        return draw();

    const AttributeGuard attributes(GL_ENABLE_BIT | GL_TRANSFORM_BIT | GL_POLYGON_BIT);
    const GLenum first = TakeFreeClipPlane();
    SetClipPlane(first, primary);
    if (!secondary.isEnabled)
        return draw();
    // The first pass shows all in front of the primary plane, the second only what lies behind it
    // but in front of the secondary one, so the passes share no more than a sliver at the plane.
    if (section.isWedge)
    {
        draw();
        SetClipPlane(first, primary.GetReversed());
    }
    SetClipPlane(TakeFreeClipPlane(), secondary);
    draw();
}

void DrawSection(const Section& section, const geom::TAlignedBox3<float>& box, const SurfaceDrawer& draw)
{
    const auto& [primary, secondary] = section.planes;
    const AttributeGuard attributes(GL_ENABLE_BIT | GL_POLYGON_BIT | GL_LIGHTING_BIT);
    // Without caps one looks at the inner sides, so they must not be culled. A context without
    // stencil bits can't count faces and is treated the same way.
    const bool isHollow = primary.isEnabled && (!section.hasCaps || GetOpenGLInteger(GL_STENCIL_BITS) == 0);
    (isHollow ? glDisable : glEnable)(GL_CULL_FACE);
    glCullFace(GL_BACK);
    if (!isHollow)
        glLightModeli(GL_LIGHT_MODEL_TWO_SIDE, GL_FALSE); // nobody sees the other sides
    SetLayer(Layer::Stock);
    DrawInSection(section, draw);
    if (!primary.isEnabled || isHollow)
        return;
    DrawCap(primary, secondary, section, box, draw);
    if (secondary.isEnabled)
        DrawCap(secondary, primary, section, box, draw);
}

void DrawWires(const StockPicture& picture, const Section& section, bool isSurfaceDrawn)
{
    const AttributeGuard attributes(GL_ENABLE_BIT | GL_CURRENT_BIT | GL_POLYGON_BIT);
    SetWires();
    if (isSurfaceDrawn)
    {
        glDisableClientState(GL_COLOR_ARRAY);
        glColor3f(0, 0, 0);
    }
    DrawInSection(section, [&] { DrawSurface(picture); });
    // The guard saves no client state, so the array is switched on again by hand.
    glEnableClientState(GL_COLOR_ARRAY);
}
} // namespace Verifier::OpenGLOutput
