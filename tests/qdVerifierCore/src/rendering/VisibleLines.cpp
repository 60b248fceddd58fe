/*
 * Draws straight lines over a small made-up depth image and checks how much of them VisibleLines
 * finds. LookDown makes the image from a function that tells which pixels are high, MakeLine makes
 * a line of short strokes, and FindSeenLength puts strokes into a picture, calls Find and adds up
 * the stretches it returns. Coordinates x and y are pixels in nearly all tests, so expected
 * lengths can be read off the columns that are left open.
 */
#include "qdVerifierCore/src/rendering/VisibleLines.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>

namespace
{
using namespace Verifier;
using Edges = StockPicture::Edges;
constexpr int kSize = 64;
constexpr std::array<PictureEdges::Point, 2> kFaces{{{0, 0, 2}, {0, 0, 2}}};

/// From above, onto a floor on which something hides what lies behind.
Screen LookDown(const std::function<bool(int, int)>& isHigh)
{
    // The matrix keeps x and y and turns z into 0.5 - 0.001 * z, where less is nearer. A line at z
    // = 0 comes to 0.5, just before the floor but behind high pixels at 0.49; one at z = 100 comes
    // to 0.4, in front of both.
    Screen screen{{0, 0, 500}, 0, 0.002f,
        cadcam::qdMatrix<double, 4, 4>({1, 0, 0, 0, 0, 1, 0, 0, 0, 0, -0.001, 0, 0, 0, 0.5, 1}), kSize, kSize};
    for (int i = 0; i < kSize * kSize; ++i)
        screen.depths.push_back(
            isHigh(i % kSize, i / kSize) ? Screen::kFarthest / 100 * 49 : Screen::kFarthest / 2 + 1);
    return screen;
}

/// In strokes that lead this way and that.
Edges MakeLine(float y, float z)
{
    Edges edges;
    // Starts and ends 7 pixels outside the screen, so that the ends of the line play no part in
    // what is seen.
    for (float x = -7; x < kSize + 7; x += 0.7f)
    {
        PictureEdges::Edge edge{{{x, y, z}, {x + 0.7f, y, z}}};
        if (std::fmod(x, 2) > 1)
            std::swap(edge[0], edge[1]);
        // Inserting in the middle mixes the order: strokes 0 to 4 end up as 1, 3, 4, 2, 0. Strokes
        // have to be joined by their ends, not by their places in the list.
        edges.insert(edges.begin() + edges.size() / 2, {edge, 0.7f, 1, false, kFaces});
    }
    for (std::size_t i = 0; i < edges.size(); ++i) // ends are equal where strokes meet
        for (PictureEdges::Point& end : edges[i].edge)
            end.x = std::round(end.x * 10) / 10;
    return edges;
}

/// In pixels, between two columns.
double FindSeenLength(const Edges& edges, const Screen& screen, float from = 0, float to = kSize)
{
    StockPicture picture;
    picture.pieces.emplace_back().edges = std::make_shared<const Edges>(edges);
    VisibleLines lines;
    double length = 0;
    // A stretch runs from begin to end as fractions of its stroke.
    for (const auto& [stroke, begin, end, isSure, strength] : lines.Find(picture, screen, true))
    {
        const float way = stroke->edge[1].x - stroke->edge[0].x;
        // Strokes may lead left, so the ends are sorted. The braces matter: this form of minmax
        // returns values, while the one with two arguments would return references to temporaries.
        // Strokes along y have no width here and add nothing to the length.
        const auto [left, right] = std::minmax({stroke->edge[0].x + way * begin, stroke->edge[0].x + way * end});
        length += std::max(std::min(right, to) - std::max(left, from), 0.0f) * (isSure ? 1 : 0.5); // where it sinks
    }
    return length;
}

TEST(VisibleLines, ComeAndGoOnlyForLong)
{
    // Reaches far beyond the screen on both sides, so the same results must come from one clipped
    // stroke as from many short ones.
    const Edges longStroke{{{{{-1e4f, 32.5f, 0}, {1e4f, 32.5f, 0}}}, 1, 1, false, kFaces}};
    // Short interruptions are bridged either way: one hidden column of a wire costs nothing, and a
    // slit of 6 columns shows nothing, but 20 columns count both as post and as gate. The rough
    // crest covers row 32 in two of three columns and still leaves the line whole.
    for (const auto& [name, isHigh, length] :
        std::initializer_list<std::tuple<const char*, bool (*)(int, int), int>>{
            {"before all", [](int, int) { return false; }, 64},
            {"behind a wire", [](int x, int) { return x == 30; }, 64},
            {"behind a post", [](int x, int) { return x >= 20 && x < 40; }, 44},
            {"behind a wall", [](int, int) { return true; }, 0},
            {"behind a wall with a slit", [](int x, int) { return x < 30 || x > 35; }, 0},
            {"behind a wall with a gate", [](int x, int) { return x < 20 || x >= 40; }, 20},
            {"just behind a rough crest", [](int x, int y) { return y < 32 + (x * x % 3 != 0); }, 64}})
    {
        EXPECT_NEAR(FindSeenLength(MakeLine(32.5f, 0), LookDown(isHigh)), length, 3) << "seen length " << name;
        EXPECT_NEAR(FindSeenLength(longStroke, LookDown(isHigh)), length, 3) << "seen length of one stroke " << name;
    }
}

/// Too narrow to end them.
TEST(VisibleLines, LeaveItToTheDepthsBehindBars)
{
    const Screen screen = LookDown([](int x, int) { return x >= 30 && x < 34; });
    // The stretch is one pixel wide and counts 0.5, since it is found but not sure. Over the whole
    // line, the 4 columns of the bar thus cost about 2.
    EXPECT_NEAR(FindSeenLength(MakeLine(32.5f, 0), screen, 31.5f, 32.5f), 0.5, 0.1)
        << "the pixel behind the bar is left to the depths";
    EXPECT_NEAR(FindSeenLength(MakeLine(32.5f, 0), screen), kSize, 2) << "the whole line";
}

/// Most of its length on the screen is that of its first hundredth.
TEST(VisibleLines, AreHiddenAlsoWhereTheyStartBesideTheEye)
{
    Screen screen = LookDown([](int x, int) { return x >= 20; });
    // A point at x comes to column (74 * x - 10) / (0.99 * x + 0.01): x = 0 to -1000 and x = 1 to
    // 64. Setting this to 20 gives x = 10.2 / 54.2, about 0.19.
    screen.toPixels = cadcam::qdMatrix<double, 4, 4>(
        {74, 32.5 * 0.99, 0.5 * 0.99, 0.99, 0, 0, 0, 0, 0, 0, 0, 0, -10, 32.5 * 0.01, 0.5 * 0.01, 0.01});
    constexpr float kAtPost = 10.2f / 54.2f; // comes to column 20
    // Both directions are tried. Lengths are in parts of the edge here, and 0.14 lies just inside
    // the left side of the screen, at about column 2.
    for (const auto& edge : {PictureEdges::Edge{{{0, 0, 0}, {1, 0, 0}}}, {{{1, 0, 0}, {0, 0, 0}}}})
        EXPECT_NEAR(FindSeenLength({{edge, 1, 1, false, kFaces}}, screen, 0.14f, 1), kAtPost - 0.14f, 0.02f)
            << "seen length before the post";
}

/// As the upper end of a ridge that looks over a rim.
TEST(VisibleLines, HaveNoStubs)
{
    const auto isHigh = [](int x, int) { return x < 30; };
    // Shows for the 5 columns from 30 to 35, and only the strokes that meet its end there make
    // this worth drawing.
    const Edges ridge{{{{{0, 32.5f, 0}, {35, 32.5f, 0}}}, 1, 1, false, kFaces}};
    Edges edge = ridge;
    for (const float side : {-10.0f, 10.0f}) // where it meets others
        edge.push_back({{{{35, 32.5f, 0}, {35, 32.5f + side, 0}}}, 1, 1, false, kFaces});
    EXPECT_EQ(FindSeenLength(ridge, LookDown(isHigh)), 0) << "the stub of a ridge";
    EXPECT_NEAR(FindSeenLength(edge, LookDown(isHigh)), 5, 2) << "the end of an edge that meets others";
}

/// Where a stroke is missing that would hardly be seen.
TEST(VisibleLines, GoOnBehindTinyGaps)
{
    Edges edges;
    // Gaps of 0.1 pixels separate the strokes, so no two ends are equal.
    for (float x = 0; x < kSize; x += 8)
        edges.push_back({{{{x, 32.5f, 0}, {x + 7.9f, 32.5f, 0}}}, 1, 1, false, kFaces});
    EXPECT_NEAR(FindSeenLength(edges, LookDown([](int, int) { return false; })), kSize, 2) << "the whole line";
}

/// As corners of a groove do, whose near wall is hidden.
TEST(VisibleLines, LeaveItToTheDepthsWhereTheirEndIsHidden)
{
    // The end at column 42 lies 2 pixels behind the high part, and so do the strokes that meet it.
    Edges edges{{{{{0, 32.5f, 0}, {42, 32.5f, 0}}}, 1, 1, false, kFaces}};
    for (const float side : {-10.0f, 10.0f})
        edges.push_back({{{{42, 32.5f, 0}, {42, 32.5f + side, 0}}}, 1, 1, false, kFaces});
    EXPECT_NEAR(FindSeenLength(edges, LookDown([](int x, int) { return x >= 40; })), 38, 2)
        << "seen length, as its last pixels are unsure";
}

TEST(VisibleLines, AreSeenForAFewPixelsOnlyInHollowsAndFromOneLineToAnother)
{
    // The gap is 8 columns wide, from 20 to 27. An ordinary line shows nothing in it, but a hollow
    // one does, and so does one between two crossing lines, which lie at z = 100 in front of
    // everything.
    const Screen screen = LookDown([](int x, int) { return x < 20 || x >= 28; });
    Edges edges = MakeLine(32.5f, 0);
    EXPECT_EQ(FindSeenLength(edges, screen), 0) << "a ridge in the gap";
    Edges foot = edges; // of a wall
    for (PictureEdges::Stroke& stroke : foot)
        stroke.isHollow = true;
    EXPECT_GE(FindSeenLength(foot, screen), 8) << "a wall's foot in the gap";
    for (const float x : {20.0f, 28.0f})
        edges.push_back({{{{x, 0, 100}, {x, kSize, 100}}}, 1, 1, false, kFaces});
    EXPECT_GE(FindSeenLength(edges, screen), 8) << "a ridge from line to line";
}

/// What just shows beside a crest ends in the middle of a smooth outline.
TEST(VisibleLines, FadeWhereTheyLeaveACrest)
{
    // Up to column 39 the high part covers the line by a single row, which still lets it show;
    // from column 40 on it reaches 7 rows further.
    const Screen screen = LookDown([](int x, int y) { return y < (x < 40 ? 33 : 40); });
    StockPicture picture;
    picture.pieces.emplace_back().edges = std::make_shared<const Edges>(MakeLine(32.5f, 0));
    VisibleLines lines;
    float least = 1;
    for (const VisibleLines::Stretch& stretch : lines.Find(picture, screen, true))
    {
        const float left = std::min(stretch.stroke->edge[0].x, stretch.stroke->edge[1].x);
        EXPECT_LT(left, 41) << "nothing should be seen behind the crest";
        EXPECT_TRUE(left > 24 || stretch.strength == 1) << "the line should only fade at its end, not at " << left;
        least = std::min(least, stretch.strength);
    }
    EXPECT_LT(least, 0.1) << "strength at the end";
}

/// Else crests would look twice as thick in places, also where borders between colours look out beside them.
TEST(VisibleLines, AddNothingToCrestsThatHaveSome)
{
    for (const std::uint8_t red : {0, 1})
    {
        // With crest 33 the line in row 32 is just covered; with crest 32 it just looks out, and
        // its two sides differ in colour.
        const int crest = red > 0 ? 32 : 33;
        const Screen screen = LookDown([crest](int, int y) { return y < crest; });
        Edges edges = MakeLine(32.5f, 0);
        for (PictureEdges::Stroke& stroke : edges)
            stroke.colors[0].red = red;
        EXPECT_NEAR(FindSeenLength(edges, screen), kSize, 1) << "the line alone";
        const Edges ofCrest = MakeLine(crest, 100);
        edges.insert(edges.end(), ofCrest.begin(), ofCrest.end());
        // Both lines together would give 128.
        EXPECT_NEAR(FindSeenLength(edges, screen), kSize, 1) << "only the crest's own line";
    }
}

TEST(VisibleLines, AreSeenOnceAtTheEndOfAThinWall)
{
    // The rim in row 34 is open to view, while the other line in row 32 is just covered and would
    // show if it were alone.
    Edges edges = MakeLine(34.5f, 0); // the rim
    for (PictureEdges::Stroke& stroke : edges)
        stroke.faces[1] = {0, 2, -0.2f};
    const Edges hidden = MakeLine(32.5f, 0);
    edges.insert(edges.end(), hidden.begin(), hidden.end());
    EXPECT_NEAR(FindSeenLength(edges, LookDown([](int, int y) { return y < 33; })), kSize, 1)
        << "only one of two lines";
}
} // namespace
