#include "qdVerifierCore/src/rendering/OpenGLLabels.h"

#include "qdVerifierCore/src/rendering/BitmapFont.h"

#include <GL/gl.h>
#include <GL/glu.h>

#include <algorithm>

namespace Verifier::OpenGLOutput
{
namespace
{
/// While it lives, places are pixels from the left bottom corner of the view, with their depth as z.
class ScreenSpace
{
public:
    explicit ScreenSpace(const View& view)
    {
        glPushAttrib(GL_ALL_ATTRIB_BITS);
        for (const GLenum capability : {GL_LIGHTING, GL_TEXTURE_1D, GL_TEXTURE_2D, GL_CULL_FACE, GL_STENCIL_TEST})
            glDisable(capability);
        glEnable(GL_BLEND);
        glBlendFunc(GL_ONE_MINUS_SRC_ALPHA, GL_SRC_ALPHA);
        glDepthMask(GL_FALSE);
        glPolygonMode(GL_FRONT_AND_BACK, GL_FILL);
        glMatrixMode(GL_PROJECTION);
        glPushMatrix();
        glLoadIdentity();
        glOrtho(0, view.viewport[2], 0, view.viewport[3], 0, -1);
        glMatrixMode(GL_MODELVIEW);
        glPushMatrix();
        glLoadIdentity();
    }
    ~ScreenSpace()
    {
        glMatrixMode(GL_PROJECTION);
        glPopMatrix();
        glMatrixMode(GL_MODELVIEW);
        glPopMatrix();
        glPopAttrib();
    }
    ScreenSpace(const ScreenSpace&) = delete;
    ScreenSpace& operator=(const ScreenSpace&) = delete;
};

Place ToScreen(const View& view, const Place& place)
{
    cadcam::qdTPoint3d<double> screen;
    gluProject(place.x, place.y, place.z, view.model.data(), view.projection.data(), view.viewport.data(), &screen.x,
        &screen.y, &screen.z);
    return {static_cast<float>(screen.x - view.viewport[0]), static_cast<float>(screen.y - view.viewport[1]),
        static_cast<float>(screen.z)};
}

/// Where a direction leads on the screen, of length 1 in pixels. A direction towards the eye leads up.
Place GetScreenDirection(const View& view, const Place& place, const Place& direction)
{
    constexpr float kShortest = 1e-3f;
    Place way = ToScreen(view, place + direction) - ToScreen(view, place);
    way.z = 0;
    return Length(way) > kShortest ? way / Length(way) : Place{0, 1, 0};
}

void SetColor(const qdvColorData& color)
{
    glColor4ub(color.red, color.green, color.blue, color.alpha);
}

/// A box of the screen in front of everything.
struct Box
{
    float left;
    float bottom;
    float right;
    float top;

    /// As a whole into the view, as far as it fits.
    Box MoveInto(const View& view) const
    {
        const auto getShift = [](float low, float high, int size)
        { return low < 0 || high - low > static_cast<float>(size) ? -low : std::min(size - high, 0.0f); };
        const float x = getShift(left, right, view.viewport[2]);
        const float y = getShift(bottom, top, view.viewport[3]);
        return {left + x, bottom + y, right + x, top + y};
    }

