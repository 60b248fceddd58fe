/*
 * Checks the colors that an engine gives to the surfaces it draws, and the lines and mesh edges
 * where colors meet. A typical test sets up a stock and colors or a draw mode, cuts with numbered
 * tools, renders into a Renderer, and then picks triangles or lines by their place and direction
 * to add up areas, lengths or distinct colors. Where SetMeshColor makes the stock blue, the blue
 * part of a triangle's first corner tells uncut faces from cut ones. The cross product of two
 * sides gives a triangle's direction, and its length is twice the area. Expected values follow
 * from the tools' geometry, with tolerances for the grid of nails.
 */
#include "tests/api/pictures/PictureTesting.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdChamferMill.h"
#include "tools/mills/qdTaperMill.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <map>
#include <numbers>
#include <numeric>
#include <ranges>
#include <set>
#include <string>
#include <utility>

namespace
{
TEST_P(RenderedSurfaces, ShowRoundWallsSmoothInTheColorOfTheirCut)
{
    constexpr float kDegrees = 57.29578f;
    constexpr float kRadius = 20;
    MillingHost host({0, 0, 0}, {64, 64, 20}, 0.5f, GetParam());
    host.engine->SetMeshColor(0, 0, 1, 1);
    host.engine->SetTool(host.MakeEndMill(10, 40), 0);
    // The path's radius of 15 and the mill's radius of 5 put the outer wall at 20 and the inner
    // one at 10. The floor is at 10, so the walls are 10 high.
    MillCircle(host, 32, 32, 10, kRadius - 5);
    Renderer renderer;
    host.engine->Render(&renderer);

    float area = 0;
    float error = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            const auto& [a, b, c] = triangle.positions;
            const auto middle = (a + b + c) / 3;
            const auto face = Cross(b - a, c - a);
            // Keeps triangles near the outer wall whose normal is at most 30 degrees from level,
            // as sin(30°) is 0.5. Floor and top drop out.
            if (std::abs(std::hypot(middle.x - 32, middle.y - 32) - kRadius) > 1 || std::abs(face.z) > Length(face) / 2)
                continue;
            for (int i = 0; i < 3; ++i)
            {
                const auto& place = triangle.positions[i];
                const auto inwards = Normalized(MillingHost::Point{32 - place.x, 32 - place.y, 0});
                // The dot product below is only a cosine if the normal has a length of 1.
                EXPECT_NEAR(Length(triangle.normals[i]), 1, 1e-3f);
                // Rounding can push the product a little beyond 1, where acos gives NaN, hence the
                // clamp. The angle counts by the size of its triangle, so slivers hardly matter.
                error += Length(face) * std::acos(std::clamp(Dot(triangle.normals[i], inwards), -1.0f, 1.0f));
                EXPECT_LT(triangle.colors[i].blue, 0.9f) << "looks uncut";
            }
            area += Length(face);
        }
    // These are twice the areas: the whole wall would give 2 * 2 * pi * 20 * 10, about 2513. The
    // check also keeps the mean below from dividing by zero.
    ASSERT_GT(area, 1000);
    // Each triangle has added three angles, so the mean is over three times the area. It's in
    // radians until kDegrees turns it.
    EXPECT_LT(error / (3 * area) * kDegrees, GetParam() == VerifierUtil::QDV_FM_FIELD ? 0.2f : 4);
    // Edges between the flat pieces of a round wall would show as upright lines. A single one over
    // the full height would add 10.
    EXPECT_LT(renderer.MeasureLines({0, 0, 1}, [](const auto& p) { return std::hypot(p.x - 32, p.y - 32) < 25; }), 3);
    // Along X, a full circle measures four times its radius. The rims at 20 and 10 come to 80 + 40
    // = 120 when complete. The limits on X leave out the stock's own edges at its ends.
    EXPECT_GT(renderer.MeasureLines({1, 0, 0}, [](const auto& p) { return p.z > 19 && p.x > 1 && p.x < 63; }), 100)
        << "the rims";
}

/// Also where a ball mill leaves its flank below a wall, and where nothing is left beside one.
TEST_P(RenderedSurfaces, HaveTheColorOfEachCutWhereItWas)
{
    constexpr float kPi = 3.14159265f;
    MillingHost host({0, 0, 0}, {60, 40, 20}, 0.5f, GetParam());
    host.engine->SetMeshColor(0, 0, 1, 1);
    host.engine->SetTool(MakeBallMill(8), 0);
    host.engine->Cut(host.At(-10, 25, 8), host.At(70, 25, 8));
    host.engine->SetTool(host.MakeEndMill(10, 40), 1);
    // Plunges right through the stock, from above its top to below its bottom, so the hole has a
    // wall but no floor.
    host.engine->Cut(host.At(30, 10, 30), host.At(30, 10, -1));
    Renderer renderer;
    host.engine->Render(&renderer);

    float uncut = 0;
    float slot = 0;
    float hole = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            const auto& [a, b, c] = triangle.positions;
            // Cut triangles are told apart by Y alone: the hole ends at 10 + 5 = 15 and the slot
            // begins at 25 - 4 = 21, so 18 lies between them. One in the wrong color changes two
            // of the sums, or only the uncut one if it's taken for the stock's.
            const bool isUncut = triangle.colors[0].blue > 0.99f && triangle.colors[0].red < 0.01f;
            (isUncut ? uncut : (a + b + c).y / 3 > 18 ? slot : hole) += Length(Cross(b - a, c - a)) / 2;
        }
    // Across the slot there is the ball's half circle, 4 * pi, and a wall of 8 on either side: the
    // tip is at 8, the ball ends at 12 and the stock at 20. Along 60 this makes about 1714.
    const float ofSlot = 60 * (4 * kPi + 2 * 8);
    const float ofHole = 10 * kPi * 20;
    // The slot opens the top only, the hole both top and bottom, which is why half of the slot's
    // 60 * 8 stands within the doubled bracket. Each end of the slot takes 8 * 8 and a half disc
    // of 8 * pi from a side.
    const float gaps = 2 * (60 * 8 / 2 + 25 * kPi) + 2 * (8 * 8 + 8 * kPi); // in top and bottom, and in two sides
    EXPECT_NEAR(slot, ofSlot, 0.05f * ofSlot);
    EXPECT_NEAR(hole, ofHole, 0.1f * ofHole);
    // The stock's surface of 8800 less gaps of about 815 leaves some 7985.
    EXPECT_NEAR(uncut, 2 * (60 * 40 + 60 * 20 + 40 * 20) - gaps, 100);
}

