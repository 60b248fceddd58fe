/*
 * Mills small blocks along known paths, renders them and compares the light or the lines of the
 * picture with the surface that geometry predicts. A test sets up its MillingHost, sets a tool
 * before it cuts with it, and hands a Renderer to the engine after the last cut. The triangles or
 * lines gathered there are filtered by place or direction, so that the surface in question
 * remains. Ideal normals come from the tool's radius, path and slope. Many tests also ask for a
 * least area or count, so that a filter that matches nothing can't pass.
 */
#include "tests/api/pictures/PictureTesting.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdChamferMill.h"
#include "tools/mills/qdRadMill.h"
#include "tools/mills/qdTaperMill.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <ranges>
#include <tuple>
#include <utility>

namespace
{
/// Its flank gets upright within the groove, up to its rim, or goes on in a wall.
TEST_P(RenderedSurfaces, AreRoundUpToTheRimOfADeepGroove)
{
    constexpr float kRadius = 5;
    constexpr float kTop = 20;
    // At 4.5 the flank still leans by about 6 degrees at the rim, as its normal rises by (5 - 4.5)
    // / 5 = 0.1 there. At 5 it gets upright just at the rim, and at 8 three units of upright wall
    // follow.
    for (const float depth : {4.5f, 5.0f, 8.0f})
    {
        SCOPED_TRACE(depth);
        MillingHost host({0, 0, 0}, {41, 31, kTop}, 0.25f, GetParam());
        host.engine->SetTool(MakeBallMill(2 * kRadius), 0);
        // Both are places of the tip, so the ball's centre runs kRadius higher. The path starts
        // and ends more than a radius outside of the block, which keeps its round ends out of the
        // picture.
        const MillingHost::Point from{-15, 12.3f, kTop - depth};
        const MillingHost::Point to{55, 17.1f, kTop - depth};
        host.engine->Cut({from, {}}, {to, {}});
        Renderer renderer;
        host.engine->Render(&renderer);
        const MillingHost::Point way = Normalized(to - from);
        float area = 0;
        float turned = 0;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
            {
                const auto& [a, b, c] = triangle.positions;
                const auto middle = (a + b + c) / 3;
                // Points from the line of the ball's centres to the triangle, once the next line
                // has taken away what lies along the path.
                auto out = middle - from - MillingHost::Point{0, 0, kRadius};
                out = out - way * Dot(out, way);
                // Above the ball's centres the groove goes on upright, so its ideal direction is
                // level there.
                out.z = std::min(out.z, 0.0f);
                // With the height clamped, the walls of the deepest groove are 5 from the line as
                // well, within the limit of 6. Triangles in the top face and at the block's ends
                // don't show the groove and are left out.
                if (Length(out) > 1.2f * kRadius || middle.z > kTop - 0.05f || middle.x < 1 || middle.x > 40)
                    continue;
                const auto face = Cross(b - a, c - a);
                area += Length(face);
                // The groove looks towards the line, hence the minus. A triangle counts as turned
                // when its own plane, not its light, is off by more than acos(0.87), about 30
                // degrees.
                turned += -Dot(face, Normalized(out)) < 0.87f * Length(face) ? Length(face) : 0;
            }
        // The sums hold doubled areas, so this asks for 250 of real surface. In the ratio below,
        // the factor cancels out.
        ASSERT_GT(area, 500);
        EXPECT_LT(turned / area, 0.003f);
    }
}

/// Up to a wall that only has nails on one side.
TEST_P(RenderedSurfaces, LightTheFilletBelowARoundWall)
{
    if (GetParam() != VerifierUtil::QDV_FM_FIELD)
        GTEST_SKIP() << "know their walls from level nails";
    constexpr float kRadius = 3;
    MillingHost host({-20, -20, 0}, {20, 20, 20}, 0.25f, GetParam());
    host.engine->SetTool(MakeBallMill(2 * kRadius), 0);
    // The ball's centres run on a circle of radius 8 at height 5 + 3 = 8, so the outer flank ends
    // in an upright wall of radius 11.
    MillCircle(host, 0, 0, 5, 8);
    Renderer renderer;
    host.engine->Render(&renderer);
    float turn = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (int i = 0; i < 3; ++i)
            {
                const MillingHost::Point& place = triangle.positions[i];
                const MillingHost::Point outwards = Normalized(MillingHost::Point{place.x, place.y, 0});
                // Points from the corner to the nearest of the ball's centres. On a surface that
                // the ball has left, its length is kRadius and its direction is the ideal normal.
                const MillingHost::Point inside = outwards * 8 + MillingHost::Point{0, 0, 5 + kRadius} - place;
                // Keeps what lies further out than the centres and at least 0.3 below them, which
                // is the outer fillet without its wall. Rounding may lift the product of two unit
                // vectors above 1, where acos gives NaN, so it is clamped.
                if (place.z < 5 + 0.9f * kRadius && Dot(inside, outwards) < 0 && Length(inside) < kRadius + 0.1f)
                    turn = std::max(turn, std::acos(std::min(Dot(Normalized(inside), triangle.normals[i]), 1.0f)));
            }
    // The turn stays 0 when no corner passes the filter.
    EXPECT_GT(turn, 0);
    EXPECT_LT(turn, 0.1f);
}

/// Each nail ends in another pass.
TEST_P(RenderedSurfaces, LightADomeEvenlyWhosePassesAreAsFineAsItsNails)
{
    // Is the distance of the nails, of the passes and of the stops along a pass, so nails and cuts
    // share one grid.
    constexpr float kStep = 0.5f;
    const MillingHost::Point center{15, 15, -12};
    // Gives the tip's height for a ball whose centre moves on a sphere of radius 25. Its own
    // radius of 3 leaves a dome of radius 22, whose top is at -12 + 22 = 10. The root stays real
    // in the block's corners, as 15 * 15 + 15 * 15 = 450 is less than 625.
    const auto getHeight = [&](float x, float y)
    { return center.z + std::sqrt(25 * 25 - (x - center.x) * (x - center.x) - (y - center.y) * (y - center.y)) - 3; };
    MillingHost host({0, 0, 0}, {30, 30, 14}, kStep, GetParam());
    host.engine->SetTool(MakeBallMill(6), 0);
    for (float y = 0; y <= 30; y += kStep)
        for (float x = 0; x < 30; x += kStep)
            host.engine->Cut(host.At(x, y, getHeight(x, y)), host.At(x + kStep, y, getHeight(x + kStep, y)));
    Renderer renderer;
    host.engine->Render(&renderer);
    float worst = 0;
    // A place on the block's bottom has out.z = 12 and is left out, and a radius of 10 keeps clear
    // of the sides. The length of the cross product is the sine of the angle between normal and
    // ideal, which stays precise for small angles.
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (int i = 0; i < 3; ++i)
                if (const MillingHost::Point out = triangle.positions[i] - center;
                    out.z > 12 && std::hypot(out.x, out.y) < 10)
                    worst = std::max(worst, Length(Cross(triangle.normals[i], Normalized(out))));
    EXPECT_LT(worst, 0.045f);
}

/// It is two nails' distances wide, and the walls above it have much larger triangles.
TEST(RenderedBoards, ShadeAFilletAtARoundWallEvenly)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kFloor = 8;
    constexpr float kIsland = 17.5f;
    constexpr float kRadius = 1;
    MillingHost host({-25, -25, 0}, {25, 25, 15}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(6, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
            cadcam::MakeCylinderArbor(6, 5, kMetric), kRadius, cadcam::qdBullMill::Shoulder(6, 60, kMetric), kMetric),
        0);
    // The mill has a radius of 3, so on a path 3 outside of kIsland its inner flank leaves an
    // island of radius 17.5.
    MillCircle(host, 0, 0, kFloor, kIsland + 3);
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0;
    float error = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (int i = 0; i < 3; ++i)
            {
                const auto& places = triangle.positions;
                // Distance from the middle of the fillet towards the island. That middle is a
                // circle of radius 18.5 at height 9. Further out the distance is clamped to 0, and
                // the ideal normal is upright, as on the floor.
                const float aside = std::max(0.0f, kRadius - std::hypot(places[i].x, places[i].y) + kIsland);
                const float below = std::max(0.0f, kFloor + kRadius - places[i].z);
                // Keeps corners about kRadius away from the fillet's middle. The floor passes too,
                // with aside 0 and below 1, but the wall above the fillet doesn't, as below is 0
                // there.
                if (std::abs(std::hypot(aside, below) - kRadius) > 0.1f || below == 0)
                    continue;
                const float size = Length(cadcam::Cross(places[1] - places[0], places[2] - places[0]));
                area += size;
                // The ideal normal rises by below over the radius: with aside 0.6 and below 0.8,
                // by 0.8. Corners weigh as much as their triangle, so that many tiny ones don't
                // outvote a large one.
                error += size * std::abs(triangle.normals[i].z - below / std::hypot(aside, below));
            }
    ASSERT_GT(area, 100);
    EXPECT_LT(error / area, 0.04f);
}

