#include "qdVerifierCore/src/rendering/OpenGLDepths.h"

#include "qdVerifierCore/src/rendering/OpenGLOutput.h"
#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"
#include "qdVerifierGeom/TriangleQueries.h"

#define GL_GLEXT_PROTOTYPES
#include <GL/gl.h>
#include <GL/glext.h>

#include <algorithm>
#include <cmath>
#include <limits>

namespace Verifier::OpenGLOutput
{
namespace
{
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
    GLint m_host;
    GLuint m_frame = 0;
    GLuint m_buffer = 0;
};

using Place = cadcam::qdTPoint3d<double>;

/// A line of sight. All lines of a view reach the same depth at the same distance.
struct Sight
{
    Place start; ///< on the near plane
    Place way;

    Place At(double distance) const { return start + way * distance; } ///< in lengths of the way
};

Sight FindSight(const View& view, double x, double y)
{
    const Place start = UnProject(view, x, y, 0);
    return {start, UnProject(view, x, y) - start};
}

/// Finds what is seen at a pixel. The line of sight tells exactly where it meets the stock. The depth only tells
/// whether that was drawn: other things may hide it, and the host may have cut some of the stock away. Where the near
/// plane is very close to the eye, all depths are nearly the same.
class Pixel
{
public:
    Pixel(const View& view, int x, int fromBottom, std::uint32_t depth)
        : m_view(view),
          m_x(x + 0.5),
          m_y(fromBottom + 0.5),
          m_depth(depth / double{Screen::kFarthest}),
          m_sight(FindSight(view, m_x, m_y)),
          m_corners{FindSight(view, x, fromBottom), FindSight(view, x + 1, fromBottom + 1)}
    {
        constexpr int kMostBits = 24; // of the floats in which drivers calculate
        m_step = std::ldexp(1.0, -std::min(GetOpenGLInteger(GL_DEPTH_BITS), kMostBits)) /
                 std::abs(view.depthRange[1] - view.depthRange[0]);
    }

    ScreenPoint GetPoint(double distance) const { return {GetPlace(distance), static_cast<float>(GetSize(distance))}; }

    /// The distance of whatever is seen, as far as the depth tells.
    double FindDistance() const
    {
        const Place place = UnProject(m_view, m_x, m_y, m_depth);
        return Dot(place - m_sight.start, m_sight.way) / Dot(m_sight.way, m_sight.way);
    }

    /// The distance of the stock, if that is what is seen.
    std::optional<double> FindStock(const StockPicture& picture, const Section& section) const
    {
        double nearest = std::numeric_limits<double>::infinity();
        bool isInside = false;
        for (const StockPicture::Piece& piece : picture.pieces)
        {
            if (!MayMeet(piece.box))
                continue;
            for (const auto& [a, b, c] : *piece.triangles)
            {
                const geom::Triangle<double> corners{Place(a.position), Place(b.position), Place(c.position)};
                const Place normal = Cross(corners[1] - corners[0], corners[2] - corners[0]);
                const double slope = Dot(normal, m_sight.way);
                if (slope == 0 || (slope > 0 && !section.planes[0].isEnabled))
                    continue;
                const double distance = Dot(normal, corners[0] - m_sight.start) / slope;
                if (distance <= 0 || distance >= nearest ||
                    !geom::RayHitsTriangle(m_sight.start, m_sight.way, corners) || !section.Shows(GetPlace(distance)) ||
                    !WasDrawn(distance, Length(normal) / std::abs(slope)))
                    continue;
                nearest = distance;
                isInside = slope > 0;
            }
        }
        if (nearest == std::numeric_limits<double>::infinity())
            return std::nullopt;
        return isInside && section.hasCaps ? FindCut(section, nearest) : nearest;
    }

private:
    cadcam::qdTPoint3d<float> GetPlace(double distance) const
    {
        return static_cast<cadcam::qdTPoint3d<float>>(m_sight.At(distance));
    }
    double GetSize(double distance) const { return Length(m_corners[1].At(distance) - m_corners[0].At(distance)); }
    double GetDepth(double distance) const { return FindDepth(m_view, m_sight.At(std::max(distance, 0.0))); }

    /// The distance at which a section has cut the material that ends at a face.
    double FindCut(const Section& section, double face) const
    {
        double cut = 0;
        const auto& [primary, secondary] = section.planes;
        for (const auto& [plane, other] : {std::pair(&primary, &secondary), {&secondary, &primary}})
        {
            const Place normal(Normalized(plane->normal));
            const double slope = Dot(normal, m_sight.way);
            if (!plane->isEnabled || slope <= 0)
                continue;
            const double distance = -(Dot(normal, m_sight.start) + plane->distance) / slope;
            const bool isOpen = section.isWedge && other->isEnabled && other->Shows(GetPlace(distance));
            if (distance < face && !isOpen)
                cut = std::max(cut, distance);
        }
        return cut;
    }

