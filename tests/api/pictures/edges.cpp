/*
 * Mills small stocks along known tool paths, renders them, and compares the edge lines and the
 * shading with what geometry predicts. A test creates a MillingHost, whose precision is the
 * distance between nails, sets a tool, cuts, and lets the engine fill a Renderer with lines and
 * triangles kept by group. The order counts: a cut uses the tool set before it, and a rendering
 * shows the cuts made so far. Predicates pick the region to measure, mainly to leave out the
 * outline of the stock.
 */
#include "tests/api/pictures/PictureTesting.h"
#include "tools/drills/qdDrill.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdChamferMill.h"
#include "tools/mills/qdRadMill.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <ranges>
#include <tuple>
#include <utility>
#include <vector>

namespace
{
// The tip follows a shallow bowl, so neighbouring rings differ too little in direction for an
// edge. Its height 5 + r² / 120 has a slope of r / 60, which is just 0.2 at the outermost radius
// of 12.
TEST_P(RenderedSurfaces, HaveNoEdgesInASmoothHollow)
{
    MillingHost host({-30, -30, 0}, {30, 30, 9}, 0.2f, GetParam());
    host.engine->SetTool(MakeBallMill(6), 0);
    for (float radius = 0.5f; radius <= 12; radius += 0.5f) // from just below where nails lie
        MillCircle(host, 0, 0, 5 + radius * radius / 120, radius);
    Renderer renderer;
    host.engine->Render(&renderer);
    // The ball's radius is 3 and its last ring lies at z = 6.2, so the hollow meets the top at
    // about 15 from the middle. That rim is a true edge and has to stay outside the limit of 13.
    const auto isHollow = [](const auto& p) { return p.z > 1 && std::hypot(p.x, p.y) < 13; };
    EXPECT_EQ(renderer.MeasureLines({1, 0, 0}, isHollow) + renderer.MeasureLines({0, 1, 0}, isHollow), 0);
}

/// Or the slope would be black. Its rim and foot are edges.
TEST_P(RenderedSurfaces, HaveEdgesOnlyAroundASlopeOfFineSteps)
{
    MillingHost host({0, 0, 0}, {40, 30, 12}, 0.3f, GetParam());
    host.engine->SetTool(host.MakeEndMill(10, 40), 0);
    // A level goes 0.1 deeper and shifts by 0.1, a third of the nail distance, which makes a slope
    // of 45 degrees from 12 down to 7. The mill is 10 wide, so it takes two passes to clear the
    // floor: halfway along x, the last level reaches from 15 to 32, past the stock's side at 30.
    for (int step = 1; step <= 50; ++step)
        for (const float y : {15, 22})
            host.engine->Cut(host.At(-10, y + 0.1f * step - 1, 12 - 0.1f * step),
                host.At(50, y + 0.1f * step + 1, 12 - 0.1f * step));
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto measure = [&](float low, float high)
    {
        // Within these limits the rim and the foot can be 38 long, so the 36 asked for below
        // leaves room for small gaps only.
        return renderer.MeasureLines({1, 0, 0},
            [&](const auto& p) { return p.z > low && p.z < high && p.x > 1 && p.x < 39 && p.y > 1 && p.y < 29; });
    };
    EXPECT_LT(measure(8, 11), 20) << "in the slope";
    EXPECT_GT(measure(11, 13), 36) << "at the rim";
    EXPECT_GT(measure(6, 8), 36) << "at the foot";
}

/// Though their nails are half a millimetre apart.
TEST_P(RenderedSurfaces, HaveRoundRims)
{
    MillingHost host({0, 0, 0}, {60, 60, 20}, 0.5f, GetParam());
    host.engine->SetTool(host.MakeEndMill(8, 40), 0);
    MillCircle(host, 30, 30, 10, 16); // leaves an island with a radius of 12
    // Plunges past the underside, so this hole of radius 4 has a rim at z = 20 and another at z =
    // 0.
    host.engine->Cut(host.At(30, 30, 30), host.At(30, 30, -1));
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto getDistance = [](const MillingHost::Point& place)
    {
        const float radius = std::hypot(place.x - 30, place.y - 30);
        return std::min({std::abs(radius - 4), std::abs(radius - 12.045f), std::abs(radius - 20)});
    };
    float length = 0;
    // The stock's own sides are at least 30 from the middle. A limit of 22 keeps them out and
    // still sees lines that lie a little beyond the outermost rim.
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (std::hypot(line.start.x - 30, line.start.y - 30) < 22)
            {
                length += Length(line.end - line.start);
                EXPECT_LT(getDistance(line.start), 0.3f);
            }
    constexpr float kPi = 3.14159265f;
    // Three radii with two circles each make 4 pi * 36 = 452. Missing pieces and doubled lines
    // both move the sum.
    EXPECT_NEAR(length, 4 * kPi * (4 + 12 + 20), 20) << "at the top and at the bottom";
}

/// A wall that runs slowly across the grid is as straight as if its place were known.
TEST_P(RenderedSurfaces, HaveStraightRims)
{
    MillingHost host({0, 0, 0}, {60, 40, 20}, 0.5f, GetParam());
    host.engine->SetTool(host.MakeEndMill(10, 40), 0);
    // The walls shift by one nail distance in y over eight in x, so they cross the rows of nails
    // at a small angle. The direction (80, 10) of this cut is the one that along has to match.
    host.engine->Cut(host.At(-10, 15, 9.9f), host.At(70, 25, 9.9f));
    Renderer renderer;
    host.engine->Render(&renderer);
    const MillingHost::Point along = Normalized(MillingHost::Point{8, 1, 0});
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (const auto middle = (line.start + line.end) / 2;
                MeasureBetween(line, 3, 57) > 0 && middle.y > 1 && middle.y < 39 && middle.z > 9)
            {
                // The start is compared with a point at its own height, so the cross product with
                // the unit vector gives the distance from the slot's axis in plan. That should be
                // the mill's radius of 5.
                const float distance =
                    std::abs(Length(Cross(line.start - MillingHost::Point{-10, 15, line.start.z}, along)) - 5);
                EXPECT_LT(distance, 0.25f) << line.start.x;
                length += MeasureBetween(line, 3, 57);
            }
    EXPECT_NEAR(length, 4 * 54, 25) << "at the top and at the bottom";
}

/// The flat top around them doesn't tell how they look up to their rims, not even where only edges part them.
TEST_P(RenderedSurfaces, HaveEdgesAllAroundHollows)
{
    // Just less than the ball's radius of 4, so that the wall is still steep where it meets the
    // top: its sine is 3.95 / 4, or about 81 degrees.
    constexpr float kRadius = 3.95f;
    MillingHost host({0, 0, 0}, {60, 50, 20}, 0.5f, GetParam());
    host.engine->SetDrawMode(VerifierUtil::WDM_SOLID);
    host.engine->SetTool(MakeBallMill(8), 0);
    // A ball of radius 4 opens a circle of kRadius at this depth: 4 - sqrt(16 - 15.6025) = 3.37.
    const float depth = 4 - std::sqrt(16 - kRadius * kRadius);
    for (int i = 0; i < 20; ++i)
    {
        // Five columns and four rows. Distances of 9.3 and 9.2 are no multiples of the nail
        // distance, so the hollows lie differently to the nails, and just 1.4 and 1.3 of flat top
        // remain between their rims.
        const float x = 6 + 9.3f * static_cast<float>(i % 5);
        const float y = 6 + 9.2f * static_cast<float>(i / 5);
        host.engine->Cut(host.At(x, y, 25), host.At(x, y, 20 - depth));
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isRim = [](const auto& p) { return p.z > 19 && p.x > 1 && p.x < 59 && p.y > 1 && p.y < 49; };
    // Lengths are measured along the given direction, where a circle of radius r runs 4 r. Twenty
    // rims give 20 * 4 * 3.95 = 316 in x and as much in y.
    EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isRim), 20 * 4 * kRadius, 10);
    EXPECT_NEAR(renderer.MeasureLines({0, 1, 0}, isRim), 20 * 4 * kRadius, 10);
}