TEST_P(RenderedSurfaces, HaveTheColorOfAddedMaterialOnAllOfItsSides)
{
    MillingHost host({0, 0, 0}, {60, 40, 20}, 0.5f, GetParam());
    host.engine->SetStockCube({0, 0, 0}, {60, 40, 8}, {0, 0, 0}, {60, 40, 20});
    host.engine->SetMeshColor(0, 0, 1, 1);
    host.engine->SetTool(host.MakeEndMill(10, 6), 0);
    VerifierUtil::qdvToolBehavior behavior;
    // The flutes add material instead of removing it. The behavior has to be set before the cut
    // that it's meant for.
    behavior.Flute = {.AddMaterial = true};
    host.engine->SetToolBehavior(behavior, false);
    host.engine->Cut(host.At(20, 20, 8), host.At(40, 20, 8));
    Renderer renderer;
    host.engine->Render(&renderer);

    float side = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
    {
        const auto& [a, b, c] = triangle.positions;
        const auto face = Cross(b - a, c - a);
        // The sum of the three heights is compared with three times 8.01, which leaves out the
        // sides of the bar below the new rib. Sides in the color of the stock aren't counted, so
        // they make the sum too small.
        if ((a + b + c).z > 3 * 8.01f && std::abs(face.z) < Length(face) / 2 && triangle.colors[0].blue < 0.99f)
            side += Length(face) / 2;
    }
    // The outline of the rib has two straight sides of 20 and two half circles of a diameter of
    // 10, about 71.4 in all. The mill's cutting length of 6 is the height, which gives about 428.
    const float all = (2 * 20 + 10 * std::numbers::pi_v<float>)*6;
    EXPECT_NEAR(side, all, 0.03f * all);
}