/// It is one and a half nail distances wide, so single nails meet wide pieces of it.
TEST(RenderedBoards, LightTheFilletOfASlantingWallEvenly)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 0.3f;
    MillingHost host({0, 0, 0}, {100, 70, 20}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(12, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
            cadcam::MakeCylinderArbor(12, 5, kMetric), kRadius, cadcam::qdBullMill::Shoulder(12, 60, kMetric), kMetric),
        0);
    const MillingHost::Point way = Normalized(MillingHost::Point{0.94f, 0.342f, 0});
    // Lies in the plane of the wall, at the height of the fillet's middle. The path runs beside it
    // at a distance of 6, the mill's radius, so the wall goes through this place along way.
    const MillingHost::Point foot{36.19f, 27.564f, 10 + kRadius};
    const MillingHost::Point start = foot + MillingHost::Point{way.y, -way.x, 0} * 6;
    host.engine->Cut(host.At(start.x, start.y, 10), host.At(start.x + 30 * way.x, start.y + 30 * way.y, 10));
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0;
    float wrong = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (int i = 0; i < 3; ++i)
        {
            const auto& places = triangle.positions;
            const MillingHost::Point from = places[i] - foot;
            // The bracket is the distance from the wall, and the fillet's middle is kRadius away
            // from that. So aside counts from the middle towards the wall: 0 where the floor
            // begins and 0.3 at the wall.
            const float aside = kRadius - (from.x * way.y - from.y * way.x);
            const float along = Dot(from, way);
            // The cut is 30 long and ends within the block on both sides, where the wall gets
            // round, so one unit is left out at each end. The other limits keep the quarter circle
            // of the fillet, with 0.1 to spare beyond its radius.
            if (along < 1 || along > 29 || aside < 0 || aside > 0.4f || from.z > 0 || from.z < -0.4f)
                continue;
            const float size = Length(Cross(places[1] - places[0], places[2] - places[0]));
            area += size;
            // Below the middle from.z is negative, so adding it takes away the ideal rise. At
            // aside 0.18 and from.z -0.24, that is 0.24 / 0.3 = 0.8.
            if (std::abs(triangle.normals[i].z + from.z / std::hypot(aside, from.z)) > 0.1f)
                wrong += size;
        }
    // A triangle adds its doubled area once for each accepted corner. Both sums do so, and their
    // ratio is still a share.
    ASSERT_GT(area, 100);
    EXPECT_LT(wrong / area, 0.04f);
}

/// They turn too little for a line, and yet light shows where each of them ends.
TEST(RenderedBoards, LightBothSidesOfABluntEdgeSharply)
{
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kNose = 0.4f;
    constexpr float kShaft = 10;
    constexpr float kEdge = 8.1f;
    constexpr float kTurn = 0.35f;
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    // To touch a cone that leans by kTurn, the middle of the nose has to stay kNose away from it
    // at right angles, which is kNose / cos(kTurn) along x. The cone itself has a radius of 10 at
    // kEdge and loses tan(0.35) = 0.365 for each unit above it.
    const auto onCone = [&](float z)
    { return at(kShaft - (z - kEdge) * std::tan(kTurn) + kNose / std::cos(kTurn), z); };
    // A box of one unit couldn't hold this part. The stock is the cylinder that is set next.
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(16, 12, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)}, 2.0, kNose,
            6.35, 55.0),
        0);
    // The first pass turns the shaft to a radius of 10. The second one follows the cone, which is
    // wider than the shaft below kEdge and narrower above it, so the two meet in an edge at 8.1.
    host.engine->Cut(at(kShaft + kNose, 18), at(kShaft + kNose, 5));
    host.engine->Cut(onCone(18), onCone(5));
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (int i = 0; i < 3; ++i)
            if (std::abs(triangle.positions[i].z - kEdge) < 0.05f)
            {
                const float rise = triangle.normals[i].z;
                // At the edge, the level normal of the shaft and that of the cone, which rises by
                // sin(0.35) = 0.343, are both right. A mean of them, such as 0.17, is far from
                // either and fails.
                EXPECT_LT(std::min(std::abs(rise), std::abs(rise - std::sin(kTurn))), 0.02f);
                ++count;
            }
    EXPECT_GT(count, 500);
}

/// The cone of this hole turns into its bore by hardly more than edges do at least.
TEST(RenderedBoards, AreLitEvenlyUpToABluntEdge)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {40, 40, 20}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(16, 40), 0);
    // The bore has a radius of 8 and goes down to 5. The cone that follows starts at 12 with the
    // same radius and widens by tan(26.6 degrees) = 0.5 per unit, to about 12 at the block's top.
    host.engine->Cut(host.At(20.3f, 20.1f, 30), host.At(20.3f, 20.1f, 5));
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdTaperMill>(16, cadcam::MakeCylinderHolder(40, 30, kMetric), 30, 25,
            cadcam::MakeCylinderArbor(70, 5, kMetric), 0, 26.6, cadcam::qdCornerRadiusType::None, kMetric),
        1);
    host.engine->Cut(host.At(20.3f, 20.1f, 30), host.At(20.3f, 20.1f, 12));
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            // The bore's wall ends at 12 and the cone's rim has a radius of about 12.0, so both
            // limits leave a little to spare around the cone.
            const auto isOnCone = [](const auto& p)
            { return p.z > 11.9f && std::hypot(p.x - 20.3f, p.y - 20.1f) < 12.3f; };
            if (!std::ranges::all_of(triangle.positions, isOnCone))
                continue;
            // The cone leans by 26.6 degrees from the upright, so its normal rises by the sine of
            // that, 0.448, also at corners on the edge. Light shared with the bore, whose normals
            // are level, would pull it down there.
            for (const auto& normal : triangle.normals)
                EXPECT_NEAR(normal.z, std::sin(26.6 * 3.14159265 / 180), 0.05);
            ++count;
        }
    EXPECT_GT(count, 50);
}

// A rounding joins the top and the front face, and a ball mill dents the top. Corners of flat
// triangles have to keep the normal of their face, also where they touch the rounding or the dent.
TEST(RenderedBoards, LightFlatFacesEvenlyUpToARoundingBetweenThem)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 12;
    constexpr float kRadius = 3;
    MillingHost host({0, 0, 0}, {30, 20, kTop}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdRadMill>(3, cadcam::MakeCylinderHolder(40, 30, kMetric), 40, 9,
            cadcam::MakeCylinderArbor(10, 5, kMetric), kRadius, cadcam::qdRadMill::Shoulder(10, 40, kMetric), kMetric),
        0);
    // The mill's tip has a radius of 1.5, so at y -1.5 it just reaches the front face. Its hollow
    // flank rounds the edge from there, at height 9, to the top at y 3.
    host.engine->Cut(host.At(-10, -1.5f, kTop - kRadius), host.At(40, -1.5f, kTop - kRadius));
    host.engine->SetTool(MillingHost::MakeBallMill(4), 1);
    // Goes 1 deep with a ball of radius 2, which leaves a dent with a radius of sqrt(4 - 1) =
    // 1.73.
    host.engine->Cut(host.At(9, 10, kTop + 2), host.At(9, 10, kTop - 1));
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0;
    // A face is given by its distance from the origin along its normal. The front face lies at y
    // 0, so its distance is 0.
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (const auto& [height, face] : {std::pair(kTop, MillingHost::Point(0, 0, 1)), {0.0f, {0, -1, 0}}})
        {
            const auto isInFace = [&](const MillingHost::Point& place)
            { return std::abs(Dot(place, face) - height) < 0.001f; };
            if (!std::ranges::all_of(triangle.positions, isInFace))
                continue;
            const auto& [a, b, c] = triangle.positions;
            area += Length(Cross(b - a, c - a)) / 2;
            for (const MillingHost::Point& normal : triangle.normals)
                EXPECT_LT(Length(normal - face), 0.001f);
        }
    // The top keeps 30 * 17 less 9.4 for the dent, and the front face 30 * 9, together about 770.
    EXPECT_GT(area, 700);
}