/// They turn hardly more than a fillet does from nail to nail.
TEST(RenderedBoards, HaveEdgesBetweenTheLevelsOfABallMill)
{
    // Balls of radius 3 whose centres are step * sqrt(1.09) apart meet at about 37 degrees for a
    // step of 1.8 and at about 47 for 2.3.
    for (const float step : {1.8f, 2.3f})
    {
        MillingHost host({-20, -20, 0}, {20, 20, 20}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(MakeBallMill(6), 0);
        constexpr int kEdges = 5;
        for (int level = 0; level <= kEdges; ++level)
        {
            const float depth = step * static_cast<float>(level);
            MillCircle(host, 0.1f, 0.2f, 16 - depth, 9 - 0.3f * depth);
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        // Only the outer wall counts. The ridges on the island in the middle lie within 6.5, and
        // the rim at z = 20 is above the limit of 18.5.
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (line.start.z > 5 && line.start.z < 18.5f && std::hypot(line.start.x, line.start.y) > 6.5f)
                    length += Length(line.end - line.start);
        constexpr float kShortest = 9.5f; // radius
        // The circles shrink with depth, so the ridges differ in radius. For a step of 2.3 their
        // mean is about 9.9, which leaves little room below it for gaps.
        EXPECT_GT(length, kEdges * 2 * 3.14159265f * kShortest) << step;
    }
}

/// The drill goes hardly deeper than its point is long: nails miss the wall above that.
TEST(RenderedBoards, HaveRoundRimsAroundDrilledSpots)
{
    using Point = MillingHost::Point;
    constexpr auto kMetric = MillingHost::kMetric;
    // The stock is centred on the origin, so axis * kHalf is the middle of a face for each of the
    // three directions and one path serves them all.
    constexpr float kHalf = 7; // of the stock
    constexpr float kRadius = 4;
    for (const Point& axis : {Point{0, 0, 1}, {0, -1, 0}, {1, 0, 0}})
    {
        MillingHost host({-kHalf, -kHalf, -kHalf}, {kHalf, kHalf, kHalf}, 0.15f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdDrill>(2 * kRadius, cadcam::MakeCylinderHolder(40, 30, kMetric), 80, 60,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 118, cadcam::qdDrill::Shoulder(2 * kRadius, 80, kMetric),
                kMetric),
            0);
        const auto orientation = MATH::Quaternion<float>::FromDirection(axis);
        // The point is 4 / tan(59°) = 2.40 long, so a depth of 2.45 leaves a wall of just 0.05
        // above the cone, a third of the nail distance.
        host.engine->Cut({axis * 20, orientation}, {axis * (kHalf - 2.45f), orientation});
        Renderer renderer;
        host.engine->Render(&renderer);
        float farthest = 0;
        // The cross product with the unit axis gives the distance from the drill's axis. The
        // outline of the stock is at least 7 away and so fails the limit of 5.
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (const float radius = Length(Cross(Point(line.start), axis)); radius < kRadius + 1)
                farthest = std::max(farthest, std::abs(radius - kRadius));
        // Without a line near the hole, farthest would stay 0 and the upper bound below would hold
        // for nothing.
        EXPECT_GT(farthest, 0);
        EXPECT_LT(farthest, 0.02f);
    }
}

/// Ridges between rows are too smooth for edges, also where they come to lie on nails again.
TEST(RenderedBoards, HaveNoLinesAcrossTheRoundBottomOfAValleyMilledInRows)
{
    MillingHost host({0, 0, 0}, {4, 8, 4.4f}, 0.1f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MakeBallMill(0.6), 0);
    // A valley along y whose flanks rise by 0.59 and whose bottom climbs by 0.222. Rows are split
    // at x = 2.05, where the direction changes, so that two straight cuts follow the V.
    const auto getPlace = [](float x, float y)
    { return MillingHost::At(x, y, 1 + 0.59f * std::abs(x - 2.05f) + 0.222f * y + 0.055f); };
    for (int i = 0; i < 93; ++i)
    {
        // Rows are 0.09 apart and nails 0.1, so they drift against each other and agree again
        // after ten rows, at 0.9. The last row is at 8.28, past the stock's end at 8.
        const float y = 0.09f * static_cast<float>(i);
        host.engine->Cut(getPlace(-1, y), getPlace(2.05f, y));
        host.engine->Cut(getPlace(2.05f, y), getPlace(5, y));
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isInside = [](const auto& place) { return std::abs(place.x - 2) < 1 && std::abs(place.y - 4) < 3; };
    EXPECT_EQ(renderer.MeasureLines({1, 0, 0}, isInside), 0);
}

/// Between sides that lean towards each other no corner could be shown.
TEST(RenderedBoards, HaveNoLinesAlongTheRoundEdgeOfALeaningBlade)
{
    constexpr float kRadius = 0.22f;
    constexpr float kTurn = 2.54f; // from one side to the other
    constexpr float kStep = kTurn / 12;
    const MillingHost::Point lean{0.13f, 0.07f, 1};
    // The z of lean is 1, so the result lies at height z itself, and p - getMiddle(p.z) is a level
    // distance.
    const auto getMiddle = [&](float z) { return MillingHost::Point{4.46f, 1.84f, 0} + lean * z; };
    MillingHost host({0, 0, 0}, {10, 8, 10}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(6, 60), 0);
    const auto at = [&](float angle, float beyond) -> MATH::Frame<float>
    {
        // At angle 0 this points to -y, which is where the edge faces. A quarter turn from it
        // gives the direction in which the mill approaches and leaves.
        const MillingHost::Point outwards{std::sin(angle), -std::cos(angle), 0};
        const MillingHost::Point along{outwards.y, -outwards.x, 0};
        // The tip is well below the stock, at z = -12, so that the mill's side cuts over the full
        // height. The offset is the mill's radius of 3 plus that of the edge.
        return {getMiddle(-12) + outwards * (3 + kRadius) + along * beyond,
            MATH::Quaternion<float>::FromDirection(Normalized(lean))};
    };
    // One flat side, then the round edge in twelve turns of about 12 degrees, then the other side.
    // A path starts where the one before it ended, so nothing is left standing where the sides
    // meet the edge.
    host.engine->Cut(at(-kTurn / 2, 8), at(-kTurn / 2, 0));
    for (int i = 0; i < 12; ++i)
        host.engine->Cut(at(i * kStep - kTurn / 2, 0), at((i + 1) * kStep - kTurn / 2, 0));
    host.engine->Cut(at(kTurn / 2, 0), at(kTurn / 2, -8));
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isAtEdge = [&](const auto& p) { return p.z > 0.5f && p.z < 9.5f && Length(p - getMiddle(p.z)) < 0.5f; };
    EXPECT_LT(renderer.MeasureLines({0, 0, 1}, isAtEdge), 0.2f);
    float count = 0;
    float turn = 0; // of the light from how the edge lies
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (int i = 0; i < 3; ++i)
        {
            const MillingHost::Point& place = triangle.positions[i];
            const MillingHost::Point out = place - getMiddle(place.z);
            // Taking away the part along lean leaves the direction square to the leaning axis,
            // which is the normal of a truly round edge.
            const MillingHost::Point outwards = Normalized(out - lean * (Dot(out, lean) / Dot(lean, lean)));
            // The round part spans kTurn / 2 to either side of -y. Corners farther round are on
            // the flat sides, whose normals do not follow this direction.
            if (!isAtEdge(place) || -outwards.y < std::cos(kTurn / 2))
                continue;
            turn += Length(triangle.normals[i] - outwards);
            ++count;
        }
    // Ends the test if few corners were found, since the mean below would say little or divide by
    // zero.
    ASSERT_GT(count, 500);
    // A small difference of unit vectors is about their angle in radians, so this allows 8 degrees
    // on average.
    EXPECT_LT(turn / count, 0.14f);
}

/// They turn a bit less than edges do at least.
TEST(RenderedBoards, HaveNoHooksOnRidgesBetweenRowsOnASlope)
{
    MillingHost host({0, 0, 0}, {8, 8, 12}, 0.44f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeBallMill(3), 0);
    // The rows lie on a slope and are turned by 1.2 in plan, so they follow neither axis. A
    // distance of 0.4 in plan is 0.52 square to the rows on the slope, and with a ball of radius
    // 1.5 the ridges turn by about 20 degrees.
    const auto getPlace = [](float along, float across)
    {
        const float x = std::cos(1.2f) * along - std::sin(1.2f) * across;
        const float y = std::sin(1.2f) * along + std::cos(1.2f) * across;
        return MillingHost::At(4 + x, 4 + y, 6 + 0.7f * x - 0.9f * y);
    };
    for (int i = -15; i < 15; ++i)
        host.engine->Cut(getPlace(-6, 0.4f * static_cast<float>(i)), getPlace(6, 0.4f * static_cast<float>(i)));
    Renderer renderer;
    host.engine->Render(&renderer);
    // The slope reaches 6 + 0.7 * 3 + 0.9 * 3 = 10.8 at most within these limits, so z < 11 cuts
    // nothing off it but keeps out the top at 12.
    const auto isInside = [](const auto& place)
    { return std::abs(place.x - 4) < 3 && std::abs(place.y - 4) < 3 && place.z < 11; };
    EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isInside), 0);
}

/// An end mill on a helix around a bar goes askew to its axis and leaves a fillet at the foot of the wing, two nails'
/// distances wide and turning most at one side.
TEST(RenderedBoards, HaveNoEdgeAtTheFootOfAMilledWing)
{
    constexpr float kCore = 6;
    constexpr float kLead = 18;
    constexpr float kStep = 0.1f; // of the angle
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.13f, VerifierUtil::QDV_FM_DEXELBLOCK);
    // The bar takes the place of the unit box given to the constructor.
    host.engine->SetStockCylinder(20, 8, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(host.MakeEndMill(7.5, 20), 0);
    const auto at = [](float angle) -> MATH::Frame<float>
    {
        // The mill points straight away from the bar's axis with its tip at the radius of the
        // core. It climbs by kLead in a full turn, so a step of 0.1 raises it by 0.29.
        const MillingHost::Point outwards{std::cos(angle), std::sin(angle), 0};
        return {outwards * kCore + MillingHost::Point{0, 0, 10 + kLead * angle / (2 * std::numbers::pi_v<float>)},
            MATH::Quaternion<float>::FromDirection(outwards)};
    };
    for (float angle = -1; angle < 1; angle += kStep)
        host.engine->Cut(at(angle), at(angle + kStep));
    Renderer renderer;
    host.engine->Render(&renderer);
    // The foot passes x = 6 mostly along y, so it is measured in that direction. The limit of 7
    // leaves out what lies farther out on the wing.
    const auto isAtFoot = [](const auto& p) { return p.x > 5 && std::hypot(p.x, p.y) < 7; };
    EXPECT_EQ(renderer.MeasureLines({0, 1, 0}, isAtFoot), 0);
}

/// Between the rows of a ball mill there was something left, which an end mill takes at the same height.
TEST_P(RenderedSurfaces, HaveStraightBordersOfAFloorThatRowsReachInto)
{
    constexpr float kLength = 20;
    MillingHost host({0, 0, 0}, {30, kLength, 8}, 0.22f, GetParam());
    host.engine->SetTool(MillingHost::MakeBallMill(8), 0);
    // The rows reach to x = 18 and shift by 4 in y on the way. At a distance of 0.45, a ball of
    // radius 4 leaves ridges between them that are just 0.006 high.
    for (float y = -6; y < kLength + 6; y += 0.45f)
        host.engine->Cut(host.At(-6, y, 4), host.At(18, y + 4, 4));
    host.engine->SetTool(MillingHost::MakeEndMill(8, 20), 1);
    // Three overlapping passes level the floor from x = 18 - 4 = 14 up to the stock's far side.
    // The border with the rows should thus be one straight line at x = 14 with a length of
    // kLength.
    for (const float x : {18.0f, 23.0f, 28.0f})
        host.engine->Cut(host.At(x, -6, 4), host.At(x, 26, 4));
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (line.start.z < 7 && line.start.x > 10 && line.start.x < 29 && line.start.y > 0.1f &&
            line.start.y < kLength - 0.1f)
            length += Length(line.end - line.start);
    const bool hasTeeth = GetParam() == VerifierUtil::QDV_FM_DEXELBLOCK; // half a nail distance high
    EXPECT_NEAR(length, kLength, hasTeeth ? 12 : 2);
}

/// Upright nails stand beside its wall, and no level one may meet that.
TEST(RenderedBoards, HaveASmoothRimAroundAShallowLand)
{
    constexpr float kRadius = 5.5f;
    constexpr float kStep = 0.05f; // of the angle
    for (const auto& [precision, depth] : {std::pair(0.45f, 0.08f), {0.3f, 0.04f}, {0.3f, 0.1f}})
    {
        // The recess is between 0.13 and 0.33 nail distances deep, so its wall fits between two
        // level nails.
        SCOPED_TRACE(depth / precision);
        MillingHost host({-8, -8, 0}, {8, 8, 6}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(4, 20), 0);
        // The mill's radius is 2, so these paths clear the rings from 1.5 to 5.5 and from 0 to
        // 3.5, together a full disc up to kRadius. The chords stray from the circle by about
        // 0.001, far less than the tolerance below.
        for (const float way : {kRadius - 2, 1.5f})
            for (float angle = 0; angle < 2 * std::numbers::pi_v<float>; angle += kStep)
                host.engine->Cut(host.At(way * std::cos(angle), way * std::sin(angle), 6 - depth),
                    host.At(way * std::cos(angle + kStep), way * std::sin(angle + kStep), 6 - depth));
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0; // of the rim
        // The untouched top is at exactly 6, so comparing for equality picks the rim and not the
        // foot, which lies deeper by depth. The stock's sides are at least 8 from the middle.
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (line.start.z == 6 && line.end.z == 6 && std::hypot(line.start.x, line.start.y) < 7)
                {
                    EXPECT_NEAR(std::hypot(line.start.x, line.start.y), kRadius, 0.05f * precision);
                    length += Length(line.end - line.start);
                }
        EXPECT_NEAR(length, 2 * std::numbers::pi * kRadius, 0.2f);
        const auto isOnTop = [](const MillingHost::Point& place) { return place.z == 6; };
        // If a triangle's three corners lie on the top, its normals have to point straight up.
        // Those that also touch the wall or the floor of the recess may turn.
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
            for (const MillingHost::Point& normal : triangle.normals)
                EXPECT_TRUE(normal.z > 0.99999f || !std::ranges::all_of(triangle.positions, isOnTop)); // evenly lit
    }
}

/// A corner-rounding mill begins flatly there, and few nails meet the first of its facets.
TEST(RenderedBoards, HaveASmoothBorderBetweenAFaceAndARoundedEdge)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 16;
    for (const auto& [precision, top] : {std::pair(0.5f, 20.0f), {0.8f, 20.0f}, {1.0f, 20.0f}, {1.2f, 20.0f},
             {0.5f, 19.15f}, {0.4f, 19.3f}}) // the last two are just above level nails
    {
        SCOPED_TRACE(precision);
        MillingHost host({-24, -24, 0}, {24, 24, 20}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(60, 40), 2);
        host.engine->Cut(host.At(-90, 0, top), host.At(90, 0, top));
        host.engine->SetTool(host.MakeEndMill(10, 40), 0);
        // Leaves a boss of radius 24 - 5 = 19. The rounding mill then runs at 21 with a tip radius
        // of 2, so it just touches that wall, and its arc of radius 3 ends on the face at 19 - 3 =
        // 16, which is kRadius. For this its tip has to be 3 below the face.
        MillCircle(host, 0, 0, 5, kRadius + 3 + 5);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdRadMill>(4, cadcam::MakeCylinderHolder(40, 30, kMetric), 40, 6,
                cadcam::MakeCylinderArbor(10, 5, kMetric), 3, cadcam::qdRadMill::Shoulder(10, 40, kMetric), kMetric),
            1);
        MillCircle(host, 0, 0, top - 3, kRadius + 3 + 2);
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        // The foot of the rounding is 3 below the face, so z > top - 1 leaves just the border on
        // top, where the arc runs out level.
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (line.start.z > top - 1 && std::hypot(line.start.x, line.start.y) < kRadius + 2)
                {
                    EXPECT_NEAR(std::hypot(line.start.x, line.start.y), kRadius, 0.25f * precision);
                    length += Length(line.end - line.start);
                }
        EXPECT_NEAR(length, 2 * std::numbers::pi * kRadius, 1);
    }
}

