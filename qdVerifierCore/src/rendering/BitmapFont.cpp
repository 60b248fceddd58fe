/*
 * Draws text with glBitmap, using the default font of Dear ImGui. At the first use, all its glyphs
 * are copied from a temporary atlas into bitmaps of one bit per pixel, which stay until the
 * program ends. Drawing then only looks up each character and lets OpenGL move the raster position
 * on.
 */
#include "qdVerifierCore/src/rendering/BitmapFont.h"

#include <GL/gl.h>
#include <imgui/imgui.h>

#include <cmath>
#include <cstdint>
#include <map>
#include <vector>

namespace Verifier::BitmapFont
{
namespace
{
/// A character as `glBitmap` takes it: rows of whole bytes from the bottom up.
struct Glyph
{
    std::vector<std::uint8_t> rows;
    int width = 0;
    int height = 0;
    int left = 0;   ///< of the bitmap from the pen
    int bottom = 0; ///< below the base line when negative
};

class Font
{
public:
    static const Font& Get()
    {
        static const Font font;
        return font;
    }

    const Glyph& Find(wchar_t character) const
    {
        const auto found = m_glyphs.find(character);
        // The default font has a question mark, so at() finds it for each character that is
        // missing.
        return found != m_glyphs.end() ? found->second : m_glyphs.at(L'?');
    }

    float GetAdvance() const { return m_advance; }

private:
    Font()
    {
        ImFontAtlas atlas;
        const ImFont* const font = atlas.AddFontDefault();
        unsigned char* pixels = nullptr;
        int width = 0;
        int height = 0;
        // Builds the atlas, which fills the font's glyphs and their places in the texture, so it
        // must come before the loop. The pixels and the font belong to the atlas and vanish with
        // it at the end of the constructor; hence the copies.
        atlas.GetTexDataAsAlpha8(&pixels, &width, &height);
        for (const ImFontGlyph& source : font->Glyphs)
            m_glyphs[static_cast<wchar_t>(source.Codepoint)] = Copy(source, font->Ascent, pixels, width, height);
        m_advance = font->FindGlyph('0')->AdvanceX;
    }

    static Glyph Copy(const ImFontGlyph& source, float ascent, const unsigned char* pixels, int width, int height)
    {
        const auto round = [](float value) { return static_cast<int>(std::lround(value)); };
        Glyph glyph;
        glyph.width = round(source.X1 - source.X0);
        glyph.height = round(source.Y1 - source.Y0);
        glyph.left = round(source.X0);
        // Y1 is measured downwards from the top of the line: with an ascent of 11, a glyph that
        // ends at 13 gets -2.
        glyph.bottom = round(ascent - source.Y1);
        // Rounds up to whole bytes: 7 pixels take 1 byte, 9 take 2.
        const int bytesPerRow = (glyph.width + 7) / 8;
        glyph.rows.resize(static_cast<std::size_t>(bytesPerRow) * glyph.height);
        const int left = round(source.U0 * static_cast<float>(width));
        const int top = round(source.V0 * static_cast<float>(height));
        constexpr unsigned char kHalf = 128;
        // The atlas has its top row first, glBitmap wants the bottom one first, so rows are
        // flipped. The highest bit is the leftmost pixel: x = 9 sets 0x40 in the second byte.
        for (int y = 0; y < glyph.height; ++y)
            for (int x = 0; x < glyph.width; ++x)
                if (pixels[static_cast<std::size_t>(top + y) * width + left + x] >= kHalf)
                    glyph.rows[static_cast<std::size_t>(glyph.height - 1 - y) * bytesPerRow + x / 8] |= 0x80 >> x % 8;
        return glyph;
    }

    std::map<wchar_t, Glyph> m_glyphs;
    float m_advance = 0;
};
} // namespace

void Draw(std::wstring_view text)
{
    const Font& font = Font::Get();
    for (const wchar_t character : text)
    {
        const Glyph& glyph = font.Find(character);
        // OpenGL subtracts the origin from the raster position, hence the signs: a left of 1
        // shifts the bitmap 1 pixel to the right. The advance applies even to glyphs without
        // pixels.
        glBitmap(glyph.width, glyph.height, static_cast<GLfloat>(-glyph.left), static_cast<GLfloat>(-glyph.bottom),
            font.GetAdvance(), 0, glyph.rows.data());
    }
}
} // namespace Verifier::BitmapFont