/// Two nails beside its edge, the groove looks like the face.
TEST(RenderedBoards, LightAFaceEvenlyUpToAShallowGroove)
{
    constexpr float kTop = 6;
    MillingHost host({0, 0, 0}, {12, 8, kTop}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeBallMill(2), 0);
    const float depth = 1 - std::cos(0.5f); // so that the edges turn by 29 degrees
    // The depth is 0.12, and the groove is 2 * sin(0.5) = 0.96 wide, nearly five nails' distances.
    // The path slants, so its rims cross the rows of nails.
    host.engine->Cut(host.At(-2, 2.3f, kTop - depth), host.At(14, 4.9f, kTop - depth));
    Renderer renderer;
    host.engine->Render(&renderer);
    float turn = 0;
    float count = 0;
    // Takes triangles that lie in the top face with their three corners. Those beside the groove
    // have corners on its rim, where the normal could pick up its lean.
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        if (std::ranges::all_of(triangle.positions, [](const auto& place) { return place.z > kTop - 0.001f; }))
            for (const auto& normal : triangle.normals)
            {
                // For a unit normal this is the sine of its lean, 0 when it is upright.
                turn += std::hypot(normal.x, normal.y);
                ++count;
            }
    ASSERT_GT(count, 100);
    EXPECT_LT(turn / count, 0.05f);
}

/// Each nail ends in another scallop, also where pieces of the picture meet.
TEST(RenderedBoards, LightAWallEvenlyThatWasFinishedLevelByLevel)
{
    MillingHost host({0, 0, 0}, {60, 20, 20}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeBallMill(2), 0);
    // Each level is 0.3 lower and 0.03 further to the side, so the wall leans by 1 in 10. With a
    // ball of radius 1, this turns each scallop by about 9 degrees to both sides.
    for (int i = 0; i < 60; ++i)
    {
        const float y = 10 - 0.03f * static_cast<float>(i);
        const float z = 20 - 0.3f * static_cast<float>(i);
        host.engine->Cut(host.At(-5, y, z), host.At(65, y, z));
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    const MillingHost::Point wall = Normalized(MillingHost::Point{0, -10, 1});
    int count = 0;
    float least = 1;
    // The last level runs at y 8.23, so the wall on its other side stands at about 7.2, and y > 8
    // leaves it out. The other limits keep away from the block's ends and from the first and last
    // levels.
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (int i = 0; i < 3; ++i)
                if (const auto& [x, y, z] = triangle.positions[i];
                    y > 8 && y < 11.5f && z > 4 && z < 18 && x > 1 && x < 59)
                {
                    ++count;
                    least = std::min(least, Dot(triangle.normals[i], wall));
                }
    EXPECT_GT(count, 500);
    // This is the cosine of 3.6 degrees, much less than the scallops turn. Normals have to follow
    // the wall as a whole, not the pass in which a nail ends.
    EXPECT_GT(least, 0.998f);
}

/// Each is about as wide as three nails. Their scallops turn four times as much.
TEST(RenderedBoards, LightAFloorEvenlyWhosePassesAreCoarse)
{
    for (const float step : {1.1f, 1.3f})
    {
        MillingHost host({0, 0, 0}, {40, 40, 20}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeBallMill(8), 0);
        // The height falls by 0.2 per unit of y and rises by 1 over the 50 units along x, which
        // gives a plane with the normal (-0.02, 0.2, 1). Rows begin and end outside of the block,
        // so its borders are milled like the rest.
        for (float y = -2; y < 42; y += step)
            host.engine->Cut(host.At(-5, y, 14 - 0.2f * y), host.At(45, y, 15 - 0.2f * y));
        Renderer renderer;
        host.engine->Render(&renderer);
        const MillingHost::Point floor = Normalized(MillingHost::Point{-0.02f, 0.2f, 1});
        int count = 0;
        float turn = 0;
        // Within these limits the floor is higher than 6, so z > 2 leaves out the block's bottom.
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
            for (int i = 0; i < 3; ++i)
                if (const auto& [x, y, z] = triangle.positions[i]; std::min(x, y) > 4 && std::max(x, y) < 36 && z > 2)
                {
                    ++count;
                    turn += Length(triangle.normals[i] - floor);
                }
        ASSERT_GT(count, 500);
        // Half a pass of 1.3 on a radius of 4 leans by more than 0.16 at its sides, so the normals
        // of single scallops would miss this mean.
        EXPECT_LT(turn / static_cast<float>(count), 0.02f) << step;
    }
}

/// As where an edge is rounded after its wall, and the two ways differ by their tolerance.
TEST(RenderedHeightFields, HaveNoLinesDownWallsThatLaterCutsTakeALittleDeeper)
{
    for (const float deeper : {0.0005f, 0.003f, 0.01f, 0.107f})
    {
        MillingHost host({0, 0, 0}, {60, 40, 22}, 0.22f);
        host.engine->SetTool(host.MakeEndMill(40, 60), 0);
        const MillingHost::Point way{48, 15, 0};
        const MillingHost::Point aside = Normalized(MillingHost::Point{15, -48, 0});
        // With the mill's radius of 20, the first pass goes through the bottom and leaves the wall
        // 0.115 beside the line through (30, 20). The second one moves it back by deeper from
        // height 14 up: for 0.107, it stands 0.008 beside that line there.
        for (const auto& [height, distance] : {std::pair(-0.3f, 20.115f), {14.0f, 20.115f - deeper}})
        {
            const MillingHost::Point middle = MillingHost::Point{30, 20, height} + aside * distance;
            host.engine->Cut({middle - way, {}}, {middle + way, {}});
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        // Leaves out the upright edges at the wall's ends, at x 0 and 60, and the block's back at
        // y 40.
        const auto isOnWall = [](const auto& place) { return place.x > 0.1f && place.x < 59.9f && place.y < 39; };
        EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isOnWall), 0) << deeper;
    }
}

/// Most of its turn is in the last nail distance.
TEST(RenderedHeightFields, ShadeAFilletAtARoundWallEvenly)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 1.5f;
    MillingHost host({0, 0, 0}, {50, 50, 10}, 0.5f);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(8, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
            cadcam::MakeCylinderArbor(8, 5, kMetric), kRadius, cadcam::qdBullMill::Shoulder(8, 60, kMetric), kMetric),
        0);
    // The outer flank reaches 8 + 4 = 12, and the mill's corner leaves a fillet there whose middle
    // is a circle of radius 10.5 at height 5.5.
    MillCircle(host, 25, 25, 4, 8);
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0;
    float error = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            const auto& [a, b, c] = triangle.positions;
            const auto middle = (a + b + c) / 3;
            // Goes from 0 at the foot of the fillet, 10.5 from the axis, to 1 at the wall, 12 from
            // it. This is the level part of the ideal normal: at 11.4 it is 0.6, so the normal
            // rises by sqrt(1 - 0.36) = 0.8.
            const float share = 1 - (12 - std::hypot(middle.x - 25, middle.y - 25)) / kRadius;
            if (middle.z < 4 || middle.z > 4 + kRadius || share < 0 || share > 1)
                continue;
            const float size = Length(Cross(b - a, c - a));
            const auto& normals = triangle.normals;
            const float up = (normals[0].z + normals[1].z + normals[2].z) / 3;
            area += size;
            error += size * std::abs(up - std::sqrt(1 - share * share));
        }
    ASSERT_GT(area, 100);
    EXPECT_LT(error / area, 0.05f) << "though middles look less steep than the mean of the corners";
}