/// No nail runs across the upper one of two levels, so none meets the walls.
TEST(RenderedBoards, ShowTheWallsOfAShallowGrooveInItsColor)
{
    MillingHost host({0, 0, 0}, {40, 20, 5}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetMeshColor(0, 0, 1, 1);
    host.engine->SetTool(host.MakeEndMill(1.3, 10), 0);
    // The groove reaches from 9.65 to 10.95 in Y and is 0.8 deep, less than the distance of 1
    // between nails.
    host.engine->Cut(host.At(5, 10.3f, 4.2f), host.At(35, 10.3f, 4.2f));
    Renderer renderer;
    host.engine->Render(&renderer);
    float walls = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
    {
        const auto& [a, b, c] = triangle.positions;
        const auto face = Cross(b - a, c - a);
        const auto middle = (a + b + c) / 3;
        // Leaves out the groove's round ends, the stock's sides, and faces that are closer to
        // level than to upright.
        if (std::abs(middle.y - 10) > 5 || middle.x < 7 || middle.x > 33 || std::abs(face.z) > Length(face) / 2)
            continue;
        walls += Length(face) / 2;
        EXPECT_LT(triangle.colors[0].blue, 0.9f) << "looks uncut at " << middle.x << ' ' << middle.y;
    }
    // Two walls of 26 between X = 7 and X = 33, of which at least 0.7 of the 0.8 in height must be
    // there. Without this, a picture with no walls at all would pass.
    EXPECT_GT(walls, 2 * 26 * 0.7f);
}

/// A step ends in the sides of the stock and in the walls of a slot, which no nail beside its own wall meets.
TEST(RenderedBoards, ShowLowStepsInOneColorUpToTheirEnds)
{
    for (const float height : {0.4f, 0.6f, 0.8f})
    {
        const float floor = 11 - height;
        MillingHost host({0, 0, 0}, {17, 9, 11}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(20, 30), 0);
        // The mill's edge is at -5.7 + 10 = 4.3, which is where the step's wall stands.
        host.engine->Cut(host.At(-20, -5.7f, floor), host.At(40, -5.7f, floor));
        host.engine->SetTool(host.MakeEndMill(3, 30), 1);
        // This slot crosses the step between X = 6.7 and X = 9.7 and goes deeper than it, so the
        // step's wall is in two parts that both end at the slot.
        host.engine->Cut(host.At(8.2f, -5, 4), host.At(8.2f, 20, 4));
        Renderer renderer;
        host.engine->Render(&renderer);
        std::set<std::array<float, 3>> colors;
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        {
            const auto& [a, b, c] = triangle.positions;
            const auto face = Cross(b - a, c - a);
            // Picks triangles of the step's wall: none of their corners is below the step's floor,
            // one is above its middle, and they face along Y near 4.3.
            if (std::min({a.z, b.z, c.z}) > floor - 0.01f && std::max({a.z, b.z, c.z}) > floor + height / 2 &&
                std::abs(face.y) > Length(face) / 2 && std::abs(a.y - 4.3f) < 1)
                colors.insert({triangle.colors[0].red, triangle.colors[0].green, triangle.colors[0].blue});
        }
        // Colors are compared exactly, so the slightest mixture counts as a second one. If no
        // triangle is found, the size is 0 and the check fails as well.
        EXPECT_EQ(colors.size(), 1) << height;
    }
}

/// There the face ends in a cell that none of its nails meets.
TEST(RenderedBoards, KeepTheColorOfAFaceInSharpCornersBetweenEngravedLines)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 5;
    for (const double angle : {45.0, 60.0}) // of the sides
    {
        MillingHost host({0, 0, 0}, {56, 24, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetMeshColor(0, 0, 1, 1);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, angle, 8, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        // The figures are 17.3 apart, so each one lies 0.3 further along between the nails than
        // the one before.
        for (const float x : {5.0f, 22.3f, 39.6f})
        {
            host.engine->Cut(host.At(x, 3, kTop - 1.2f), host.At(x, 21, kTop - 1.2f));
            // Starts where the first line ended and goes back at an angle of about 34 degrees, as
            // atan(12 / 18) tells, which leaves a sharp corner of the face between the lines.
            host.engine->Cut(host.At(x, 21, kTop - 1.2f), host.At(x + 12, 3, kTop - 1.2f));
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        float engraved = 0; // in the face
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        {
            const auto& [a, b, c] = triangle.positions;
            // Three corners at the height of the top mean that the triangle lies in the uncut
            // face, where any color but the stock's is wrong.
            if (triangle.colors[0].blue != 1 && std::min({a.z, b.z, c.z}) > kTop - 0.01f)
                engraved += Length(Cross(b - a, c - a)) / 2;
        }
        EXPECT_LT(engraved, 0.02f) << angle;
    }
}

/// Four faces of its workspace touch the bar. The nails next to them end in the face that was milled.
TEST_P(RenderedSurfaces, KeepTheColorOfTheSidesOfAStandingBar)
{
    constexpr float kTop = 25;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.4f, GetParam());
    host.engine->SetStockCylinder(30, 20, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetMeshColor(0, 0, 1, 1);
    host.engine->SetTool(host.MakeEndMill(50, 40), 0);
    // The mill is 50 wide and the bar 40, so one pass faces all of it and leaves no step in its
    // sides.
    host.engine->Cut(host.At(-50, 0, kTop), host.At(50, 0, kTop));
    Renderer renderer;
    host.engine->Render(&renderer);
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
    {
        const MillingHost::Point lowest = std::ranges::min(triangle.positions, {}, &MillingHost::Point::z);
        // A triangle that reaches more than 1 below the milled face belongs to the side or the
        // bottom and must be blue. Those right at the rim may have either color.
        EXPECT_TRUE(lowest.z > kTop - 1 || triangle.colors[0].blue > 0.99f) << lowest.x << ", " << lowest.y;
    }
}

/// It leaves empty nails where the side goes on.
TEST_P(RenderedSurfaces, KeepTheColorOfTheSidesOfAStandingBarBesideAGroove)
{
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.4f, GetParam());
    host.engine->SetStockCylinder(30, 20, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetMeshColor(0, 0, 1, 1);
    host.engine->SetTool(host.MakeEndMill(2, 40), 0);
    // Plunges at the bar's rim and takes Y from 1.5 to 3.5 there, over the full height.
    host.engine->Cut(host.At(20, 2.5f, 35), host.At(20, 2.5f, -1));
    Renderer renderer;
    host.engine->Render(&renderer);
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
    {
        const MillingHost::Point last = std::ranges::max(triangle.positions, {}, &MillingHost::Point::y);
        // Triangles that stay at or below Y = 1.2 are at least 0.3 away from the groove, less than
        // one distance between nails, so its color may hardly spread.
        EXPECT_TRUE(last.y > 1.2f || triangle.colors[0].blue > 0.99f) << last.x << ", " << last.y;
    }
}

/// Also where nothing but the colour tells the cuts apart.
TEST_P(RenderedSurfaces, HaveRoundBordersBetweenColors)
{
    MillingHost host({0, 0, 0}, {50, 40, 15}, 0.5f, GetParam());
    host.engine->SetTool(host.MakeEndMill(100, 40), 0);
    // The mill covers Y from -30 to 70 and so the whole top, which gets the color of this tool.
    host.engine->Cut(host.At(-80, 20, 8), host.At(120, 20, 8));
    host.engine->SetTool(host.MakeEndMill(6, 40), 1);
    // Goes just 0.01 deeper, so the ring from 7 to 13 around the center has next to no step at its
    // borders.
    MillCircle(host, 25, 20, 7.99f, 10);
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    // The stock's nearest edge is 20 from the center, so only lines of the ring start within 15.
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (std::hypot(line.start.x - 25, line.start.y - 20) < 15)
                length += Length(line.end - line.start);
    constexpr float kPi = 3.14159265f;
    // The two circles come to about 126. Borders that follow the grid in stairs would measure 8 *
    // (7 + 13) = 160 and fail.
    EXPECT_NEAR(length, 2 * kPi * (7 + 13), 8);
}

/// Grooves with rims of 35 degrees run through many blocks of the grid. Only in some of them, nails beside each other
/// tell that colors meet in a face.
TEST(RenderedBoards, HaveNoSlitsAlongBordersBetweenColors)
{
    MillingHost host({0, 0, 0}, {60, 60, 12}, 0.5f, VerifierUtil::QDV_FM_EXTFIELD);
    host.engine->SetTool(host.MakeBallMill(20), 0);
    // The tip is 1.8 below the top and the radius is 10, so the rim's slope is acos(8.2 / 10),
    // about 35 degrees. Y grows by 10 on a way of 90, which takes the rims across the grid at a
    // slant.
    for (const float y : {5.0f, 22.0f, 39.0f})
        host.engine->Cut(host.At(-15, y, 10.2f), host.At(75, y + 10, 10.2f));
    Renderer renderer;
    host.engine->Render(&renderer);
    // Triangles of neighbouring blocks only join if their corners are equal to the last bit, so
    // any border that two blocks place differently shows up here.
    EXPECT_EQ(renderer.CountBadEdges(), 0u);
}

/// The sides of a groove and those of the stock look to the same side. Blocks of the picture that see different ones of
/// them find the same borders between the colors of a slope.
TEST(RenderedBoards, HaveNoCracksInTheColorsOfDeviations)
{
    MillingHost host({0, 0, -15}, {50, 40, 0}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    // The target is the mesh of the stock before the cut, so the deviations are what the mill
    // takes away. Once the cut is made, the same call would give a target without any deviation.
    host.engine->SetTarget(host.engine->GetMesh(nullptr, 0, false), false);
    host.engine->SetDrawMode(VerifierUtil::WDM_DEVIATION);
    host.engine->SetTool(MakeBallMill(8), 0);
    // The path is oblique and sinks by 1, so neither the groove's sides nor its bottom run along
    // the grid.
    host.engine->Cut(host.At(47, 19, -6), host.At(99, 65, -7));
    Renderer renderer;
    host.engine->Render(&renderer);
    EXPECT_EQ(renderer.CountBadEdges(), 0u);
}

/// The last nails before its crest are lower than that, and the highest ones in some blocks of the picture.
TEST(RenderedBoards, HaveNoCracksWhereAMillStopsAtTheCrestOfABar)
{
    constexpr float kRadius = 5;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(12, kRadius, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(host.MakeEndMill(4, 20), 1);
    // The mill's radius is 2 and its axis 6.98 from that of the bar, so it only goes 0.02 deep, a
    // tenth of the distance between nails. It starts at the bar's lowest Y and sweeps around its
    // axis from there.
    host.engine->CircularSweepCut(host.At(0, -kRadius - 1.98f, 5), 60, {0, 0, 5}, {0, 0, 1}, 0, 0);
    Renderer renderer;
    host.engine->Render(&renderer);
    EXPECT_EQ(renderer.CountBadEdges(), 0u);
}

/// A finer ball mill goes along the foot again, and takes what the rows of the first one have left, here and there.
/// Boards follow some of these rows.
TEST(RenderedSurfaces, HaveSmoothBordersBetweenColorsOnASteepWall)
{
    constexpr float kLength = 20;
    constexpr float kSlope = 0.364f; // of 20 degrees
    constexpr float kTurn = 0.05f;   // towards the grid
    // This is no TEST_P, so the loop chooses the kinds of stock, each with the tolerance for the
    // length of its border.
    for (const auto& [model, most] : {std::pair(VerifierUtil::QDV_FM_FIELD, 1), {VerifierUtil::QDV_FM_EXTFIELD, 12}})
    {
        MillingHost host({0, 0, 0}, {kLength, 20, 12}, 0.2f, model);
        const auto cutLevels = [&](std::int32_t number, float radius, float top, float step)
        {
            host.engine->SetTool(MillingHost::MakeBallMill(2 * radius), number);
            for (float z = top; z > 2; z -= step)
            {
                // The wall is at 14 - (12 - h) * kSlope for a height h. The ball's center is at h
                // = z + radius, and a level distance of radius * hypot(1, kSlope) from there makes
                // the ball just touch the wall. For a radius of 1.5 and z = 6, Y is 14 - 1.638 -
                // 1.596 = 10.77.
                const float y = 14 - (12 - z - radius) * kSlope - radius * std::hypot(1.0f, kSlope);
                // Both ends follow the same line, which rises by kTurn along X: from -20 to 40, Y
                // changes from y - 1 to y + 2.
                host.engine->Cut(host.At(-20, y - 20 * kTurn, z), host.At(40, y + 40 * kTurn, z));
            }
        };
        cutLevels(0, 4, 11.5f, 0.45f);
        // The finer mill's highest level touches the wall near a height of 7, a little below its
        // center at 7.5. The border should be there, and the rows of the first mill go on below
        // it.
        cutLevels(1, 1.5f, 6, 0.25f);
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isOnWall = [](const auto& p)
        { return p.z > 3 && p.z < 10 && p.x > 0.1f && p.x < kLength - 0.1f && p.y > 5 && p.y < 16; };
        float length = 0;
        // Both ends of a line must be on the wall, so edges of the stock and lines that leave the
        // wall don't count.
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (isOnWall(line.start) && isOnWall(line.end))
                length += Length(line.end - line.start);
        // One border along the whole stock measures 20. Islands of the other color, or a border
        // that jumps between rows, make it longer.
        EXPECT_NEAR(length, kLength, most) << model;
    }
}

/// A finer ball mill goes along its foot again. Nails end far above the border between both tools, and far below it.
TEST_P(RenderedSurfaces, ShowWhichToolMilledTheFootOfADraftedWall)
{
    constexpr float kLength = 30;
    constexpr float kDraft = 0.0175f; // a degree
    constexpr float kFloor = 1;
    constexpr float kRadius = 4.5f;
    constexpr float kSmallRadius = 1.5f;
    for (const float slope : {0.31f, 0.03f}) // towards the grid
    {
        SCOPED_TRACE(slope);
        // On its lowest level the larger ball has its center at 5.5 and touches the wall slightly
        // below that, at 1 + 4.5 * 0.9825, about 5.42. Under this height, only the smaller mill
        // gets to the wall.
        const float border = kFloor + kRadius * (1 - kDraft);
        const float width = std::hypot(1.0f, slope); // of a strip along the wall that is 1 wide
        // The draft is measured square to the wall's direction, so it's stretched by width to
        // become a distance along Y.
        const auto getWall = [&](float x, float z) { return 18 + slope * x + kDraft * (z - kFloor) * width; };
        MillingHost host({0, 0, 0}, {kLength, 30, 12}, 0.3f, GetParam());
        const auto millLevels = [&](std::int32_t tool, float radius, float top)
        {
            host.engine->SetTool(MakeBallMill(2 * radius), tool);
            // Steps of 0.5 are exact in binary, so the loop surely gets to kFloor itself, the
            // level on which the border depends.
            for (float z = top; z >= kFloor; z -= 0.5f)
                host.engine->Cut(host.At(-10, getWall(-10, z + radius) - radius * width, z),
                    host.At(kLength + 10, getWall(kLength + 10, z + radius) - radius * width, z));
        };
        millLevels(0, kRadius, 11.5f);
        // The highest level of the smaller mill has its center at 5.5 as well, so both tools meet
        // at the border without a gap.
        millLevels(1, kSmallRadius, kFloor + 3);
        Renderer renderer;
        host.engine->Render(&renderer);
        std::array<std::map<std::array<float, 3>, float>, 2> areas; // below the border and above it, by color
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        {
            const auto& [a, b, c] = triangle.positions;
            const auto middle = (a + b + c) / 3;
            // Stays 1 away from the border on both sides and above the fillet at the foot, which
            // leaves heights from 2.5 to 4.42 and from 6.42 to 11.
            if (std::abs(middle.y - getWall(middle.x, middle.z)) < 0.3f && std::abs(middle.z - border) > 1 &&
                middle.z > kFloor + kSmallRadius && middle.z < 11 && middle.x > 1 && middle.x < kLength - 1)
                areas[middle.z > border][{triangle.colors[0].red, triangle.colors[0].green, triangle.colors[0].blue}] +=
                    Length(Cross(b - a, c - a)) / 2;
        }
        std::array<std::array<float, 3>, 2> colors;
        for (const bool isAbove : {false, true})
        {
            const auto ofColors = areas[isAbove] | std::views::values;
            // Without any area there is no largest one, and reading it below would go past the end
            // of the map.
            ASSERT_FALSE(ofColors.empty());
            const auto most =
                std::ranges::max_element(areas[isAbove], {}, [](const auto& area) { return area.second; });
            colors[isAbove] = most->first;
            // The most common color must have over 99% of the area, so a few triangles may be
            // wrong, but no patches.
            EXPECT_GT(most->second, 0.99f * std::accumulate(ofColors.begin(), ofColors.end(), 0.0f))
                << (isAbove ? "above the border" : "below it");
        }
        // Rules out that both parts are clean only because the whole wall has one color.
        EXPECT_NE(colors[0], colors[1]);
    }
}

TEST_P(RenderedSurfaces, HaveTheColorOfARibThatWasClearedLater)
{
    MillingHost host({0, 0, 0}, {50, 44.5f, 15}, 0.5f, GetParam());
    host.engine->SetTool(host.MakeEndMill(20, 40), 0);
    // The passes take Y from 0.25 to 20.25 and from 24.25 to 44.25, so a rib of 4 is left around
    // 22.25.
    for (const float y : {10.25f, 34.25f})
        host.engine->Cut(host.At(-20, y, 8), host.At(70, y, 8));
    host.engine->SetTool(host.MakeEndMill(6, 40), 1);
    // The second mill covers 19.25 to 25.25, 1 more than the rib on either side. It finds nothing
    // left to take there, so the borders belong at the rib's edges, not at those of the mill.
    host.engine->Cut(host.At(-20, 22.25f, 8), host.At(70, 22.25f, 8));
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isBorder = [](const auto& p) { return std::abs(std::abs(p.y - 22.25f) - 2) < 0.3f && p.z > 7; };
    // Two borders over the stock's length of 50. Heights above 7 leave out the edges of its
    // bottom.
    EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isBorder), 2 * 50, 1);
}

TEST(RenderedBoards, ShowWhichToolMilledTheFootOfAStraightWall)
{
    for (const float band : {0.9f, 2.0f, 3.0f}) // 4, 9 and 14 nails
    {
        MillingHost host({0, 0, 0}, {30, 30, 16}, 0.22f, VerifierUtil::QDV_FM_DEXELBLOCK);
        for (const std::int32_t tool : {0, 1})
        {
            host.engine->SetTool(host.MakeEndMill(12, 40), tool);
            // Both passes have the same path and diameter, and the second is deeper by the band.
            // The walls go straight on, and only the color changes, at a height of 9.
            host.engine->Cut(host.At(-6, 8, 9 - tool * band), host.At(36, 24, 9 - tool * band));
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isBorder = [](const auto& p) { return std::abs(p.z - 9) < 0.15f; };
        // The slot is open at both ends, so each of its two walls has a border that measures 30
        // along X.
        EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isBorder), 60, 0.5f) << band;
    }
}

/// On slopes, neighbouring nails may end in different levels of the grid.
TEST(RenderedBoards, KeepTheColorOfASlopeThatAFinerMillHardlyTouches)
{
    // Shifts the cuts by quarters of the nails' distance of 0.24, so the nails meet the slope in
    // different places.
    for (const float aside : {0.0f, 0.06f, 0.12f, 0.18f})
    {
        MillingHost host({0, 0, 0}, {8, 6, 4}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetDrawMode(VerifierUtil::WDM_TOOL);
        const auto cut = [&](float x, float z)
        { host.engine->Cut(host.At(x + aside, -9, z), host.At(x + aside, 15, z)); };
        host.engine->SetTool(MillingHost::MakeBallMill(6), 0);
        cut(2.8f, 1.851f);
        cut(3.15f, 2.154f);
        host.engine->SetTool(MillingHost::MakeBallMill(3), 1);
        // The centers of this ball and of the larger one before are about 1.506 apart. With its
        // radius of 1.5 it reaches 3.006 from the center of that ball, whose radius is 3, so it
        // takes at most 0.006.
        cut(4, 2.411f);
        Renderer renderer;
        host.engine->Render(&renderer);
        std::set<std::array<float, 3>> colors;
        // The limits leave out the bottom and the stock's sides, so what remains is the surface
        // that the balls have shaped.
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
            if (const auto middle = (triangle.positions[0] + triangle.positions[1] + triangle.positions[2]) / 3;
                std::abs(middle.x - 4) < 2 && std::abs(middle.y - 3) < 2.9f && middle.z > 1)
                colors.insert({triangle.colors[0].red, triangle.colors[0].green, triangle.colors[0].blue});
        // What the finer mill takes is too thin to show, so its color must not appear, not even in
        // single triangles.
        EXPECT_EQ(colors.size(), 1) << aside;
    }
}

/// Nails in a slot right through the stock have nothing left that a chunk could own.
TEST(RenderedHeightFields, HaveOneColorForEachChunkBesideSlots)
{
    // With 25 the slot stops inside the stock, whose sides stay connected around its end. With 70
    // it runs out at both ends and parts the stock.
    for (const float end : {25.0f, 70.0f})
    {
        const MillingHost host({0, 0, 0}, {35, 34, 5}, 0.7f);
        host.engine->SetDrawMode(VerifierUtil::WDM_CHUNKS);
        host.engine->SetTool(MakeBallMill(3), 0);
        // The ball's tip is 0.5 below the bottom, so the slot is open there.
        host.engine->Cut(host.At(17 - end, 6, -0.5f), host.At(end, 12, -0.5f));
        Renderer renderer;
        host.engine->Render(&renderer);
        std::set<std::array<float, 3>> colors;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
                colors.insert({triangle.colors[0].red, triangle.colors[0].green, triangle.colors[0].blue});
        // An extra color for triangles beside the slot would make the set larger than the number
        // of chunks.
        EXPECT_EQ(colors.size(), host.engine->GetNumberOfChunks());
    }
}

/// Finer nails show it, and cells side by side see others around the edge that they share.
TEST(RenderedHeightFields, StayClosedWhereARoundCornerIsFinishedInAnotherColor)
{
    MillingHost host({0, 0, 0}, {80, 60, 20}, 0.25f);
    // The radius is that of the path. A straight cut along Y is followed by a quarter circle
    // around (x, y), so the corner's wall has this radius plus that of the mill.
    const auto cutCorner = [&](float radius, float x, float y)
    {
        host.engine->Cut(host.At(x + radius, 30, 8), host.At(x + radius, y, 8));
        host.engine->CircularCut(host.At(x + radius, y, 8), host.At(x, y + radius, 8), {x, y, 8}, {0, 0, 1});
    };
    host.engine->SetTool(MillingHost::MakeEndMill(12, 60), 0);
    cutCorner(2.2f, 61.6f, 41.6f);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 60), 1);
    // The first pass made a corner of 2.2 + 6 = 8.2 around (61.6, 41.6), this one makes 3 + 5 = 8
    // around (62, 42). The straight wall moves from 69.8 to 70, so a strip of at most about 0.26
    // gets the second color.
    cutCorner(3, 62, 42);
    Renderer renderer;
    host.engine->Render(&renderer);
    EXPECT_EQ(renderer.CountBadEdges(), 0);
    const auto isAside = [](const auto& p)
    {
        // On the floor, the border between the colors is the arc of the first corner, and the
        // wall's foot is that of the second. Lines near either of them are expected.
        const float toBorder = std::hypot(p.x - 61.6f, p.y - 41.6f) - 8.2f;
        const float toWall = std::hypot(p.x - 62, p.y - 42) - 8;
        return p.x > 62 && p.y > 42 && p.z > 7.9f && p.z < 8.1f &&
               std::min(std::abs(toBorder), std::abs(toWall)) > 0.02f;
    };
    // Lengths can't be negative, so a sum of exactly 0 means that no line lies aside. Both
    // directions are needed, since a line along Y measures nothing along X.
    EXPECT_EQ(renderer.MeasureLines({1, 0, 0}, isAside) + renderer.MeasureLines({0, 1, 0}, isAside), 0);
}

/// A smaller ball mill goes along its foot again. The side of that tool meets what the lowest level has left.
TEST(RenderedHeightFields, HaveExactBordersBetweenColorsOnADraftedWall)
{
    constexpr float kLength = 30;
    constexpr float kFloor = 1;
    constexpr float kRadius = 5;
    constexpr float kSmallRadius = 3;
    for (const auto& [draft, slope] :
        {std::pair(0.105f, 0.0f), {0.105f, 0.03f}, {0.105f, 0.7f}, {0.0175f, 0.0f}, {0.0175f, 0.03f}})
    {
        SCOPED_TRACE(testing::Message() << draft << ' ' << slope);
        const auto getDistance = [&](float radius)
        { return radius * (std::hypot(1.0f, draft) - draft); }; // from the foot
        // How far the smaller mill's side reaches from the larger mill's axis. For a draft of
        // 0.105 this is 4.502 - 2.701 + 3, about 4.801.
        const float beside = getDistance(kRadius) - getDistance(kSmallRadius) + kSmallRadius;
        // The height where that side meets the larger ball on its lowest level: 6 - sqrt(25 -
        // 4.801 * 4.801), about 4.60. This is above 4, where the smaller ball ends and its
        // cylinder begins, so it's indeed the side that cuts there.
        const float border = kFloor + kRadius - std::sqrt(kRadius * kRadius - beside * beside);
        MillingHost host({0, 0, 0}, {kLength, 40, 14}, 0.28f);
        const auto cut = [&](float radius, float z)
        {
            // The foot is at Y = 35 for X = kLength. Higher levels move back with the draft, and
            // the last factor turns distances square to the wall into ones along Y.
            const float y =
                35 - kLength * slope + (draft * (z - kFloor) - getDistance(radius)) * std::hypot(1.0f, slope);
            host.engine->Cut(host.At(-10, y - 10 * slope, z), host.At(kLength + 10, y + (kLength + 10) * slope, z));
        };
        host.engine->SetTool(MakeBallMill(2 * kRadius), 0);
        // Goes down to kFloor exactly, as steps of 0.5 don't round. The lowest level is the one
        // that the border depends on.
        for (float z = 13; z >= kFloor; z -= 0.5f)
            cut(kRadius, z);
        host.engine->SetTool(MakeBallMill(2 * kSmallRadius), 1);
        cut(kSmallRadius, kFloor);
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        // Takes lines within 2 of the foot's line, above the fillets' lower part and below the top
        // edge.
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (const auto middle = (line.start + line.end) / 2; middle.x > 1 && middle.x < kLength - 1 &&
                                                                 middle.z > kFloor + 1.5f && middle.z < 12 &&
                                                                 middle.y > 33 - (kLength - middle.x) * slope)
            {
                // Every line there must be at the computed height, within less than a third of the
                // nails' distance, so none may follow the rows of the first mill.
                EXPECT_NEAR(middle.z, border, 0.08f);
                length += std::abs(line.end.x - line.start.x);
            }
        // Along X the border covers 28 once. A gap makes the sum too small, a doubled line too
        // large.
        EXPECT_NEAR(length, kLength - 2, 1);
    }
}

/// What the first pass leaves for the last one is mostly thinner than the nails' distance, so few nails tell of it.
TEST(RenderedHeightFields, HaveTheColorOfTheLastPassOnWallsAndBesideThem)
{
    constexpr float kLeft = 0.3f;
    constexpr float kFloor = 5;
    for (const auto mode : {VerifierUtil::WDM_TOOL, VerifierUtil::WDM_OPERATION})
        for (const bool isRound : {true, false})
        {
            SCOPED_TRACE(std::to_string(mode) + (isRound ? " round" : " straight"));
            MillingHost host({0, 0, 0}, {60, 60, 15});
            host.engine->SetDrawMode(mode);
            for (const int pass : {0, 1})
            {
                const float left = pass == 0 ? kLeft : 0;
                host.engine->SetTool(host.MakeEndMill(12, 40), pass);
                // Tool and operation both change with the pass, so either draw mode has two colors
                // to show.
                host.engine->SetOperation(pass + 1);
                if (isRound)
                    MillCircle(host, 30, 30, kFloor, 21 + left);
                else
                    host.engine->Cut(host.At(-10, 8.4f - left, kFloor), host.At(70, 8.4f - left, kFloor));
            }
            Renderer renderer;
            host.engine->Render(&renderer);

            std::map<std::array<float, 3>, std::array<float, 2>> areas; // of the wall and the floor, by colour
            for (const auto& [group, triangles] : renderer.triangles)
                for (const qdvRenderTriangle& triangle : triangles)
                {
                    const auto& [a, b, c] = triangle.positions;
                    const auto middle = (a + b + c) / 3;
                    const auto face = Cross(b - a, c - a);
                    const float distance = isRound ? std::hypot(middle.x - 30, middle.y - 30) - 15 : 14.4f - middle.y;
                    const bool isWall = std::abs(face.z) < Length(face) / 2;
                    // The limit on X leaves out the stock's upright ends, which cross the straight
                    // wall's place.
                    const bool isWanted = isWall ? std::abs(distance) < 0.1f && std::abs(middle.x - 30) < 29
                                                 : std::abs(middle.z - kFloor) < 0.01f;
                    // Index 0 holds the wall and index 1 the floor.
                    if (isWanted)
                        areas[{triangle.colors[0].red, triangle.colors[0].green, triangle.colors[0].blue}][!isWall] +=
                            Length(face) / 2;
                }
            const float length = isRound ? 2 * std::numbers::pi_v<float> * 15 : 60;
            ASSERT_EQ(areas.size(), 2);
            // The last pass only adds a strip of 0.3 to the floor, so the color with less floor is
            // its own. Two colors are certain here, so the first and the last entry differ.
            const auto [last, first] = std::minmax(areas.begin()->second, areas.rbegin()->second,
                [](const auto& a, const auto& b) { return a[1] < b[1]; });
            // The last pass has renewed the whole wall, so the first color may not have a single
            // triangle there.
            EXPECT_EQ(first[0], 0);
            // The wall is 10 high, from the floor at 5 to the top at 15, and may be off by half a
            // unit of height.
            EXPECT_NEAR(last[0], length * 10, length / 2);
            // For the round wall this takes 2 * pi * 15 * 0.3, about 28.3, while the exact ring
            // has 28.6, well within the tolerance of a tenth.
            EXPECT_NEAR(last[1], length * kLeft, 0.1f * length * kLeft);
        }
}

/// Programs have three decimals, so a second way along a wall goes a little deeper here and there. Where only one tool
/// went down to the foot, it has finished all of the wall.
TEST(RenderedHeightFields, KeepTheColorOfWallsThatAnotherToolFinishesAgain)
{
    constexpr float kSlope = 0.035f;
    constexpr float kFoot = 5;
    // Each case says how much farther into the wall the second tool goes, where a negative value
    // means that it stays short of it, and how deep down each of the two tools gets.
    for (const auto& [deeper, floors] :
        {std::pair(-0.001f, std::array{kFoot, kFoot}), {0.0001f, {kFoot, kFoot}}, {0.0004f, {kFoot, kFoot}},
            {0.002f, {kFoot, kFoot}}, {-0.002f, {10.5f, kFoot}}, {0.002f, {10.5f, kFoot}}, {0.002f, {kFoot, 10.5f}}})
    {
        SCOPED_TRACE(testing::Message() << deeper << ' ' << floors[0] << ' ' << floors[1]);
        MillingHost host({0, 0, 0}, {60, 40, 16}, 0.17f);
        host.engine->SetDrawMode(VerifierUtil::WDM_TOOL);
        for (const int pass : {0, 1})
        {
            const float radius = pass == 0 ? 3.0f : 1.5f;
            host.engine->SetTool(host.MakeEndMill(2 * radius, 40), pass);
            const float y = 20 + (pass == 0 ? 0 : deeper) - radius * std::hypot(1.0f, kSlope);
            host.engine->Cut(host.At(-10, y - 10 * kSlope, floors[pass]), host.At(70, y + 70 * kSlope, floors[pass]));
        }
        Renderer renderer;
        host.engine->Render(&renderer);

        std::map<std::array<float, 3>, float> wall; // areas by colour
        std::set<std::array<float, 3>> colorsAtFoot;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
            {
                const auto& [a, b, c] = triangle.positions;
                const auto middle = (a + b + c) / 3;
                const auto face = Cross(b - a, c - a);
                // The slot's other wall is a mill's diameter away from this one, so the narrow
                // limit of 0.1 leaves it out.
                const bool isInWall =
                    std::abs(face.y) > 0.9f * Length(face) && std::abs(middle.y - 20 - kSlope * middle.x) < 0.1f;
                const std::array color{triangle.colors[0].red, triangle.colors[0].green, triangle.colors[0].blue};
                if (isInWall)
                    wall[color] += Length(face) / 2;
                else if (std::abs(middle.z - kFoot) < 0.01f)
                    colorsAtFoot.insert(color);
            }
        const auto isSliver = [](const auto& part) { return part.second < 0.1f; }; // where the wall passes a nail
        // The wall is about 60 long and 11 high, so areas below 0.1 are negligible. They are
        // removed before the colors are counted.
        std::erase_if(wall, isSliver);
        ASSERT_EQ(wall.size(), 1);
        // The tool that reached the foot has colored the floor there, and the wall must have the
        // same color. If both did, the wall may have the color of either.
        EXPECT_TRUE(colorsAtFoot.contains(wall.begin()->first));
    }
}

/// On some of its way the second tool goes a little deeper, on some it doesn't reach the wall.
TEST(RenderedHeightFields, KeepTheColorOfDraftedWallsThatAnotherToolFinishesAgain)
{
    using cadcam::kMetric;
    constexpr float kSlope = 0.025f;
    MillingHost host({0, 0, 0}, {60, 40, 16}, 0.14f);
    host.engine->SetDrawMode(VerifierUtil::WDM_TOOL);
    for (const int pass : {0, 1})
    {
        const float diameter = pass == 0 ? 6.0f : 3.0f;
        const float deeper = pass == 0 ? 0 : 0.0008f;
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdTaperMill>(diameter, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 50,
                cadcam::MakeCylinderArbor(14, 4, kMetric), 0, 3, cadcam::qdCornerRadiusType::None, kMetric),
            pass);
        const float y = 20 - diameter / 2 * std::hypot(1.0f, kSlope);
        // The second path is turned slightly: it stays 0.0008 short of the wall at X = -10, goes
        // 0.0008 too deep at X = 70 and crosses over at X = 30.
        host.engine->Cut(host.At(-10, y - deeper, 5), host.At(70, y + 80 * kSlope + deeper, 5));
    }
    Renderer renderer;
    host.engine->Render(&renderer);

    std::set<std::array<float, 3>> colors;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            const auto& [a, b, c] = triangle.positions;
            const auto face = Cross(b - a, c - a);
            const bool isVisible = Length(face) > 0.001f;
            // The walls lean by 3 degrees, so the Z part of their normal is about 0.052. The
            // stock's upright sides have none and stay out at a limit of 0.03.
            if (isVisible && std::abs(face.y) > 0.9f * Length(face) && std::abs(face.z) > 0.03f * Length(face))
                colors.insert({triangle.colors[0].red, triangle.colors[0].green, triangle.colors[0].blue});
        }
    // The slot's other wall, about 6 away, is out of the second mill's reach and passes the same
    // filter. A single color thus has to be that of the first mill.
    EXPECT_EQ(colors.size(), 1);
}

