#pragma once

#include <cstdint>
#include <set>
#include <vector>

namespace Verifier
{
/// An image that is laid over surfaces again and again. Each context of the host gets it once.
class OpenGLTexture
{
public:
    /// Red, green and blue, row by row from the bottom.
    OpenGLTexture(std::vector<std::uint8_t> pixels, int width, int height);

    /// Without a current context the image stays where it is until its context ends.
    ~OpenGLTexture();
    OpenGLTexture& operator=(OpenGLTexture&&) = delete;

    /// What is drawn from now on shows it.
    void Enable();
    static void Disable();

private:
    bool TryToBind(std::uint32_t name) const;
    void Send();

    std::vector<std::uint8_t> m_pixels;
    int m_width;
    int m_height;
    std::uint32_t m_mark;
    std::set<std::uint32_t> m_names; ///< in all contexts that have shown it, of which some may be gone
};
} // namespace Verifier
