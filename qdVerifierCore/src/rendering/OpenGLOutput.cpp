#include "qdVerifierCore/src/rendering/OpenGLOutput.h"

#include "foundation/qdException.h"

#define GL_GLEXT_PROTOTYPES
#include <GL/gl.h>
#include <GL/glext.h>
#include <GL/glu.h>

namespace Verifier::OpenGLOutput
{
namespace
{
class AttributeGuard
{
public:
    explicit AttributeGuard(GLbitfield groups) { glPushAttrib(groups); }
    ~AttributeGuard() { glPopAttrib(); }
    AttributeGuard(const AttributeGuard&) = delete;
    AttributeGuard& operator=(const AttributeGuard&) = delete;
};

/// The host may clip as well.
GLenum TakeFreeClipPlane()
{
    GLint count = 0;
    glGetIntegerv(GL_MAX_CLIP_PLANES, &count);
    for (GLint i = 0; i < count; ++i)
    {
        const GLenum clipPlane = GL_CLIP_PLANE0 + i;
        if (glIsEnabled(clipPlane))
            continue;
        glEnable(clipPlane);
        return clipPlane;
    }
    misc::ThrowException("OpenGL Output - Draw - No more free clip planes available!");
}

void SetClipPlane(GLenum clipPlane, const SectionPlane& plane)
{
    const auto normal = Normalized(plane.normal);
    const GLdouble equation[] = {normal.x, normal.y, normal.z, plane.distance + 1e-5f};
    glClipPlane(clipPlane, equation);
}

void DrawVertices(const Picture& picture)
{
    if (picture.empty())
        return;
    const PictureVertex& first = picture.front().front();
    glVertexPointer(3, GL_FLOAT, sizeof(PictureVertex), &first.position);
    glNormalPointer(GL_FLOAT, sizeof(PictureVertex), &first.normal);
    glColorPointer(4, GL_UNSIGNED_BYTE, sizeof(PictureVertex), &first.color);
    glDrawArrays(GL_TRIANGLES, 0, static_cast<GLsizei>(3 * picture.size()));
}

cadcam::qdTPoint3d<double> UnProject(const View& view, int x, int y, double depth)
{
    cadcam::qdTPoint3d<double> place;
    gluUnProject(
        x, y, depth, view.model.data(), view.projection.data(), view.viewport.data(), &place.x, &place.y, &place.z);
    return place;
}

/// What stays of a closed surface in front of all clip planes. Its inside, seen through the cuts, looks like material.
void DrawClipped(const Picture& picture, const Section& section)
{
    if (!section.hasCaps)
    {
        glDisable(GL_CULL_FACE);
        return DrawVertices(picture);
    }
    glEnable(GL_CULL_FACE);
    glCullFace(GL_BACK);
    DrawVertices(picture);

    const AttributeGuard attributes(GL_ENABLE_BIT | GL_CURRENT_BIT | GL_POLYGON_BIT);
    glDisable(GL_LIGHTING);
    glDisableClientState(GL_COLOR_ARRAY);
    glColor4ub(section.color.red, section.color.green, section.color.blue, section.color.alpha);
    glCullFace(GL_FRONT);
    DrawVertices(picture);
    glEnableClientState(GL_COLOR_ARRAY);
}
/// Draws once, or once for each part that stays of a wedge.
template <class Draw>
void DrawInSection(const Section& section, const Draw& draw)
{
    const auto& [primary, secondary] = section.planes;
    if (!primary.isEnabled)
        return draw();

    const AttributeGuard attributes(GL_ENABLE_BIT | GL_TRANSFORM_BIT | GL_POLYGON_BIT);
    const GLenum first = TakeFreeClipPlane();
    SetClipPlane(first, primary);
    if (!secondary.isEnabled)
        return draw();
    if (section.isWedge)
    {
        draw();
        SetClipPlane(first, primary.GetReversed());
    }
    SetClipPlane(TakeFreeClipPlane(), secondary);
    draw();
}
} // namespace

StateGuard::StateGuard()
{
    glPushAttrib(GL_ALL_ATTRIB_BITS);
    glPushClientAttrib(GL_CLIENT_ALL_ATTRIB_BITS);
    glGetIntegerv(GL_CURRENT_PROGRAM, &m_program);
    glUseProgram(0);
    glBindVertexArray(0);
    for (const GLenum target : {GL_ARRAY_BUFFER, GL_ELEMENT_ARRAY_BUFFER, GL_PIXEL_PACK_BUFFER, GL_PIXEL_UNPACK_BUFFER})
        glBindBuffer(target, 0);
    glActiveTexture(GL_TEXTURE0);
    glMatrixMode(GL_MODELVIEW);
    glPushMatrix();

    glEnableClientState(GL_VERTEX_ARRAY);
    glEnableClientState(GL_NORMAL_ARRAY);
    glEnableClientState(GL_COLOR_ARRAY);
    glColorMaterial(GL_FRONT_AND_BACK, GL_AMBIENT_AND_DIFFUSE);
    glEnable(GL_COLOR_MATERIAL);
    glEnable(GL_DEPTH_TEST);
}

StateGuard::~StateGuard()
{
    glMatrixMode(GL_MODELVIEW);
    glPopMatrix();
    glUseProgram(m_program);
    glPopClientAttrib();
    glPopAttrib();
}

View GetCurrentView()
{
    View view;
    glGetDoublev(GL_MODELVIEW_MATRIX, view.model.data());
    glGetDoublev(GL_PROJECTION_MATRIX, view.projection.data());
    glGetIntegerv(GL_VIEWPORT, view.viewport.data());
    return view;
}

std::optional<ScreenPoint> FindPoint(const View& view, int x, int y)
{
    constexpr float kNothingDrawn = 1;
    const int fromBottom = view.viewport[3] - y - 1;
    float depth = kNothingDrawn;
    glReadPixels(x, fromBottom, 1, 1, GL_DEPTH_COMPONENT, GL_FLOAT, &depth);
    if (depth == kNothingDrawn)
        return std::nullopt;

    const auto place = UnProject(view, x, fromBottom, depth);
    return ScreenPoint{static_cast<cadcam::qdTPoint3d<float>>(place),
        static_cast<float>(Length(UnProject(view, x + 1, fromBottom + 1, depth) - place))};
}

geom::TAlignedBox3<float> FindVisibleBox(const View& view, const Picture& picture)
{
    const StateGuard state;
    glMatrixMode(GL_PROJECTION);
    glPushMatrix();
    glLoadMatrixd(view.projection.data());
    glMatrixMode(GL_MODELVIEW);
    glLoadMatrixd(view.model.data());
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    glDepthMask(GL_TRUE);
    glDepthFunc(GL_LEQUAL);
    glClear(GL_DEPTH_BUFFER_BIT);
    DrawVertices(picture);
    const auto& [left, bottom, width, height] = view.viewport;
    std::vector<float> depths(static_cast<std::size_t>(width) * height);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(left, bottom, width, height, GL_DEPTH_COMPONENT, GL_FLOAT, depths.data());
    glMatrixMode(GL_PROJECTION);
    glPopMatrix();

    constexpr int kMostSamples = 512; // on a side
    const int step = std::max(width, height) / kMostSamples + 1;
    geom::TAlignedBox3<float> box;
    for (int y = 0; y < height; y += step)
        for (int x = 0; x < width; x += step)
        {
            const float depth = depths[static_cast<std::size_t>(width) * y + x];
            if (depth < 1)
                box.Extend(static_cast<cadcam::qdTPoint3d<float>>(UnProject(view, left + x, bottom + y, depth)));
        }
    return box;
}

bool IsBlending()
{
    return glIsEnabled(GL_BLEND);
}

void BeginPass(bool isOpaque)
{
    glDepthFunc(GL_LESS);
    glDepthMask(isOpaque);
    (isOpaque ? glDisable : glEnable)(GL_BLEND);
}

void Draw(const Picture& picture, const MATH::Frame<float>& placement)
{
    const auto x = placement.rotation.Rotate({1, 0, 0});
    const auto y = placement.rotation.Rotate({0, 1, 0});
    const auto z = placement.rotation.Rotate({0, 0, 1});
    const auto& origin = placement.position;
    const GLfloat columns[] = {x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, origin.x, origin.y, origin.z, 1};
    glPushMatrix();
    glMultMatrixf(columns);
    DrawVertices(picture);
    glPopMatrix();
}

void DrawSection(const Picture& picture, const Section& section)
{
    if (section.planes[0].isEnabled)
        DrawInSection(section, [&] { DrawClipped(picture, section); });
    else
        DrawVertices(picture);
}

void DrawWires(const Picture& picture, const Section& section, bool isSurfaceDrawn)
{
    const AttributeGuard attributes(GL_ENABLE_BIT | GL_CURRENT_BIT | GL_POLYGON_BIT);
    glDisable(GL_LIGHTING);
    glPolygonMode(GL_FRONT_AND_BACK, GL_LINE);
    glEnable(GL_POLYGON_OFFSET_LINE);
    glPolygonOffset(-1, -1);
    if (isSurfaceDrawn)
    {
        glDisableClientState(GL_COLOR_ARRAY);
        glColor3f(0, 0, 0);
    }
    DrawInSection(section, [&] { DrawVertices(picture); });
    glEnableClientState(GL_COLOR_ARRAY);
}

void DrawEdges(
    std::span<const std::array<cadcam::qdTPoint3d<float>, 2>> edges, const qdvColorData& color, const Section& section)
{
    if (edges.empty())
        return;
    const AttributeGuard attributes(GL_ENABLE_BIT | GL_CURRENT_BIT | GL_DEPTH_BUFFER_BIT | GL_VIEWPORT_BIT);
    glDisable(GL_LIGHTING);
    glDepthFunc(GL_LEQUAL);
    glDepthRange(0, 0.9999); // before the surface
    glDisableClientState(GL_COLOR_ARRAY);
    glDisableClientState(GL_NORMAL_ARRAY);
    glColor4ub(color.red, color.green, color.blue, color.alpha);
    glVertexPointer(3, GL_FLOAT, 0, edges.data());
    DrawInSection(section, [&] { glDrawArrays(GL_LINES, 0, static_cast<GLsizei>(2 * edges.size())); });
    glEnableClientState(GL_COLOR_ARRAY);
    glEnableClientState(GL_NORMAL_ARRAY);
}
} // namespace Verifier::OpenGLOutput