/// Slots end in it far above its foot, but below its middle.
TEST(RenderedHeightFields, LightAWallEvenlyBelowItsSlots)
{
    MillingHost host({0, 0, 0}, {40, 30, 30}, 0.2f);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 60), 0);
    // Leaves a floor at height 10 and an upright wall at y 10, which goes up to 30.
    host.engine->Cut(host.At(-10, 5, 10), host.At(50, 5, 10));
    host.engine->SetTool(MillingHost::MakeEndMill(4, 60), 1);
    // The slots cross the wall from front to back, with floors at 18, while the wall's middle is
    // at 20.
    for (const float x : {11.0f, 18.0f, 25.0f})
        host.engine->Cut(host.At(x, 0, 18), host.At(x, 40, 18));
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            const auto& [a, b, c] = triangle.positions;
            const MillingHost::Point across = Cross(b - a, c - a);
            // Goes by one corner near the wall and by the triangle's own plane, which has to look
            // towards -y within about 26 degrees. The sides of the slots look along x and their
            // floors upwards, so they drop out.
            if (std::abs(a.y - 10) > 0.2f || std::abs(a.x - 20) > 15 || -across.y < 0.9f * Length(across))
                continue;
            ++count;
            for (const auto& normal : triangle.normals)
                EXPECT_LT(normal.y, -0.999f) << triangle.positions[0].x;
        }
    EXPECT_GT(count, 5);
}

/// From one nail to the next one they rise by eight of their distances, or by more than all of the wall: then some
/// nails end in it, and others around don't. Ball mills leave them on levels, whose scallops lean by 3 degrees more or
/// less.
TEST(RenderedHeightFields, ShadeDraftedWallsEvenlyDownToTheirFillets)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 1.5f;
    // Nails are 0.4 apart, so at 7 degrees the wall rises by 0.4 / 0.123 = 3.3 from one to the
    // next. At 1 degree that would be 23, while the wall is only 12 high.
    for (const auto& [draft, isOnLevels] : {std::pair(7.0f, false), {1.0f, false}, {7.0f, true}, {3.0f, true}})
    {
        SCOPED_TRACE(testing::Message() << draft << (isOnLevels ? " on levels" : ""));
        MillingHost host({0, 0, 0}, {40, 40, 16}, 0.4f);
        const float slope = std::tan(draft * std::numbers::pi_v<float> / 180);
        const auto taperMill =
            misc::MakeAutoPointer<cadcam::qdTaperMill>(5, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 50,
                cadcam::MakeCylinderArbor(5, 5, kMetric), kRadius, draft, cadcam::qdCornerRadiusType::Corner, kMetric);
        host.engine->SetTool(isOnLevels ? MakeBallMill(2 * kRadius) : taperMill, 0);
        // The taper mill makes the whole wall in one circle at height 4, as the next step is
        // already too low. The ball mill goes down from 15.7 in steps of 0.15, on circles that get
        // narrower by the slope.
        for (float z = isOnLevels ? 15.7f : 4; z >= 4; z -= 0.15f)
            MillCircle(host, 20, 20, z, 12 + slope * (z - 4));
        Renderer renderer;
        host.engine->Render(&renderer);
        float area = 0;
        float error = 0;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
            {
                const auto& [a, b, c] = triangle.positions;
                const auto middle = (a + b + c) / 3;
                // Keeps radii from 12 to 17. The wall's foot is at about 14.5 with the taper mill
                // and 13.5 with the ball mill, and the island within the path is further in than
                // 12.
                const bool isOuterWall = std::abs(std::hypot(middle.x - 20, middle.y - 20) - 14.5f) < 2.5f;
                if (middle.z < 4.1f || middle.z > 15.9f || !isOuterWall)
                    continue;
                const float size = Length(Cross(b - a, c - a));
                const auto& normals = triangle.normals;
                const float up = (normals[0].z + normals[1].z + normals[2].z) / 3;
                area += size;
                // On the fillet, the normal rises by the height that is missing to its middle at
                // 5.5, over the radius. Further up this falls below the sine of the draft, and the
                // wall counts instead: for 7 degrees, that is 0.122 from a height of 5.32 on.
                const float ofFillet = (4 + kRadius - middle.z) / kRadius;
                error += size * std::abs(up - std::max(ofFillet, slope / std::hypot(slope, 1.0f)));
            }
        EXPECT_GT(area, 500);
        EXPECT_LT(error / area, 0.006f);
    }
}

/// They meet at 12 degrees, and all nails of a row end in the same one.
TEST(RenderedHeightFields, LightASteepSlopeEvenlyWhosePassesRunAlongIt)
{
    const MillingHost::Point slope = Normalized(MillingHost::Point{0, -2.2f, 1});
    // The bounds allow for 2.6 and 5.7 degrees. Passes of the smaller mill meet more sharply: 0.27
    // in y is 0.65 along the slope, which on a radius of 1.7 turns by 22 degrees.
    for (const auto& [diameter, step, likeness] : {std::tuple(8.0, 0.35f, 0.999f), {3.4, 0.27f, 0.995f}})
    {
        MillingHost host({0, 0, 0}, {6, 12, 24}, 0.17f);
        host.engine->SetTool(MakeBallMill(diameter), 0);
        for (float y = -4; y < 14; y += step)
            host.engine->Cut(host.At(-5, y, 2.2f * y), host.At(11, y, 2.2f * y));
        Renderer renderer;
        host.engine->Render(&renderer);
        int count = 0;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
                for (int i = 0; i < 3; ++i)
                    if (const auto& [x, y, z] = triangle.positions[i];
                        std::min(x, y) > 1 && x < 5 && y < 11 && z > 2 && z < 22)
                    {
                        ++count;
                        EXPECT_GT(Dot(triangle.normals[i], slope), likeness) << y;
                    }
        EXPECT_GT(count, 10);
    }
}

/// Programs follow them within a tolerance, so each level wavers in its own way, and few nails end near the rim.
TEST(RenderedHeightFields, LightSteepWallsEvenlyUpToTheirRims)
{
    constexpr float kDraft = 0.14f;
    constexpr float kWaver = 0.01f;
    MillingHost host({0, 0, 0}, {24, 14, 10}, 0.2f);
    const MillingHost::Point along{std::cos(0.15f), std::sin(0.15f), 0};
    const MillingHost::Point wall = Normalized(MillingHost::Point{along.y, -along.x, kDraft});
    host.engine->SetTool(MakeBallMill(3), 0);
    // Goes on counting through the levels. Each has 46 stops, 4 more than a multiple of 7, so the
    // next level wavers with its pattern shifted.
    int stop = 0;
    for (float z = 9.9f; z > 3; z -= 0.22f)
        for (float way = -4; way < 28; way += 0.7f, ++stop)
        {
            const auto get = [&](float share, int number)
            {
                // Squares leave 0, 1, 2 or 4 when divided by 7, so the waver lies between -0.01
                // and 0.0033. Number 3 gives 9 % 7 = 2 and thus -0.0033. The first term moves the
                // path with its height, which makes the draft.
                const float out = kDraft * z + kWaver * static_cast<float>(number * number % 7 - 3) / 3;
                return MillingHost::Point{0, 7, z} + along * share + MillingHost::Point{-along.y, along.x, 0} * out;
            };
            const auto from = get(way, stop);
            // The next cut starts with this same number, so at the same place, and the path of a
            // level stays in one piece.
            const auto to = get(way + 0.7f, stop + 1);
            host.engine->Cut(host.At(from.x, from.y, from.z), host.At(to.x, to.y, to.z));
        }
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    float error = 0;
    // The last condition drops corners that are lit like the top, as an upright normal has a
    // product of only 0.14 with that of the wall.
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (int i = 0; i < 3; ++i)
            if (const auto& [x, y, z] = triangle.positions[i];
                x > 3 && x < 21 && z > 7 && Dot(triangle.normals[i], wall) > 0.8f)
            {
                ++count;
                // The ideal normal has no part along the wall, so this is how far a corner turns
                // sideways.
                error += std::abs(Dot(triangle.normals[i], along));
            }
    ASSERT_GT(count, 500);
    EXPECT_LT(error / static_cast<float>(count), 0.004f);
}

