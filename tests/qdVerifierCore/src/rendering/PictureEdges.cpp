#include "qdVerifierCore/src/rendering/PictureLines.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace
{
using namespace Verifier;
using Edge = PictureEdges::Edge;
using Strokes = PictureEdges::Strokes;
constexpr bool kHollow = true;

PictureLines::Choice Choose(
    const Strokes& strokes, std::size_t first, std::size_t count, const geom::TAlignedBox3<float>& sight)
{
    return PictureLines(strokes, PictureEdges().GetLeastSharpness(), sight).Choose(first, count);
}

/// Or reliefs would be full of black specks and nets, and edges of hairs. Slivers that touch are
/// specks, too.
TEST(PictureEdges, AreHeavyOrLeadFromLineToLine)
{
    const Strokes lines{{{{{3, 0, 0}, {4, 0, 0}}}, 1, 0.4f, kHollow}, {{{{1, 0, 0}, {2, 0, 0}}}, 1, 0.4f, kHollow},
        {{{{2, 0, 0}, {3, 0, 0}}}, 1, 0.4f, kHollow}, {{{{0, 5, 0}, {4, 5, 0}}}, 1, 1},
        {{{{4, 5, 0}, {8, 5, 0}}}, 1, 1}, {{{{0, 6, 0}, {4, 6, 0}}}, 1, 1}, {{{{4, 6, 0}, {8, 6, 0}}}, 1, 1}};
    const Strokes link{{{{{4, 5, 0}, {4, 6, 0}}}, 1, 0.2f}};
    const Strokes speckAndHair{
        {{{{0, 1, 0}, {1, 1, 0}}}, 1, 0.4f}, {{{{1, 1, 0}, {2, 1, 0}}}, 1, 0.4f}, {{{{4, 6, 0}, {4, 7, 0}}}, 1, 0.4f}};
    const Strokes fading{{{{{0, 8, 0}, {1, 8, 0}}}, 1, 0.2f}, {{{{1, 8, 0}, {2, 8, 0}}}, 1, 0.5f},
        {{{{2, 8, 0}, {3, 8, 0}}}, 1, 0.9f}, {{{{3, 8, 0}, {4, 8, 0}}}, 1, 0.5f}, {{{{4, 8, 0}, {5, 8, 0}}}, 1, 0.2f}};
    const Strokes fork{{{{{0, 11, 0}, {1, 11, 0}}}, 1, 0.2f}, {{{{1, 11, 0}, {2, 11, 0}}}, 1, 0.4f},
        {{{{2, 11, 0}, {3, 11, 0}}}, 1, 0.8f}, {{{{3, 11, 0}, {4, 11.5f, 0}}}, 1, 0.1f},
        {{{{3, 11, 0}, {4, 10.5f, 0}}}, 1, 0.1f}};
    const Strokes border{{{{{0, 10, 0}, {2, 10, 0}}}, 2, 1}};
    const Strokes ridgeBehindIt{{{{{2, 10, 0}, {3, 10, 0}}}, 1, 0.2f}, {{{{3, 10, 0}, {4, 10, 0}}}, 1, 0.2f}};
    const Strokes beginning{{{{{9, 9, 0}, {10, 9, 0}}}, 1, 0.4f, kHollow}};
    const Strokes elsewhere{{{{{10, 9, 0}, {12, 9, 0}}}, 2, 0.4f, kHollow}};
    const Strokes net{{{{{9, 0, 0}, {10, 0, 0}}}, 1, 0.3f}, {{{{9, 0, 0}, {9, 1, 0}}}, 1, 0.3f},
        {{{{9, 0, 0}, {10, 1, 0}}}, 1, 0.3f}, {{{{9, 1, 0}, {10, 1, 0}}}, 1, 0.3f},
        {{{{10, 0, 0}, {10, 1, 0}}}, 1, 0.3f}, {{{{10, 0, 0}, {9, 1, 0}}}, 1, 0.3f}};
    const Strokes loops{{{{{6, 3, 0}, {6.2f, 3, 0}}}, 0.2f, 1.2f}, {{{{6, 3, 0}, {6.2f, 3.1f, 0}}}, 0.2f, 1.2f},
        {{{{6.2f, 3, 0}, {6.2f, 3.1f, 0}}}, 0.1f, 1.2f}, {{{{5.8f, 3, 0}, {6, 3, 0}}}, 0.2f, 1.2f},
        {{{{5.8f, 3.1f, 0}, {6, 3, 0}}}, 0.2f, 1.2f}, {{{{5.8f, 3, 0}, {5.8f, 3.1f, 0}}}, 0.1f, 1.2f}};
    const Strokes endsInLoop{{{{{0, 3, 0}, {2, 3, 0}}}, 1, 1}, {{{{2, 3, 0}, {2.2f, 3, 0}}}, 0.2f, 1},
        {{{{2, 3, 0}, {2.2f, 3.1f, 0}}}, 0.2f, 1}, {{{{2.2f, 3, 0}, {2.2f, 3.1f, 0}}}, 0.1f, 1}};

    Strokes strokes;
    std::vector<Edge> expected;
    for (const Strokes* const part : {&elsewhere, &lines, &speckAndHair, &fading, &fork, &border, &ridgeBehindIt, &link,
             &net, &loops, &endsInLoop, &beginning})
        strokes.insert(strokes.end(), part->begin(), part->end());
    for (const Strokes* const part : {&lines, &border, &ridgeBehindIt, &link, &endsInLoop, &beginning})
        for (const PictureEdges::Stroke& stroke : *part)
            expected.push_back(stroke.edge);
    const geom::TAlignedBox3<float> all{{0, 0, 0}, {12, 12, 0}};
    std::vector<Edge> chosen;
    for (const PictureEdges::Stroke& stroke : Choose(strokes, 1, strokes.size() - 1, all).strokes)
        chosen.push_back(stroke.edge);
    EXPECT_EQ(chosen, expected) << "the drawn edges";
    EXPECT_TRUE(Choose({}, 0, 0, all).strokes.empty()) << "edges without any strokes";
}

/// As the ridges between dimples beside each other. The land where three of them meet may be too small for the nails:
/// there the ridges end beside each other, also short ones, but not the hollow ends of narrow grooves.
TEST(PictureEdges, LeadBetweenDrawnLines)
{
    constexpr float kRidge = 0.25f;
    for (const auto& [length, isHollow, isDrawn] :
        {std::tuple(2.0f, false, true), {0.7f, false, true}, {0.7f, kHollow, false}})
    {
        const PictureEdges::Point from{8 - length, 0, 0};
        const PictureEdges::Stroke between{{{{0, 0, 0}, {1, 0, 0}}}, 1, kRidge};
        const PictureEdges::Stroke toLand{{{from, {8, 0, 0}}}, length, kRidge, isHollow};
        const Strokes strokes{between, toLand, {{{{0, 0, 0}, {-2, 2, 0}}}, 2, kRidge},
            {{{{0, 0, 0}, {-2, -2, 0}}}, 2, kRidge}, {{{{1, 0, 0}, {3, 2, 0}}}, 2, kRidge},
            {{{{1, 0, 0}, {3, -2, 0}}}, 2, kRidge}, {{{{-2, -2, 0}, {-2, 2, 0}}}, 4, 1},
            {{{{-2, 2, 0}, {3, 2, 0}}}, 5, 1}, {{{{3, 2, 0}, from}}, 4, 1}, {{{from, {3, -2, 0}}}, 4, 1},
            {{{{3, -2, 0}, {-2, -2, 0}}}, 5, 1}, {{{{8.1f, 0.1f, 0}, {8.1f, 2, 0}}}, 2, 1}};
        const Strokes chosen = Choose(strokes, 0, strokes.size() - 1, {{-2, -2, 0}, {9, 2, 0}}).strokes;
        EXPECT_EQ(chosen.size(), strokes.size() - (isDrawn ? 1 : 2))
            << "strokes, as the " << (isHollow ? "groove" : "ridge") << " towards the land, " << length
            << " long, should " << (isDrawn ? "be drawn" : "be left out");
    }
}

/// As where a crease lies so close to nails that it forks and closes again from one to the next.
TEST(PictureEdges, LeadOnOverOthersThatDo)
{
    constexpr float kBlunt = 0.2f;
    const Strokes links{{{{{4, 5, 0}, {4, 5.5f, 0}}}, 0.5f, kBlunt}, {{{{4, 5.5f, 0}, {4, 6, 0}}}, 0.5f, kBlunt},
        {{{{4, 5.5f, 0}, {4.5f, 5.5f, 0}}}, 0.5f, kBlunt}};
    Strokes strokes{{{{{0, 5, 0}, {4, 5, 0}}}, 4, 1}, {{{{4, 5, 0}, {8, 5, 0}}}, 4, 1},
        {{{{0, 6, 0}, {4, 6, 0}}}, 4, 1}, {{{{4, 6, 0}, {8, 6, 0}}}, 4, 1}, {{{{4.5f, 5.5f, 0}, {8, 5.2f, 0}}}, 4, 1},
        {{{{4.5f, 5.5f, 0}, {8, 5.8f, 0}}}, 4, 1}};
    strokes.insert(strokes.end(), links.begin(), links.end());
    const geom::TAlignedBox3<float> all{{-1, -1, -1}, {9, 9, 1}};
    EXPECT_EQ(Choose(strokes, 0, strokes.size(), all).strokes.size(), strokes.size())
        << "all strokes, as blunt ones link the sharp lines";
    EXPECT_TRUE(Choose(links, 0, links.size(), all).strokes.empty())
        << "links should be left out where they join no lines";
}

/// Each of them is too short alone. Where the others may lie beyond the sight, nobody knows that.
TEST(PictureEdges, AreLongTogetherAroundAPeak)
{
    Strokes star;
    for (int i = 0; i < 5; ++i)
    {
        const float angle = 0.4f * std::numbers::pi_v<float> * static_cast<float>(i);
        const PictureEdges::Point way{std::cos(angle), std::sin(angle), 0};
        star.push_back({{way * 0.4f, way * 14.0f}, 13.6f, 0.17f});
    }
    const geom::TAlignedBox3<float> all{{-20, -20, -20}, {20, 20, 20}};
    EXPECT_EQ(Choose(star, 0, star.size(), all).strokes.size(), star.size()) << "all rays of the star";
    const PictureLines::Choice one = Choose({star[0]}, 0, 1, all);
    EXPECT_TRUE(one.strokes.empty() && one.isSure) << "a single ray should surely be left out";
    EXPECT_FALSE(Choose({star[0]}, 0, 1, {{0, -20, -20}, {20, 20, 20}}).isSure)
        << "the other rays may lie out of sight";
}

TEST(PictureEdges, DoNotGoOnIntoFaintOnesThatTheyPass)
{
    constexpr float kFaint = 0.14f;
    const Strokes loop{{{{{0, 0, 0}, {1, 0, 0}}}, 0.2f, kFaint}, {{{{1, 0, 0}, {0, 1, 0}}}, 0.3f, kFaint},
        {{{{0, 1, 0}, {0, 0, 0}}}, 0.2f, kFaint}, {{{{1, 1, 0}, {2, 2, 0}}}, 0.3f, kFaint},
        {{{{0, 0, 0}, {-1, -1, 0}}}, 0.3f, kFaint}};
    EXPECT_TRUE(Choose(loop, 0, loop.size(), {{-1, -1, 0}, {2, 2, 0}}).strokes.empty())
        << "faint strokes should be left out";
}

/// As those of a leaf's tip: pieces of lines would begin and end in the smooth face. What bounds a face closes, is
/// long, sharp or hollow. Neither cusps beside such a ridge make it longer, nor does a bit that is sharp, nor a sliver
/// in it.
TEST(PictureEdges, AreNoShortRidgesInSmoothFaces)
{
    for (const auto& [length, sharpness, isHollow, isClosed, isDrawn] : {std::tuple(3.0f, 0.6f, false, false, false),
             {1.5f, 0.6f, false, false, false}, {7.0f, 0.6f, false, false, true}, {4.0f, 0.87f, false, false, true},
             {4.0f, 0.6f, kHollow, false, true}, {1.5f, 0.6f, false, true, true}})
    {
        constexpr std::array<PictureEdges::Point, 4> kCorners{{{1, 0, 0}, {-1, 1, 0}, {-1, -1, 0}, {1, 0, 0}}};
        Strokes strokes;
        for (int i = 0; i < 3; ++i)
        {
            strokes.push_back({{kCorners[i], {}}, length, sharpness, isHollow});
            if (isClosed)
                strokes.push_back({{kCorners[i], kCorners[i + 1]}, length, sharpness, isHollow});
        }
        const std::size_t count = strokes.size();
        for (const float x : {0.2f, 0.4f, 0.6f})
            strokes.push_back({{{{}, {x, 1, 0}}}, 4, 0.1f});
        strokes.push_back({{{{}, {-1, 0, 0}}}, 0.1f, 1});
        for (const float side : {-0.1f, 0.1f})
            for (const float end : {1.0f, 1.2f})
                if (length < 2)
                    strokes.push_back({{{{end, 0, 0}, {1.1f, side, 0}}}, 0.3f, 0.15f});
        strokes.push_back({{{{1.2f, 0, 0}, {1.2f, 1, 0}}}, 0.3f, 0.9f});
        const Strokes chosen = Choose(strokes, 0, count, {{-1, -1, 0}, {1, 1, 0}}).strokes;
        EXPECT_EQ(chosen.size(), isDrawn ? count : 0)
            << "strokes of a " << (isClosed ? "closed" : "lone") << (isHollow ? " groove" : " ridge") << " of length "
            << length << " and sharpness " << sharpness;
    }
}

/// As where the passes of a ball mill leave a crest in a relief. A long one has its line wherever pieces begin.
TEST(PictureEdges, AreLongWhereTheyAreEven)
{
    for (const auto& [length, blunter, isDrawn] :
        {std::tuple(16, 0.25f, true), {16, 0.22f, true}, {16, 0.13f, false}, {30, 0.13f, true}})
    {
        Strokes ridge;
        for (int i = 0; i < length; ++i)
            ridge.push_back({{{{0.1f * i, 0, 0}, {0.1f * (i + 1), 0, 0}}}, 1, i % 2 == 0 ? 0.25f : blunter});
        const auto chosen = Choose(ridge, 0, ridge.size(), {{-1, -1, -1}, {4, 1, 1}}).strokes;
        EXPECT_EQ(chosen.size(), isDrawn ? ridge.size() : 0)
            << "strokes of a ridge of " << length << " pieces, every other as sharp as " << blunter;
    }
}

/// As where three rounded edges of a part meet: each crease between two of them gets blunt on its way down.
TEST(PictureEdges, RunOutFromCorners)
{
    for (const auto& [sharpness, isDrawn] : {std::pair(0.5f, true), {0.4f, false}})
    {
        Strokes strokes;
        for (const PictureEdges::Point& way : {PictureEdges::Point(1, 0, 0), {0, 1, 0}, {0, 0, 1}})
        {
            strokes.push_back({{{{}, way}}, 0.8f, sharpness});
            strokes.push_back({{{way, way * 2}}, 0.8f, 0.2f});
        }
        const Strokes chosen = Choose(strokes, 0, strokes.size(), {{0, 0, 0}, {2, 2, 2}}).strokes;
        EXPECT_EQ(chosen.size(), isDrawn ? strokes.size() : 0) << "strokes of creases as sharp as " << sharpness;
    }
}

/// But up to the tips of pointed faces.
TEST(PictureEdges, GoAroundNoSliversBesideThem)
{
    using Point = PictureEdges::Point;
    for (const auto& [first, foot, last, farthest] : {std::tuple(Point(2, -2, 0), 2.0f, Point(2, 2, 0), 2.0f),
             {{2, -2, 0}, 2.15f, {2, 2, 0}, 2.15f}, {{0, -0.1f, 0}, 2.0f, {0, 0.14f, 0}, 2.36f}})
    {
        const std::array<Point, 5> corners{first, {2, 0, 0}, {2.36f, 0.02f, 0}, {foot, 0.04f, 0}, last};
        Strokes strokes;
        for (int i = 0; i < 4; ++i)
            strokes.push_back({{corners[i], corners[i + 1]}, Length(corners[i + 1] - corners[i]), 1});
        float reached = 0;
        for (const auto& stroke : Choose(strokes, 0, 4, {{0, -2, 0}, {3, 2, 0}}).strokes)
            reached = std::max({reached, stroke.edge[0].x, stroke.edge[1].x});
        EXPECT_EQ(reached, farthest) << "how far the edge goes around the sliver";
    }
}

/// As where the last pass of a ball mill takes a bit off a rim: a face narrower than a nail would look like a crumb. A
/// border between colours isn't the one that stays.
TEST(PictureEdges, AreOneWhereTheyNearlyTouchFromEndToEnd)
{
    constexpr float kBlunt = 0.4f;
    const std::array<qdvColorData, 2> colors{qdvColorData{255, 0, 0, 255}, {0, 0, 255, 255}};
    for (const auto& [width, isBorder, expected] :
        {std::tuple(0.1f, false, std::pair(2, 0)), {0.1f, true, {0, 2}}, {0.4f, false, {2, 2}}})
    {
        Strokes strokes{{{{{0, 0, 0}, {2, 0, 0}}}, 2, 1}, {{{{2, 0, 0}, {2.3f, 0, 0}}}, 0.3f, 0.9f},
            {{{{2.3f, 0, 0}, {2.6f, 0, 0}}}, 0.3f, 0.9f}, {{{{2, 0, 0}, {2.3f, width, 0}}}, 0.3f, kBlunt},
            {{{{2.3f, width, 0}, {2.6f, 0, 0}}}, 0.3f, kBlunt}, {{{{2.6f, 0, 0}, {5, 0, 0}}}, 2.4f, 1}};
        for (const int i : {1, 2})
            if (isBorder)
                strokes[i].colors = colors;
        for (PictureEdges::Stroke& stroke : strokes)
            stroke.length = Length(stroke.edge[1] - stroke.edge[0]);
        const Strokes chosen = Choose(strokes, 0, strokes.size(), {{0, 0, 0}, {5, 1, 0}}).strokes;
        EXPECT_EQ(std::ranges::count(chosen, 0.9f, &PictureEdges::Stroke::sharpness), expected.first)
            << "sharp strokes of a rim " << width << " wide";
        EXPECT_EQ(std::ranges::count(chosen, kBlunt, &PictureEdges::Stroke::sharpness), expected.second)
            << "blunt strokes of a rim " << width << " wide";
        EXPECT_EQ(std::ranges::count(chosen, 1, &PictureEdges::Stroke::sharpness), 2)
            << "strokes before and behind the rim";
    }
}

/// A strip that soon gets wider shows where they are.
TEST(PictureEdges, AreWholeAroundSpotsOfColorThatNearlyTouch)
{
    using Point = PictureEdges::Point;
    const PictureEdges edges;
    const Point up{0, 0, 1};
    constexpr int kCount = 40;
    Strokes strokes;
    for (const float x : {-1.2f, 1.2f})
        for (int i = 0; i < kCount; ++i)
        {
            const auto getPlace = [x](int step)
            {
                const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(step % kCount) / kCount;
                return Point(x + std::cos(angle), std::sin(angle), 0);
            };
            const PictureVertex a{getPlace(i), up, {255, 0, 0, 255}};
            const PictureVertex b{getPlace(i + 1), up, {255, 0, 0, 255}};
            const PictureVertex c{a.position, up, {0, 0, 255, 255}};
            edges.Add({PictureEdges::MakeSide(a, b), PictureEdges::MakeSide({b.position, up, c.color}, c)}, strokes);
        }
    EXPECT_EQ(Choose(strokes, 0, strokes.size(), {{-9, -9, -9}, {9, 9, 9}}).strokes.size(), 2 * kCount)
        << "strokes around both spots";
}

/// Else its colour would reach over the line.
TEST(PictureEdges, GoAroundTeethOfColor)
{
    using Point = PictureEdges::Point;
    const PictureEdges edges;
    const Point up{0, 0, 1};
    constexpr std::array kPlaces{
        Point(0, 0, 0), Point(2, 0, 0), Point(2.05f, 0.9f, 0), Point(2.1f, 0, 0), Point(4, 0, 0)};
    Strokes strokes;
    for (std::size_t i = 1; i < kPlaces.size(); ++i)
    {
        const PictureVertex a{kPlaces[i - 1], up, {255, 0, 0, 255}};
        const PictureVertex b{kPlaces[i], up, {0, 0, 255, 255}};
        edges.Add({PictureEdges::MakeSide(a, {b.position, up, a.color}),
                      PictureEdges::MakeSide(b, {a.position, up, b.color})},
            strokes);
    }
    const Strokes chosen = Choose(strokes, 0, strokes.size(), {{-9, -9, -9}, {9, 9, 9}}).strokes;
    ASSERT_EQ(chosen.size(), strokes.size()) << "strokes around the tooth";
    EXPECT_EQ(chosen[1].edge, strokes[1].edge) << "the tooth's side";
}

/// Nails find an edge that is hardly sharp in pieces. Too wide gaps, rows of hairs and ends of one speck stay apart.
TEST(PictureEdges, GoOnOverSmallGaps)
{
    const auto choose = [](float gap, float shift)
    {
        Strokes strokes;
        for (int i = 0; i < 5; ++i)
        {
            const float x = (1 + gap) * static_cast<float>(i);
            const float y = shift * static_cast<float>(i);
            strokes.push_back({{{{x, y, 0}, {x + 1, y, 0}}}, 1, 0.3f, kHollow});
        }
        return Choose(strokes, 0, strokes.size(), {{-1, -1, 0}, {20, 20, 0}}).strokes;
    };
    const Strokes joined = choose(0.3f, 0);
    ASSERT_EQ(joined.size(), 5) << "pieces with small gaps";
    for (std::size_t i = 1; i < joined.size(); ++i)
        EXPECT_EQ(joined[i].edge[0], joined[i - 1].edge[1]) << "the gap should be closed";
    EXPECT_EQ(choose(-0.2f, 0.1f).size(), 5) << "pieces that end beside each other";
    EXPECT_TRUE(choose(0.4f, 0).empty()) << "pieces with wide gaps should stay apart";
    EXPECT_TRUE(choose(-1, 0.2f).empty()) << "hairs should stay apart";
}

/// Borders between colours have corners from nail to nail.
TEST(PictureEdges, GoOnAroundSharpCorners)
{
    for (const auto& [sharpness, count] : {std::pair(1.0f, 2), {0.6f, 0}})
    {
        const Strokes strokes{
            {{{{0, 0, 0}, {0.9f, 0, 0}}}, 0.9f, sharpness}, {{{{1, 0.1f, 0}, {1.1f, 1, 0}}}, 0.9f, sharpness}};
        EXPECT_EQ(Choose(strokes, 0, 2, {{0, 0, 0}, {2, 2, 0}}).strokes.size(), count)
            << "strokes around a corner, as sharp as " << sharpness;
    }
}

/// As the bevel of a hexagon's corner: the face between gets too narrow for the nails before it ends. What runs along a
/// sharp line all the way leads nowhere.
TEST(PictureEdges, LeadToSharpLinesBesideTheirEnds)
{
    constexpr float kBlunt = 0.15f;
    for (const auto& [length, gap, sharpness, toSide, isDrawn] :
        {std::tuple(3.0f, 0.3f, 1.0f, 1.0f, true), {3.0f, 0.4f, 1.0f, 1.0f, false}, {3.0f, 0.3f, 0.5f, 1.0f, false},
            {0.9f, 0.3f, 1.0f, 1.0f, false}, {0.9f, 0.1f, 1.0f, 1.0f, true}, {3.0f, 0.3f, 1.0f, 0.42f, false}})
    {
        const float end = length + 2 * gap;
        Strokes strokes{{{{{gap, 0, 0}, {gap + length, 0, 0}}}, length, kBlunt}};
        for (const Edge& edge : {Edge{{{0, -2, 0}, {0, 0, 0}}}, {{{0, 0, 0}, {0, 2, 0}}}, {{{end, -2, 0}, {end, 0, 0}}},
                 {{{end, 0, 0}, {end, 2, 0}}}, {{{0, toSide, 0}, {end / 2, toSide, 0}}},
                 {{{end / 2, toSide, 0}, {end, toSide, 0}}}})
            strokes.push_back({edge, Length(edge[1] - edge[0]), sharpness});
        const Strokes chosen = Choose(strokes, 0, strokes.size(), {{0, -2, 0}, {4, 2, 0}}).strokes;
        EXPECT_EQ(std::ranges::count(chosen, kBlunt, &PictureEdges::Stroke::sharpness), isDrawn)
            << "blunt strokes of length " << length << " that end " << gap << " before lines as sharp as " << sharpness;
    }
}

/// As the ridges of a star, which are blunt around its peak. Those in the ends of engraved strokes stay short.
TEST(PictureEdges, LeadToWhereOthersMeetAhead)
{
    for (const auto& [length, gap, isJoined] : {std::tuple(2.0f, 0.3f, true), {2.0f, 0.4f, false}, {0.9f, 0.3f, false}})
    {
        const float sharpFrom = gap + 0.1f;
        Strokes strokes{{{{{sharpFrom, 0, 0}, {gap + length, 0, 0}}}, length - 0.1f, 1.3f}};
        if (isJoined)
            strokes.push_back({{{{gap, 0, 0}, {sharpFrom, 0, 0}}}, 0.1f, 0.2f});
        const std::size_t count = strokes.size();
        for (const PictureEdges::Point& end : {PictureEdges::Point{0, 3, 0}, {0, -3, 0}, {-3, 0, 0}})
            strokes.push_back({{{{}, end}}, 3, 0.5f});
        const Strokes chosen = Choose(strokes, 0, count, {{-3, -3, 0}, {4, 3, 0}}).strokes;
        ASSERT_EQ(chosen.size(), count) << "strokes of a ridge of length " << length << ", " << gap
                                        << " before the peak";
        EXPECT_EQ(chosen.back().edge[0] == PictureEdges::Point(), isJoined) << "whether it leads to the peak";
    }
}

/// As in the corner of a field that a ball mill has cleared: the edge around it gets blunt before it comes back to that
/// of the next side. Neither hairs do that, nor what weighs more, as where a round wall turns sharply.
TEST(PictureEdges, LeadToTheSidesOfBluntOnes)
{
    for (const auto& [gap, sharpness, isDrawn] :
        {std::tuple(0.3f, 0.2f, true), {0.4f, 0.2f, false}, {0.3f, 0.05f, false}, {0.3f, 0.5f, false}})
    {
        const PictureEdges::Point fork{0, gap + 1.2f, 0};
        Strokes strokes{{{{fork, {0, gap, 0}}}, 1.2f, sharpness}, {{{fork, {0, 5, 0}}}, 3, 0.65f},
            {{{fork, {0.2f, gap + 1.2f, 0}}}, 0.2f, 0.05f}, {{{{-4, 0, 0}, {}}}, 4, 0.65f},
            {{{{}, {4, 0, 0}}}, 4, 0.65f}};
        const Strokes chosen = Choose(strokes, 0, 1, {{-4, 0, 0}, {4, 5, 0}}).strokes;
        ASSERT_EQ(chosen.size(), isDrawn)
            << "strokes as sharp as " << sharpness << " that end " << gap << " beside another";
        EXPECT_TRUE(!isDrawn || chosen[0].edge[1] == PictureEdges::Point())
            << "the stroke should lead to the other edge";
    }
}

/// As around a ledge that gets narrower than the nails: where its edges meet, only one of them goes on.
TEST(PictureEdges, GoOnWhereOthersEndBesideThem)
{
    const PictureEdges::Stroke other{{{{0, 0.5f, 0}, {1.1f, 0.12f, 0}}}, 1.16f, 0.4f};
    for (const bool hasOther : {false, true})
    {
        Strokes strokes{{{{{0, 0, 0}, {1.2f, 0, 0}}}, 1.2f, 0.4f}, {{{{1.2f, 0, 0}, {1.7f, 0, 0}}}, 0.5f, 0.4f},
            {{{{0, -2, 0}, {0, 0, 0}}}, 2, 1}, {{{{0, 0, 0}, {0, 0.5f, 0}}}, 0.5f, 1},
            {{{{0, 0.5f, 0}, {0, 2, 0}}}, 1.5f, 1}};
        if (hasOther)
            strokes.push_back(other);
        const geom::TAlignedBox3<float> all{{0, -2, 0}, {2, 2, 0}};
        EXPECT_EQ(Choose(strokes, 0, 2, all).strokes.size(), hasOther ? 2 : 0) << "strokes of the edge that goes on";
    }
}

/// As where a groove turns: the edge between its walls gets blunt towards the floor. One that begins alone is a speck.
TEST(PictureEdges, RunOutFromWhereOthersEnd)
{
    for (const auto& [sharpness, others, isDrawn] : {std::tuple(0.8f, 2, true), {0.45f, 2, false}, {0.8f, 0, false}})
    {
        Strokes strokes{{{{{0, 0, 0}, {0.5f, 0, 0}}}, 0.5f, sharpness}, {{{{0.5f, 0, 0}, {1, 0, 0}}}, 0.5f, 0.2f},
            {{{{0, 0, 0}, {0, 3, 0}}}, 3, 0.4f, kHollow}, {{{{0, 0, 0}, {0, 0, 3}}}, 3, 0.4f, kHollow}};
        strokes.resize(2 + others);
        const Strokes chosen = Choose(strokes, 0, 2, {{0, 0, 0}, {1, 3, 3}}).strokes;
        EXPECT_EQ(chosen.size(), isDrawn ? 2 : 0)
            << "strokes that begin as sharp as " << sharpness << ", where " << others << " others end";
    }
}

/// As where a ridge gets blunt or runs out in a fillet. What ends at another line is as strong there, and so is what
/// ends next to a loose end, or gaps that are hardly seen would be wide.
TEST(PictureEdges, FadeOutWhereTheyEndInASmoothFace)
{
    for (const auto& [first, gap, fades] : {std::tuple(0.05f, 0.5f, true), {0.3f, 0.5f, true}, {0.3f, 0.05f, false}})
    {
        Strokes strokes{{{{{12, -1, 0}, {12, 0, 0}}}, 1, 1}, {{{{12, 0, 0}, {12, 1, 0}}}, 1, 1}};
        for (int i = 0; i < 12; ++i)
            strokes.push_back({{{{1.0f * i, 0, 0}, {1.0f * i + 1, 0, 0}}}, 1, i == 0 ? first : 0.3f});
        strokes.push_back({{{{0, gap, 0}, {0, gap + 1, 0}}}, 1, 0.1f});
        const Strokes chosen = Choose(strokes, 0, strokes.size(), {{0, -1, 0}, {12, 1, 0}}).strokes;
        ASSERT_EQ(chosen.size(), strokes.size() - 1) << "all strokes but the faint one beside them";
        EXPECT_NEAR(chosen[2].strength[0], fades ? 0.2f + first : 1, 1e-5f) << "strength at the loose end";
        for (const PictureEdges::Stroke& stroke : chosen)
            EXPECT_EQ(stroke.strength[1] < 1, fades && stroke.edge[1].x < 3)
                << "whether it is faint at " << stroke.edge[1].x;
    }
}

/// Or edges would stop before their corners.
TEST(PictureEdges, AreUnsureWhereLightLinesLeaveTheSight)
{
    const Strokes light{{{{{0, 0, 0}, {1, 0, 0}}}, 1, 0.4f}, {{{{1, 0, 0}, {2, 0, 0}}}, 1, 0.4f}};
    const Strokes heavy{{{{{0, 0, 0}, {1, 0, 0}}}, 1, 1}, {{{{1, 0, 0}, {2, 0, 0}}}, 1, 1}};
    for (const auto& [strokes, reach, isSure] :
        {std::tuple(light, 2.0f, true), {light, 1.5f, false}, {heavy, 1.5f, true}})
        EXPECT_EQ(Choose(strokes, 0, 1, {{0, 0, 0}, {reach, 0, 0}}).isSure, isSure)
            << "whether a line as sharp as " << strokes[0].sharpness << " is sure, seen up to " << reach;
}

/// A chamfer that leans by 30 degrees has edges, a fillet has none, and an edge ends with the side on which it gets
/// blunt.
TEST(PictureEdges, AreSharp)
{
    const PictureEdges edges;
    const PictureEdges::Point up{0, 0, 1};
    const PictureEdges::Point leaning{0, 0.5f, 0.866f};
    const PictureEdges::Point steep{0, 1, 0};
    const PictureEdges::Point round{0, 0.3f, 0.954f};
    const Edge place{{{0, 0, 0}, {2, 0, 0}}};
    for (const auto& [from, to, weight] : {std::tuple(steep, steep, 2.0f), {leaning, leaning, 0.73f},
             {leaning, up, 0.0f}, {steep, up, 1.0f}, {round, round, 0.0f}})
    {
        Strokes strokes;
        EXPECT_TRUE(edges.Add({{place, {up, up}, {}}, {place, {from, to}, {}}}, strokes).empty())
            << "sides without a partner";
        EXPECT_NEAR(strokes.empty() ? 0 : strokes.front().length * strokes.front().sharpness, weight, 0.01f)
            << "length times sharpness, beside a face that leans by " << from.y << " to " << to.y;
    }
}
} // namespace