/// It is two nail distances round, and was finished level by level in short steps.
TEST(RenderedBoards, HaveNoLinesInTheRoundEdgeOfATwistedBlade)
{
    constexpr float kStep = 3.14159265f / 60;
    for (const float turn : {0.02f, 0.04f, 0.13f})
    {
        const auto getPlace = [&](float around, float z)
        {
            // With height the section gets shorter and thinner and turns farther. The edge under
            // test is where around is pi, at step 60: the sine is 0 there, so before the twist the
            // place is (-(13 - 3 * up), 0).
            const float up = (z - 14) / 60;
            const float x = (13 - 3 * up) * std::cos(around);
            const float y = (3.2f - 1.4f * up + 3 * std::sin(around)) * std::sin(around);
            const float twist = 0.6f * up + turn;
            return MillingHost::Point{
                x * std::cos(twist) - y * std::sin(twist), x * std::sin(twist) + y * std::cos(twist), z};
        };
        const auto getFrame = [&](int step, float z)
        {
            const float around = step * kStep;
            // The tangent comes from two places 0.01 to either side. Turned by a quarter it points
            // away from the blade, so the ball's tip touches the outline there. The slight lean of
            // the surface in z is not followed.
            const MillingHost::Point way = Normalized(getPlace(around + 0.01f, z) - getPlace(around - 0.01f, z));
            return MillingHost::Frame(getPlace(around, z), MATH::Quaternion<float>::FromDirection({way.y, -way.x, 0}));
        };
        MillingHost host({-12, -9, 60}, {-6, -2, 69}, 0.15f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(MillingHost::MakeBallMill(6), 0);
        // Sixteen steps of 3 degrees go from 156 to 204 degrees, with the edge in their middle.
        // Levels are 0.4 apart and go on until the tip is below the stock's underside at 60.
        for (float z = 69; z > 59; z -= 0.4f)
            for (int i = 52; i < 68; ++i)
                host.engine->Cut(getFrame(i, z), getFrame(i + 1, z));
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isInside = [&](const auto& p)
        { return std::abs(p.z - 64.5f) < 4 && Length(p - getPlace(60 * kStep, p.z)) < 0.6f; };
        EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isInside), 0) << turn;
    }
}