/// Nails lie far above each other there, and each ends somewhere in a scallop.
TEST(RenderedHeightFields, LightDraftedWallsEvenlyUpToTheirRoundedEdges)
{
    constexpr float kDraft = 0.105f;
    constexpr float kRadius = 5; // of the mill, and of the edge
    constexpr float kMiddle = 15;
    MillingHost host({0, 0, 0}, {40, 30, 20}, 0.28f);
    const MillingHost::Point along{std::cos(0.3f), std::sin(0.3f), 0};
    const MillingHost::Point out{along.y, -along.x, 0};
    const MillingHost::Point edge{20, 18, kMiddle};
    const auto cut = [&](float outwards, float up)
    {
        // The ball's centre is given by its distances from the middle of the rounding, and a cut
        // needs the tip, which is kRadius lower.
        const MillingHost::Point tip = edge + out * outwards + MillingHost::Point{0, 0, up - kRadius};
        host.engine->Cut({tip - along * 40, {}}, {tip + along * 40, {}});
    };
    host.engine->SetTool(MakeBallMill(2 * kRadius), 0);
    // Here the rounding passes into the wall: its normal leans from the upright by 90 degrees less
    // the draft, about 84.
    const float last = std::numbers::pi_v<float> / 2 - kDraft;
    // The centre stays 2 * kRadius away from the middle, one radius for the ball and one for the
    // rounding. So the ball touches the arc in 15 places, 6 degrees apart, beginning with the top
    // at height 20.
    for (int i = 0; i <= 14; ++i)
        cut(2 * kRadius * std::sin(last * i / 14), 2 * kRadius * std::cos(last * i / 14));
    // Goes on down the wall from the last of these places and moves outwards by the draft, so
    // rounding and wall meet without an edge.
    for (float down = 0.5f; down < 14; down += 0.5f)
        cut(2 * kRadius * std::sin(last) + down * std::tan(kDraft), 2 * kRadius * std::cos(last) - down);
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    float worst = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (int i = 0; i < 3; ++i)
        {
            const MillingHost::Point place = triangle.positions[i];
            if (std::abs(Dot(place - edge, along)) > 12 || place.z < 8 || place.z > 18.5f)
                continue;
            // On the rounding, the normal rises by the height above its middle over the radius,
            // such as 3 / 5 = 0.6 at 18. Below about 15.5 it stays at the wall's sin(0.105).
            const float rise = std::max((place.z - kMiddle) / kRadius, std::sin(kDraft));
            const auto ideal = out * std::sqrt(1 - rise * rise) + MillingHost::Point{0, 0, rise};
            ++count;
            worst = std::max(worst, Length(triangle.normals[i] - ideal));
        }
    ASSERT_GT(count, 1000);
    // Between unit vectors this distance is nearly an angle, here 4 degrees for the worst corner,
    // on the rounding as well as on the wall.
    EXPECT_LT(worst, 0.07f);
}

/// What a program doesn't follow exactly bevels the rim here and there, no wider than two nails are apart.
TEST(RenderedHeightFields, LightSteepWallsEvenlyBelowNarrowBevels)
{
    constexpr float kRadius = 3;
    constexpr float kDraft = 0.14f;
    constexpr float kTop = 10;
    MillingHost host({0, 0, 0}, {30, 14, kTop}, 0.2f);
    const MillingHost::Point along{std::cos(0.15f), std::sin(0.15f), 0};
    const MillingHost::Point out{along.y, -along.x, 0};
    const MillingHost::Point wall = Normalized(out + MillingHost::Point{0, 0, kDraft});
    // Puts the ball's centre on the normal at a place of the wall, so that it touches the wall
    // there or enters it by depth. The cut runs along the wall and past the block at both ends.
    const auto mill = [&](const MillingHost::Point& place, const MillingHost::Point& normal, float depth)
    {
        const MillingHost::Point tip = place + normal * (kRadius - depth) - MillingHost::Point{0, 0, kRadius};
        host.engine->Cut({tip - along * 4, {}}, {tip + along * 34, {}});
    };
    const MillingHost::Point rim{0, 7, kTop};
    host.engine->SetTool(MakeBallMill(2 * kRadius), 0);
    // Rows are 0.2 apart on a radius of 3, so their scallops turn by only about 2 degrees to each
    // side and aren't taken for bevels below.
    for (float depth = 0.1f; depth < 7; depth += 0.2f)
        mill(rim + out * (kDraft * depth) - MillingHost::Point{0, 0, depth}, wall, 0);
    for (float x = 2; x < 28; x += 3)
    {
        const MillingHost::Point bevel = Normalized(out + MillingHost::Point{0, 0, 1});
        // The ball enters the rim by 0.06 at 45 degrees, which makes a bevel about 0.14 wide. Nine
        // of these cuts, each 1.5 long, leave the rim between them as it is.
        const auto tip = rim + along * x + bevel * (kRadius - 0.06f) - MillingHost::Point{0, 0, kRadius};
        host.engine->Cut({tip, {}}, {tip + along * 1.5f, {}});
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0; // of what is lit as a bevel
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
    {
        const auto& [a, b, c] = triangle.positions;
        // An upright normal belongs to the top, and one within 14 degrees of the wall's to the
        // wall. What fits neither counts as a bevel's.
        const auto isOnBevel = [&](const auto& normal) { return normal.z < 0.99f && Dot(normal, wall) < 0.97f; };
        // Half of the cross product is the area, and each corner stands for a third of it: two
        // corners lit like a bevel add two thirds of the triangle.
        if (const auto middle = (a + b + c) / 3; middle.x > 2 && middle.x < 28 && middle.z > 8)
            area += Length(Cross(b - a, c - a)) / 6 *
                    static_cast<float>(std::ranges::count_if(triangle.normals, isOnBevel));
    }
    // The nine bevels have about 9 * 1.5 * 0.14 = 1.9 of real area, so their light can spread only
    // a little beyond them.
    EXPECT_LT(area, 3) << "as wide as it is";
}

/// They are as wide as three nails' distances, and end in upright walls.
TEST(RenderedHeightFields, LightRoundFilletsWithoutTeeth)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {50, 50, 16}, 1);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(12, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
            cadcam::MakeCylinderArbor(12, 5, kMetric), 3, cadcam::qdBullMill::Shoulder(12, 60, kMetric), kMetric),
        0);
    // The outer flank stands at 12 + 6 = 18. Its fillet of radius 3 has its middle 15 from the
    // axis, at height 7.
    MillCircle(host, 25, 25, 4, 12);
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    float worst = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (int i = 0; i < 3; ++i)
            {
                const MillingHost::Point& place = triangle.positions[i];
                const MillingHost::Point out = Normalized(MillingHost::Point{place.x - 25, place.y - 25, 0});
                const MillingHost::Point middle = MillingHost::Point{25, 25, 7} + out * 15;
                // Keeps corners that are 0.5 to 3.5 further out than the fillet's middle and at
                // least 0.1 below it. This leaves out the floor and the upright wall.
                if (place.z < 4 || place.z > 6.9f || std::abs(Dot(place - middle, out) - 2) > 1.5f)
                    continue;
                ++count;
                worst = std::max(worst, Length(triangle.normals[i] - Normalized(middle - place)));
            }
    ASSERT_GT(count, 300);
    EXPECT_LT(worst, 0.1f);
}

/// They turn less than pictures show with a line.
TEST(RenderedHeightFields, LightBothSidesOfAMitreEvenly)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kSlope = 15 * std::numbers::pi_v<float> / 180;
    MillingHost host({0, 0, 0}, {30, 30, 10}, 0.4f);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(10, 5, kMetric), 0, 75, 30, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    host.engine->Cut(host.At(1, 29, 6), host.At(1, 1, 6));
    // The paths meet at a right angle in (1, 1). Each leaves a slope that rises away from it, and
    // where both have cut, the lower one remains, so the mitre runs along x = y.
    host.engine->Cut(host.At(1, 1, 6), host.At(29, 1, 6));
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0;
    float error = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
    {
        const auto& [a, b, c] = triangle.positions;
        const auto middle = (a + b + c) / 3;
        if (std::min(middle.x, middle.y) < 3 || std::max(middle.x, middle.y) > 14 || middle.z < 6)
            continue;
        const float fall = -std::sin(kSlope);
        // Nearer to the first path, the surface rises along x, so its normal leans towards -x.
        // Beyond the mitre the same holds for y. The two normals differ by about 21 degrees.
        const bool isLeft = middle.x < middle.y;
        const MillingHost::Point ideal{isLeft ? fall : 0, isLeft ? 0 : fall, std::cos(kSlope)};
        const float size = Length(Cross(b - a, c - a)) / 2;
        area += size;
        for (const auto& normal : triangle.normals)
            error += size * Length(normal - ideal) / 3;
    }
    // The square from 3 to 14 holds 121 in plan, which is 121 / cos(15 degrees) = 125 on the
    // slopes.
    EXPECT_GT(area, 115);
    // A mean of the two normals would be off by about 0.18, so even a narrow strip of mixed light
    // along the mitre breaks this bound.
    EXPECT_LT(error / area, 1e-3f);
}

