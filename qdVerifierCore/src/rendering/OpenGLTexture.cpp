#include "qdVerifierCore/src/rendering/OpenGLTexture.h"

#include "platform/qdOpenGLContext.h"
#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"

#include <GL/gl.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>

namespace Verifier
{
namespace
{
constexpr int kByte = 8; // bits

/// Returns another mark for each image of the process.
std::uint32_t MakeMark()
{
    static std::atomic<std::uint32_t> last = 0x51440000;
    return ++last;
}
} // namespace

OpenGLTexture::OpenGLTexture(std::vector<std::uint8_t> pixels, int width, int height)
    : m_pixels(std::move(pixels)), m_width(width), m_height(height), m_mark(MakeMark())
{
}

OpenGLTexture::~OpenGLTexture()
{
    if (m_names.empty() || !platform::HasCurrentOpenGLContext())
        return;
    const OpenGLStateGuard state;
    for (const GLuint name : m_names)
        if (TryToBind(name))
            glDeleteTextures(1, &name);
}

void OpenGLTexture::Enable()
{
    if (std::ranges::none_of(m_names, [this](std::uint32_t name) { return TryToBind(name); }))
        Send();
    glTexEnvi(GL_TEXTURE_ENV, GL_TEXTURE_ENV_MODE, GL_MODULATE);
    glEnable(GL_TEXTURE_2D);
}

void OpenGLTexture::Disable()
{
    glDisable(GL_TEXTURE_2D);
}

/// Binds a texture if it is this image. In another context, the same name may belong to a texture of the host, and a
/// new context can't be told from an earlier one. So each image has its own border colour, which is never seen.
bool OpenGLTexture::TryToBind(std::uint32_t name) const
{
    if (!glIsTexture(name))
        return false;
    glBindTexture(GL_TEXTURE_2D, name);
    if (glGetError() != GL_NO_ERROR) // it has other dimensions
        return false;
    std::array<float, 4> border{};
    glGetTexParameterfv(GL_TEXTURE_2D, GL_TEXTURE_BORDER_COLOR, border.data());
    std::uint32_t mark = 0;
    for (const float component : border)
        mark = mark << kByte | static_cast<std::uint8_t>(std::lround(component * 255));
    return mark == m_mark;
}

void OpenGLTexture::Send()
{
    GLuint name = 0;
    glGenTextures(1, &name);
    glBindTexture(GL_TEXTURE_2D, name);
    m_names.insert(name);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGB, m_width, m_height, 0, GL_RGB, GL_UNSIGNED_BYTE, m_pixels.data());
    for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
    std::array<float, 4> border{};
    for (std::size_t i = 0; i < border.size(); ++i)
        border[i] = static_cast<float>(m_mark >> kByte * (border.size() - 1 - i) & 255) / 255;
    glTexParameterfv(GL_TEXTURE_2D, GL_TEXTURE_BORDER_COLOR, border.data());
}
} // namespace Verifier
