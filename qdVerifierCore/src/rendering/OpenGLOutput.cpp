#include "qdVerifierCore/src/rendering/OpenGLOutput.h"

#include "foundation/ParallelFor.h"
#include "foundation/Require.h"
#include "foundation/qdException.h"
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
/// Saves the groups of attributes in which something changes while it lives. All must be named at once: drivers forget
/// to put others back later.
class AttributeGuard
{
public:
    explicit AttributeGuard(GLbitfield groups) { glPushAttrib(groups); }
    ~AttributeGuard() { glPopAttrib(); }
    AttributeGuard& operator=(AttributeGuard&&) = delete;
};

/// The same for where things are placed.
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

cadcam::qdTPoint3d<double> UnProject(const View& view, int x, int y, std::uint32_t depth = Sight::kFarthest / 2)
{
    cadcam::qdTPoint3d<double> place;
    const double share = (view.isReversed ? Sight::kFarthest - depth : depth) / double{Sight::kFarthest};
    gluUnProject(
        x, y, share, view.model.data(), view.projection.data(), view.viewport.data(), &place.x, &place.y, &place.z);
    return place;
}

/// Draws and reads in the window as the view did, whatever the host has set up since. Its matrices are left out.
void ReturnTo(const View& view)
{
    const auto& [left, bottom, width, height] = view.viewport;
    const bool areReversed = view.isReversed != (view.depthRange[0] > view.depthRange[1]);
    glViewport(left, bottom, width, height);
    glDepthRange(view.depthRange[0], view.depthRange[1]);
    glDepthFunc(areReversed ? GL_GEQUAL : GL_LEQUAL);
    glClearDepth(areReversed ? 0 : 1);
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

bool IsInside(const View& view, std::int64_t x, std::int64_t fromBottom)
{
    const auto& [left, bottom, width, height] = view.viewport;
    return x >= left && x - left < width && fromBottom >= bottom && fromBottom - bottom < height;
}

GLint GetDepthParameter(GLenum parameter)
{
    GLint value = 0;
    glGetFramebufferAttachmentParameteriv(GL_READ_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, parameter, &value);
    return value;
}

/// Returns the format of the host's depths, as these can only be copied into the same format.
GLenum GetDepthFormat()
{
    GLint stencilSize = 0;
    if (GetDepthParameter(GL_FRAMEBUFFER_ATTACHMENT_OBJECT_TYPE) != GL_NONE)
        stencilSize = GetDepthParameter(GL_FRAMEBUFFER_ATTACHMENT_STENCIL_SIZE);
    if (GetDepthParameter(GL_FRAMEBUFFER_ATTACHMENT_COMPONENT_TYPE) == GL_FLOAT)
        return stencilSize > 0 ? GL_DEPTH32F_STENCIL8 : GL_DEPTH_COMPONENT32F;
    if (stencilSize > 0)
        return GL_DEPTH24_STENCIL8;
    switch (GetDepthParameter(GL_FRAMEBUFFER_ATTACHMENT_DEPTH_SIZE))
    {
    case 16:
        return GL_DEPTH_COMPONENT16;
    case 24:
        return GL_DEPTH_COMPONENT24;
    default:
        return GL_DEPTH_COMPONENT32;
    }
}

/// A framebuffer with one depth for each pixel, into which the host's depths are copied. It takes the place of the
/// host's framebuffer while it lives.
class SingleSamples
{
public:
    SingleSamples(GLint host, int left, int bottom, int width, int height) : m_host(host)
    {
        const GLenum format = GetDepthFormat();
        glGenFramebuffers(1, &m_frame);
        glGenRenderbuffers(1, &m_buffer);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, m_frame);
        glBindRenderbuffer(GL_RENDERBUFFER, m_buffer);
        glRenderbufferStorage(GL_RENDERBUFFER, format, width, height);
        glFramebufferRenderbuffer(GL_DRAW_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, m_buffer);
        glDisable(GL_SCISSOR_TEST);
        glBlitFramebuffer(
            left, bottom, left + width, bottom + height, 0, 0, width, height, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, m_frame);
    }
    ~SingleSamples()
    {
        glBindFramebuffer(GL_FRAMEBUFFER, m_host);
        glDeleteFramebuffers(1, &m_frame);
        glDeleteRenderbuffers(1, &m_buffer);
    }
    SingleSamples& operator=(SingleSamples&&) = delete;

private:
    const AttributeGuard m_attributes{GL_SCISSOR_BIT};
    GLint m_host;
    GLuint m_frame = 0;
    GLuint m_buffer = 0;
};

/// Reads depths row by row from the bottom. They go from 0 at the eye to `kFarthest`, whatever part of the range the
/// host draws in, which is also where nothing was drawn. Drivers read whole numbers several times as fast as others.
/// Windows with several samples for each pixel can be read directly, framebuffers of the host can't.
Sight::Depths ReadDepths(int left, int bottom, int width, int height, Sight::Depths depths = {})
{
    depths.assign(static_cast<std::size_t>(width) * height, Sight::kFarthest);
    if (GetOpenGLInteger(GL_DEPTH_BITS) == 0)
        return depths;
    const GLint frame = GetOpenGLInteger(GL_READ_FRAMEBUFFER_BINDING);
    std::optional<SingleSamples> singleSamples;
    if (frame != 0 && GetOpenGLInteger(GL_SAMPLES) > 0)
        singleSamples.emplace(frame, left, bottom, width, height);
    std::array<GLfloat, 2> range{};
    glGetFloatv(GL_DEPTH_RANGE, range.data());
    if (HasReversedProjection())
        std::swap(range[0], range[1]);
    const auto& [nearest, farthest] = range;
    glPixelTransferf(GL_DEPTH_SCALE, 1 / (farthest - nearest));
    glPixelTransferf(GL_DEPTH_BIAS, nearest / (nearest - farthest));
    glReadPixels(singleSamples ? 0 : left, singleSamples ? 0 : bottom, width, height, GL_DEPTH_COMPONENT,
        GL_UNSIGNED_INT, depths.data());
    return depths;
}