/// Some of their nails have others of the same wall on one side only.
TEST(RenderedHeightFields, LightRoundDraftedWallsWithoutStreaks)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kDraft = 3 * std::numbers::pi_v<float> / 180;
    MillingHost host({0, 0, 0}, {40, 40, 16}, 1);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdTaperMill>(5, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 50,
            cadcam::MakeCylinderArbor(5, 5, kMetric), 0, 3, cadcam::qdCornerRadiusType::Corner, kMetric),
        0);
    // The wall starts at 12 + 2.5 = 14.5 and widens by only 0.63 up to the top, less than the
    // nails' distance of 1.
    MillCircle(host, 20, 20, 4, 12);
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0;
    float worst = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            const auto& [a, b, c] = triangle.positions;
            const auto middle = (a + b + c) / 3;
            const float radius = std::hypot(middle.x - 20, middle.y - 20);
            if (middle.z < 4.1f || middle.z > 15.9f || radius < 12 || radius > 16)
                continue;
            area += Length(Cross(b - a, c - a)) / 2;
            for (int i = 0; i < 3; ++i)
            {
                const auto beside = triangle.positions[i] - decltype(middle){20, 20, 0};
                const auto inwards = Normalized(decltype(middle){-beside.x, -beside.y, 0});
                // Without draft, the normal would point level to the axis. The 3 degrees lift it
                // by their sine, 0.052.
                const auto ideal = inwards * std::cos(kDraft) + decltype(middle){0, 0, std::sin(kDraft)};
                worst = std::max(worst, Length(triangle.normals[i] - ideal));
            }
        }
    // The wall has about 2 * pi * 14.8 * 11.8 = 1100 within the limits, so no large part of it may
    // be missing.
    EXPECT_GT(area, 900);
    EXPECT_LT(worst, 0.1f);
}

/// Nails end in the middle or at the rim of a scallop, as it happens, but all of these look towards the middle.
TEST(RenderedHeightFields, LightRoundDraftedWallsOnLevelsTowardsTheirMiddle)
{
    MillingHost host({0, 0, 0}, {40, 40, 14}, 0.16f);
    host.engine->SetTool(MakeBallMill(6), 0);
    // With its radius of 3, the ball leaves a wall about 15 from the axis that leans by 0.035, or
    // 2 degrees.
    for (float z = 14; z >= 3; z -= 0.35f)
        MillCircle(host, 20, 20, z, 12 + 0.035f * (z - 3));
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (int i = 0; i < 3; ++i)
            {
                const auto& [x, y, z] = triangle.positions[i];
                const auto& normal = triangle.normals[i];
                if (z < 7 || z > 13.5f || std::abs(std::hypot(x - 20, y - 20) - 15) > 1)
                    continue;
                ++count;
                // The part of the normal across the direction to the axis, with 15 taken for the
                // radius. It is 0 when the normal points to the axis in plan, however much a
                // scallop tilts it up or down.
                EXPECT_NEAR((normal.x * (y - 20) - normal.y * (x - 20)) / 15, 0, 0.06f) << x << " " << y << " " << z;
            }
    EXPECT_GT(count, 100);
}

/// Their steps are narrower than the nails' distance. Where they are regular, all nails end in one plane.
TEST(RenderedHeightFields, LightSteepWallsThatAreMilledLevelByLevel)
{
    constexpr float kSlope = 0.0875f;
    for (const float step : {1.0f, 0.5f, 0.25f})
    {
        SCOPED_TRACE(step);
        MillingHost host({0, 0, 0}, {12, 14, 20}, 0.3f);
        host.engine->SetTool(host.MakeEndMill(12, 40), 0);
        // Each level moves the mill sideways by kSlope * step, at most 0.0875, while nails are 0.3
        // apart. The wall goes from y 8.2 at height 2 to about 9.7 near the top.
        for (float z = 20 - step; z >= 2; z -= step)
            host.engine->Cut(host.At(-8, 2 + kSlope * z, z), host.At(20, 2 + kSlope * z, z));
        Renderer renderer;
        host.engine->Render(&renderer);
        float wall = 0;
        float litLikeFloor = 0;
        std::size_t count = 0;
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        {
            const auto& [a, b, c] = triangle.positions;
            const MillingHost::Point normal = Cross(b - a, c - a);
            // Keeps triangles near the wall that are steeper than 60 degrees, so level ledges drop
            // out.
            if (std::abs(normal.z) > 0.5f * Length(normal) || std::abs(a.y - 8.9f) > 0.9f)
                continue;
            ++count;
            wall += Length(normal) / 2;
            // The triangle itself is steep here, so a normal that looks up has taken the light of
            // a ledge. The first corner stands for all three.
            litLikeFloor += triangle.normals[0].z > 0.5f ? Length(normal) / 2 : 0;
        }
        // The wall is 12 long and 18 high, so 180 of its 216 have to be found.
        EXPECT_GT(wall, 12 * 15);
        EXPECT_LT(litLikeFloor, 0.01f * wall);
        EXPECT_LT(count, 40000u);
    }
}

/// Ledges narrower than the nails' distance are only seen between high steps. Low steps would take finer nails all over
/// a slope, also where the mill has small corners, so that many nails end on roundings.
TEST(RenderedHeightFields, HaveFewTrianglesOnSlopesOfFineSteps)
{
    constexpr float kLedge = 0.2f;
    constexpr float kPrecision = 0.3f;
    constexpr float kPi = std::numbers::pi_v<float>;
    for (const auto& [step, corner] : {std::pair(0.2f, 0.0), {0.2f, 0.05}, {1.5f, 0.0}})
    {
        SCOPED_TRACE(testing::Message() << step << ", corner " << corner);
        // The low steps go down by 30 * 0.2 = 6 on a boss that reaches a radius of 7, the high
        // ones by 15 on a boss that reaches 3.
        const int count = step < kPrecision ? 30 : 10;
        MillingHost host({0, 0, 0}, {18, 18, 20}, kPrecision);
        host.engine->SetTool(host.MakeEndMill(12, 40), 0);
        // Replaces the end mill under the same number, so the circles below are cut with the
        // rounded corner.
        if (corner > 0)
            host.engine->SetTool(
                misc::MakeAutoPointer<cadcam::qdBullMill>(12, cadcam::MakeCylinderHolder(50, 30, host.kMetric), 60, 40,
                    cadcam::MakeCylinderArbor(12, 4, host.kMetric), corner,
                    cadcam::qdBullMill::Shoulder(12, 40, host.kMetric), host.kMetric),
                0);
        const auto getRadius = [](int i) { return 1 + kLedge * i; };
        // The mill's radius of 6 is added to that of the boss. Going down, each circle is wider by
        // kLedge than the one above, whose floor remains as a ledge of that width.
        for (int i = 1; i <= count; ++i)
            MillCircle(host, 9, 9, 20 - step * i, getRadius(i) + 6);
        Renderer renderer;
        host.engine->Render(&renderer);
        EXPECT_EQ(renderer.CountBadEdges(), 0u);
        std::size_t triangles = 0;
        for (const auto& [group, all] : renderer.triangles)
            triangles += all.size();
        // Fine steps may take 15 triangles for each square of the nails' distance under the boss,
        // about 25,650 for its radius of 7. With high steps, the ledges themselves are measured
        // instead.
        if (const float area = kPi * getRadius(count) * getRadius(count); step < kPrecision)
            EXPECT_LT(triangles, 15 * area / (kPrecision * kPrecision));
        else
            for (int i = 2; i < count; ++i)
            {
                // Area of the ring between two radii, pi * (r2 * r2 - r1 * r1) with r2 - r1 =
                // kLedge: from 1.4 to 1.6 it is 1.88. The last floor goes on outwards and isn't a
                // ring, so the loop ends before it.
                const float ledge = kPi * kLedge * (getRadius(i) + getRadius(i + 1));
                EXPECT_NEAR(renderer.MeasureFloor(20 - step * i, 0, 18), ledge, 0.1f * ledge);
            }
    }
}