/// Not even where colours meet. Hosts are only told to delete what they have.
TEST_P(RenderedSurfaces, HaveNoLinesWithoutEdges)
{
    // Checks a group before passing the call on, because the base class does the deleting. The
    // same renderer takes all three renderings, so lines from the first one have to be deleted for
    // the later checks to hold.
    struct : Renderer
    {
        void DeleteGroup(std::uint32_t group) override
        {
            EXPECT_TRUE(lines.contains(group) || triangles.contains(group));
            Renderer::DeleteGroup(group);
        }
    } renderer;
    MillingHost host({0, 0, 0}, {60, 60, 20}, 1, GetParam());
    host.engine->SetTool(host.MakeEndMill(10, 30), 4);
    host.engine->Cut(host.At(-10, 30, 10), host.At(70, 30, 10));
    host.engine->Render(&renderer);
    EXPECT_FALSE(renderer.lines.empty());
    // The next rendering has to take back the lines from before, though the slot keeps its sharp
    // edges. The pass at y = 20 then widens the slot, which must not bring new ones.
    host.engine->SetMeshRenderMode(0);
    for (const float y : {30.0f, 20.0f})
    {
        host.engine->Cut(host.At(-10, y, 9), host.At(70, y, 9));
        host.engine->Render(&renderer);
        EXPECT_TRUE(renderer.lines.empty());
    }
}

