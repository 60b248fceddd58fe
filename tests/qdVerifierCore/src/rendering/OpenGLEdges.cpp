/*
 * Draws single strokes with EdgeDrawer into a small view and reads pixels back to check which
 * parts of them are seen, how wide and how bright. The tests build a StockPicture by hand, so that
 * the places, faces and sharpness of its strokes are known exactly, and pass it to DrawEdges.
 * Expected pixels follow from the scale of the view: where it spans 2 units over 64 pixels, a
 * height of 1 lies between rows 31 and 32. A view has to be cleared after its depth settings are
 * made and before anything is drawn.
 */
#include "qdVerifierCore/src/rendering/OpenGLEdges.h"

#include "qdVerifierCore/src/rendering/OpenGLOutput.h"
#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"
#include "tests/api/OpenGLView.h"

#include <gtest/gtest.h>

#include <functional>

namespace
{
using namespace Verifier;

/// White ones, on a surface that is drawn first.
void DrawEdges(
    const StockPicture& picture, bool isSolid = true, const std::function<void()>& drawSurface = [] {})
{
    // Declared first, so it is destroyed last, after the drawer. The surface comes between the
    // making of the drawer and Draw, as its depths have to be there before the lines are tested
    // against them.
    const OpenGLStateGuard state;
    OpenGLOutput::EdgeDrawer edges;
    drawSurface();
    edges.Draw(picture, {255, 255, 255, 255}, {}, isSolid);
}

/// Depths alone would let lines shine through sheets that are thinner than a pixel.
TEST(Edges, AreHiddenByTheFacesThatMeetThere)
{
    // The sign of z tells whether a face looks at the viewer. A ridge is seen if one of its two
    // faces does, a hollow edge only if both do. Without a solid the faces don't matter, so that
    // even a hollow edge between two averted faces is drawn.
    constexpr PictureEdges::Point kTowards{0, 0, 2};
    constexpr PictureEdges::Point kAway{0, 1.9f, -0.6f};
    for (const auto& [isHollow, faces, isSolid, isDrawn] : {std::tuple(false, std::array{kTowards, kAway}, true, true),
             {false, {kAway, kAway}, true, false}, {true, {kTowards, kTowards}, true, true},
             {true, {kTowards, kAway}, true, false}, {true, {kAway, kAway}, false, true}})
    {
        OpenGLView view(2);
        view.Clear();
        StockPicture picture;
        picture.pieces.emplace_back().edges = std::make_shared<const StockPicture::Edges>(
            1, PictureEdges::Stroke{{{{0, 1, 0}, {2, 1, 0}}}, 2, 1, isHollow, faces});
        DrawEdges(picture, isSolid);
        // At a height of 1 of 2 the line runs exactly between pixel rows 31 and 32, so rounding
        // may light either of them.
        const bool isLight = view.GetColor(0.5, 0.5)[0] > 0 || view.GetColor(0.5, 31.5 / 64)[0] > 0;
        EXPECT_EQ(isLight, isDrawn) << "whether an edge is seen: " << (isHollow ? "hollow" : "a ridge")
                                    << (isSolid ? "" : ", not of a solid");
    }
}

TEST(Edges, HaveNoDotsWhereTinyStrokesLeadAside)
{
    constexpr std::array<PictureEdges::Point, 2> kFaces{{{0, 0, 2}, {0, 0, 2}}};
    constexpr PictureEdges::Point kFirst{30.4f, 32.4f, 0};
    // The stroke between these points is only 0.014 pixels long but leads aside at 45 degrees. If
    // it were widened or lengthened like a long one, it would reach out of the line.
    constexpr PictureEdges::Point kSecond{30.41f, 32.41f, 0};
    OpenGLView view(OpenGLView::kSize, 4);
    view.Clear();
    StockPicture picture;
    picture.pieces.emplace_back().edges = std::make_shared<const StockPicture::Edges>(
        StockPicture::Edges{{{{{0, 32.4f, 0}, kFirst}}, 30, 1, false, kFaces},
            {{{kFirst, kSecond}}, 0.014f, 1, false, kFaces}, {{{kSecond, {64, 32.41f, 0}}}, 34, 1, false, kFaces}});
    DrawEdges(picture);
    // The line's middle is at 32.4, so with a width of one pixel it ends at about 32.9. Row 33 has
    // to stay black along its whole length.
    for (double x = 0.5; x < OpenGLView::kSize; ++x)
        EXPECT_EQ(view.GetColor(x / OpenGLView::kSize, 33.5 / OpenGLView::kSize)[0], 0)
            << "there should be no dot at " << x;
}

TEST(Edges, AreOnePixelWideHalfwayBetweenTwo)
{
    constexpr PictureEdges::Point kTowards{0, 0, 2};
    OpenGLView view(2);
    for (const PictureEdges::Point& way : {PictureEdges::Point{1, 0, 0}, {0, 1, 0}})
    {
        view.Clear();
        // A pixel is 2 / 64 = 0.03125 units here, so this is 0.001 pixels beyond the border
        // between two of them. Both strokes begin here and lean slightly, where rounding could
        // easily choose different rows for them.
        constexpr PictureEdges::Point kMiddle{1.00004f, 1.00004f, 0};
        constexpr PictureEdges::Point kBeside{1.0003f, 1.0003f, 0}; // by a hundredth of a pixel
        StockPicture picture;
        picture.pieces.emplace_back().edges = std::make_shared<const StockPicture::Edges>(
            StockPicture::Edges{{{{kMiddle, kBeside - way}}, 1, 1, false, {kTowards, kTowards}},
                {{{kMiddle, kBeside + way}}, 1, 1, false, {kTowards, kTowards}}});
        DrawEdges(picture);
        int count = 0;
        for (double x = 0.5; x < OpenGLView::kSize; ++x)
            for (double y = 0.5; y < OpenGLView::kSize; ++y)
                count += view.GetColor(x / OpenGLView::kSize, y / OpenGLView::kSize)[0] > 0;
        // One pixel for each step along the line: more would mean that it is doubled somewhere,
        // fewer that it has gaps.
        EXPECT_EQ(count, OpenGLView::kSize) << "pixels of the " << (way.x > 0 ? "level" : "upright") << " line";
    }
}

TEST(Edges, AreSeenInPartsOfWindowsAndWithoutDepths)
{
    for (const int samples : {1, 4})
        for (const bool hasDepths : {true, false})
        {
            OpenGLView view(2, samples);
            view.Clear();
            if (!hasDepths && samples > 1)
                glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, 0);
            constexpr int kHalf = OpenGLView::kSize / 2;
            glViewport(kHalf, kHalf, kHalf, kHalf);
            // The viewport is the quarter from pixel 32 on in both directions, the scissor box
            // only its left half, up to pixel 48. The line at 1.01 of 2 gets to 32 + 16.16 =
            // 48.16, so its light is shared by rows 47 and 48. Of the columns read below, 0.6 * 64
            // = 38 is inside the box and 0.9 * 64 = 57 is outside.
            glScissor(kHalf, kHalf, kHalf / 2, kHalf);
            glEnable(GL_SCISSOR_TEST);
            constexpr PictureEdges::Point kTowards{0, 0, 2};
            StockPicture picture;
            picture.pieces.emplace_back().edges = std::make_shared<const StockPicture::Edges>(
                1, PictureEdges::Stroke{{{{0, 1.01f, 0}, {2, 1.01f, 0}}}, 2, 1, false, {kTowards, kTowards}});
            DrawEdges(picture);
            EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});
            glDisable(GL_SCISSOR_TEST);
            EXPECT_GT(view.GetColor(0.6, 0.75)[0] + view.GetColor(0.6, 47.5 / 64)[0], 200) << "the line's light";
            EXPECT_EQ(view.GetColor(0.9, 0.75)[0] + view.GetColor(0.9, 47.5 / 64)[0], 0) << "cut off by the host";
        }
}