/// Upright nails meet such a wall once every one or two of its grooves, which turn by 14 degrees to each side. A height
/// field has no corners between them and shows one smooth wall, but the triangles of a board are low enough for each
/// groove.
TEST(RenderedUprightNails, LightSteepWallsWithWideGroovesEvenly)
{
    constexpr float kSlope = 0.0875f;
    constexpr float kRadius = 4;
    constexpr float kStep = 2;
    constexpr float kHighest = 18;
    constexpr int kParts = 8;                 // of each side of a triangle, whose light is compared
    const auto findRiseInGroove = [](float z) // of the normal at a height: that of the pass that has cut deepest there
    {
        std::pair deepest{-1.0f, 0.0f};
        for (float tip = kHighest; tip >= 2; tip -= kStep)
        {
            // Is 0 from the ball's centre up, where the mill has its full width, and 1 from the
            // tip down, where it has none, so that such a pass loses to lower ones. At height 9,
            // the tip at 6 gives 0.25 and reaches 0.53 + 3.87 = 4.40, further than the tip at 4
            // with 4.35.
            const float rise = std::clamp((tip + kRadius - z) / kRadius, 0.0f, 1.0f);
            // Pairs compare their first member first, so the rise comes along with the pass that
            // reaches furthest.
            deepest = std::max(deepest, std::pair(kSlope * tip + kRadius * std::sqrt(1 - rise * rise), rise));
        }
        return deepest.second;
    };
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD})
        for (const float precision : {0.15f, 0.3f})
        {
            SCOPED_TRACE(testing::Message() << "model " << model << ", nails " << precision << " apart");
            MillingHost host({0, 0, 0}, {14, 12, 20}, precision, model);
            host.engine->SetTool(MakeBallMill(2 * kRadius), 0);
            for (float z = kHighest; z >= 2; z -= kStep)
                host.engine->Cut(host.At(-6, 2 + kSlope * z, z), host.At(20, 2 + kSlope * z, z));
            Renderer renderer;
            host.engine->Render(&renderer);
            float area = 0;
            float error = 0;
            for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
            {
                const auto& [a, b, c] = triangle.positions;
                const float size = Length(Cross(b - a, c - a)) / 2;
                // Visits 8 * 9 / 2 = 36 places in the triangle, each for an equal share of its
                // area. Corners alone wouldn't show how the light runs within a large triangle.
                for (int i = 0; i < kParts; ++i)
                    for (int k = 0; i + k < kParts; ++k)
                    {
                        // The weights add up to kParts before the division, so places and normals
                        // are mixed with the same shares, whose sum is 1.
                        const auto mix = [&](const auto& corners) {
                            return (corners[0] * (i + 0.33f) + corners[1] * (k + 0.33f) +
                                       corners[2] * (kParts - i - k - 0.66f)) /
                                   kParts;
                        };
                        const MillingHost::Point place = mix(triangle.positions);
                        if (place.z < 7 || place.z > 19 || place.y < 4 || place.y > 11.5f || place.x < 0.5f ||
                            place.x > 13.5f)
                            continue;
                        // The height field is held against the smooth wall, whose normal rises by
                        // nearly kSlope, and the other model against the groove at this height.
                        const float rise = model == VerifierUtil::QDV_FM_FIELD ? kSlope : findRiseInGroove(place.z);
                        const float share = size / (kParts * (kParts + 1) / 2);
                        area += share;
                        // A mix of differing normals is shorter than 1, so it is normalized before
                        // its height is compared.
                        error += share * std::abs(Normalized(mix(triangle.normals)).z - rise);
                    }
            }
            EXPECT_GT(area, 150);
            EXPECT_LT(error / area, 0.03f);
        }
}

/// The ball mill just touches the top of the wall, which an end mill has left.
TEST(RenderedUprightNails, LightAnUprightWallEvenlyUpToItsRoundedEdge)
{
    constexpr float kEdge = 3; // the radius of the rounding and of the ball
    MillingHost host({0, 0, 0}, {14, 14, 20}, 0.3f, VerifierUtil::QDV_FM_EXTFIELD);
    host.engine->SetTool(host.MakeEndMill(8, 40), 0);
    host.engine->Cut(host.At(-6, 2, 8), host.At(20, 2, 8));
    host.engine->SetTool(MakeBallMill(2 * kEdge), 1);
    // The ball's centre circles around y 9 and z 17 at a distance of 6, which rounds the edge with
    // a radius of 3. At angle 0 it is at y 3, so the ball touches the wall at y 6 without cutting
    // into it.
    for (float angle = 0; angle <= 1.5f; angle += 0.05f)
    {
        const float y = 6 + kEdge - 2 * kEdge * std::cos(angle);
        const float z = 20 - 2 * kEdge + 2 * kEdge * std::sin(angle);
        host.engine->Cut(host.At(-6, y, z), host.At(20, y, z));
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    float wall = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
    {
        const auto& [a, b, c] = triangle.positions;
        if (std::max({std::abs(a.y - 6), std::abs(b.y - 6), std::abs(c.y - 6)}) > 0.1f)
            continue;
        wall += Length(Cross(b - a, c - a)) / 2;
        for (int i = 0; i < 3; ++i)
        {
            // The rounding starts at 17, one nail's distance above this limit. Corners higher up
            // are compared as 0 and pass, since their normals may already rise.
            const bool isOnWall = triangle.positions[i].z < 16.7f;
            EXPECT_LT(isOnWall ? std::abs(triangle.normals[i].z) : 0, 0.02f) << "at z " << triangle.positions[i].z;
        }
    }
    // Below the rounding, the wall is 14 long and 9 high, or 126.
    EXPECT_GT(wall, 14 * 8);
}

/// Nails end anywhere in the scallops, which turn by up to 13 degrees to each side. On reliefs only some rows
/// are level.
TEST(RenderedHeightFields, LightSteepSlopesMilledInRowsEvenly)
{
    constexpr float kRadius = 1.5f;
    for (const auto& [slope, step, rise] :
        {std::array{1.5f, 0.28f, 0.0f}, {2, 0.28f, 0}, {2.25f, 0.28f, 0}, {2.4f, 0.28f, 0}, {3, 0.18f, 0.01f}})
    {
        SCOPED_TRACE(slope);
        MillingHost host({0, 0, 0}, {6, 8, 18}, 0.17f);
        host.engine->SetTool(MakeBallMill(2 * kRadius), 0);
        const float length = std::hypot(slope, 1.0f);
        int row = 0;
        for (float y = -1; y < 9; y += step)
        {
            // The ball is to touch the plane z = 2 + slope * (y - 2). For that its centre has to
            // be kRadius * length above the plane, and the tip is kRadius below the centre. Rows
            // that would get lower than 1 stay there and don't cut through the bottom.
            const float z = std::max(2 + slope * (y - 2) + kRadius * (length - 1), 1.0f);
            // With a rise, one row in four is level and the others climb by 0.01 from end to end,
            // so neighbours differ slightly in height.
            host.engine->Cut(host.At(-3, y, z), host.At(9, y, row++ % 4 == 0 ? z : z + rise));
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        int count = 0;
        int strayed = 0;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
                for (int i = 0; i < 3; ++i)
                {
                    const auto& [x, y, z] = triangle.positions[i];
                    const auto& normal = triangle.normals[i];
                    // Nearly upright sides of the block drop out by their normals. The steepest
                    // slope still has 1 / 3.16 = 0.32.
                    if (z < 4 || y > 7 || x < 1 || x > 5 || normal.z < 0.1f)
                        continue;
                    ++count;
                    strayed += Length(normal - MillingHost::Point(0, -slope, 1) / length) >= 0.06f;
                }
        EXPECT_GT(count, 100);
        EXPECT_LE(strayed, slope > 2.3f ? count / 10 : 0); // there, scallops meet as sharply as edges
    }
}

/// Nails then meet the ridges between the rows from all sides.
TEST(RenderedHeightFields, LightSteepSlopesMilledInSlantingRowsEvenly)
{
    const MillingHost::Point normal = Normalized(MillingHost::Point(0.5f, -0.8f, 0.34f));
    for (const float angle : {0.5f, 0.8f, 1.1f})
    {
        SCOPED_TRACE(angle);
        MillingHost host({0, 0, 0}, {5, 5, 24}, 0.18f);
        host.engine->SetTool(MakeBallMill(2), 0);
        // Turns along and aside by angle around the block's middle. The height lets a ball of
        // radius 1 touch the plane through (2.5, 2.5, 12) with this normal: the division gives its
        // centre above 12, and the tip is 1 lower, hence 11.
        const auto getPlace = [&](float along, float aside)
        {
            const float x = std::cos(angle) * along - std::sin(angle) * aside;
            const float y = std::sin(angle) * along + std::cos(angle) * aside;
            return host.At(2.5f + x, 2.5f + y, 11 + (1 - normal.x * x - normal.y * y) / normal.z);
        };
        // Rows reach 4.5 to each side of the middle, past the block's corners, which are 3.5 away
        // from it.
        for (float aside = 4.5f; aside > -4.5f; aside -= 0.22f)
            host.engine->Cut(getPlace(-5, aside), getPlace(5, aside));
        Renderer renderer;
        host.engine->Render(&renderer);
        int count = 0;
        int strayed = 0;
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
            for (int i = 0; i < 3; ++i)
            {
                const auto& [x, y, z] = triangle.positions[i];
                // Within 1.5 of the middle, the plane lies between heights of about 6 and 18, so
                // the limits for z keep it whole.
                if (std::max(std::abs(x - 2.5f), std::abs(y - 2.5f)) > 1.5f || z < 3 || z > 21)
                    continue;
                ++count;
                strayed += Length(triangle.normals[i] - normal) > 0.06f;
            }
        EXPECT_EQ(strayed, 0);
    }
}

/// Most nails pass the flank by, and those that end in it are far apart.
TEST(RenderedHeightFields, HaveRoundRimsAboveWallsOfLittleDraft)
{
    constexpr auto kMetric = MillingHost::kMetric;
    for (const float angle : {0.5f, 1.0f, 3.0f})
    {
        SCOPED_TRACE(angle);
        MillingHost host({0, 0, 0}, {30, 30, 20}, 0.4f);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdTaperMill>(6, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 40,
                cadcam::MakeCylinderArbor(10, 5, kMetric), 1, angle, cadcam::qdCornerRadiusType::Corner, kMetric),
            0);
        MillCircle(host, 15.1f, 14.9f, 8, 6);
        // The wall's foot is at 6 + 3, and over its height of 12 the draft moves it out by 0.105
        // at half a degree, a quarter of the nails' distance, and by 0.63 at 3 degrees. The
        // divisor turns degrees into radians.
        const float rim = 6 + 3 + 12 * std::tan(angle / 57.29578f);
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        // Takes lines that start at the height of the top. The rim of the island in the middle has
        // a radius below 3 and the block's edges are more than 14 away, so neither is counted.
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (const float radius = std::hypot(line.start.x - 15.1f, line.start.y - 14.9f);
                    line.start.z == 20 && radius < 13 && radius > 5)
                {
                    length += Length(line.end - line.start);
                    EXPECT_NEAR(radius, rim, 0.11f);
                }
        // The lengths have to add up to the whole circle, so gaps and doubled lines show here,
        // which the radius alone wouldn't tell.
        EXPECT_NEAR(length, 2 * std::numbers::pi_v<float> * rim, 2);
    }
}

/// It is hardly wider than the nails' distance, so that nails in it and on the top beside it may lie on one arc.
TEST(RenderedHeightFields, ShadeTheNarrowChamferOfABossEvenly)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 10;
    MillingHost host({-20, -20, 0}, {20, 20, 15}, 0.4f);
    host.engine->SetTool(MillingHost::MakeEndMill(12, 40), 0);
    MillCircle(host, 0, 0, 2, kRadius + 6);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.04, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
        1);
    // The flank starts 0.02 from the mill's axis and rises at 45 degrees, so it meets the boss of
    // radius 10 at 13.5 + 1 - 0.02 = 14.48. From there to the top at 15, the chamfer is 0.52 wide,
    // with nails 0.4 apart.
    MillCircle(host, 0, 0, 13.5f, kRadius + 1);
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            const auto& [a, b, c] = triangle.positions;
            // Judges a triangle by its middle height and stays at least 0.05 within both ends of
            // the chamfer.
            if (const float z = (a.z + b.z + c.z) / 3; z < 14.55f || z > 14.95f)
                continue;
            ++count;
            for (const MillingHost::Point& normal : triangle.normals)
                EXPECT_NEAR(normal.z, std::numbers::sqrt2 / 2, 0.1f) << a.x << ", " << a.y;
        }
    EXPECT_GT(count, 100);
}