/// The border passes nails where these are finer on both sides.
TEST(RenderedHeightFields, HaveWholeLinesBetweenColorsFromAWallIntoItsFillet)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {80, 60, 20}, 0.24f, VerifierUtil::QDV_FM_FIELD);
    for (const float radius : {5.0f, 2.5f}) // the finer mill clears corners that the other one has left
    {
        const double diameter = 2 * radius;
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdBullMill>(diameter, cadcam::MakeCylinderHolder(50, 30, kMetric), 60, 40,
                cadcam::MakeCylinderArbor(diameter, 4, kMetric), 2, cadcam::qdBullMill::Shoulder(diameter, 40, kMetric),
                kMetric),
            radius == 5 ? 0 : 1);
        for (int i = 0; i < 12; ++i)
        {
            const float angle = 0.3f + 0.5f * static_cast<float>(i);
            // Each of the twelve figures is turned by 0.5 radians more than the one before, so
            // walls and fillets meet the grid at many angles.
            const MillingHost::Point along(std::cos(angle), std::sin(angle), 0);
            const MillingHost::Point aside(-along.y, along.x, 0);
            const MillingHost::Point middle(
                10.0f + 20 * static_cast<float>(i % 4), 10.0f + 20 * static_cast<float>(i / 4), 8);
            const auto at = [&](float x, float y)
            {
                // Adding the radius puts the mill's edge at x - 7 and y - 7 for either mill. Both
                // finish the same two walls, and only the inner corner between them is left to the
                // finer one.
                const auto [px, py, pz] = middle + along * (x + radius - 7) + aside * (y + radius - 7);
                return host.At(px, py, pz);
            };
            host.engine->Cut(at(4, 0), at(0, 0));
            host.engine->Cut(at(0, 0), at(0, 4));
        }
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    using Place = std::array<float, 3>;
    using Edge = std::pair<Place, Place>;
    const auto getEdge = [](const MillingHost::Point& a, const MillingHost::Point& b) -> Edge {
        // Sorting the ends makes an edge the same from both of its triangles. The minimum and
        // maximum refer to temporary places, so the stated return type is needed: it copies them
        // before they are gone.
        return std::minmax(Place{a.x, a.y, a.z}, Place{b.x, b.y, b.z});
    };
    std::set<Edge> lines;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        lines.insert(getEdge(line.start, line.end));
    std::map<Edge, float> greens; // of the first triangle
    float border = 0;
    float missing = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (int i = 0; i < 3; ++i)
        {
            const auto& a = triangle.positions[i];
            const auto& b = triangle.positions[(i + 1) % 3];
            // The first triangle at an edge stores its color. The next one gets that entry back
            // and compares its own green with it.
            const auto [known, isNew] = greens.emplace(getEdge(a, b), triangle.colors[0].green);
            // Edges near the top at 20 are left out, where the uncut face begins.
            if (isNew || known->second == triangle.colors[0].green || std::max(a.z, b.z) > 19)
                continue;
            border += Length(b - a);
            // The line must have exactly the same ends as the triangles' edge. One that only runs
            // close to it counts as missing.
            missing += lines.contains(known->first) ? 0 : Length(b - a);
        }
    // Without enough border to look at, the next check would pass for a picture of a single color.
    EXPECT_GT(border, 100);
    EXPECT_LT(missing, 1); // of that around lone triangles beside the border
}

