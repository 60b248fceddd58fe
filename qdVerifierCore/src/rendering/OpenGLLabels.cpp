/*
 * Projects places to pixels of the view and draws labels, dimensions and wire boxes there, on top
 * of the finished picture. `DrawPoint` and `DrawDistance` work alike: they project their places,
 * estimate the label's box, let `FindRoom` move it, and draw the marks before the label. The boxes
 * taken so far are kept in `m_taken`, so labels drawn earlier keep their room and later ones give
 * way. `ScreenSpace` holds the state for drawing and puts it back when it goes out of scope.
 */
#include "qdVerifierCore/src/rendering/OpenGLLabels.h"

#include "qdVerifierCore/src/rendering/BitmapFont.h"
#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"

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
    // The order counts: glOrtho multiplies whichever matrix is current, so it has to come before
    // the switch to the model matrix.
    explicit ScreenSpace(const View& view)
    {
        for (const GLenum capability : {GL_LIGHTING, GL_STENCIL_TEST})
            glDisable(capability);
        glEnable(GL_BLEND);
        // Alpha is transparency here, the reverse of the usual: 51 of 255 lets a fifth of the
        // background through.
        glBlendFunc(GL_ONE_MINUS_SRC_ALPHA, GL_SRC_ALPHA);
        // Depths are still tested, but labels leave none behind that could hide later marks.
        glDepthMask(GL_FALSE);
        glLineWidth(1);
        // A host that draws wires would otherwise get labels without a background.
        glPolygonMode(GL_FRONT_AND_BACK, GL_FILL);
        // With 0 and -1 as near and far, a z of 0.25 gets the depth 0.25 again, so that places
        // from `ToScreen` can be compared with the picture.
        glOrtho(0, view.viewport[2], 0, view.viewport[3], 0, -1);
        glMatrixMode(GL_MODELVIEW);
        glPushMatrix();
        glLoadIdentity();
    }
    // Runs before the members put back their state, so it has to select the matrix stack itself.
    ~ScreenSpace()
    {
        glMatrixMode(GL_MODELVIEW);
        glPopMatrix();
    }
    // This also rules out copies, which would pop the matrix twice.
    ScreenSpace& operator=(ScreenSpace&&) = delete;

private:
    // Declared first, so it is set up before the attributes are saved and put back after them.
    const OwnProjection m_projection;
    const AttributeGuard m_attributes{GL_ALL_ATTRIB_BITS};
};

Place ToScreen(const View& view, const Place& place)
{
    // gluProject counts from the corner of the window. With a viewport that begins at 100, an x of
    // 250 becomes 150; z stays a depth.
    cadcam::qdTPoint3d<double> screen;
    gluProject(place.x, place.y, place.z, view.model.data(), view.projection.data(), view.viewport.data(), &screen.x,
        &screen.y, &screen.z);
    return {static_cast<float>(screen.x - view.viewport[0]), static_cast<float>(screen.y - view.viewport[1]),
        static_cast<float>(screen.z)};
}

/// Turns a direction at a place into one on the screen, one pixel long. A direction towards the eye becomes "up".
Place GetScreenDirection(const View& view, const Place& place, const Place& direction)
{
    constexpr float kShortest = 1e-3f;
    // Both ends are projected, as in perspective the same direction looks different from place to
    // place.
    Place way = ToScreen(view, place + direction) - ToScreen(view, place);
    // Lengths are then in pixels alone, and whatever is moved along the way keeps its depth.
    way.z = 0;
    return Length(way) > kShortest ? way / Length(way) : Place{0, 1, 0};
}

void SetColor(const qdvColorData& color)
{
    glColor4ub(color.red, color.green, color.blue, color.alpha);
}

/// Moves a box into the view as a whole, as far as it fits.
LabelBox MoveInto(const View& view, const LabelBox& box)
{
    // In a view 800 wide, a box from 750 to 850 moves by -50, and one that begins at -20 by 20. A
    // box larger than the view is put at 0, so that it juts out at the right or the top.
    const auto getShift = [](float low, float high, int size)
    { return low < 0 || high - low > static_cast<float>(size) ? -low : std::min(size - high, 0.0f); };
    const float x = getShift(box.left, box.right, view.viewport[2]);
    const float y = getShift(box.bottom, box.top, view.viewport[3]);
    return {box.left + x, box.bottom + y, box.right + x, box.top + y};
}

void DrawPlaces(GLenum mode, std::span<const Place> places)
{
    glBegin(mode);
    for (const Place& place : places)
        glVertex3f(place.x, place.y, place.z);
    glEnd();
}