/// The least width and height of a view in which lines can be found: a pixel with others all around.
constexpr int kLeastPixels = 3;

/// Finds from where the view looks. The depths are missing.
Sight FindSight()
{
    using Matrix = cadcam::qdMatrix<double, 4, 4>;
    constexpr double kParallel = 1e-9; // instead of 0: without perspective the eye is just far away
    const View view = GetCurrentView();
    const auto& [left, bottom, width, height] = view.viewport;
    cadcam::qdTPoint3d<double> eye;
    double nearness = 0;
    gluUnProject4(left + width / 2.0, bottom + height / 2.0, view.isReversed, kParallel, view.model.data(),
        view.projection.data(), view.viewport.data(), 0, 1, &eye.x, &eye.y, &eye.z, &nearness);
    const double x = width / 2.0;
    const double y = height / 2.0;
    Sight sight{Sight::Point(eye), static_cast<float>(nearness), 0,
        Matrix(view.model) * Matrix(view.projection) *
            Matrix({x, 0, 0, 0, 0, y, 0, 0, 0, 0, view.isReversed ? -0.5 : 0.5, 0, x, y, 0.5, 1}),
        std::max(width, kLeastPixels), std::max(height, kLeastPixels), {}, left, bottom};
    const Sight::Point center(UnProject(view, left + width / 2, bottom + height / 2));
    const Sight::Point beside(UnProject(view, left + width / 2 + 1, bottom + height / 2 + 1));
    sight.pixel = Length(beside - center) / Length(sight.FindWay(center));
    return sight;
}

/// Narrows the sight to the part of the window that shows a box.
void Narrow(Sight& sight, const geom::TAlignedBox3<float>& box)
{
    constexpr int kMargin = 2; // pixels beside lines
    using Corner = math::TVector3<float>;
    std::array<Corner, 8> corners;
    box.GetCorners(corners, geom::CornerOrder::TwoQuads);
    geom::TAlignedBox3<double> pixels;
    for (const Corner& corner : corners)
    {
        const auto [x, y, z, w] =
            (cadcam::qdMatrix<double, 1, 4>({corner.x, corner.y, corner.z, 1}) * sight.toPixels).GetValues();
        if (w <= 0)
            return; // it reaches behind the eye
        pixels.Extend(geom::TAlignedBox3<double>::Vector(x / w, y / w, 0));
    }
    const auto narrow = [](int& start, int& size, double low, double high)
    {
        const int first = static_cast<int>(std::clamp<double>(low - kMargin, 0, size - kLeastPixels));
        size = static_cast<int>(std::clamp<double>(high + kMargin, first + kLeastPixels, size)) - first;
        start += first;
        return -static_cast<double>(first);
    };
    const double x = narrow(sight.left, sight.width, pixels.min.x, pixels.max.x);
    const double y = narrow(sight.bottom, sight.height, pixels.min.y, pixels.max.y);
    sight.toPixels = sight.toPixels * cadcam::qdMatrix<double, 4, 4>({1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, x, y, 0, 1});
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

View GetCurrentView()
{
    View view;
    glGetDoublev(GL_MODELVIEW_MATRIX, view.model.data());
    view.projection = GetProjection();
    glGetIntegerv(GL_VIEWPORT, view.viewport.data());
    glGetFloatv(GL_DEPTH_RANGE, view.depthRange.data());
    view.isReversed = HasReversedProjection();
    view.context = platform::OpenGLContext::GetCurrent();
    return view;
}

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

std::optional<ScreenPoint> FindPoint(const View& view, int x, int y)
{
    const platform::OpenGLContextScope context(view.context);
    if (!context.IsCurrent())
        return std::nullopt;
    if (!IsInside(view, x, std::int64_t{view.viewport[3]} - y - 1))
        return std::nullopt;
    const OpenGLStateGuard state;
    ReturnTo(view);
    const int fromBottom = view.viewport[3] - y - 1;
    const std::uint32_t depth = ReadDepths(x, fromBottom, 1, 1).front();
    CheckErrors();
    if (depth == Sight::kFarthest)
        return std::nullopt;

    const auto place = UnProject(view, x, fromBottom, depth);
    return ScreenPoint{static_cast<cadcam::qdTPoint3d<float>>(place),
        static_cast<float>(Length(UnProject(view, x + 1, fromBottom + 1, depth) - place))};
}

geom::TAlignedBox3<float> FindVisibleBox(const View& view, const StockPicture& picture)
{
    const platform::OpenGLContextScope context(view.context);
    if (!context.IsCurrent())
        return {};
    const OpenGLStateGuard state;
    ReturnTo(view);
    const OwnProjection projection;
    glMultMatrixd(view.projection.data());
    glMatrixMode(GL_MODELVIEW);
    glLoadMatrixd(view.model.data());
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    glClear(GL_DEPTH_BUFFER_BIT);
    DrawSurface(picture);
    const auto& [left, bottom, width, height] = view.viewport;
    const Sight::Depths depths = ReadDepths(left, bottom, width, height);

    constexpr int kMostSamples = 512; // on a side
    const int step = std::max(width, height) / kMostSamples + 1;
    geom::TAlignedBox3<float> box;
    for (int y = 0; y < height; y += step)
        for (int x = 0; x < width; x += step)
        {
            const std::uint32_t depth = depths[static_cast<std::size_t>(width) * y + x];
            if (depth < Sight::kFarthest)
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
