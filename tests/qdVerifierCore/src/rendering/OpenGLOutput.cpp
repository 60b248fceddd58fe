/*
 * Draws surfaces with details finer than a pixel into a view with four samples and checks that the
 * pixels there have the light of the surface, neither brighter nor darker. One test uses a sliver
 * between two close greys, the other a face that bends away around a narrow rim, drawn by way of
 * DrawSection. The latter then draws again without a depth buffer, where a later face has to cover
 * everything.
 */
#include "qdVerifierCore/src/rendering/OpenGLOutput.h"

#include "qdVerifierCore/src/rendering/OpenGLSection.h"
#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"
#include "tests/api/OpenGLView.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace
{
using namespace Verifier;

/// Else they would be light or dark dots, as their light would be that of the pixel's middle, far outside of them.
TEST(Surfaces, AreLitAsTheyAreWhereTrianglesAreNarrowerThanAPixel)
{
    OpenGLView view(OpenGLView::kSize, 4);
    view.Clear();
    const PictureVertex left{{32.1f, 0, 0}, {0, 0, 1}, {100, 100, 100, 255}};
    // Only 0.05 pixels from the left corner, where the grey is 10 darker. Carried on to the
    // pixel's middle at 32.5, it would be 100 + 10 * 0.4 / 0.05 = 180, and a quarter of that is 45
    // instead of 26.
    const PictureVertex right{{32.15f, 0, 0}, {0, 0, 1}, {110, 110, 110, 255}};
    const PictureVertex end{{32.1f, 1e4f, 0}, {0, 0, 1}, {100, 100, 100, 255}};
    StockPicture picture;
    picture.pieces.emplace_back().triangles = std::make_shared<const Picture>(Picture{{left, right, end}});
    const OpenGLStateGuard state;
    OpenGLOutput::DrawSurface(picture);
    EXPECT_NEAR(view.GetColor(32.5 / OpenGLView::kSize, 0.5)[0], 105 / 4, 2) << "one of four samples";
}

/// Few samples meet the dark rim there.
TEST(Surfaces, HaveNoDotsWhereTheyTurnAwayWithinAPixel)
{
    const auto getCorner = [](int degrees, float before, float y)
    {
        const float angle = static_cast<float>(degrees) * std::numbers::pi_v<float> / 180;
        const PictureEdges::Point normal{std::sin(angle), 0, std::cos(angle)};
        // The rim leans by 0.03 * 64 = 1.9 pixels over the height of the view, so that it passes
        // the samples of a pixel in many ways.
        const PictureEdges::Point rim{32 + 0.03f * y, y, 0};
        return PictureVertex{
            rim + normal + PictureEdges::Point{-normal.z, 0, normal.x} * before, normal, {200, 200, 200, 255}};
    };
    Picture triangles;
    const auto addStrip = [&](int from, int to, float before)
    {
        triangles.push_back({getCorner(from, before, 0), getCorner(to, 0, 0), getCorner(to, 0, 64)});
        triangles.push_back({getCorner(from, before, 0), getCorner(to, 0, 64), getCorner(from, before, 64)});
    };
    // A flat strip, as both its sides have the same normal. It reaches 60 back from the bend,
    // beyond the left side of the view.
    addStrip(50, 50, 60);
    // The bend has a radius of 1, so from 50 to 90 degrees it is only 1 - 0.77 = 0.23 pixels wide.
    // Past 90 degrees it looks away from the viewer.
    for (int angle = 50; angle < 120; angle += 10)
        addStrip(angle, angle + 10, 0);
    StockPicture picture;
    picture.pieces.emplace_back().triangles = std::make_shared<const Picture>(triangles);
    picture.pieces.back().roundedCount = triangles.size();

    constexpr int kLight = 169; // of the face, and of what lies beyond
    OpenGLView view(OpenGLView::kSize, 4);
    glClearColor(kLight / 255.0f, kLight / 255.0f, kLight / 255.0f, 1);
    view.Clear();
    glEnable(GL_LIGHT0);
    const OpenGLStateGuard state;
    OpenGLOutput::DrawSection({}, {}, [&] { OpenGLOutput::DrawSurface(picture); });
    // The rim gets to 32 + 1.9 + 1 = 34.9 at most, so this covers the face, the rim and a bit of
    // the background.
    for (double x = 0.5; x < 36; ++x)
        for (double y = 0.5; y < OpenGLView::kSize; ++y)
            EXPECT_NEAR(view.GetColor(x / OpenGLView::kSize, y / OpenGLView::kSize)[0], kLight, 12)
                << "there should be no dot at " << x << ", " << y;

    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, 0);
    const auto getDark = [](float x, float y) { return PictureVertex{{x, y, 50}, {0, 0, 1}, {0, 0, 0, 255}}; };
    // At a height of 50 it is above the strip, which ends at about 46.6, and it is also the last
    // piece, so it covers the others by order alone.
    picture.pieces.emplace_back().triangles = // over all
        std::make_shared<const Picture>(Picture{{getDark(-999, 0), getDark(999, 0), getDark(0, 999)}});
    OpenGLOutput::DrawSection({}, {}, [&] { OpenGLOutput::DrawSurface(picture); });
    for (double x = 0.5; x < OpenGLView::kSize; ++x)
        EXPECT_EQ(view.GetColor(x / OpenGLView::kSize, 0.5)[0], 0)
            << "light at " << x << " in a dark face, without depths";
}
} // namespace