/// Copies what is only there during the call.
class MoveIdRenderer : public Renderer
{
public:
    // Reads the ids at once, three for each triangle, and doesn't fill the map of triangles. The
    // inherited measurements therefore find none, and no picture is saved if the test fails.
    void UpdateTriangles(std::uint32_t, const qdvRenderTriangle* all, std::size_t count,
        const VerifierUtil::qdvRenderAttributeArrays&) override
    {
        for (std::size_t i = 0; i < count; ++i)
            if (const std::int32_t* const moveIds = all[i].moveIds)
                ids.insert(moveIds, moveIds + 3);
            else
                hasOthers = true;
    }

    std::set<std::int32_t> ids;
    bool hasOthers = false;
};

TEST(RenderedHeightFields, TellMoveIdsInsteadOfColors)
{
    MillingHost host({0, 0, 0}, {40, 40, 10}, 1);
    host.engine->SetTool(MillingHost::MakeEndMill(8, 40), 7);
    host.engine->SetDrawMode(static_cast<VerifierUtil::WorkpieceDrawModes>(9999));
    // Differs from the tool's number 7, so the ids show which of the two numbers is told.
    host.engine->SetOperation(5);
    host.engine->Cut(host.At(-5, 20, 5), host.At(45, 20, 5));
    MoveIdRenderer renderer;
    host.engine->Render(&renderer);
    // Cut faces have the operation's number and uncut ones have -1. The sets must be equal, so a
    // stray id fails as well as a lacking one.
    EXPECT_EQ(renderer.ids, (std::set<std::int32_t>{-1, 5}));
    EXPECT_FALSE(renderer.hasOthers);
}
} // namespace
