#include "qdVerifierCore/src/rendering/OpenGLDepths.h"

#include "qdVerifierCore/src/rendering/OpenGLOutput.h"
#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"
#include "qdVerifierGeom/TriangleQueries.h"

#define GL_GLEXT_PROTOTYPES
#include <GL/gl.h>
#include <GL/glext.h>

#include <algorithm>
#include <cmath>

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
    const AttributeGuard m_attributes{GL_SCISSOR_BIT};
    GLint m_host;
    GLuint m_frame = 0;
    GLuint m_buffer = 0;
};

/// Faces are drawn a little deeper than they are (see `SetLayer`): the more so, the more their depth changes within a
/// pixel. But a place drawn too deep is still within a pixel of the face's plane. Returns where the line of sight has
/// passed through such a face, and the place itself where there is none, as at lines beside the stock and in its
/// section.
cadcam::qdTPoint3d<float> MoveToFace(const cadcam::qdTPoint3d<float>& place, const cadcam::qdTPoint3d<float>& toEye,
    float pixel, const StockPicture& picture, const Section& section)
{
    using Point = cadcam::qdTPoint3d<float>;
    const Point start = place - toEye * (2 * pixel); // lines are drawn before their faces
    Point found = place;
    constexpr float kMost = 1000; // pixels, for faces that are hardly seen
    float least = kMost * pixel;
    for (const StockPicture::Piece& piece : picture.pieces)
    {
        constexpr float kFar = 1e9f; // the outermost boxes have no end
        Point low = piece.box.min;
        Point high = piece.box.max;
        for (int axis = 0; axis < 3; ++axis)
        {
            low[axis] = std::max(low[axis], -kFar);
            high[axis] = std::min(high[axis], kFar);
        }
        if (Length(Cross((low + high) / 2 - start, toEye)) > Length(high - low) / 2 + pixel)
            continue;
        for (const auto& [a, b, c] : *piece.triangles)
        {
            const Point normal = Cross(b.position - a.position, c.position - a.position);
            const float slope = Dot(normal, toEye); // 0 for triangles without an area
            const float distance = Dot(normal, a.position - place);
            if (slope <= 0 || std::abs(distance) > pixel * Length(normal) || std::abs(distance) >= least * slope ||
                !geom::RayHitsTriangle<float>(start, toEye, {a.position, b.position, c.position}))
                continue;
            const Point onFace = place + toEye * (distance / slope);
            if (!section.Shows(onFace))
                continue;
            least = std::abs(distance) / slope;
            found = onFace;
        }
    }
    return found;
}
} // namespace

Screen::Depths ReadDepths(int left, int bottom, int width, int height, Screen::Depths depths)
{
    depths.assign(static_cast<std::size_t>(width) * height, Screen::kFarthest);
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
    if (depth == Screen::kFarthest)
        return std::nullopt;

    const auto corner = UnProject(view, x, fromBottom, depth);
    const auto opposite = UnProject(view, x + 1, fromBottom + 1, depth);
    const auto place = (corner + opposite) / 2; // where the depth was taken
    const auto nearest = (UnProject(view, x, fromBottom, 0) + UnProject(view, x + 1, fromBottom + 1, 0)) / 2;
    ScreenPoint found{static_cast<cadcam::qdTPoint3d<float>>(place), static_cast<float>(Length(opposite - corner))};
    if (picture)
        found.place = MoveToFace(found.place, static_cast<cadcam::qdTPoint3d<float>>(Normalized(nearest - place)),
            found.pixelSize, *picture, section);
    return found;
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
    const Screen::Depths depths = ReadDepths(left, bottom, width, height);

    constexpr int kMostSamples = 512; // on a side
    const int step = std::max(width, height) / kMostSamples + 1;
    geom::TAlignedBox3<float> box;
    for (int y = 0; y < height; y += step)
        for (int x = 0; x < width; x += step)
        {
            const std::uint32_t depth = depths[static_cast<std::size_t>(width) * y + x];
            if (depth < Screen::kFarthest)
                box.Extend(static_cast<cadcam::qdTPoint3d<float>>(UnProject(view, left + x, bottom + y, depth)));
        }
    return box;
}
} // namespace Verifier::OpenGLOutput
