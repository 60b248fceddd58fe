/*
 * Runs ImGui without a window or graphics card and turns the vertices it would have drawn back
 * into text. Draw() runs some frames and then rebuilds the list of texts, which the searches,
 * clicks and width measurements rely on. Mouse input goes in through ImGuiIO, followed by new
 * frames so that the windows can react. Texts are thus as fresh as the last Draw(), and a pointer
 * to one is void after the next.
 */
#pragma once

#include <imgui.h>

#include <algorithm>
#include <functional>
#include <map>
#include <string>
#include <vector>

/// A screen without a picture: it knows which texts stand where, and has a mouse.
class WindowReader
{
public:
    /// The function draws all windows of a frame.
    explicit WindowReader(std::function<void()> draw) : m_draw(std::move(draw))
    {
        // The context exists already: m_context is initialized before this body runs, and ImGui
        // makes the first context the current one.
        ImGuiIO& io = ImGui::GetIO();
        // Without a file, window places from an earlier run can't influence a test.
        io.IniFilename = nullptr;
        io.DisplaySize = {1600, 1200};
        unsigned char* pixels = nullptr;
        int width = 0;
        int height = 0;
        // This builds the font atlas, which NewFrame() needs and a renderer would otherwise
        // request. The pixels themselves go unused; the glyph coordinates count.
        io.Fonts->GetTexDataAsRGBA32(&pixels, &width, &height);
        for (const ImFontGlyph& glyph : io.Fonts->Fonts[0]->Glyphs)
            if (glyph.Visible)
                m_glyphs[{glyph.U0, glyph.V0}] = &glyph;
    }
    ~WindowReader() { ImGui::DestroyContext(m_context); }
    WindowReader(const WindowReader&) = delete;
    WindowReader& operator=(const WindowReader&) = delete;

    // Several frames are needed because ImGui settles sizes, hovering and newly opened popups from
    // one frame to the next. Only the last frame is read.
    void Draw(int times = 3)
    {
        for (int i = 0; i < times; ++i)
        {
            ImGui::NewFrame();
            m_draw();
            ImGui::Render();
        }
        ReadTexts();
    }

    bool Shows(const std::string& text) const { return Find(text) != nullptr; }

    /// All that can be read, for messages of tests.
    std::string GetAll() const
    {
        std::string all;
        for (const Text& text : m_texts)
            all += text.text + "|";
        return all;
    }

    void PointAt(const ImVec2& place)
    {
        ImGui::GetIO().MousePos = place;
        Draw();
    }

    void ClickAt(const ImVec2& place)
    {
        // The mouse must hover before it presses, and press and release need frames of their own,
        // since ImGui buttons react to the release.
        PointAt(place);
        ImGui::GetIO().MouseDown[0] = true;
        Draw();
        ImGui::GetIO().MouseDown[0] = false;
        Draw();
    }

    /// Returns whether the text is there. With a caption the first one after that is meant.
    bool PointAt(const std::string& text)
    {
        const Text* const found = Find(text);
        if (found)
            PointAt(found->GetMiddle());
        return found;
    }
    bool Click(const std::string& text, const std::string& caption = {})
    {
        const Text* const found = Find(text, caption);
        // The middle is computed before the click draws again and replaces the texts; afterwards
        // the pointer is merely tested for null.
        if (found)
            ClickAt(found->GetMiddle());
        return found;
    }

    /// From the leftmost to the rightmost place of a colour, in pixels.
    float GetWidth(ImU32 color) const
    {
        // If no vertex has exactly this colour, alpha included, the result is hugely negative. So
        // a test for less than 0 means that the colour isn't drawn.
        float left = 1e9f;
        float right = -1e9f;
        for (const ImDrawVert& vertex : GetVertices())
            if (vertex.col == color)
            {
                left = std::min(left, vertex.pos.x);
                right = std::max(right, vertex.pos.x);
            }
        return right - left;
    }

private:
    struct Text
    {
        std::string text;
        ImVec2 place; ///< of the left top corner
        float end;