TEST(Edges, AreHiddenBehindFacesInWhateverRangeOfDepthsTheHostDraws)
{
    constexpr PictureEdges::Point kTowards{0, 0, 2};
    const auto getCorner = [](float x, float y) { return PictureVertex{{x, y, 100}, {0, 0, 1}, {0, 0, 0, 255}}; };
    StockPicture picture; // a face before the left half of a line
    // The slanted side is at x = -15.8 where the line runs, at y = 32.4. So the face covers the
    // line from its beginning to x = 32, and the columns 16 and 48 read below are on either side
    // of that border.
    picture.pieces.emplace_back().triangles =
        std::make_shared<const Picture>(Picture{{getCorner(-32, 0), getCorner(32, 0), getCorner(32, 128)}});
    picture.pieces.back().edges = std::make_shared<const StockPicture::Edges>(
        1, PictureEdges::Stroke{{{{0, 32.4f, 0}, {64, 32.4f, 0}}}, 64, 1, false, {kTowards, kTowards}});
    for (const auto& [nearest, farthest, direction] : // a direction of -1: the projection turns depths around
        {std::tuple(0.0, 1.0, 1), {0.0, 0.4, 1}, {0.6, 1.0, 1}, {1.0, 0.0, 1}, {0.0, 1.0, -1}, {1.0, 0.0, -1}})
    {
        OpenGLView view(OpenGLView::kSize);
        glMatrixMode(GL_PROJECTION);
        glScalef(1, 1, static_cast<float>(direction));
        glMatrixMode(GL_MODELVIEW);
        // Two reversals cancel each other: with a range from 1 to 0 and a direction of -1, nearer
        // things have smaller depths again.
        const bool isReversed = (nearest > farthest) != (direction < 0);
        glDepthRange(nearest, farthest);
        glDepthFunc(isReversed ? GL_GREATER : GL_LESS);
        // The farthest depth, 1 or 0 if reversed, or nothing would pass the comparison. It has to
        // be set before the view is cleared.
        glClearDepth(!isReversed);
        view.Clear();
        DrawEdges(picture, true, [&] { OpenGLOutput::DrawSurface(picture); });
        EXPECT_EQ(view.GetColor(0.25, 0.5)[0], 0)
            << "hidden half of the line, depths " << nearest << " to " << farthest << ", direction " << direction;
        EXPECT_GT(view.GetColor(0.75, 0.5)[0], 200)
            << "seen half of the line, depths " << nearest << " to " << farthest << ", direction " << direction;
    }
}