// The circles get wider by 0.1 for each half unit down and leave a cone within them that leans by
// 0.2. Passes are 0.51 apart on a ball of radius 1, so scallops turn by about 15 degrees to each
// side, while the mean error may be only 3.4.
TEST(RenderedHeightFields, LightSteepSlopesOfFinePassesEvenly)
{
    MillingHost host({0, 0, 0}, {60, 60, 25}, 0.3f);
    host.engine->SetTool(MakeBallMill(2), 0);
    for (float z = 24.5f; z >= 6; z -= 0.5f)
        MillCircle(host, 30, 30, z, 14 + (25 - z) * 0.2f);
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    float error = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (int i = 0; i < 3; ++i)
            {
                const MillingHost::Point& place = triangle.positions[i];
                const MillingHost::Point out = Normalized(MillingHost::Point{place.x - 30, place.y - 30, 0});
                if (place.z < 10 || place.z > 22 || Length(place - out * 15 - MillingHost::Point{30, 30, place.z}) > 5)
                    continue;
                ++count;
                error += std::acos(
                    std::min(Dot(triangle.normals[i], Normalized(out + MillingHost::Point{0, 0, 0.2f})), 1.0f));
            }
    ASSERT_GT(count, 1000);
    EXPECT_LT(error / static_cast<float>(count), 0.06f);
}

/// All nails of a row end in the same side of their pass, when these are two nails apart.
TEST(RenderedHeightFields, LightASlopeEvenlyWhosePassesKeepStepWithTheNails)
{
    const MillingHost::Point slope = Normalized(MillingHost::Point{-0.3f, 0.1f, 1});
    // Each start moves the passes by another quarter of the nails' distance, so nails end at
    // different places across a pass.
    for (const float start : {0.0f, 0.1f, 0.2f, 0.3f})
    {
        SCOPED_TRACE(start);
        MillingHost host({0, 0, 0}, {40, 40, 30}, 0.4f);
        host.engine->SetTool(MakeBallMill(8), 0);
        // The plane rises by 15 over the 50 units along x and falls by 0.1 per unit of y, which
        // fits the normal above.
        for (float y = start - 1.6f; y < 42; y += 0.8f)
            host.engine->Cut(host.At(-5, y, 8.5f - 0.1f * y), host.At(45, y, 23.5f - 0.1f * y));
        Renderer renderer;
        host.engine->Render(&renderer);
        float least = 1;
        int count = 0;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
                for (int i = 0; i < 3; ++i)
                    if (const auto& [x, y, z] = triangle.positions[i];
                        std::min(x, y) > 2 && std::max(x, y) < 38 && z > 5)
                    {
                        least = std::min(least, Dot(triangle.normals[i], slope));
                        ++count;
                    }
        EXPECT_GT(count, 100);
        // 0.9985 is the cosine of 3.1 degrees, while the sides of a pass lean by up to 5.7.
        EXPECT_GT(least, 0.9985f); // passes lean by 0.1
    }
}

/// Where it gets steeper, some nails lie where two passes meet, and end in both.
TEST(RenderedHeightFields, LightAHollowEvenlyWhosePassesKeepStepWithTheNails)
{
    constexpr float kRadius = 40;
    MillingHost host({0, 0, 0}, {40, 40, 20}, 0.4f);
    host.engine->SetTool(MakeBallMill(8), 0);
    // Steps of 0.8 aren't exact in binary, so their sum may end slightly above 40. The limit
    // leaves room for that and keeps the last row.
    for (float y = 0; y < 40.1f; y += 0.8f)
    {
        // The ball's centre runs at a radius of 36 around a line at height 41, so with its own
        // radius of 4 the ball touches a circle of 40. The deepest place is 41 - 40 = 1 above the
        // block's bottom.
        const float z = kRadius + 1 - std::sqrt((kRadius - 4) * (kRadius - 4) - (y - 20) * (y - 20)) - 4;
        host.engine->Cut(host.At(-5, y, z), host.At(45, y, z));
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    float least = 1;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (int i = 0; i < 3; ++i)
                if (const auto& [x, y, z] = triangle.positions[i];
                    std::min(x, y) > 2 && std::max(x, y) < 38 && z > 0.5f)
                {
                    // The ideal normal points to that line above y 20. At y 10 it is (0, 0.25,
                    // 0.97).
                    const float across = (20 - y) / kRadius;
                    least = std::min(least, Dot(triangle.normals[i], {0, across, std::sqrt(1 - across * across)}));
                }
    EXPECT_GT(least, 0.9995f); // passes lean by 0.1
}
} // namespace