    bool MayMeet(const geom::TAlignedBox3<float>& box) const
    {
        constexpr float kFar = 1e9f; // the outermost boxes have no end
        Place low(box.min);
        Place high(box.max);
        for (int axis = 0; axis < 3; ++axis)
        {
            low[axis] = std::max<double>(low[axis], -kFar);
            high[axis] = std::min<double>(high[axis], kFar);
        }
        return Length(Cross((low + high) / 2.0 - m_sight.start, m_sight.way)) <=
               Length(high - low) / 2 * Length(m_sight.way);
    }

    /// Whether the picture has this depth, or nearly so. Faces are drawn deeper the more their depth changes within a
    /// pixel. `steepness`: how far one goes along the way until a face is one away.
    bool WasDrawn(double distance, double steepness) const
    {
        constexpr double kMost = 1000;   // for faces that are hardly seen
        constexpr double kRounding = 16; // steps
        constexpr double kDeeper = 66;   // `SetLayer` asks for 33 steps, and drivers may take two for one
        const double margin = GetSize(distance) * std::min(steepness, kMost / Length(m_sight.way));
        return GetDepth(distance) <= 1 && GetDepth(distance - margin) - kRounding * m_step <= m_depth &&
               m_depth <= GetDepth(distance + margin) + (kDeeper + kRounding) * m_step;
    }

    const View& m_view;
    double m_x; ///< its middle
    double m_y;
    double m_depth;
    double m_step; ///< between depths
    Sight m_sight;
    std::array<Sight, 2> m_corners;
};
/// Spreads the depths of a view over the stock: where the near plane is very close to the eye, they are nearly the
/// same.
void SpreadDepths(View& view, const StockPicture& picture)
{
    using Matrix = cadcam::qdMatrix<double, 4, 4>;
    constexpr double kMargin = 0.01; // so that the farthest places don't count as background
    geom::TAlignedBox3<float> box;
    for (const auto& triangle : picture.GetTriangles())
        for (const PictureVertex& corner : triangle)
            box.Extend(corner.position);
    std::array<math::TVector3<float>, 8> corners;
    box.GetCorners(corners, geom::CornerOrder::TwoQuads);
    const Matrix toView = Matrix(view.model) * Matrix(view.projection);
    double first = 1;
    double last = -1;
    for (const auto& corner : corners)
    {
        const auto [x, y, z, w] =
            (cadcam::qdMatrix<double, 1, 4>({corner.x, corner.y, corner.z, 1}) * toView).GetValues();
        if (w <= 0)
            return; // it reaches behind the eye
        first = std::min(first, std::max(z / w, -1.0));
        last = std::max(last, std::min(z / w, 1.0));
    }
    if (first >= last)
        return;
    const double middle = (first + last) / 2;
    const double scale = (2 - kMargin) / (last - first);
    for (std::size_t column = 0; column < view.projection.size(); column += 4)
        view.projection[column + 2] = scale * (view.projection[column + 2] - middle * view.projection[column + 3]);
}
} // namespace

Screen::Depths ReadDepths(int left, int bottom, int width, int height, Screen::Depths depths)
{
    depths.assign(static_cast<std::size_t>(width) * height, Screen::kFarthest);
    if (GetOpenGLInteger(GL_DEPTH_BITS) == 0)
        return depths;
    const AttributeGuard attributes(GL_PIXEL_MODE_BIT | GL_SCISSOR_BIT);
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

std::optional<ScreenPoint> FindPoint(
    const View& view, int x, int y, const StockPicture* picture, const Section& section)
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
    const Pixel pixel(view, x, fromBottom, depth);
    if (const std::optional<double> stock = picture ? pixel.FindStock(*picture, section) : std::nullopt)
        return pixel.GetPoint(*stock);
    return depth == Screen::kFarthest ? std::nullopt : std::optional(pixel.GetPoint(pixel.FindDistance()));
}

geom::TAlignedBox3<float> FindVisibleBox(const View& lastView, const StockPicture& picture)
{
    View view = lastView;
    const platform::OpenGLContextScope context(view.context);
    if (!context.IsCurrent())
        return {};
    const OpenGLStateGuard state;
    ReturnTo(view);
    SpreadDepths(view, picture);
    const OwnProjection projection;
    glMultMatrixd(view.projection.data());
    glMatrixMode(GL_MODELVIEW);
    glLoadMatrixd(view.model.data());
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    glClear(GL_DEPTH_BUFFER_BIT);
    DrawSurface(picture);
    const auto& [left, bottom, width, height] = view.viewport;
    const Screen::Depths depths = ReadDepths(left, bottom, width, height);

    constexpr int kMostSamples = 512; // on a side
    const int step = std::max(width, height) / kMostSamples + 1;
    geom::TAlignedBox3<float> box;
    for (int y = 0; y < height; y += step)
        for (int x = 0; x < width; x += step)
        {
            const std::uint32_t depth = depths[static_cast<std::size_t>(width) * y + x];
            if (depth < Screen::kFarthest)
                box.Extend(static_cast<cadcam::qdTPoint3d<float>>(
                    UnProject(view, left + x, bottom + y, depth / double{Screen::kFarthest})));
        }
    return box;
}
} // namespace Verifier::OpenGLOutput