/// However thin it is, and also close to the surface if it comes later.
TEST(Edges, AreHiddenByWhatTheHostDrawsBeforeThem)
{
    constexpr std::array<PictureEdges::Point, 2> kFaces{{{0, 0, 2}, {0, 0, 2}}};
    StockPicture picture;
    picture.pieces.emplace_back().edges = std::make_shared<const StockPicture::Edges>(
        1, PictureEdges::Stroke{{{{0, 32.4f, 0}, {64, 32.4f, 0}}}, 64, 1, false, kFaces});
    for (const int samples : {1, 4})
        for (const int width : {1, 3, 9})
            for (const bool isLater : {false, true})
            {
                OpenGLView view(OpenGLView::kSize, samples);
                view.Clear();
                if (isLater)
                    DrawEdges(picture);
                glEnable(GL_DEPTH_TEST);
                glColor3f(0, 0, 0);
                // What comes first is far above the line and has to hide it by its depths. What
                // comes later is only 3 above it, so it would fail the depth test if the line had
                // left depths much nearer than its own place.
                const float height = isLater ? 3 : 50;
                glTranslatef(0, 0, height);
                glRecti(30, 0, 30 + width, OpenGLView::kSize);
                // Moved back, or the edges drawn next would be lifted along with the rectangle.
                glTranslatef(0, 0, -height);
                if (!isLater)
                    DrawEdges(picture);
                // For a width of 3, columns 30 to 32 are dark, while 29 and 33 are lit: what
                // covers the line hides neither more nor less than its own pixels. The ends of the
                // line are left out.
                for (int x = 10; x < 50; ++x)
                    EXPECT_EQ(view.GetColor((x + 0.5) / OpenGLView::kSize, 0.5)[0] > 0, x < 30 || x >= 30 + width)
                        << "whether the line is seen at " << x << ", behind what covers " << width
                        << " pixels from 30 on, drawn " << (isLater ? "later" : "earlier");
            }
}

/// Many hosts let their view begin where the part does.
TEST(Edges, AreSeenCloseToWhereTheViewBegins)
{
    constexpr PictureEdges::Point kTowards{0, 0, 2};
    StockPicture picture;
    // If the line were drawn much nearer than it is, to win against its own faces, it could be cut
    // off here where the view begins.
    picture.pieces.emplace_back().edges = std::make_shared<const StockPicture::Edges>(
        1, PictureEdges::Stroke{{{{0, 32.4f, 997}, {64, 32.4f, 997}}}, 64, 1, false, {kTowards, kTowards}});
    OpenGLView view(OpenGLView::kSize);
    view.Clear();
    DrawEdges(picture);
    EXPECT_GT(view.GetColor(0.5, 0.5)[0], 200);
}

TEST(Edges, AreAsFaintAsTheyShall)
{
    constexpr PictureEdges::Point kTowards{0, 0, 2};
    OpenGLView view(2);
    view.Clear();
    PictureEdges::Stroke stroke{{{{0, 1.01f, 0}, {2, 1.01f, 0}}}, 2, 1, false, {kTowards, kTowards}};
    stroke.strength = {0.5f, 0.5f};
    StockPicture picture;
    picture.pieces.emplace_back().edges = std::make_shared<const StockPicture::Edges>(1, stroke);
    DrawEdges(picture);
    // The line is at 32.32 pixels and thus spreads over rows 31 and 32. Only their sum tells its
    // strength: half of 255 is about 128.
    EXPECT_NEAR(view.GetColor(0.5, 0.5)[0] + view.GetColor(0.5, 31.5 / 64)[0], 128, 3)
        << "the light of a line of half strength";
}
} // namespace
