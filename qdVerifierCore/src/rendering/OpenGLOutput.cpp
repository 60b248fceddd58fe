#include "qdVerifierCore/src/rendering/OpenGLOutput.h"

#include "foundation/ParallelFor.h"
#include "foundation/Require.h"
#include "foundation/qdException.h"
#include "qdVerifierCore/src/rendering/OpenGLDepths.h"
#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdverifiermath/qdvTransform3d.h"
#include "settings/qdDebugSettings.h"

#define GL_GLEXT_PROTOTYPES
#include <GL/gl.h>
#include <GL/glext.h>
#include <GL/glu.h>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Verifier::OpenGLOutput
{
namespace
{
/// Saves where things are placed, and puts that back at the end.
class PlacementGuard
{
public:
    PlacementGuard() { glPushMatrix(); }
    ~PlacementGuard() { glPopMatrix(); }
    PlacementGuard& operator=(PlacementGuard&&) = delete;
};

/// Returns a clip plane that the host doesn't use.
GLenum TakeFreeClipPlane()
{
    for (GLint i = 0; i < GetOpenGLInteger(GL_MAX_CLIP_PLANES); ++i)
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

void DrawShapes(GLenum shape, std::span<const PictureVertex> corners)
{
    if (corners.empty())
        return;
    glVertexPointer(3, GL_FLOAT, sizeof(PictureVertex), &corners.front().position);
    glNormalPointer(GL_FLOAT, sizeof(PictureVertex), &corners.front().normal);
    glColorPointer(4, GL_UNSIGNED_BYTE, sizeof(PictureVertex), &corners.front().color);
    glDrawArrays(shape, 0, static_cast<GLsizei>(corners.size()));
}

/// Sets how deep the next faces are drawn. The stock and what follows lie a little deeper, to make room for lines on
/// them. Layers are only as far apart as depths are rounded: else what lies behind round bodies would stand out beside
/// them.
void SetLayer(Layer layer)
{
    constexpr float kStep = 8;
    const bool hasLines = layer >= Layer::Stock;
    const auto factor = static_cast<float>(hasLines ? qdDebugSettings::GetPolygonOffsetFactor() : 0);
    const auto units = static_cast<float>(hasLines ? qdDebugSettings::GetPolygonOffsetUnits() : 0);
    const float back = HasReversedDepths() ? -1.0f : 1.0f;
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(back * factor, back * (units + kStep * static_cast<float>(layer)));
}

/// Returns the triangles at which a surface turns away from the eye within a pixel. They are lit as the surface is half
/// a pixel before: few samples meet them, so their own light would show as dots.
Picture FindHorizon(std::span<const Picture::value_type> triangles, const Sight& sight)
{
    constexpr float kWidth = 0.7f;  // of a pixel, in its diagonals
    constexpr float kMost = 0.5f;   // however small the rounding is
    constexpr float kLeast = 0.15f; // to be seen
    Picture horizon;
    for (const auto& triangle : triangles)
    {
        const auto& [a, b, c] = triangle;
        const Sight::Point toEye = sight.FindWay(a.position);
        const float distance = Length(toEye);
        const auto findCosine = [&](const PictureVertex& corner) { return Dot(corner.normal, toEye) / distance; };
        const std::array cosines{findCosine(a), findCosine(b), findCosine(c)};
        const float lowest = std::ranges::min(cosines);
        const Sight::Point toB = b.position - a.position;
        const Sight::Point toC = c.position - a.position;
        const Sight::Point plane = Cross(toB, toC);
        if (lowest >= kMost || Dot(plane, toEye) <= 0)
            continue;
        const float bend = Length(toB * (cosines[2] - cosines[0]) - toC * (cosines[1] - cosines[0])) / Length(plane);
        const float before = std::min(kMost, std::sqrt(kWidth * sight.pixel * distance * bend));
        if (lowest + kLeast < before)
            for (PictureVertex& corner : horizon.emplace_back(triangle))
                corner.normal =
                    Normalized(corner.normal + toEye * (std::max(0.0f, before - findCosine(corner)) / distance));
    }
    return horizon;
}

/// Draws something cut off by the planes: once, or twice if they leave a wedge open.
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

/// Draws a square where the plane cuts the box, seen from the side that was taken away.
void DrawPlane(const SectionPlane& plane, const geom::TAlignedBox3<float>& box)
{
    using Point = cadcam::qdTPoint3d<float>;
    const Point away = Normalized(plane.normal) * -1.0f;
    const Point center(box.GetCenter());
    const Point middle = center + away * (plane.distance - Dot(center, away));
    const Point side = Normalized(Cross(away, std::abs(away.z) < 0.9f ? Point{0, 0, 1} : Point{1, 0, 0}));
    const float reach = Length(Point(box.GetSize())); // more than enough
    const Point x = side * reach;
    const Point y = Cross(away, side) * reach;
    glBegin(GL_QUADS);
    glNormal3f(away.x, away.y, away.z);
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
    glStencilMask(1);
    glClearStencil(0);
    glClear(GL_STENCIL_BUFFER_BIT);
    glEnable(GL_STENCIL_TEST);
    glStencilFunc(GL_ALWAYS, 1, 1);
    glStencilOp(GL_KEEP, GL_INVERT, GL_INVERT);
    {
        const AttributeGuard colors(GL_ENABLE_BIT | GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        glDisable(GL_CULL_FACE);
        glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
        glDepthMask(GL_FALSE);
        draw();
    }
    glStencilFunc(GL_EQUAL, 1, 1);
    if (other.isEnabled)
        SetClipPlane(clipPlane, section.isWedge ? other.GetReversed() : other);
    else
        glDisable(clipPlane);
    glColor4ub(section.color.red, section.color.green, section.color.blue, section.color.alpha);
    DrawPlane(plane, box);
}
} // namespace

void RequireView()
{
    CheckErrors();
    glMatrixMode(GetOpenGLInteger(GL_MATRIX_MODE)); // an error where there are no matrices
    misc::Require(glGetError() == GL_NO_ERROR,
        "Drawing needs an OpenGL context with the compatibility profile, as the host's view and lights are taken from "
        "there. With a core profile, hand a renderer of your own to Render.");
}

void CheckErrors(const std::source_location& place)
{
    const GLenum error = glGetError();
    if (error == GL_NO_ERROR)
        return;
    constexpr int kMostKinds = 16; // a lost context has no end of them
    for (int i = 0; i < kMostKinds && glGetError() != GL_NO_ERROR; ++i)
        ;
    const auto* const explanation = reinterpret_cast<const char*>(gluErrorString(error));
    const std::string_view path = place.file_name();
    const std::string text = "glError at " + std::string(path.substr(path.find_last_of('/') + 1)) + " " +
                             std::to_string(place.line()) + ": " + std::to_string(error) + " " +
                             (explanation ? explanation : "");
    LogLine(place) << text.c_str();
    if (qdDebugSettings::GetThrowGlError())
        misc::ThrowException(text.c_str());
}

bool IsBlending()
{
    return glIsEnabled(GL_BLEND);
}

void BeginPass(bool isOpaque)
{
    glDepthMask(isOpaque);
    (isOpaque ? glDisable : glEnable)(GL_BLEND);
}

void SetShading(bool isFlat)
{
    glShadeModel(isFlat ? GL_FLAT : GL_SMOOTH);
}

void Draw(const Picture& picture, const MATH::Frame<float>& placement, Layer layer)
{
    const AttributeGuard attributes(GL_ENABLE_BIT | GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_POLYGON_BIT);
    const PlacementGuard place;
    SetLayer(layer);
    glMultTransposeMatrixf(math::FrameToMatrix4(placement).GetData());
    if (!picture.empty() && !picture.front().front().color.IsOpaque())
    {
        glEnable(GL_BLEND);
        glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
        glDepthMask(GL_FALSE);
        glEnable(GL_CULL_FACE);
        glCullFace(GL_FRONT); // first the sides that one sees through the others
        DrawTriangles(picture);
        glCullFace(GL_BACK);
    }
    DrawTriangles(picture);
}

void DrawTriangles(const Picture& picture)
{
    if (!picture.empty())
        DrawShapes(GL_TRIANGLES, {picture.front().data(), 3 * picture.size()});
}

void DrawSurface(const StockPicture& picture)
{
    for (const StockPicture::Piece& piece : picture.pieces)
        DrawTriangles(*piece.triangles);
    if (glIsEnabled(GL_CULL_FACE) == GL_FALSE || GetOpenGLInteger(GL_DEPTH_BITS) == 0)
        return; // its inside may be visible
    const Sight sight = FindSight();
    std::vector<Picture> horizons(picture.pieces.size());
    misc::ParallelFor(static_cast<std::int32_t>(horizons.size()),
        [&](std::int32_t i)
        {
            const StockPicture::Piece& piece = picture.pieces[i];
            horizons[i] = FindHorizon(std::span(*piece.triangles).first(piece.roundedCount), sight);
        });
    for (const Picture& horizon : horizons)
        DrawTriangles(horizon);
}

void DrawFromBackToFront(const StockPicture& picture)
{
    std::array<float, 16> model{};
    glGetFloatv(GL_MODELVIEW_MATRIX, model.data());
    const cadcam::qdTPoint3d<float> towardsViewer{model[2], model[6], model[10]};
    std::vector<std::pair<float, const Picture::value_type*>> order;
    for (const StockPicture::Piece& piece : picture.pieces)
        for (const auto& triangle : *piece.triangles)
            order.emplace_back(
                Dot(triangle[0].position + triangle[1].position + triangle[2].position, towardsViewer), &triangle);
    std::ranges::sort(order);
    Picture sorted;
    sorted.reserve(order.size());
    for (const auto& [place, triangle] : order)
        sorted.push_back(*triangle);
    DrawTriangles(sorted);
}

void DrawSection(const Section& section, const geom::TAlignedBox3<float>& box, const SurfaceDrawer& draw)
{
    const auto& [primary, secondary] = section.planes;
    const AttributeGuard attributes(GL_ENABLE_BIT | GL_POLYGON_BIT | GL_LIGHTING_BIT);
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
    glDisable(GL_LIGHTING);
    glPolygonMode(GL_FRONT_AND_BACK, GL_LINE);
    if (isSurfaceDrawn)
    {
        glDisableClientState(GL_COLOR_ARRAY);
        glColor3f(0, 0, 0);
    }
    DrawInSection(section, [&] { DrawSurface(picture); });
    glEnableClientState(GL_COLOR_ARRAY);
}

void EdgeDrawer::Draw(const StockPicture& picture, qdvColorData color, const Section& section, bool isSolid)
{
    constexpr float kSmoothWidth = 1.25; // as they cover parts of pixels
    if (std::ranges::all_of(picture.pieces, [](const StockPicture::Piece& piece) { return piece.edges->empty(); }))
        return;
    const AttributeGuard attributes(GL_ENABLE_BIT | GL_CURRENT_BIT | GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT |
                                    GL_POLYGON_BIT | GL_PIXEL_MODE_BIT);
    glDisable(GL_LIGHTING);
    glDisable(GL_CULL_FACE);
    SetLayer(Layer::Stock); // as the faces, for which drivers have made all that these lines need
    glPolygonMode(GL_FRONT_AND_BACK, GL_FILL);
    if (!IsBlending())
        color.alpha = 255;
    glEnable(GL_BLEND);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    float width = 0;
    if (GetOpenGLInteger(GL_SAMPLE_BUFFERS) > 0 &&
        glIsEnabled(GL_MULTISAMPLE) == GL_TRUE) // where lines of drivers come in pieces
        glGetFloatv(GL_LINE_WIDTH, &width);
    Look(picture);
    FindCorners(picture, color, isSolid, kSmoothWidth * width);
    const GLenum shape = width > 0 ? GL_QUADS : GL_LINES;
    DrawInSection(section, [&] { DrawShapes(shape, m_corners[false]); });
    glDepthFunc(GL_ALWAYS);
    DrawInSection(section, [&] { DrawShapes(shape, m_corners[true]); });
}

/// Finds from where the edges are seen, and the depths of what is drawn there.
void EdgeDrawer::Look(const StockPicture& picture)
{
    geom::TAlignedBox3<float> box;
    for (const StockPicture::Piece& piece : picture.pieces)
        for (const PictureEdges::Stroke& stroke : *piece.edges)
            for (const PictureEdges::Point& end : stroke.edge)
                box.Extend(end);
    Sight::Depths memory = std::move(m_sight.depths);
    m_sight = FindSight();
    Narrow(m_sight, box);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, GetOpenGLInteger(GL_DRAW_FRAMEBUFFER_BINDING));
    m_sight.depths = ReadDepths(m_sight.left, m_sight.bottom, m_sight.width, m_sight.height, std::move(memory));
}

void EdgeDrawer::FindCorners(const StockPicture& picture, const qdvColorData& color, bool isSolid, float lineWidth)
{
    constexpr float kOnwards = 0.25f; // closes joints; at corners, more would stand out beside the next line
    const Sight& sight = m_sight;
    const float half = lineWidth * sight.pixel / std::numbers::sqrt2_v<float> / 2;
    for (std::vector<PictureVertex>& corners : m_corners)
        corners.clear();
    for (const auto& [stroke, begin, end, isSure, strength] : m_lines.Find(picture, sight, isSolid))
    {
        const Sight::Point whole = stroke->edge[1] - stroke->edge[0];
        const Sight::Point along = Normalized(whole) * (begin < end ? kOnwards : -kOnwards);
        const Sight::Point aside = Normalized(Cross(whole, sight.FindWay(stroke->edge[0])));
        const int count = lineWidth > 0 ? 4 : 2; // a line leaves out the pixel in which it ends and the next one begins
        for (int corner = 0; corner < count; ++corner)
        {
            const bool isEnd = corner == 1 || corner == 2;
            const float share = isEnd ? end : begin;
            const Sight::Point place = stroke->edge[0] + whole * share;
            const Sight::Point toEye = sight.FindWay(place);
            const Sight::Point outwards = aside * (corner < 2 ? 1.0f : -1.0f) + along * (isEnd ? 1.0f : -1.0f);
            qdvColorData shown = stroke->GetColor(color, share > 0.5f);
            shown.alpha = static_cast<std::uint8_t>(shown.alpha * strength);
            m_corners[isSure].push_back({place + toEye * sight.pixel + outwards * (half * Length(toEye)), {}, shown});
        }
    }
}
} // namespace Verifier::OpenGLOutput