// A wide tilted mill cuts a slope that meets the flat top in one ridge, which turns by just the
// angle of the tilt. At 20 degrees there must be no line, at 31 and 45 one over the stock's full
// 60 in x. Apart from the colour edges the options keep their defaults, so the default limit has
// to lie between 20 and 31.
TEST_P(RenderedSurfaces, HaveEdgesWhereTheyTurnAsSharplyAsTheSettingSays)
{
    for (const auto& [degrees, hasEdge] : {std::pair(20.0f, false), {31.0f, true}, {45.0f, true}})
    {
        MillingHost host({0, 0, 0}, {60, 60, 30}, 1, GetParam());
        host.engine->SetTool(host.MakeEndMill(60, 60), 0);
        const auto tilt = MATH::Quaternion<float>::FromAxisAngle(degrees, {1, 0, 0});
        // Picks the end of the tilted y axis that points down and puts the mill's middle 25 down
        // the slope. With its radius of 30 the flat bottom then reaches 5 beyond the ridge, so the
        // ridge is cut cleanly, and 55 below it.
        const auto along = tilt.Rotate({0, 1, 0}) * (tilt.Rotate({0, 1, 0}).z < 0 ? 25.0f : -25.0f);
        const MillingHost::Point ridge{0, 30, 30}; // a slope falls from there
        host.engine->Cut({ridge + along + MillingHost::Point{-40, 0, 0}, tilt},
            {ridge + along + MillingHost::Point{100, 0, 0}, tilt});
        // The colours of slope and top also meet at the ridge, so a line there could otherwise
        // come from them instead of from the angle.
        host.engine->SetRenderOptions({.ShowColorEdges = false});
        Renderer renderer;
        host.engine->Render(&renderer);
        const float length = renderer.MeasureLines({1, 0, 0},
            [&](const auto& p) {
                return Length(p - MillingHost::Point{p.x, 30, 30}) < 2;
            });
        EXPECT_NEAR(length, hasEdge ? 60 : 0, 2) << degrees;
    }
}

/// The passes shift along it as those of a spiral do, so that they meet at edges in some places only, or in low walls.
TEST(RenderedHeightFields, HaveNoLinesBetweenPassesAtTheSteepFootOfARoundBead)
{
    constexpr float kRadius = 3;
    constexpr float kBead = 10;
    MillingHost host({0, 0, 0}, {40, 20, 14}, 0.27f);
    host.engine->SetTool(MakeBallMill(2 * kRadius), 0);
    const auto getPlace = [&](float x, float row)
    {
        // Over the stock's length of 40 a row shifts by 0.5, which is the distance between rows.
        // It thus ends where its neighbour began, and the nails meet the passes at changing
        // places.
        const float y = row + x / 80;
        // The tip follows a circle of radius 13 = 10 + 3, for instance at a height of sqrt(169 -
        // 25) = 12 for y = 5. Beyond y = 12.65 the maximum in the next statement holds it at 3,
        // which makes the floor and keeps the root's argument from going negative.
        const float square = (kBead + kRadius) * (kBead + kRadius) - y * y;
        return host.At(x, y, std::sqrt(std::max(square, kRadius * kRadius)));
    };
    for (float row = -1; row < 24; row += 0.5f)
        for (float x = -4; x < 44; x += 4)
            host.engine->Cut(getPlace(x, row), getPlace(x + 4, row));
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isOnFlank = [](const MillingHost::Point& place)
    { return place.x > 1 && place.x < 39 && place.y > 1 && place.y < 19 && place.z > 1; };
    EXPECT_EQ(renderer.MeasureLines({1, 0, 0}, isOnFlank), 0);
}

/// Rows run along the rim, across it, and at all angles between. Some nails stand on it.
TEST(RenderedSurfaces, HaveWholeRoundRimsThatABallMillFinishesInRows)
{
    constexpr float kBall = 10; // its radius
    constexpr float kRim = 20;
    constexpr float kTop = 25;
    for (const auto& [model, pitch, step, slopes] :
        {std::tuple(VerifierUtil::QDV_FM_FIELD, 2.5f, 2.0f, std::vector{0.7f, 1.0f, 1.2f, 2.0f, 3.0f}),
            {VerifierUtil::QDV_FM_DEXELBLOCK, 1.8f, 2.5f, {1.0f, 1.2f, 2.0f, 3.0f}}})
        for (const float slope : slopes)
        {
            SCOPED_TRACE(testing::Message() << "model " << model << ", slope " << slope);
            MillingHost host({0, 0, 0}, {60, 60, 30}, 1, model);
            host.engine->SetTool(MakeBallMill(2 * kBall), 0);
            // The ball rests on a cone with a flat top. While it touches just the rim, it falls
            // along a circle of its own radius; farther out the flank carries it. Both formulas
            // agree at the change: with a slope of 1 that is 7.07 beside the rim, with a fall of
            // 2.93. The tip stops at a height of 5.
            const auto getTip = [&](float x, float y) -> MillingHost::Point
            {
                const float beside = std::max(std::hypot(x - 30, y - 30) - kRim, 0.0f);
                const float steepness = std::hypot(1.0f, slope);
                const float fall = beside < kBall * slope / steepness
                                       ? kBall - std::sqrt(kBall * kBall - beside * beside)
                                       : beside * slope - kBall * (steepness - 1);
                return {x, y, std::max(kTop - fall, 5.0f)};
            };
            for (float y = -10; y <= 70; y += pitch)
                for (float x = -10; x < 70; x += step)
                    host.engine->Cut({getTip(x, y), {}}, {getTip(x + step, y), {}});
            Renderer renderer;
            host.engine->Render(&renderer);
            float length = 0;
            for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
                if (std::abs(std::hypot(line.start.x - 30, line.start.y - 30) - kRim) < 1.5f && line.start.z > kTop - 3)
                    length += Length(line.end - line.start);
            // The whole circumference is 125.7, so little more than one nail distance of it may be
            // missing.
            EXPECT_GT(length, 0.99f * 2 * std::numbers::pi_v<float> * kRim);
        }
}