        // Six pixels down is about half a line of ImGui's default font, 13 pixels high.
        ImVec2 GetMiddle() const { return {(place.x + end) / 2, place.y + 6}; }
    };

    /// Those on top come last. A whole text comes before a part of one.
    const Text* Find(const std::string& text, const std::string& caption = {}) const
    {
        const auto isWhole = [&](const Text& other) { return other.text == text; };
        const auto hasPart = [&](const Text& other) { return other.text.find(text) != std::string::npos; };
        // The search runs forwards from the caption's own text and accepts parts. If the caption
        // is nowhere to be seen, the search goes on as without one.
        if (const Text* const start = caption.empty() ? nullptr : Find(caption))
            return &*std::find_if(m_texts.begin() + (start - m_texts.data()), m_texts.end(), hasPart);
        auto found = std::find_if(m_texts.rbegin(), m_texts.rend(), isWhole);
        if (found == m_texts.rend())
            found = std::find_if(m_texts.rbegin(), m_texts.rend(), hasPart);
        return found == m_texts.rend() ? nullptr : &*found;
    }

    static std::vector<ImDrawVert> GetVertices()
    {
        std::vector<ImDrawVert> vertices;
        const ImDrawData& data = *ImGui::GetDrawData();
        for (int i = 0; i < data.CmdListsCount; ++i)
            vertices.insert(vertices.end(), data.CmdLists[i]->VtxBuffer.begin(), data.CmdLists[i]->VtxBuffer.end());
        return vertices;
    }

    /// Each letter is a rectangle with its place in the font.
    void ReadTexts()
    {
        constexpr float kRounding = 0.5f;
        constexpr float kBlank = 7;
        m_texts.clear();
        const std::vector<ImDrawVert> vertices = GetVertices();
        // ImGui writes a letter as four vertices clockwise from the left top, so i + 2 is the
        // right bottom corner. Other shapes are passed vertex by vertex until a letter begins.
        for (std::size_t i = 0; i + 3 < vertices.size(); ++i)
        {
            // Exact comparison of floats works here, as ImGui copies these coordinates unchanged
            // from the glyph.
            const auto found = m_glyphs.find({vertices[i].uv.x, vertices[i].uv.y});
            if (found == m_glyphs.end() || vertices[i + 2].uv.x != found->second->U1)
                continue;
            const ImFontGlyph& glyph = *found->second;
            // Taking off the glyph's own offset gives the pen position, equal in height for all
            // letters of a line.
            const ImVec2 place(vertices[i].pos.x - glyph.X0, vertices[i].pos.y - glyph.Y0);
            const float gap = m_texts.empty() ? -1 : place.x - m_texts.back().end;
            // Blanks draw nothing and show up as gaps. A gap of 7 pixels is one blank and becomes
            // a space; one of 14, another height or a step back begins a new text.
            if (m_texts.empty() || std::abs(place.y - m_texts.back().place.y) > kRounding || gap < -kRounding ||
                gap > kBlank + kRounding)
                m_texts.push_back({{}, place, 0});
            else if (gap > kRounding)
                m_texts.back().text += ' ';
            m_texts.back().text += static_cast<char>(glyph.Codepoint);
            m_texts.back().end = place.x + glyph.AdvanceX;
            // Together with the ++i of the loop this skips the four vertices of the letter.
            i += 3;
        }
    }

    // Declared first, so that it is there before the constructor's body asks for the fonts.
    ImGuiContext* m_context = ImGui::CreateContext();
    std::function<void()> m_draw;
    // Keyed by the left top corner in the font atlas. The glyphs belong to the fonts of the
    // context.
    std::map<std::pair<float, float>, const ImFontGlyph*> m_glyphs;
    std::vector<Text> m_texts;
};