/// Draws a shadow around a box, darkest at the box and gone at a distance of `width`.
void DrawShadow(const LabelBox& box, float width, const qdvColorData& text)
{
    struct Vertex
    {
        float x;
        float y;
        bool isOuter;
    };
    const auto& [left, bottom, right, top] = box;
    // Runs down the right side and back along the bottom, inner and outer corners in turn. It
    // starts `width` below the top and ends `width` from the left, as if light came from the left
    // top.
    const Vertex strip[] = {{right, top - width, false}, {right + width, top, true}, {right, bottom, false},
        {right + width, bottom - width, true}, {left + width, bottom, false}, {left, bottom - width, true}};
    constexpr float kInvisible = 1;
    const float transparency = text.alpha / 255.0f;
    glBegin(GL_TRIANGLE_STRIP);
    for (const Vertex& vertex : strip)
    {
        // With a text alpha of 51, the transparency is 0.2, and the shadow starts at (1 + 0.2) / 2
        // = 0.6 beside the box.
        glColor4f(0, 0, 0, vertex.isOuter ? kInvisible : (kInvisible + transparency) / 2);
        glVertex2f(vertex.x, vertex.y);
    }
    glEnd();
}

/// The box of a label whose left bottom corner is at a place of the screen. Without lines it has no height.
LabelBox GetBox(const Place& place, Lines lines, const LabelStyle& style)
{
    constexpr float kCharacterWidth = 10;
    constexpr float kBelowLastLine = 5;
    // The width of 0 tells `FindRoom` that there is nothing to place.
    if (lines.empty())
        return {place.x, place.y, place.x, place.y};
    const float margins = 2 * style.appearance.margin;
    // Counts characters, each taken as equally wide: 6 of them with a margin of 4 give 60 + 8 = 68
    // pixels.
    const auto longest = std::ranges::max(lines, {}, &std::wstring::size).size();
    return {place.x, place.y, place.x + kCharacterWidth * static_cast<float>(longest) + margins,
        place.y + BitmapFont::kLineHeight * static_cast<float>(lines.size()) - kBelowLastLine + margins};
}

/// Draws a label in front of everything.
void DrawLabel(const LabelBox& box, Lines lines, const LabelStyle& style)
{
    if (lines.empty())
        return;
    const auto& appearance = style.appearance;
    // Stays set after the return, so marks that the picture may hide have to be drawn before.
    glDepthFunc(GL_ALWAYS);
    if (appearance.shadow)
        DrawShadow(box, appearance.shadowWidth, style.text);
    (appearance.blending ? glEnable : glDisable)(GL_BLEND);
    const Place corners[] = {
        {box.left, box.bottom, 0}, {box.right, box.bottom, 0}, {box.right, box.top, 0}, {box.left, box.top, 0}};
    SetColor(style.background);
    DrawPlaces(GL_QUADS, corners);
    SetColor(style.text);
    DrawPlaces(GL_LINE_LOOP, corners);
    // The first line is the topmost: with three lines it starts two line heights above the last,
    // which sits a margin above the bottom.
    float y = box.bottom + appearance.margin + BitmapFont::kLineHeight * static_cast<float>(lines.size() - 1);
    for (const std::wstring& line : lines)
    {
        // OpenGL keeps the current colour with the raster position, so the text's colour must be
        // set by now.
        glRasterPos2f(box.left + appearance.margin, y);
        BitmapFont::Draw(line);
        y -= BitmapFont::kLineHeight;
    }
}

/// Marks the places that a label tells of, and draws the lines to it. What lies before the places hides them.
void DrawMarks(std::span<const Place> places, std::span<const Place> leaders, const LabelStyle& style)
{
    (style.appearance.blending ? glEnable : glDisable)(GL_BLEND);
    SetColor(style.text);
    // OpenGL refuses a point size of 0.
    glPointSize(std::max(style.appearance.markerSize, 1.0f));
    DrawPlaces(GL_POINTS, places);
    DrawPlaces(GL_LINES, leaders);
}
} // namespace

/// Moves a label up or down until it covers no other one.
LabelBox Labels::Slide(LabelBox box, bool isUp) const
{
    // Boxes that merely touch don't count. `Slide` needs this, as it puts a box right against
    // another, which would otherwise be found again without end.
    const auto isHere = [&](const LabelBox& other)
    { return other.left < box.right && other.right > box.left && other.bottom < box.top && other.top > box.bottom; };
    const float height = box.top - box.bottom;
    for (auto other = std::ranges::find_if(m_taken, isHere); other != m_taken.end();
         other = std::ranges::find_if(m_taken, isHere))
    {
        // A box from 10 to 30 that meets one from 20 to 45 goes to 45 to 65, or down to 0 to 20.
        // As each step leads the same way, no box is met twice and the loop ends.
        box.bottom = isUp ? other->top : other->bottom - height;
        box.top = isUp ? other->top + height : other->bottom;
    }
    return box;
}