/// It is only a little rounder than the nails are apart, so single nails on it look like a ridge.
TEST(RenderedHeightFields, HaveNoPiecesOfALineAlongARoundCrest)
{
    constexpr float kBall = 7.5f; // its radius
    for (const auto& [radius, slope] : {std::pair(1.5f, 0.85f), {1.8f, 0.7f}, {1.8f, 1.5f}})
    {
        SCOPED_TRACE(radius);
        const float round = kBall + radius;
        MillingHost host({0, 0, 0}, {60, 60, 30}, 1);
        host.engine->SetTool(MakeBallMill(2 * kBall), 0);
        // The crest is round as well, so the ball's centre circles the crest's middle at the sum
        // of both radii. With a radius of 1.5 and a slope of 0.85 it does so up to 5.83 beside the
        // crest, then the flank carries it. The round part of the crest is 1.9 wide, less than two
        // nail distances.
        const auto getTip = [&](float x, float y) -> MillingHost::Point
        {
            const float beside = std::abs(std::hypot(x - 30, y - 30) - 18);
            const float steepness = std::hypot(1.0f, slope);
            const float fall = beside < round * slope / steepness ? round - std::sqrt(round * round - beside * beside)
                                                                  : beside * slope - round * (steepness - 1);
            return {x, y, std::max(25 - fall, 8.0f)};
        };
        for (float x = -10; x <= 70; x += 1.4f)
            for (float y = -10; y < 70; ++y)
                host.engine->Cut({getTip(x, y), {}}, {getTip(x, y + 1), {}});
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isOnCrest = [](const auto& p) { return p.z > 22 && p.z < 26; };
        EXPECT_EQ(renderer.MeasureLines({1, 0, 0}, isOnCrest), 0);
    }
}

/// Between the rows beside it the surface turns the same way as at the crest, though less. They also make the crest
/// blunter here and there than edges are at least.
TEST(RenderedBoards, HaveWholeLinesAtACrestBetweenHollowsThatABallMillFinishesInRows)
{
    constexpr float kBall = 4; // its radius
    constexpr float kHollow = 17;
    constexpr float kRise = 0.6f;
    const float steepness = std::hypot(1.0f, kRise);
    // A sine of 0.305 makes the crest turn by 2 * asin(0.305) = 35.5 degrees, one of 0.23 by 26.6.
    // At 4.02 and 4.05 the crest lies off the multiples of the nail distance.
    for (const auto& [steepest, crest] : // the sine where both hollows meet, and where that is
        {std::pair(0.305f, 4.0f), {0.305f, 4.02f}, {0.305f, 4.05f}, {0.23f, 4.0f}, {0.23f, 4.02f}, {0.23f, 4.05f}})
    {
        SCOPED_TRACE(testing::Message() << "sine " << steepest << ", at " << crest);
        MillingHost host({0, 0, 0}, {8, 6, 10}, 0.1f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(MakeBallMill(2 * kBall), 0);
        for (float x = -5; x <= 5; x += 0.5f)
        {
            const float beside = std::abs(x);
            const float inHollow = kHollow * steepest - beside; // from its middle
            // Up to kBall * steepest the ball pivots on the crest. Beyond that it lies in a
            // hollow, with its centre 17 - 4 = 13 from the hollow's. For a sine of 0.305 the
            // change is at 1.22, where both formulas give 3.81, so the path has no jump.
            const float middle = beside < kBall * steepest
                                     ? std::sqrt(kBall * kBall - beside * beside)
                                     : kHollow * std::sqrt(1 - steepest * steepest) -
                                           std::sqrt((kHollow - kBall) * (kHollow - kBall) - inHollow * inHollow);
            // middle is measured square to the rising rows. The steepness of 1.166 turns it into a
            // height, and taking off kBall leads from the ball's centre to its tip. The crest is
            // at z = 5 where y = 0, hence the different rise at both ends of the cut.
            const float tip = 5 + middle * steepness - kBall;
            host.engine->Cut(host.At(crest + x, -6, tip - 6 * kRise), host.At(crest + x, 12, tip + 12 * kRise));
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isOnCrest = [&](const auto& p) { return std::abs(p.x - crest) < 0.2f; };
        EXPECT_NEAR(renderer.MeasureLines({0, 1, 0}, isOnCrest), 6, 0.3f);
    }
}

/// Such nails end between both sides, and no other one of their board ends beyond the crest.
TEST(RenderedBoards, HaveStraightLinesAtCrestsThatNailsGraze)
{
    constexpr float kBall = 2; // its radius
    constexpr float kSlope = 1.4f;
    constexpr float kTurn = 0.1f; // of the crest, which rises as much
    const float steepness = std::hypot(1.0f, kSlope);
    // The crest climbs one nail distance of 0.2 in every 2 along x, so it keeps crossing the
    // heights of level nails. The three tops shift where that happens.
    for (const float top : {5.0f, 5.03f, 5.1f})
    {
        SCOPED_TRACE(top);
        MillingHost host({0, 0, 0}, {20, 8, 8}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(MakeBallMill(2 * kBall), 0);
        const auto getTip = [&](float x, float y)
        {
            // Zero on the near side, which therefore stays level across the crest. Behind it the
            // ball first rolls over the crest and then, from 1.63 on, follows the flank, until the
            // fall is held at 2.4.
            const float beyond = std::max(y - 4 - kTurn * (x - 10), 0.0f);
            const float fall = beyond < kBall * kSlope / steepness ? kBall - std::sqrt(kBall * kBall - beyond * beyond)
                                                                   : beyond * kSlope - kBall * (steepness - 1);
            return host.At(x, y, top + kTurn * (x - 10) - std::min(fall, 2.4f));
        };
        for (float y = -1; y <= 9; y += 0.35f)
            for (float x = -2; x < 22; x += 0.5f)
                host.engine->Cut(getTip(x, y), getTip(x + 0.5f, y));
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isOnCrest = [&](const auto& p) { return std::abs(p.y - 4 - kTurn * (p.x - 10)) < 0.3f; };
        EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isOnCrest), 20, 0.08f);
    }
}

// Two passes with a mill of radius 8 overlap by 1, and the second is lower by height, so the step
// between them is at y = 27 - 8 = 19. It is a right angle and has to be drawn over the stock's
// full 80, though it is just a tenth or a fifth of the nail distance high.
TEST(RenderedHeightFields, HaveWholeEdgesAlongLowSteps)
{
    for (const float height : {0.05f, 0.1f}) // from a tenth of the precision on
    {
        SCOPED_TRACE(height);
        MillingHost host({0, 0, 0}, {80, 40, 12}, 0.5f);
        host.engine->SetTool(MillingHost::MakeEndMill(16, 60), 0);
        host.engine->Cut(host.At(-10, 12, 11), host.At(90, 12, 11));
        host.engine->Cut(host.At(-10, 27, 11 - height), host.At(90, 27, 11 - height));
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        // The step's foot is at 10.95 or 10.9, so the limit of 10.97 lets the upper edge count
        // alone.
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (line.start.z > 10.97f && std::max(std::abs(line.start.y - 19), std::abs(line.end.y - 19)) < 0.5f)
                    length += Length(line.end - line.start);
        EXPECT_NEAR(length, 80, 1);
    }
}

/// The last pass leaves it level there, much narrower than the nails' distance.
TEST(RenderedHeightFields, HaveOneLineAtARidgeWithANarrowCrest)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {30, 21, 5}, 1);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(1, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    // The tip is 1 wide and the flanks lean by 45 degrees, so the first two passes would meet at 2
    // + 3 - 0.5 = 4.5. The last one, at 4.3, takes that point off and leaves a level crest 0.4
    // wide.
    for (const auto& [y, z] : {std::pair(7.5f, 2.0f), {13.5f, 2.0f}, {10.5f, 4.3f}})
        host.engine->Cut({{-5, y, z}, {}}, {{35, y, z}, {}});
    Renderer renderer;
    host.engine->Render(&renderer);
    // Both borders of the crest, at 10.3 and 10.7, are within these limits. Drawing both would
    // thus give 60 instead of 30.
    const auto isOnRidge = [](const auto& p) { return std::abs(p.y - 10.5f) < 0.4f && p.x > 0.1f && p.x < 29.9f; };
    EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isOnRidge), 30, 0.1f);
}