    void Draw(GLenum mode) const
    {
        glBegin(mode);
        glVertex2f(left, bottom);
        glVertex2f(right, bottom);
        glVertex2f(right, top);
        glVertex2f(left, top);
        glEnd();
    }
};

/// Darkest at the box, and gone at a distance.
void DrawShadow(const Box& box, float width, const qdvColorData& text)
{
    struct Vertex
    {
        float x;
        float y;
        bool isOuter;
    };
    const auto& [left, bottom, right, top] = box;
    const Vertex strip[] = {{right, top - width, false}, {right + width, top, true}, {right, bottom, false},
        {right + width, bottom - width, true}, {left + width, bottom, false}, {left, bottom - width, true}};
    constexpr float kInvisible = 1;
    const float transparency = text.alpha / 255.0f;
    glBegin(GL_TRIANGLE_STRIP);
    for (const Vertex& vertex : strip)
    {
        glColor4f(0, 0, 0, vertex.isOuter ? kInvisible : (kInvisible + transparency) / 2);
        glVertex2f(vertex.x, vertex.y);
    }
    glEnd();
}

/// With its left bottom corner at a place of the screen, or its bottom's middle.
void DrawLabel(const View& view, const Place& place, bool isCentred, Lines lines, const LabelStyle& style)
{
    constexpr float kCharacterWidth = 10;
    constexpr float kBelowLastLine = 5;
    if (lines.empty())
        return;
    const auto& appearance = style.appearance;
    const auto longest = std::ranges::max(lines, {}, &std::wstring::size).size();
    const float width = kCharacterWidth * static_cast<float>(longest) + 2 * appearance.margin;
    const float height =
        BitmapFont::kLineHeight * static_cast<float>(lines.size()) - kBelowLastLine + 2 * appearance.margin;
    const float left = isCentred ? place.x - width / 2 : place.x;
    const Box box = Box{left, place.y, left + width, place.y + height}.MoveInto(view);

    glDepthFunc(GL_ALWAYS);
    if (appearance.shadow)
        DrawShadow(box, appearance.shadowWidth, style.text);
    (appearance.blending ? glEnable : glDisable)(GL_BLEND);
    SetColor(style.background);
    box.Draw(GL_QUADS);
    SetColor(style.text);
    box.Draw(GL_LINE_LOOP);
    float y = box.bottom + appearance.margin + BitmapFont::kLineHeight * static_cast<float>(lines.size() - 1);
    for (const std::wstring& line : lines)
    {
        glRasterPos2f(box.left + appearance.margin, y);
        BitmapFont::Draw(line);
        y -= BitmapFont::kLineHeight;
    }
}

void DrawPoints(std::span<const Place> places, float size)
{
    glPointSize(std::max(size, 1.0f));
    glBegin(GL_POINTS);
    for (const Place& place : places)
        glVertex3f(place.x, place.y, place.z);
    glEnd();
}

/// Each two places make a line.
void DrawLines(std::span<const Place> places)
{
    glLineWidth(1);
    glBegin(GL_LINES);
    for (const Place& place : places)
        glVertex3f(place.x, place.y, place.z);
    glEnd();
}
} // namespace

void DrawPointLabel(const View& view, const Place& place, const Place& direction, Lines lines, const LabelStyle& style)
{
    const Place onScreen = ToScreen(view, place);
    const Place way = GetScreenDirection(view, place, direction);
    const Place start = onScreen + way * (style.appearance.markerSize / 2);
    const Place end = onScreen + way * style.appearance.leaderLength;

    const ScreenSpace space(view);
    (style.appearance.blending ? glEnable : glDisable)(GL_BLEND);
    glDepthFunc(GL_LEQUAL); // what lies before the place hides the line to it
    SetColor(style.text);
    DrawPoints(std::array{start}, style.appearance.markerSize);
    DrawLines(std::array{start, end});
    DrawLabel(view, end, false, lines, style);
}

void DrawDistance(
    const View& view, const Place& from, const Place& to, const Place& direction, Lines lines, const LabelStyle& style)
{
    const Place start = ToScreen(view, from);
    const Place end = ToScreen(view, to);
    const Place away = GetScreenDirection(view, (from + to) / 2, direction) * style.appearance.leaderLength;

    const ScreenSpace space(view);
    (style.appearance.blending ? glEnable : glDisable)(GL_BLEND);
    glDepthFunc(GL_LEQUAL);
    SetColor(style.text);
    DrawPoints(std::array{start, end}, style.appearance.markerSize);
    DrawLines(std::array{start, start + away, end, end + away, start + away, end + away});
    DrawLabel(view, (start + end) / 2 + away, true, lines, style);
}

void DrawWireBox(const View& view, const Place& low, const Place& high, Lines lines)
{
    std::vector<Place> edges;
    const auto getCorner = [&](int i) {
        return ToScreen(view, {i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z});
    };
    for (int corner = 0; corner < 8; ++corner)
        for (const int axis : {1, 2, 4})
            if (!(corner & axis))
                edges.insert(edges.end(), {getCorner(corner), getCorner(corner | axis)});

    const ScreenSpace space(view);
    const LabelStyle style;
    glDepthFunc(GL_ALWAYS);
    SetColor(style.background);
    DrawLines(edges);
    DrawPoints(std::array{getCorner(0), getCorner(7)}, 4);
    DrawLabel(view, (getCorner(0) + getCorner(7)) / 2, true, lines, style);
}
} // namespace Verifier::OpenGLOutput