/// Finds room for a label, as near as possible. Where the screen is full, labels cover each other.
LabelBox Labels::FindRoom(const LabelBox& wanted, const LabelStyle& style)
{
    if (wanted.left == wanted.right) // it says nothing
        return wanted;
    const LabelBox own = MoveInto(m_view, wanted);
    const float shadow = style.appearance.shadow ? style.appearance.shadowWidth : 0;
    // Shadows fall to the right and below, so room is needed on these sides.
    const LabelBox withShadow{own.left, own.bottom - shadow, own.right + shadow, own.top};
    const LabelBox above = Slide(withShadow, true);
    const LabelBox below = Slide(withShadow, false);
    const bool fitsAbove = above.top <= static_cast<float>(m_view.viewport[3]);
    // The shadow itself may leave the view at the bottom.
    const bool fitsBelow = below.bottom + shadow >= 0;
    // This box isn't added to `m_taken`, so later labels don't avoid it.
    if (!fitsAbove && !fitsBelow)
        return own;
    // The shorter way wins, and up if both are equal. A label that meets no other has a way of 0
    // and stays.
    const bool isUp = fitsAbove && (!fitsBelow || above.top - own.top <= own.top - below.top);
    const LabelBox& room = m_taken.emplace_back(isUp ? above : below);
    // Takes the shadow off again, as `DrawShadow` adds it outside of the box.
    return {own.left, room.bottom + shadow, own.right, room.top};
}

void Labels::DrawPoint(const Place& place, const Place& direction, Lines lines, const LabelStyle& style)
{
    const Place onScreen = ToScreen(m_view, place);
    const Place way = GetScreenDirection(m_view, place, direction);
    // The marker is centred here, so that its edge touches the place: a size of 6 moves it by 3
    // pixels.
    const Place start = onScreen + way * (style.appearance.markerSize / 2);
    const Place tip = onScreen + way * style.appearance.leaderLength;
    const LabelBox box = FindRoom(GetBox(tip, lines, style), style);
    // The label may have been moved from the tip, so the line goes to the box where it is now:
    // with the tip at x = 100 and a box from 70 to 90, it ends at 90.
    const Place end = lines.empty() ? tip
                                    : Place{std::clamp(tip.x, box.left, box.right),
                                          std::clamp(start.y, box.bottom, box.top), onScreen.z};

    const ScreenSpace space(m_view);
    DrawMarks(std::array{start}, std::array{start, end}, style);
    DrawLabel(box, lines, style);
}

void Labels::DrawDistance(
    const Place& from, const Place& to, const Place& direction, Lines lines, const LabelStyle& style)
{
    const Place start = ToScreen(m_view, from);
    const Place end = ToScreen(m_view, to);
    // One direction, taken in the middle, serves both ends, which keeps the two side lines
    // parallel and equally long.
    const Place away = GetScreenDirection(m_view, (from + to) / 2, direction) * style.appearance.leaderLength;
    LabelBox box = GetBox((start + end) / 2 + away, lines, style);
    const float half = (box.right - box.left) / 2;
    // `GetBox` starts at the middle; moving by half the width centres the label: 200 to 268
    // becomes 166 to 234.
    box = FindRoom({box.left - half, box.bottom, box.right - half, box.top}, style);

    const ScreenSpace space(m_view);
    // The pairs are the two side lines and the dimension line between their ends.
    DrawMarks(
        std::array{start, end}, std::array{start, start + away, end, end + away, start + away, end + away}, style);
    DrawLabel(box, lines, style);
}

void DrawWireBox(const View& view, const Place& low, const Place& high)
{
    std::vector<Place> edges;
    const auto getCorner = [&](int i) {
        // Bits 1, 2 and 4 choose the high x, y and z: corner 5 has high x, low y and high z.
        return ToScreen(view, {i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z});
    };
    // Goes only from an unset bit to the same corner with it set, so each of the 12 edges comes
    // once.
    for (int corner = 0; corner < 8; ++corner)
        for (const int axis : {1, 2, 4})
            if (!(corner & axis))
                edges.insert(edges.end(), {getCorner(corner), getCorner(corner | axis)});

    const ScreenSpace space(view);
    glDepthFunc(GL_ALWAYS);
    SetColor(LabelStyle().background);
    DrawPlaces(GL_LINES, edges);
    glPointSize(4);
    // Marks the two corners that define the box, `low` and `high`.
    DrawPlaces(GL_POINTS, std::array{getCorner(0), getCorner(7)});
}
} // namespace Verifier::OpenGLOutput