/// Where passes turn them bit by bit, and some nails stand on them.
TEST(RenderedHeightFields, HaveWholeLinesAtRoundRidgesThatABallMillFinishesInRows)
{
    constexpr float kSlope = 0.5f;
    constexpr float kBall = 11;
    constexpr float kRidge = 66;
    constexpr float kStep = 4;
    const float nearest = kBall * kSlope / std::hypot(1.0f, kSlope); // to the ridge, where the ball touches a flank
    for (const float aside : {0.0f, 0.3f, 0.6f})
    {
        SCOPED_TRACE(aside);
        MillingHost host({0, 0, 0}, {80, 50, 40}, 1);
        host.engine->SetTool(MakeBallMill(2 * kBall), 0);
        // The ridge is at a height of 30, on a circle around a middle beyond the stock. Up to
        // nearest = 4.92 the ball rests on the ridge, farther away on a flank, and both formulas
        // give a rise of 9.84 at the change.
        const auto drop = [&](float x, float y)
        {
            const float distance = std::abs(std::hypot(x - 40, y - 80 - aside) - kRidge);
            const float rise = distance < nearest ? std::sqrt(kBall * kBall - distance * distance)
                                                  : kBall * std::hypot(1.0f, kSlope) - kSlope * distance;
            return host.At(x, y, 30 - kBall + rise);
        };
        // Straight rows meet the curved ridge at changing angles: they run along it at x = 40 and
        // are about 35 degrees askew at x = 2.
        for (float y = 0; y <= 50; y += 2.3f)
            for (float x = 0; x < 80; x += kStep)
                host.engine->Cut(drop(x, y), drop(x + kStep, y));
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isOnRidge = [](const auto& p) { return p.x > 2 && p.x < 78 && p.z > 25 && p.y > 1 && p.y < 49; };
        EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isOnRidge), 76, 1);
    }
}

/// Single nails along the ridge belong to its near side, all others to the far one, which is flat but for them.
TEST(RenderedHeightFields, HaveWholeLinesAtRidgesThatPassSingleNailsOnTheOtherSide)
{
    constexpr float kSlope = 0.35f;
    constexpr float kBall = 5;
    constexpr MillingHost::Point kTurn{0.08f, -0.1f, 0}; // of the surface in these nails
    // On a slope a ball touches beside its tip, so the tip has to stay 5 * (1.0595 - 1) = 0.30
    // above the flank.
    const float onFlank = kBall * (std::hypot(1.0f, kSlope) - 1);
    // The surface normal has kTurn as its level part and the root as its height. Moved by kBall
    // along it, the ball touches the ridge itself, and the last 0.01 lets it cut in a little.
    const float onRidge = kBall * (std::sqrt(1 - Dot(kTurn, kTurn)) - 1) - 0.01f;
    MillingHost host({0, 0, 0}, {520, 32, 20}, 0.5f); // on long ones, surfaces turn more within a triangle
    host.engine->SetTool(MakeBallMill(2 * kBall), 0);
    for (float x = 0; x <= 64; x += 0.5f)
        for (const float side : {-1.0f, 1.0f})
            host.engine->Cut(host.At(x, 16 + 22 * side, 15 + onFlank - 22 * kSlope), host.At(x, 16, 15 + onFlank));
    // These spots are eight nail distances apart, so the nails between them keep the shape of the
    // flanks. A cut from a place to itself just sets the ball down.
    for (float x = 2; x < 62; x += 4)
    {
        const auto place = host.At(x + kBall * kTurn.x, 16 + kBall * kTurn.y, 15 + onRidge);
        host.engine->Cut(place, place);
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isOnRidge = [](const auto& p) { return std::abs(p.y - 16) < 0.3f && p.x < 60; };
    EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isOnRidge), 60, 0.5f);
}

