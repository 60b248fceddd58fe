#pragma once

#include <cstdint>
#include <set>
#include <vector>

namespace Verifier
{
/// An image that is repeated over surfaces. Each OpenGL context of the host gets it once.
class OpenGLTexture
{
public:
    /// Red, green and blue, row by row from the bottom.
    OpenGLTexture(std::vector<std::uint8_t> pixels, int width, int height);

    /// Deletes the texture. Without a current context it stays in OpenGL until the host's context ends.
    ~OpenGLTexture();
    OpenGLTexture& operator=(OpenGLTexture&&) = delete;

    /// Lays the image over all that is drawn from now on.
    void Enable();
    static void Disable();

private:
    bool TryToBind(std::uint32_t name) const;
    void Send();

    std::vector<std::uint8_t> m_pixels;
    int m_width;
    int m_height;
    std::uint32_t m_mark;
    std::set<std::uint32_t> m_names; ///< its names in the contexts that have shown it; some of these may be gone
};
} // namespace Verifier