/// Whichever nails the tool has hardly touched.
TEST(RenderedHeightFields, HaveAllOfTheRimWhereHollowsMeetAFlatTop)
{
    constexpr float kRim = 2 * 3.14159265f * 12;
    for (const float precision : {0.2f, 0.5f, 1.0f})
    {
        SCOPED_TRACE(precision);
        MillingHost host({0, 0, 0}, {60, 50, 20}, precision);
        host.engine->SetTool(MakeBallMill(20), 0);
        // At a depth of 2 the ball opens sqrt(100 - 64) = 6 to either side of a path that is
        // itself a circle of 6. The groove ends at 12 on the outside and closes to a point in the
        // middle, so the outer rim is the one to measure.
        MillCircle(host, 30.3f, 25.1f, 18, 6);
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (const float radius = std::hypot(line.start.x - 30.3f, line.start.y - 25.1f);
                    line.start.z > 19.9f && std::abs(radius - 12) < 2)
                {
                    length += Length(line.end - line.start);
                    EXPECT_NEAR(radius, 12, 0.2f * precision);
                }
        EXPECT_NEAR(length, kRim, 0.01f * kRim);
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
            {
                const auto& [a, b, c] = triangle.positions;
                // Only triangles that lie wholly in the untouched top go on to the check. They
                // have to be lit as a flat face right up to the rim.
                if (std::min({a.z, b.z, c.z}) < 20)
                    continue;
                for (const auto& normal : triangle.normals)
                    EXPECT_GT(normal.z, 0.99f);
            }
    }
}

/// They are hardly wider than a nail.
TEST(RenderedHeightFields, HaveStraightEdgesAlongShallowFlanks)
{
    constexpr auto kMetric = MillingHost::kMetric;
    // The foot is at the tip's radius of 1. The flank leans by 60 degrees from the axis, so at the
    // top, 0.4 higher, it is 0.4 * tan(60°) = 0.69 farther out.
    constexpr float kRim = 1 + 0.4f * 1.7320508f;
    MillingHost host({0, 0, 0}, {40, 20, 12}, 0.5f);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(10, 5, kMetric), 0, 60, 10, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    host.engine->Cut(host.At(5, 8, 11.6f), host.At(35, 11, 11.6f));
    Renderer renderer;
    host.engine->Render(&renderer);
    const MillingHost::Point along = Normalized(MillingHost::Point{10, 1, 0});
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (line.start.x > 8 && line.start.x < 32 && line.start.y > 1 && line.start.y < 19 && line.start.z > 11)
            {
                // The z of the cross product is the distance from the slot's axis in plan,
                // whatever the line's height. Starts above 11.8 belong to a rim, the others to the
                // foot at 11.6.
                const float aside = std::abs(Cross(line.start - MillingHost::Point{5, 8, 0}, along).z);
                EXPECT_NEAR(aside, line.start.z > 11.8f ? kRim : 1, 0.05f) << line.start.x;
                length += Length(line.end - line.start);
            }
    EXPECT_NEAR(length, 4 * 24, 4);
}

/// Finished in steps that are as fine as the nails.
TEST(RenderedHeightFields, HaveRoundRimsAboveSteepSlopes)
{
    for (const auto& [slope, step] : {std::pair(0.09f, 0.5f), {0.2f, 0.5f}, {0.3f, 0.4f}})
    {
        MillingHost host({0, 0, 0}, {60, 60, 25}, 0.5f);
        host.engine->SetTool(host.MakeEndMill(10, 40), 0);
        // A ring leaves an island of radius 12 + (25 - z) * slope. It gets wider downwards, so
        // later rings do not touch the rim that the first one made. With a slope of 0.2 a step
        // adds 0.1, a fifth of the nail distance.
        for (float z = 25 - step; z >= 6; z -= step)
            MillCircle(host, 30, 30, z, 17 + (25 - z) * slope);
        Renderer renderer;
        host.engine->Render(&renderer);
        const float rim = 12 + step * slope;
        float length = 0;
        float error = 0;
        float worst = 0;
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (const float radius = std::hypot(line.start.x - 30, line.start.y - 30);
                    line.start.z == 25 && radius < 15)
                {
                    length += Length(line.end - line.start);
                    worst = std::max(worst, std::abs(radius - rim));
                    // Weighted by length, so that the mean does not depend on how many pieces the
                    // rim is drawn in.
                    error += Length(line.end - line.start) * std::abs(radius - rim);
                }
        EXPECT_GT(length, 70);
        EXPECT_LT(worst, 0.24f) << slope;
        EXPECT_LT(error / length, 0.11f) << slope;
    }
}

/// From nail to nail the surface turns less than the ridge does.
TEST(RenderedHeightFields, HaveWholeEdgesAtLongRidgesWhereverTheNailsStand)
{
    constexpr auto kMetric = MillingHost::kMetric;
    for (const float start : {0.0f, 0.25f, 0.5f, 0.75f})
    {
        MillingHost host({0, 0, 0}, {80, 30, 20}, 1);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdBullMill>(10, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
                cadcam::MakeCylinderArbor(10, 5, kMetric), 3, cadcam::qdBullMill::Shoulder(10, 45, kMetric), kMetric),
            0);
        // The mill is flat up to 2 from its axis and then rounded by 3. Passes 6 apart meet 1 into
        // that rounding, so the ridge is 3 - sqrt(8) = 0.17 high and turns by 2 * asin(1 / 3) = 39
        // degrees. start moves it by quarters of the nail distance.
        for (const float y : {start + 11, start + 17})
            host.engine->Cut(host.At(-10, y, 12), host.At(90, y, 12));
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isRidge = [&](const auto& p) { return std::abs(p.y - start - 14) < 1 && p.z > 12 && p.z < 13; };
        EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isRidge), 80, 1) << start;
    }
}

/// They are marks of the tool.
TEST(RenderedHeightFields, HaveNoEdgesAtShortRidgesBetweenPasses)
{
    MillingHost host({0, 0, 0}, {60, 40, 20}, 0.5f);
    host.engine->SetTool(host.MakeBallMill(6), 0);
    host.engine->Cut(host.At(10, 20, 18), host.At(25, 20, 18));
    // Starts where the first pass did and ends 2.6 beside it, so the ridge between them grows from
    // nothing to about 0.3. There it turns by about 51 degrees, which would be enough for an edge
    // on a long ridge.
    host.engine->Cut(host.At(10, 20, 18), host.At(25, 22.6f, 18));
    Renderer renderer;
    host.engine->Render(&renderer);
    EXPECT_EQ(renderer.MeasureLines({1, 0, 0}, [](const auto& p) { return p.z > 1 && p.z < 19; }), 0);
}
} // namespace
