/*
 * Mills small blocks in simulation, renders what is left and measures the resulting lines,
 * triangles and normals, mostly at walls, fillets, chamfers and ledges about as small as the
 * distance between the nails that sample the stock. Each test goes the same way: a MillingHost
 * gets its stock and precision, its engine gets a tool, cuts follow, and a Renderer then collects
 * the picture, so tools must be set before their cuts and rendering comes last. Hosts are built
 * anew for each case, so cases share no stock. Expected values come from the geometry: mills are
 * given by their diameter, cut positions are those of the tip, and a wall therefore lies one mill
 * radius beside the path.
 */
#include "tests/api/pictures/PictureTesting.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdChamferMill.h"
#include "tools/mills/qdRadMill.h"
#include "tools/mills/qdTaperMill.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <functional>
#include <numbers>
#include <ranges>
#include <utility>
#include <vector>

namespace
{
/// The nails' distance is larger than their depth.
TEST_P(RenderedSurfaces, HaveWholeRimsAroundShallowPockets)
{
    if (GetParam() == VerifierUtil::QDV_FM_EXTFIELD)
        GTEST_SKIP() << "only knows rims that its levels meet";
    // With a precision of 0.4, three of the depths are less than one nail distance, and 0.6 is one
    // and a half.
    for (const auto& [radius, depth] : {std::pair(9.0f, 0.15f), {9.0f, 0.3f}, {9.0f, 0.6f}, {6.0f, 0.1f}})
    {
        SCOPED_TRACE(depth);
        MillingHost host({0, 0, 0}, {50, 40, 10}, 0.4f, GetParam());
        host.engine->SetDrawMode(VerifierUtil::WDM_SOLID);
        host.engine->SetTool(host.MakeEndMill(6, 40), 0);
        // The path of the axis has this radius and the mill is 6 wide, so a ring-shaped groove
        // results. Radius 9 gives walls at 6 and 12, radius 6 gives them at 3 and 9.
        MillCircle(host, 25.2f, 20.0f, 10 - depth, radius);
        Renderer renderer;
        host.engine->Render(&renderer);
        // The outer rim lies at radius + 3, so a reach of radius + 4 takes in both rims. The
        // height limit keeps out the foot of the walls, which is at 9.9 even in the shallowest
        // case.
        const auto isUpperRim = [reach = radius + 4](const auto& p)
        { return p.z > 9.99f && std::hypot(p.x - 25.2f, p.y - 20.0f) < reach; };
        // Lengths are measured along x here. A full circle of radius r runs across its width twice
        // and so counts 4r. The two rims give 4 * (radius - 3) + 4 * (radius + 3) = 8 * radius,
        // which is 72 for a radius of 9. A gap in a rim makes the sum too small, a stray line
        // makes it too large.
        EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isUpperRim), 8 * radius, 0.5f);
    }
}

/// A bull mill rounds the foot of the walls. Above that they are flat, however large their triangles are.
TEST_P(RenderedSurfaces, AreFlatDownToAFillet)
{
    if (GetParam() != VerifierUtil::QDV_FM_DEXELBLOCK)
        GTEST_SKIP() << "doesn't know its walls exactly";
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {80, 60, 30}, 0.5f, GetParam());
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(10, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
            cadcam::MakeCylinderArbor(10, 5, kMetric), 2, cadcam::qdBullMill::Shoulder(10, 60, kMetric), kMetric),
        0);
    // The mill's radius is 5, so the walls stand at y = 25 and y = 35. Its corner radius of 2
    // makes the fillet reach from z = 5 to z = 7.
    host.engine->Cut(host.At(20, 30, 5), host.At(60, 30, 5));
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0;
    float error = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            const auto& [a, b, c] = triangle.positions;
            // The limits in x leave out the round ends of the slot. Although z may be as low as 6,
            // the distance of 0.1 from the wall's plane rules out the fillet up to about z = 6.4,
            // where it is still farther away than that.
            const auto isOnWall = [](const MillingHost::Point& place)
            { return std::abs(std::abs(place.y - 30) - 5) < 0.1f && place.x > 19 && place.x < 61 && place.z > 6; };
            if (!isOnWall(a) || !isOnWall(b) || !isOnWall(c))
                continue;
            const float size = Length(Cross(b - a, c - a)) / 2;
            area += size;
            // A normal that points exactly along y adds nothing. Weighting by area, with a third
            // for each corner, makes the sum independent of how the wall is divided into
            // triangles.
            for (const auto& normal : triangle.normals)
                error += size / 3 * (1 - std::abs(normal.y));
        }
    // The flat part of the two walls is 40 long and 23 high, from z = 7 to z = 30, so 22 leaves
    // some room. This also guards the quotient below: without a triangle on the wall it would be 0
    // / 0, which fails that comparison as well.
    EXPECT_GT(area, 2 * 40 * 22);
    // An average of 0.002 corresponds to normals that are about 3.6 degrees off, as the cosine of
    // that angle is 0.998.
    EXPECT_LT(error / area, 0.002f);
}

/// Some nails end in it and others miss it.
TEST(RenderedBoards, ShowAFilletAsWideAsTheNailsDistance)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kFloor = 8;
    constexpr float kIsland = 7.5f;
    // At a precision of 0.5 these fillets are between 0.6 and 2.5 nail distances wide.
    for (const double radius : {0.3, 0.5, 0.8, 1.0, 1.25})
    {
        SCOPED_TRACE(radius);
        MillingHost host({-25, -25, 0}, {25, 25, 15}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdBullMill>(10, cadcam::MakeCylinderHolder(40, 30, kMetric),
                                 60, 45, cadcam::MakeCylinderArbor(10, 5, kMetric), radius,
                                 cadcam::qdBullMill::Shoulder(10, 60, kMetric), kMetric),
            0);
        // The mill's radius of 5 is added to the path so that its inner side leaves an island of
        // radius kIsland. The outer wall is at 17.5, still inside the stock's half width of 25.
        MillCircle(host, 0, 0, kFloor, kIsland + 5);
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// Passes meet in scallops less than a nail distance below the rim, where some nails see one and others the next.
TEST(RenderedBoards, HaveAnEvenRimAboveADraftedWall)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 9.998f; // just below a layer of nails
    // Radius of the island at its rim, where the uppermost pass leaves it.
    constexpr float kIsland = 10.2f;
    MillingHost host({-20, -20, 0}, {20, 20, kTop}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(12, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
            cadcam::MakeCylinderArbor(12, 5, kMetric), 2, cadcam::qdBullMill::Shoulder(12, 60, kMetric), kMetric),
        0);
    // The first pass has its tip 2 below the top, as much as the corner radius, so its fillet gets
    // upright just at the rim. Its path of 16.2 less the mill's radius of 6 gives kIsland. Further
    // passes go 1 deeper and 0.07 farther out, which ends at a path of 16.48 and a wall at 10.48
    // and makes the draft.
    for (int level = 0; level < 5; ++level)
        MillCircle(host, 0, 0, kTop - 2 - static_cast<float>(level), kIsland + 6 + 0.07f * static_cast<float>(level));
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    // The height limit picks lines at the top, and the radius limit drops the outer side of the
    // groove, which starts at 16.2 + 6 = 22.2 there.
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (const float radius = std::hypot(line.start.x, line.start.y); line.start.z > kTop - 0.1f && radius < 12)
        {
            EXPECT_NEAR(radius, kIsland, 0.05f); // a tenth of a nail distance
            length += Length(line.end - line.start);
        }
    // The loop above passes if there are no lines, so the whole circumference, about 64.1, is
    // required too.
    EXPECT_NEAR(length, 2 * std::numbers::pi * kIsland, 0.5);
}

/// Only some nails meet it.
TEST(RenderedBoards, ShowALedgeThatIsNarrowerThanTheNailsDistance)
{
    constexpr float kFloor = 3;
    constexpr float kRadius = 5;
    MillingHost host({0, 0, 0}, {60, 40, 14}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(2 * kRadius, 40), 0);
    // Cuts along a line that is turned by 15 degrees, whose tangent is 0.268 and whose cosine is
    // 0.966. The distance is measured at right angles to the line through (30, 25), hence the
    // division by the cosine: 5 becomes 5.18 in y. The ends at x = -10 and x = 70 are 40 away from
    // x = 30 and lie outside the stock.
    const auto cut = [&](float distance, float z)
    {
        const float y = 25 - distance / 0.966f;
        host.engine->Cut(host.At(-10, y - 40 * 0.268f, z), host.At(70, y + 40 * 0.268f, z));
    };
    // The deep cut stays 0.3 farther away than the shallow one. Between their walls remains a
    // ledge 0.3 wide at z = 3.5, half a unit above the floor, while the nails are 1 apart.
    cut(kRadius + 0.3f, kFloor);
    cut(kRadius, kFloor + 0.5f);
    Renderer renderer;
    host.engine->Render(&renderer);
    ExpectToShowTheStock(host, renderer, 0.03);
}

/// The mill's tip leaves it at the foot of the chamfer. It is half a nail distance wide.
TEST(RenderedBoards, ShowTheLedgeBelowAChamferAlongASlantingWall)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 14;
    constexpr float kLedge = kTop - 1.1f;
    constexpr float kTip = 0.5f;
    // The slopes take the wall from nearly parallel to a row of nails to nearly diagonal.
    for (const float slope : {0.03f, 0.268f, 0.9f})
    {
        MillingHost host({0, 0, 0}, {60, 60, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        const float length = std::hypot(1.0f, slope);
        // The distance is at right angles to the wall, and the factor hypot(1, slope) turns it
        // into one along y. At a distance of 0 the path runs through (30, 30), which is on the
        // wall itself.
        const auto cut = [&](float distance, float z)
        {
            const float y = 30 - distance * length;
            host.engine->Cut(host.At(-10, y - 40 * slope, z), host.At(70, y + 40 * slope, z));
        };
        host.engine->SetTool(host.MakeEndMill(10, 40), 0);
        // The end mill's radius is 5, so its flank ends just at the line through (30, 30). Its tip
        // is below the stock, which leaves no floor beside the wall.
        cut(5, -1);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(2 * kTip, cadcam::MakeCylinderHolder(40, 30, kMetric), 80, 60,
                cadcam::MakeCylinderArbor(12, 5, kMetric), 0, 45, 12, cadcam::qdCornerRadiusType::None, kMetric),
            1);
        // The tip's middle follows the wall, so half of the tip, 0.5, reaches into the part and
        // leaves the ledge. From there the flank rises 1.1 at 45 degrees, which puts the chamfer's
        // upper border 1.6 from the wall.
        cut(0, kLedge);
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// Both of its sides are in grid planes, so the nails of one board end in it beside those of another one.
TEST(RenderedBoards, HaveNoEdgeInAFilletAsWideAsTwoNailDistances)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {60, 30, 50}, 0.25f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(8, cadcam::MakeCylinderHolder(40, 30, kMetric), 80, 60,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0.5, cadcam::qdBullMill::Shoulder(8, 80, kMetric), kMetric),
        0);
    // The direction points from the tip to the shank, so the mill comes from the side of small y
    // and its tip looks towards larger y.
    const auto sideways = MATH::Quaternion<float>::FromDirection({0, -1, 0});
    // With the tip at y = 4 and the axis at z = 46, a mill of radius 4 clears everything from z =
    // 42 up to the top at 50. What remains is a step with its floor at z = 42 and its wall at y =
    // 4, joined by a fillet of 0.5, two nail distances of 0.25.
    host.engine->Cut({{-10, 4, 46}, sideways}, {{70, 4, 46}, sideways});
    Renderer renderer;
    host.engine->Render(&renderer);
    // Takes in both borders of the fillet, at y = 3.5 on the floor and at z = 42.5 on the wall,
    // but not the ends of the stock, where the step's outline belongs.
    const auto isAtFoot = [](const auto& p) { return p.x > 1 && p.x < 59 && p.y > 3 && p.y < 5 && p.z < 43; };
    EXPECT_EQ(renderer.MeasureLines({1, 0, 0}, isAtFoot), 0);
}

/// It is one and a half nail distances wide. Nails beside it meet the wall where that has turned.
TEST(RenderedBoards, HaveNoEdgesInTheFilletAroundASmallBoss)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kFloor = 8;
    constexpr float kBoss = 5;
    // At a precision of 0.5 these are 1.4 and 1.5 nail distances.
    for (const float radius : {0.7f, 0.75f})
    {
        MillingHost host({-15, -15, 0}, {15, 15, 15}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdBullMill>(6, cadcam::MakeCylinderHolder(40, 30, kMetric),
                                 60, 45, cadcam::MakeCylinderArbor(6, 5, kMetric), radius,
                                 cadcam::qdBullMill::Shoulder(6, 60, kMetric), kMetric),
            0);
        // A mill of radius 3 on a path of radius 8 leaves the boss of radius 5 and an outer wall
        // at 11.
        MillCircle(host, 0, 0, kFloor, kBoss + 3);
        Renderer renderer;
        host.engine->Render(&renderer);
        // Covers the fillet from just above the floor to beyond its upper end, which is at most
        // 0.75 above the floor. The boss's rim at z = 15 stays out.
        const auto isInFillet = [&](const auto& p)
        { return p.z > kFloor + 0.05f && p.z < kFloor + 1 && std::hypot(p.x, p.y) < kBoss + radius; };
        EXPECT_EQ(renderer.MeasureLines({1, 0, 0}, isInFillet), 0) << radius;
    }
}

/// Its floor rises towards the walls, more and more steeply. That is no fillet, which would look like a corner.
TEST(RenderedBoards, ShowTheFloorOfARampUpToItsWalls)
{
    constexpr float kRadius = 6;
    constexpr float kSlope = 0.15f;
    MillingHost host({0, 0, 0}, {100, 30, 20}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(2 * kRadius, 40), 0);
    // The tip sinks from z = 20 to z = 8 over a length of 80.
    host.engine->Cut(host.At(10, 15, 20), host.At(90, 15, 20 - 80 * kSlope));
    Renderer renderer;
    host.engine->Render(&renderer);
    float deepest = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (const auto& [x, y, z] : triangle.positions)
                if (const float aside = std::abs(y - 15); z > 0 && x > 30 && x < 80 && aside < kRadius + 0.01f)
                {
                    // While the mill descends, a place gets its final height from the rear edge of
                    // the tip, which leaves it last. The middle is this far ahead by then. In the
                    // middle of the slot that is 6, at the walls 0, so at x = 50 the floor is at
                    // 13.1 in the middle and at 14 beside the walls. The maximum keeps the root
                    // real for corners up to 0.01 beyond the wall.
                    const float behind = std::sqrt(std::max(0.0f, kRadius * kRadius - aside * aside));
                    // Records how far a corner lies below the true floor. A floor drawn straight
                    // on to the wall, as if it met it in a fillet, would show up here.
                    deepest = std::max(deepest, 20 - kSlope * (x - 10 + behind) - z);
                }
    EXPECT_LT(deepest, 0.25f);
}

/// Few nails meet a step narrower than their distance. The others tell it from the walls above and below.
TEST(RenderedBoards, HaveBothEdgesAlongNarrowStepsOfARoundWall)
{
    constexpr float kRadius = 15;
    MillingHost host({-26, -26, 0}, {26, 26, 12}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(10, 40), 0);
    float radius = kRadius;
    // The widths add up, so the wall's radius is 15, 15.1, 15.3 and 15.6 at the floors z = 10, 8,
    // 6 and 4. This leaves ledges of 0.1, 0.2 and 0.3 at the upper three heights, all below the
    // precision of 0.4.
    for (const auto& [width, z] : {std::pair(0.0f, 10.0f), {0.1f, 8.0f}, {0.2f, 6.0f}, {0.3f, 4.0f}})
    {
        radius += width;
        MillCircle(host, 0, 0, z, radius + 5);
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (line.start.z > 5 && line.start.z < 11 && std::hypot(line.start.x, line.start.y) < kRadius + 1)
            {
                length += Length(line.end - line.start);
                // The ledges lie at even heights, so rounding half of z and doubling it gives the
                // nearest one: 7.95 is compared with 8.
                EXPECT_NEAR(line.start.z, std::round(line.start.z / 2) * 2, 0.1f);
            }
    constexpr float kPi = 3.14159265f;
    // Three ledges have two edges each, and each edge is counted as 2 * pi * 15, which makes about
    // 565. The real radii are a little larger and give about 574, well within the tolerance.
    EXPECT_NEAR(length, 3 * 2 * 2 * kPi * kRadius, 20);
}

/// On one side the countersink is so narrow that all nails miss it.
TEST(RenderedBoards, HaveRoundRimsAboveSlantedBores)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 9.5f;
    constexpr float kRadius = 2.6f;
    // The bore leans by 35 degrees in the direction of x. Its outline on the top is an ellipse
    // that reaches 2 aside in y but 2 * hypot(1, 0.7), about 2.44, in x.
    const auto way = Normalized(MillingHost::Point{0.7f, 0, 1});
    const auto turn = MATH::Quaternion<float>::FromDirection(way);
    for (const float x : {8.1f, 8.15f})
    {
        MillingHost host({0, 0, 0}, {16, 16, kTop}, 0.26f, VerifierUtil::QDV_FM_DEXELBLOCK);
        const MillingHost::Point middle{x, 8, kTop};
        host.engine->SetTool(host.MakeEndMill(4, 40), 0);
        // Goes in along the bore's own axis, from 20 outside the top to 9 below it.
        host.engine->Cut({middle + way * 20, turn}, {middle - way * 9, turn});
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
            1);
        // The tip's radius is 0.1 and its height 7, so after rising 2.5 at 45 degrees the cone has
        // a radius of 2.6 at the top. That is a mere 0.16 more than the bore has in x, less than
        // the precision of 0.26.
        host.engine->Cut(host.At(x, 8, 20), host.At(x, 8, kTop - kRadius + 0.1f));
        Renderer renderer;
        host.engine->Render(&renderer);
        // Looks for the line on the top that is nearest to the middle. If the narrow side of the
        // countersink were lost, the rim would jump back to the bore's ellipse at about 2.44,
        // below the limit of 2.53.
        float least = kRadius;
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (std::abs(line.start.z - kTop) < 0.01f)
                least = std::min(least, std::hypot(line.start.x - x, line.start.y - 8));
        EXPECT_GT(least, kRadius - 0.07f) << x;
    }
}

/// It is far narrower than the nails' distance.
TEST(RenderedBoards, ShowTheChamferOfADeburredBore)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 8;
    for (const float precision : {0.5f, 0.6f, 0.7f})
    {
        SCOPED_TRACE(precision);
        MillingHost host({-15, -15, 0}, {15, 15, 10}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(10, 40), 0);
        // The mill's radius of 5 and this path of 3 make a bore of radius 8.
        MillCircle(host, 0, 0, 4, kRadius - 5);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
            1);
        // The tip's radius is 0.1 and the top is 2 above it, so the cone is 2.1 wide there and
        // reaches 6.2 + 2.1 = 8.3. The chamfer is thus 0.3 wide and starts at z = 9.7 on the wall,
        // while the nails are at least 0.5 apart.
        MillCircle(host, 0, 0, 8, kRadius + 0.3f - 2.1f);
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// There the face's last nail has both chamfers beside it, as if the face were narrow.
TEST(RenderedBoards, HaveWholeCornersWhereNarrowChamfersMeet)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 5;
    constexpr float kSize = 20;
    for (const float width : {0.9f, 1.0f, 1.1f, 1.2f, 1.3f, 1.4f})
    {
        // The tip has a radius of 1 and is 2 below the top, so at 45 degrees the flank reaches 3
        // aside there. Keeping the path 3 - width outside the block leaves a chamfer of that
        // width.
        const float aside = 3 - width;
        MillingHost host({0, 0, 0}, {kSize, kSize, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 10, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        const std::array corners{host.At(-aside, -aside, kTop - 2), host.At(kSize + aside, -aside, kTop - 2),
            host.At(kSize + aside, kSize + aside, kTop - 2), host.At(-aside, kSize + aside, kTop - 2)};
        // The remainder leads from the last corner back to the first one and so closes the path.
        for (std::size_t i = 0; i < corners.size(); ++i)
            host.engine->Cut(corners[i], corners[(i + 1) % corners.size()]);
        Renderer renderer;
        host.engine->Render(&renderer);
        // The lower borders lie at kTop - width. The extra 0.01 makes sure that they count.
        const auto isOfChamfer = [&](const auto& place) { return place.z > kTop - width - 0.01f; };
        // Along z, just the four corner edges between neighbouring chamfers count, each of which
        // rises by the width.
        EXPECT_NEAR(renderer.MeasureLines({0, 0, 1}, isOfChamfer), 4 * width, 0.1f) << width;
        // The width cancels out. At a width of 1, the two upper borders along x have a length of
        // 18 each, the two lower ones 20 each, and the four corner edges add 1 each: 36 + 40 + 4 =
        // 80.
        EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isOfChamfer), 4 * kSize, 0.1f) << width;
    }
}

/// Where they face the spindle's axis, their floors seem to go around it.
TEST(RenderedBoards, HaveNoCrumbsAtTheFeetOfLeaningBores)
{
    constexpr float kRadius = 5;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
    // Replaces the tiny box from the line above by a cylinder 12 high with a radius of 20.
    host.engine->SetStockCylinder(12, 20, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(host.MakeEndMill(2 * kRadius, 40), 0);
    // Keeps a point on each bore's floor together with the bore's axis, which is needed again
    // after rendering.
    std::vector<std::array<MillingHost::Point, 2>> floors;
    for (const float angle : {0.55f, 2.35f, 4.0f, 5.2f})
    {
        const MillingHost::Point outwards{std::cos(angle), std::sin(angle), 0};
        const auto axis = Normalized(outwards * 0.6f + MillingHost::Point{0, 0, 1});
        // The reference is used until the end of this pass of the loop and no longer, since the
        // next emplace_back may move the vector's contents. The axis must be a unit vector for the
        // projection below.
        const auto& floor = floors.emplace_back(std::array{outwards * 11.5f + MillingHost::Point{0, 0, 8}, axis});
        const auto turn = MATH::Quaternion<float>::FromDirection(axis, 0);
        host.engine->Cut({floor[0] + axis * 20.0f, turn}, {floor[0], turn});
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    float highest = 0;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        for (const auto& [place, axis] : floors)
            if (const float height = Dot(line.start - place, axis);
                std::abs(height) < 0.25f && Length(line.start - place - axis * height) < kRadius + 0.1f)
                highest = std::max(highest, std::abs(height));
    EXPECT_LT(highest, 0.02f);
}

/// Where a mill climbs, its floor rises to the wall like a fillet that is smaller than the nails' distance.
TEST(RenderedBoards, ShowTheFootOfAWallBesideARamp)
{
    constexpr float kHub = 16;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.16f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(14, 21, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(host.MakeEndMill(6, 20), 0);
    // The axis runs at a radius of 19 and the mill's radius is 3, so its inner side leaves the hub
    // at 16, while its outer side goes beyond the stock's 21. Half a turn climbs from z = 3 to z =
    // 11.7.
    host.engine->CircularSweepCut(host.At(kHub + 3, 0, 3), 180, {0, 0, 3}, {0, 0, 1}, 8.7f, 0);
    Renderer renderer;
    host.engine->Render(&renderer);
    ExpectToShowTheStock(host, renderer);
}

/// What passes leave at a side is no thicker, but this holds the part.
TEST(RenderedBoards, HaveAFloorAsThinAsASkin)
{
    MillingHost host({0, 0, 0}, {20, 20, 10}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(10, 40), 0);
    // The tip passes 0.03 above the base, which leaves a floor less than a tenth as thick as the
    // precision.
    host.engine->Cut(host.At(10, -10, 0.03f), host.At(10, 30, 0.03f));
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            if (const auto& [a, b, c] = triangle.positions; std::max({a.z, b.z, c.z}) < 0.1f)
                area += std::max(Cross(b - a, c - a).z / 2, 0.0f);
    EXPECT_NEAR(area, 10 * 20, 5);
}

/// Nails meet a strip that is narrower than their distance here and there. It has a border all around, too.
TEST(RenderedBoards, ShowTheStripOfAFloorThatAFinerMillClearsBesideTheWall)
{
    constexpr float kRadius = 7;
    // Pairs the strip's width with the error allowed for the length. The larger error goes with
    // the widths below the precision of 0.36, the smaller one with those above it.
    for (const auto& [left, mostWrong] : {std::pair(0.1f, 2.5f), {0.3f, 2.5f}, {0.4f, 0.5f}, {0.5f, 0.5f}})
    {
        MillingHost host({0, 0, 0}, {24, 24, 6}, 0.36f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(8, 40), 0);
        // The first mill leaves the boss larger by the width of the strip. The second one takes it
        // down to kRadius at the same height, so the strip differs from the floor beside it by its
        // mill, not by its level.
        MillCircle(host, 12, 12, 3, kRadius + left + 4);
        host.engine->SetTool(host.MakeEndMill(3, 40), 1);
        MillCircle(host, 12, 12, 3, kRadius + 1.5f);
        Renderer renderer;
        host.engine->Render(&renderer);
        // The limit of kRadius + 1 includes both borders of the strip, at 7 and at no more than
        // 7.5, but not the outer side of the finer mill's path at 10.
        const auto isAtFoot = [](const auto& p)
        { return std::hypot(p.x - 12, p.y - 12) < kRadius + 1 && std::abs(p.z - 3) < 0.1f; };
        const float length =
            std::hypot(renderer.MeasureLines({1, 0, 0}, isAtFoot), renderer.MeasureLines({0, 1, 0}, isAtFoot));
        // A circle of radius r counts 4r along x and 4r along y, so the root of the squares' sum
        // is sqrt(2) * 4r. The two circles have radii of 7 and 7 + left. For 0.4 that makes about
        // 81.5, and a missing border would cost nearly half of it.
        EXPECT_NEAR(length, std::numbers::sqrt2_v<float> * 4 * (2 * kRadius + left), mostWrong) << left;
    }
}

/// Its triangles are as long as the edge and also touch the oblique wall that ends them.
TEST(RenderedBoards, HaveAWholeEdgeBetweenAChamferAndANarrowLedge)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {120, 40, 25}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(16, 60), 0);
    // Cuts off the corner of the block obliquely, from above the stock to below it. Its wall
    // crosses the line y = 1 at about x = 18.5.
    host.engine->Cut(host.At(-10, 12, -1), host.At(20, -10, -1));
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(16, 5, kMetric), 0, 45, 16, cadcam::qdCornerRadiusType::None, kMetric),
        1);
    // The tip's radius is 1, so a ledge at z = 23 reaches to y = 1, where the chamfer starts and
    // rises to y = 3 at the top.
    host.engine->Cut(host.At(0, 0, 23), host.At(120, 0, 23));
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (std::abs(line.start.y - 1) < 0.2f && std::abs(line.end.y - 1) < 0.2f)
                length += Length(line.end - line.start);
    // About 101 of the 120 remain beside the oblique cut.
    EXPECT_GT(length, 95);
}

/// Along an edge that passes the nails askew.
TEST(RenderedBoards, HaveStraightBordersAlongASmallRounding)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kLength = 20;
    constexpr float kSlope = 0.19f;
    constexpr float kRadius = 0.5f;
    for (const float precision : {0.2f, 0.28f, 0.35f, 0.45f, 0.5f})
    {
        SCOPED_TRACE(precision);
        MillingHost host({0, 0, 0}, {kLength, 30, 6}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        // Moves along the wall y = 8 + kSlope * x, at the given distance from it. The factor turns
        // that distance into one along y, and the path begins and ends 10 outside the stock.
        const auto cut = [&](float away, float z)
        {
            const float y = 8 - away * std::hypot(1.0f, kSlope);
            host.engine->Cut(host.At(-10, y - 10 * kSlope, z), host.At(kLength + 10, y + (kLength + 10) * kSlope, z));
        };
        host.engine->SetTool(host.MakeEndMill(6, 20), 0);
        cut(3, 2);
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdRadMill>(2, cadcam::MakeCylinderHolder(40, 30, kMetric),
                                 40, 6, cadcam::MakeCylinderArbor(10, 5, kMetric), kRadius,
                                 cadcam::qdRadMill::Shoulder(10, 40, kMetric), kMetric),
            1);
        // The tip's radius is 1, so its edge runs along the wall at z = 5.5. From there the
        // rounding goes up to the top at z = 6, where it ends 0.5 inside the wall.
        cut(1, 6 - kRadius);
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        // This is the distance from the wall at right angles to it, positive towards the part. The
        // rounding's lower border is at 0 and its upper one at kRadius.
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (const float aside = (line.start.y - kSlope * line.start.x - 8) / std::hypot(1.0f, kSlope);
                line.start.z > 4 && std::abs(aside) < 1 && line.start.x > 1 && line.start.x < kLength - 1)
            {
                // Compares a line with the nearer of the two borders; the middle between them,
                // 0.25, decides. The tolerance shrinks with the precision, so a zigzag from nail
                // to nail fails even in the finest case.
                EXPECT_NEAR(aside, aside < kRadius / 2 ? 0 : kRadius, 0.07f * precision);
                // Clips lines to x between 1 and 19, where the ends of the stock have no
                // influence. Two borders of 18 make the 36 expected below.
                length += std::max(std::min(line.end.x, kLength - 1) - std::max(line.start.x, 1.0f), 0.0f);
            }
        EXPECT_NEAR(length, 2 * (kLength - 2), 2 * precision);
    }
}

// A rounding that spans two nail distances must look smooth, not like a chamfer with edges. The
// mill's rounding is 1.5 and the precision 0.75.
TEST(RenderedBoards, HaveNoEdgeInARoundingOfTwoNailDistances)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {60, 30, 10}, 0.75f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdRadMill>(3, cadcam::MakeCylinderHolder(40, 30, kMetric), 40, 6,
            cadcam::MakeCylinderArbor(10, 5, kMetric), 1.5, cadcam::qdRadMill::Shoulder(10, 40, kMetric), kMetric),
        0);
    // The tip's radius is 1.5 as well, so its edge touches the side y = 0 at z = 8.5. The rounding
    // rises from there to y = 1.5 at the top.
    host.engine->Cut(host.At(-10, -1.5f, 8.5f), host.At(70, -1.5f, 8.5f));
    Renderer renderer;
    host.engine->Render(&renderer);
    // Leaves out the two borders, where lines may be. The surface passes z = 9.8 at about y =
    // 0.75, so lines between y = 0.2 and there are what matters.
    const auto isInside = [](const auto& p) { return p.x > 1 && p.x < 59 && p.y > 0.2f && p.y < 1.3f && p.z < 9.8f; };
    EXPECT_EQ(renderer.MeasureLines({1, 0, 0}, isInside), 0);
}

/// Its levels leave low ribs, which nails meet here and there. In the second case a pocket behind the wall is as deep
/// as one of the rows of nails that do.
TEST(RenderedBoards, HaveSmoothDraftedWallsThatAreMilledInLevels)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kSlope = 0.105f;
    for (const float top : {11.32f, 11.24f})
    {
        SCOPED_TRACE(top);
        MillingHost host({0, 0, 0}, {12, 6, 12}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdBullMill>(8, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 40,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 1, cadcam::qdBullMill::Shoulder(8, 60, kMetric), kMetric),
            0);
        // Levels are 0.6 apart, and each lower one shifts the path by 0.063 towards smaller x. So
        // the wall leans back by kSlope, and a small rib stays between the levels. The path also
        // runs askew to the nails, by 7.8 in x over 26 in y.
        for (float z = top; z > 1; z -= 0.6f)
            host.engine->Cut(host.At(kSlope * z + 3, -10, z), host.At(kSlope * z - 4.8f, 16, z));
        host.engine->SetTool(host.MakeEndMill(3, 40), 1);
        // The floor at 7.92 is 33 times the precision of 0.24, so it coincides with a row of
        // nails. The pocket spans x from 7 to 10 and doesn't touch the wall in front of it.
        host.engine->Cut(host.At(8.5f, -10, 7.92f), host.At(8.5f, 16, 7.92f));
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isOnWall = [](const auto& p)
        { return p.x > 3 && p.x < 6 && p.y > 1 && p.y < 5 && p.z > 3 && p.z < 11; };
        EXPECT_EQ(renderer.MeasureLines({0, 1, 0}, isOnWall), 0);
        float farthest = 0;
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
            for (int i = 0; i < 3; ++i)
                if (isOnWall(triangle.positions[i]))
                    farthest = std::max(farthest, std::abs(triangle.normals[i].z - kSlope));
        EXPECT_LT(farthest, 0.04f);
    }
}

/// What such nails know of the surface is its wall.
TEST(RenderedHeightFields, HaveWholeWallsBesideNailsThatACutHardlyReached)
{
    // Moves the helix by x as a whole. The callers vary x by thousandths to change which nails the
    // flank barely touches.
    const auto cutHelix = [](MillingHost& host, float x)
    {
        host.engine->SetTool(host.MakeEndMill(6, 40), 0);
        host.engine->CircularSweepCut(host.At(x + 20, 30, 20), 900, {x, 30, 20}, {0, 0, 1}, -14, -8);
    };
    const auto cutTwistedFlank = [](MillingHost& host)
    {
        // Gives place and direction of the mill at x. Its lean grows from 0.1 at x = -8 to about
        // 0.33 at x = 80, and the path winds by 2 to either side, so the flank leaves a twisted
        // wall.
        const auto lean = [](float x) -> MillingHost::Frame
        {
            const float angle = 0.1f + (x + 8) / 384;
            return {{x, 30 + 2 * std::sin(x / 12), 9},
                MATH::Quaternion<float>::FromDirection({0, std::sin(angle), std::cos(angle)})};
        };
        host.engine->SetTool(host.MakeEndMill(10, 60), 0);
        for (float x = -8; x < 80; x += 2)
            host.engine->Cut(lean(x), lean(x + 2));
    };
    std::vector<std::function<void(MillingHost&)>> cuts{cutTwistedFlank};
    // The position is captured by value because it ends with each pass of this loop, whereas the
    // function is called later. The helix itself may be captured by reference, as it lives until
    // the test ends.
    for (const float x : {58.0f, 58.002f, 58.003f, 58.004f, 58.005f, 58.007f, 58.03f, 58.07f, 58.1f, 58.12f, 58.21f})
        cuts.push_back([&cutHelix, x](MillingHost& host) { cutHelix(host, x); });
    for (const auto& cut : cuts)
    {
        MillingHost host({0, 0, 0}, {70, 60, 20}, 0.25f);
        cut(host);
        Renderer renderer;
        host.engine->Render(&renderer);
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
            {
                const auto& [a, b, c] = triangle.positions;
                const auto face = Cross(b - a, c - a);
                // Keeps triangles that reach the top and are steep, with a normal at least 60
                // degrees off the vertical. Very small ones are left out, since their direction
                // means little.
                if (std::max({a.z, b.z, c.z}) < 19 || std::abs(face.z) > 0.5f * Length(face) || Length(face) < 0.05f)
                    continue;
                for (const auto& corner : triangle.normals)
                    ASSERT_GT(Dot(corner, face), 0.3f * Length(face)) << "at " << a.x << ", " << a.y;
            }
    }
}

/// Its floor would end steeply beside the wall, but there is none below the stock.
TEST(RenderedHeightFields, HaveNoLinesDownBoresMilledOnAHelixThroughThem)
{
    MillingHost host({0, 0, 0}, {40, 40, 14}, 0.16f);
    host.engine->SetTool(host.MakeEndMill(12, 40), 0);
    // A radius of 4 for the path and 6 for the mill make a bore of radius 10 without a core. The
    // 1716 degrees lead down by 14.3, which is 3 per turn, and so end 0.3 below the stock.
    host.engine->CircularSweepCut(host.At(24, 20, 14), 1716, {20, 20, 14}, {0, 0, 1}, -14.3f, 0);
    Renderer renderer;
    host.engine->Render(&renderer);
    // Stays clear of the rim at z = 14, so what is measured are upright lines on the wall itself.
    const auto isOnWall = [](const auto& place)
    { return place.z > 3 && place.z < 13.9f && std::abs(std::hypot(place.x - 20, place.y - 20) - 10) < 1; };
    EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isOnWall), 0);
}

/// On the far side of a leaning mill it slopes, on the near one what hangs over is gone. Where one goes over into the
/// other, a steep surface lies between floor and top in one cell, beside the wall.
TEST(RenderedHeightFields, HaveNoLinesDownTheWallOfAPocketThatLeans)
{
    MillingHost host({0, 0, 0}, {40, 40, 14}, 0.13f);
    host.engine->SetTool(host.MakeEndMill(27, 60), 0);
    const MillingHost::Point axis = Normalized(MillingHost::Point{0, 1, 4});
    const auto lean = MATH::Quaternion<float>::FromDirection(axis);
    const MillingHost::Point floor{20, 20, 10};
    // Plunges along the leaning axis. The floor is at right angles to it and falls by a quarter of
    // the way in y, from 10 at y = 20.
    host.engine->Cut({floor + axis * 25, lean}, {floor, lean});
    Renderer renderer;
    host.engine->Render(&renderer);
    // At y = 18 the floor is at 10.5 and gets lower towards larger y, so z > 11 leaves the wall
    // and neither the floor nor the rim at 14.
    const auto isOnWall = [](const auto& place) { return place.y > 18 && place.z > 11 && place.z < 13.9f; };
    EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isOnWall), 0);
}

/// It gets blunt where the two bores' walls touch, and meets no other line.
TEST(RenderedBoards, HaveAnEdgeWhereBoresCross)
{
    constexpr float kRadius = 4;
    MillingHost host({0, 0, 0}, {40, 40, 20}, 0.25f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(2 * kRadius, 60), 0);
    const auto alongY = MATH::Quaternion<float>::FromDirection({0, -1, 0});
    // The two bores are equally wide and their axes meet at (20, 20, 10), so their walls intersect
    // in two flat ellipses that cross each other.
    host.engine->Cut({{20, -1, 10}, alongY}, {{20, 41, 10}, alongY});
    const auto alongX = MATH::Quaternion<float>::FromDirection({-1, 0, 0});
    host.engine->Cut({{-1, 20, 10}, alongX}, {{41, 20, 10}, alongX});
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (std::abs(line.start.x - 20) < kRadius + 1 && std::abs(line.start.y - 20) < kRadius + 1)
                length += Length(line.end - line.start);
    // The ellipses have half axes of 4 * sqrt(2) and 4, hence a circumference of about 30.6 each.
    // Because the edge fades where they cross, 70 percent of both is enough.
    EXPECT_GT(length, 0.7f * 2 * 30.6f) << "of two ellipses";
}

/// Where a cut leaves the wall of another one little by little.
TEST(RenderedHeightFields, HaveNoLineAcrossAWallWhereAnotherCutMeetsItAtASmallAngle)
{
    for (const float aside : {0.0f, 0.07f, 0.16f})
    {
        MillingHost host({0, 0, 0}, {46, 40, 30}, 0.25f);
        host.engine->SetTool(host.MakeEndMill(10, 60), 0);
        host.engine->Cut(host.At(-10, 20 + aside, 20), host.At(60, 20 + aside, 20));
        // Rises by 1.2 in y over a length of 120. Within the stock it is off the first path by no
        // more than 0.23, less than the precision of 0.25, first to one side and then to the
        // other.
        host.engine->Cut(host.At(-37, 19.4f + aside, 8), host.At(83, 20.6f + aside, 8));
        Renderer renderer;
        host.engine->Render(&renderer);
        // Includes the walls on both sides, about 5 from the middle, but not the ends of the
        // stock, where upright edges are right.
        const auto isOnWall = [](const auto& place)
        { return place.x > 0.1f && place.x < 45.9f && std::abs(place.y - 20) < 6; };
        EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isOnWall), 0) << aside;
        EXPECT_EQ(renderer.CountBadEdges(), 0) << aside;
    }
}

/// It is only two nails wide.
TEST(RenderedHeightFields, HaveNoEdgeAtTheFootOfAFillet)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {60, 60, 15}, 1);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(10, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
            cadcam::MakeCylinderArbor(10, 5, kMetric), 2, cadcam::qdBullMill::Shoulder(10, 60, kMetric), kMetric),
        0);
    // Without its corner radius the mill is flat for 3 to either side, so passes 6 apart just meet
    // and leave no ridge between them.
    for (const float y : {10.0f, 16.0f, 22.0f})
        host.engine->Cut(host.At(10, y, 8), host.At(50, y, 8));
    Renderer renderer;
    host.engine->Render(&renderer);
    // The floor is at z = 8, so this looks at the foot of the fillet and not at the rim at 15. The
    // limits in x leave out the round ends of the slot.
    EXPECT_EQ(
        renderer.MeasureLines({1, 0, 0}, [](const auto& p) { return p.z > 7 && p.z < 9 && p.x > 15 && p.x < 45; }), 0);
}

/// Some nails end in the fillet below, others on the floor beside it.
TEST(RenderedHeightFields, HaveRoundWallsAboveNarrowFillets)
{
    constexpr auto kMetric = MillingHost::kMetric;
    for (const float depth : {1.0f, 3.0f})
    {
        SCOPED_TRACE(depth);
        MillingHost host({0, 0, 0}, {50, 50, 10}, 1);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdBullMill>(8, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0.5, cadcam::qdBullMill::Shoulder(8, 60, kMetric), kMetric),
            0);
        // The mill's radius of 4 on a path of 8 gives walls at 4 and 12.
        MillCircle(host, 25.3f, 25.1f, 10 - depth, 8);
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (const float radius = std::hypot(line.start.x - 25.3f, line.start.y - 25.1f);
                    line.start.z > 5 && radius < 15)
                {
                    length += Length(line.end - line.start);
                    EXPECT_NEAR(radius, radius < 8 ? 4 : 12, 0.11f);
                }
        // Both rims together make about 100.5.
        EXPECT_NEAR(length, 2 * 3.14159265f * (12 + 4), 2) << "at the top; the fillet has no edges";
    }
}

/// The fillet is one to three nails wide, and its floor isn't level.
TEST(RenderedHeightFields, HaveStraightRimsAboveTheFilletsOfRamps)
{
    constexpr auto kMetric = MillingHost::kMetric;
    // The fillet's radius is 1, which is a little over three nail distances at first, then two,
    // then one.
    for (const float precision : {0.3f, 0.5f, 1.0f})
    {
        SCOPED_TRACE(precision);
        MillingHost host({0, 0, 0}, {80, 24, 20}, precision);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdBullMill>(10, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
                cadcam::MakeCylinderArbor(10, 5, kMetric), 1, cadcam::qdBullMill::Shoulder(10, 60, kMetric), kMetric),
            0);
        host.engine->Cut(host.At(10, 10, 19), host.At(70, 12, 12));
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (line.start.z > 19.9f && line.end.z > 19.9f && MeasureBetween(line, 20, 60) > 0 &&
                    std::abs(line.start.y - 11) < 8)
                {
                    length += MeasureBetween(line, 20, 60);
                    // The path moves by 2 in y over 60 in x, which is where the division by 30
                    // comes from. At x = 40 its middle is at y = 11 and the rims belong at 6 and
                    // 16.
                    const float aside = std::abs(line.start.y - 10 - (line.start.x - 10) / 30);
                    EXPECT_NEAR(aside, 5, 0.2f * precision) << line.start.x;
                }
        // Two rims between x = 20 and x = 60 give 80.
        EXPECT_NEAR(length, 80, 4);
    }
}

/// The floor of a helical ramp bends up so sharply beside its walls that it may look like a fillet there. Where it
/// ends, one nail stands between the wall above and that to the floor.
TEST(RenderedHeightFields, HaveRoundRimsAboveHelicalRamps)
{
    MillingHost host({0, 0, 0}, {64, 70, 22}, 0.4f);
    host.engine->SetTool(host.MakeEndMill(12, 60), 0);
    // A step is 5 degrees and goes down by 7 / 72, so a full turn of 72 steps descends by 7. The
    // 144 steps below make two turns and end at z = 8.
    const auto getPlace = [&](int step)
    {
        const float angle = static_cast<float>(step) * std::numbers::pi_v<float> / 36;
        return host.At(32 + 16 * std::cos(angle), 35 + 16 * std::sin(angle), 22 - static_cast<float>(step) * 7 / 72);
    };
    for (int step = 0; step < 144; ++step)
        host.engine->Cut(getPlace(step), getPlace(step + 1));
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const auto& [x, y, z] : lines | std::views::transform(&qdvRenderLine::start))
            if (const float radius = std::hypot(x - 32, y - 35); z > 21.9f && radius < 24)
            {
                // The path's radius of 16 and the mill's of 6 put the rims at 10 and 22, and 16
                // lies midway between them.
                EXPECT_NEAR(radius, radius < 16 ? 10 : 22, 0.13f) << x << " " << y;
                ++count;
            }
    // Makes sure that there were rims to check. Their circumference is about 201, or some 500 nail
    // distances of 0.4.
    EXPECT_GT(count, 300);
}

/// The floor of a slot rises next to its walls while the mill goes down, and leads upright into them.
TEST(RenderedHeightFields, HaveEdgesAtTheFootOfTheWallsOfRamps)
{
    // The falls range from a nearly level floor to a descent from z = 18 to z = 2.
    for (const float fall : {0.05f, 1.0f, 4.0f, 16.0f})
        for (const float aside : {0.0f, 7.0f})
        {
            SCOPED_TRACE(testing::Message() << fall << " " << aside);
            MillingHost host({0, 0, 0}, {80, 40, 20}, 0.3f);
            host.engine->SetTool(host.MakeEndMill(10, 40), 0);
            host.engine->Cut(host.At(10, 15, 18), host.At(70, 15 + aside, 18 - fall));
            Renderer renderer;
            host.engine->Render(&renderer);
            // The height limits leave out the rims at z = 20. Between x = 20 and x = 60 each foot
            // counts 40 along x, whatever its fall or its way aside, so 80 is right for all cases.
            const auto isAtFoot = [](const auto& p) { return p.z > 1 && p.z < 19 && p.x > 20 && p.x < 60; };
            EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isAtFoot), 80, 2);
        }
}

/// Nearly upright surfaces don't show at which height they end beside a wall whose place is hardly known.
TEST(RenderedHeightFields, HaveStraightBordersBetweenWallsAndRoundedEdges)
{
    MillingHost host({0, 0, 0}, {60, 30, 18}, 0.4f);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 60), 0);
    host.engine->SetToolColor(1, 0, 0, 1);
    // The mill's radius is 5, so it leaves a wall at y = 8.
    host.engine->Cut(host.At(10, 3, 4), host.At(50, 3, 4));
    host.engine->SetTool(MillingHost::MakeBallMill(6), 1);
    host.engine->SetToolColor(0, 1, 0, 1);
    for (int i = 0; i <= 20; ++i)
    {
        // Goes through a quarter of a circle in 20 steps. The ball's middle is 3 above its tip and
        // so moves around (13, 8) at a distance of 8. Less the ball's radius, that leaves a
        // rounding of radius 5, which ends upright at y = 8 and z = 8 and goes over into the wall
        // there.
        const double angle = i * std::numbers::pi / 40;
        const auto y = static_cast<float>(13 - 8 * std::sin(angle));
        const auto z = static_cast<float>(5 + 8 * std::cos(angle));
        host.engine->Cut(host.At(10, y, z), host.At(50, y, z));
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (std::abs(line.start.x - 30) < 15 && std::abs(line.start.y - 8) < 0.4f && std::abs(line.start.z - 7) < 2)
            {
                length += Length(line.end - line.start);
                EXPECT_NEAR(line.start.z, 8, 0.3f) << line.start.x;
            }
    EXPECT_NEAR(length, 30, 2);
}

/// Each nail above the wall ends in another part of the rounding. Some stand just in the wall, which may end in a
/// fillet as upright as the rounding does.
TEST(RenderedHeightFields, HaveSmoothBordersBelowTheRoundedEdgeOfABoss)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 12;
    constexpr float kFoot = 10; // of the rounding
    const MillingHost::Tool bullMill =
        misc::MakeAutoPointer<cadcam::qdBullMill>(12, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 40,
            cadcam::MakeCylinderArbor(12, 5, kMetric), 2, cadcam::qdBullMill::Shoulder(12, 60, kMetric), kMetric);
    for (const MillingHost::Tool& tool : {MillingHost::MakeEndMill(12, 40), bullMill})
    {
        MillingHost host({-20, -20, 0}, {20, 20, 15}, 0.4f);
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdRadMill>(6, cadcam::MakeCylinderHolder(40, 30, kMetric),
                                 60, 20, cadcam::MakeCylinderArbor(16, 5, kMetric), 5,
                                 cadcam::qdTypedRevolvedTool::Shoulder(16, 60, kMetric), kMetric),
            0);
        // At kFoot the tip's radius of 3 leaves the boss at 12. The mill gets wider by 5 up to the
        // top at z = 15, where the boss has a radius of 7.
        MillCircle(host, 0, 0, kFoot, kRadius + 3);
        host.engine->SetTool(tool, 1);
        host.engine->SetToolColor(1, 0, 0, 1);
        // The mill's radius is 6, so the wall below the rounding has the same radius of 12, and
        // the border between both is a level circle.
        MillCircle(host, 0, 0, 2, kRadius + 6);
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isBorder = [](const auto& p)
        { return std::abs(std::hypot(p.x, p.y) - kRadius) < 0.6f && std::abs(p.z - kFoot) < 5; };
        // The whole circle would count 4 * 12 = 48 along x, and 46.8 of that is required.
        EXPECT_GT(renderer.MeasureLines({1, 0, 0}, isBorder), 3.9f * kRadius);
        // A level circle counts nothing along z, so this limits how much the border may zigzag.
        EXPECT_LT(renderer.MeasureLines({0, 0, 1}, isBorder), 25);
    }
}

/// The uppermost piece of such a wall looks like a chamfer, but the wall gets steeper bit by bit.
TEST(RenderedBoards, HaveAStraightLineAtTheRimOfAWallThatBendsOver)
{
    constexpr float kBall = 3.5f; // its radius
    constexpr float kTop = 6;
    constexpr float kTurn = 0.05f;  // of the rim
    constexpr float kSlope = 0.19f; // at the rim
    constexpr float kSteepest = 2.7f;
    constexpr float kBend = 4; // of the slope
    MillingHost host({0, 0, 0}, {20, 18, kTop}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MakeBallMill(2 * kBall), 0);
    // Here y is the distance from the rim. The passes are 0.05 apart, a quarter of the precision,
    // so that the ball leaves a nearly smooth surface.
    for (float y = 0; y < 1.5f; y += 0.05f)
    {
        // The slope grows up to this distance, about 0.63, and stays at kSteepest beyond it.
        const float bent = std::min(y, (kSteepest - kSlope) / kBend);
        const float slope = kSlope + kBend * bent;
        // Integrates the slope: the first two terms are the bent part and the last one is the
        // straight part after it. At the end of the bend the depth is about 0.91.
        const float depth = kSlope * bent + kBend / 2 * bent * bent + slope * (y - bent);
        const float steepness = std::hypot(1.0f, slope);
        // The ball touches the surface where its middle is one radius away along the normal, which
        // is (slope, 1) / steepness. Subtracting kBall leads from the middle to the tip. For y = 0
        // the tip is 0.65 aside of the rim and 0.06 below the top.
        const auto getTip = [&](float x)
        { return host.At(x, 4 + kTurn * x + y + kBall * slope / steepness, kTop - depth + kBall / steepness - kBall); };
        host.engine->Cut(getTip(-4), getTip(24));
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isAtRim = [&](const auto& p) { return std::abs(p.y - 4 - kTurn * p.x) < 0.5f && p.z > kTop - 0.3f; };
    // The rim crosses the stock over its full length of 20, so one unbroken line counts just that.
    EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isAtRim), 20, 0.05f);
}

/// Tools that go around corners in arcs and leave something on make these a bit round.
TEST(RenderedHeightFields, HaveAllUprightEdgesOfPosts)
{
    constexpr float kPi = std::numbers::pi_v<float>;
    for (const auto& [count, leftOn] : {std::pair(6, 0.0f), {6, 0.05f}, {8, 0.0f}, {8, 0.05f}})
    {
        MillingHost host({0, 0, 0}, {40, 40, 12}, 0.1f);
        const MillingHost::Point middle(20.13f, 20.07f, 4);
        // Leads from a point by a distance in the direction of an angle, at the same height.
        const auto go = [](const MillingHost::Point& from, float angle, float distance)
        { return from + MillingHost::Point(std::cos(angle), std::sin(angle), 0) * distance; };
        host.engine->SetTool(MillingHost::MakeEndMill(6, 60), 0);
        for (int i = 0; i < count; ++i)
        {
            // A side's normal is half a corner's angle away from the corner's own direction, 30
            // degrees for six corners.
            const float half = kPi / count;
            const float angle = 0.1f + 2 * half * i;
            const auto corner = go(middle, angle, 6);
            // The mill's radius is 3, so at this distance its flank touches the corner, or stays
            // off by leftOn. The arc turns from the normal of the side before the corner to that
            // of the side after it.
            const auto start = go(corner, angle - half, 3 + leftOn);
            const auto end = go(corner, angle + half, 3 + leftOn);
            host.engine->CircularCut({start, {}}, {end, {}}, corner, {0, 0, 1});
            // Ends where the arc around the next corner starts: that corner's angle less half is
            // the same as this one's plus half. So the mill follows the side without a gap.
            host.engine->Cut({end, {}}, {go(go(middle, angle + 2 * half, 6), angle + half, 3 + leftOn), {}});
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        const float length = renderer.MeasureLines(
            {0, 0, 1}, [&](const auto& place) { return std::hypot(place.x - middle.x, place.y - middle.y) < 7; });
        // The post is milled from the top at 12 down to 4, so each upright edge is 8 long, and six
        // corners make 48.
        EXPECT_NEAR(length, 8.0f * count, 1) << count << ' ' << leftOn;
    }
}

/// Some nails meet them and others don't.
TEST(RenderedHeightFields, HaveWholeWallsThinnerThanTheNailsDistance)
{
    // Thickness of the wall, less than half of the precision of 0.5.
    constexpr float kWidth = 0.2f;
    const float slope = std::tan(std::numbers::pi_v<float> / 12);
    const float stretch = std::hypot(1.0f, slope);
    for (const float floor : {2.0f, 2.01f, 5.0f}) // beside one at 2
    {
        SCOPED_TRACE(floor);
        MillingHost host({0, 0, 0}, {60, 40, 10}, 0.5f);
        host.engine->SetTool(MillingHost::MakeEndMill(60, 60), 0);
        // The mill's radius is 30. The first path puts a wall on the line through (30, 20), the
        // second one puts another wall kWidth beyond it, so the material between them stays. The
        // stretch turns distances at right angles to the line into those along y.
        for (const auto& [y, z] : {std::pair(20 - 30 * stretch, 2.0f), {20 + (30 + kWidth) * stretch, floor}})
            host.engine->Cut(host.At(-10, y - 40 * slope, z), host.At(70, y + 40 * slope, z));
        Renderer renderer;
        host.engine->Render(&renderer);
        // Measures the wall's upper side at z = 10 between x = 15 and x = 45. Along y it is kWidth
        // * stretch wide, which makes an area of about 6.2.
        EXPECT_NEAR(renderer.MeasureFloor(10, 15, 45), 30 * kWidth * stretch, 0.3f);
        EXPECT_EQ(renderer.CountBadEdges(), 0u);
    }
}

/// Where the mill stops, what it left of the boss is infinitely thin.
TEST(RenderedHeightFields, HaveWholeBossesBelowAMillThatTouchesTheirWallFromInside)
{
    MillingHost host({0, 0, 0}, {60, 60, 16}, 0.2f);
    host.engine->SetTool(MillingHost::MakeEndMill(12, 60), 0);
    // Leaves a boss of radius 20, as the path's radius is 26 and the mill's is 6.
    host.engine->CircularSweepCut(host.At(56, 30, 3), 360, {30, 30, 3}, {0, 0, 1}, 0, 0);
    host.engine->SetTool(MillingHost::MakeEndMill(8, 60), 0);
    const float start = 0.3f + 2 * std::numbers::pi_v<float> / 3;
    // The path's radius of 16 and the mill's of 4 make 20, so the mill just touches the boss's
    // wall from inside. It climbs from z = 5 to z = 11 on its way from about 137 to 229 degrees.
    host.engine->CircularSweepCut(
        host.At(30 + 16 * std::cos(start), 30 + 16 * std::sin(start), 5), 92, {30, 30, 5}, {0, 0, 1}, 6, 0);
    Renderer renderer;
    host.engine->Render(&renderer);
    // On the boss's wall, y < 20 begins at 210 degrees, where the mill is already higher than 9.
    // So this part lies below the mill's last stretch and must be free of upright lines.
    const auto isBelow = [](const MillingHost::Point& place)
    { return place.z > 3 && place.z < 9 && place.y < 20 && std::hypot(place.x - 30, place.y - 30) < 21; };
    EXPECT_NEAR(renderer.MeasureLines({0, 0, 1}, isBelow), 0, 0.1f);
}

// Leaves a ring half a nail distance wide around a cylinder and checks its area, the closedness of
// the surface and the outline of the base below it.
TEST(RenderedHeightFields, HaveWholeNarrowLedgesAtTheSideOfARoundStock)
{
    constexpr float kWidth = 0.5f;
    constexpr float kRadius = 50; // some nails just touch it
    MillingHost host;
    host.engine->SetPrecision(1);
    host.engine->SetStockCylinder(10, kRadius, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(host.MakeEndMill(10, 40), 0);
    // The mill's inner side runs at kRadius - kWidth = 49.5 and its tip at half of the height of
    // 10.
    MillCircle(host, 0, 0, 5, kRadius - kWidth + 5);
    Renderer renderer;
    host.engine->Render(&renderer);
    // This is the difference of two circles' areas, pi * (50 * 50 - 49.5 * 49.5), written as a
    // product. It is about 156.
    const float area = std::numbers::pi_v<float> * kWidth * (2 * kRadius - kWidth);
    EXPECT_NEAR(renderer.MeasureFloor(5, -100, 100), area, 0.01f * area);
    EXPECT_EQ(renderer.CountBadEdges(), 0u);
    float farthest = 0;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (line.start.z < 1)
            farthest = std::max(farthest, std::abs(std::hypot(line.start.x, line.start.y) - kRadius));
    EXPECT_LT(farthest, 0.03f) << "from the edge of the base";
}

/// The upright part of its walls ends at one height all around, also where two of them meet.
TEST(RenderedHeightFields, ShowDraftedBlocksWithoutEarsAtTheirCorners)
{
    constexpr auto kMetric = MillingHost::kMetric;
    for (const float angle : {5.0f, 20.0f})
    {
        SCOPED_TRACE(angle);
        MillingHost host({0, 0, 0}, {40, 30, 14}, 1);
        // Goes once around a block that reaches from (10, 8) to (30, 22), at the given distance
        // outside it. If that distance is the mill's radius at its tip, the tip's edge follows the
        // block's sides.
        const auto goAround = [&](float away, float z)
        {
            const std::array corners{host.At(10 - away, 8 - away, z), host.At(30 + away, 8 - away, z),
                host.At(30 + away, 22 + away, z), host.At(10 - away, 22 + away, z)};
            for (std::size_t i = 0; i < corners.size(); ++i)
                host.engine->Cut(corners[i], corners[(i + 1) % corners.size()]);
        };
        host.engine->SetTool(host.MakeEndMill(12, 40), 0);
        goAround(6, 3);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdTaperMill>(6, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 40,
                cadcam::MakeCylinderArbor(10, 5, kMetric), 0, angle, cadcam::qdCornerRadiusType::Corner, kMetric),
            1);
        // The tapered mill starts 2 above the end mill's floor and its tip has a radius of 3, so
        // the walls stay upright from z = 3 to z = 5 and lean inwards above that.
        goAround(3, 5);
        Renderer renderer;
        host.engine->Render(&renderer);
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
            for (const auto& [x, y, z] : triangle.positions)
            {
                // This is how far a corner lies within the block. The block's half sizes are 10
                // and 7, and adding 3 in y makes both comparable with 10. The point (20, 9) is 1
                // inside.
                const float inside = 10 - std::max(std::abs(x - 20), std::abs(y - 15) + 3);
                // On a wall that leans by the angle, the height grows by the inset divided by the
                // tangent; 57.29578 converts degrees to radians. The 0.06 allows for small errors
                // aside. On the block's outline the limit is about 5.8 for 5 degrees and 5.3 for
                // 20.
                const float top = 5.1f + std::max(inside + 0.06f, 0.0f) / std::tan(angle / 57.29578f);
                // What lies more than 0.1 outside the block belongs to its surroundings and may
                // have any height.
                EXPECT_TRUE(z < top || inside < -0.1f) << x << ' ' << y << ' ' << z;
            }
    }
}

/// They pass so near to nails that these end in either wall, and that the higher one of two may stand on either side.
TEST(RenderedHeightFields, HaveStraightEdgesBetweenDraftedWalls)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kAngle = 10;
    constexpr float kFloor = 3;
    constexpr float kTop = 6;
    MillingHost host({0, 0, 0}, {10, 10, kTop}, 0.1f);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdTaperMill>(1, cadcam::MakeCylinderHolder(40, 30, kMetric), 30, 25,
            cadcam::MakeCylinderArbor(15, 5, kMetric), 0, kAngle, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    // The tip's radius is 0.5, so the island inside this square reaches 2 to each side of (5, 5)
    // at the floor. At the top, 3 higher, it is about 1.47.
    const std::array corners{host.At(2.5f, 2.5f, kFloor), host.At(7.5f, 2.5f, kFloor), host.At(7.5f, 7.5f, kFloor),
        host.At(2.5f, 7.5f, kFloor)};
    for (std::size_t i = 0; i < corners.size(); ++i)
        host.engine->Cut(corners[i], corners[(i + 1) % corners.size()]);
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    // Judges lines by their middle, which keeps those at the foot and at the rim out even if an
    // upright edge touches them.
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (const auto middle = (line.start + line.end) / 2;
            std::max(std::abs(middle.x - 5), std::abs(middle.y - 5)) < 2 && middle.z > kFloor + 0.1f &&
            middle.z < kTop - 0.1f)
        {
            // On the edge between two walls both are equally far from the middle, so x alone tells
            // the height. An inset of 0.176 belongs to z = 4. A line that runs along one wall
            // leaves this relation and fails.
            const float inside = 2 - std::abs(middle.x - 5);
            EXPECT_NEAR(middle.z, kFloor + inside / std::tan(kAngle / 57.29578f), 0.03f);
            length += std::abs(line.end.z - line.start.z);
        }
    // Four edges rise from floor to top. The pieces that the height limits drop are covered by the
    // tolerance.
    EXPECT_NEAR(length, 4 * (kTop - kFloor), 1);
}

/// The nails that end in them belong to different steps.
TEST(RenderedHeightFields, HaveNoEdgesOnDraftedWalls)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {90, 50, 24}, 0.5f);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(5, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
            cadcam::MakeCylinderArbor(10, 5, kMetric), 1, cadcam::qdBullMill::Shoulder(5, 45, kMetric), kMetric),
        0);
    // Each pass is 0.4 lower and 0.02 narrower than the one before. With the mill's radius of 2.5,
    // the outer wall shrinks from 11.5 at the top pass to about 10.66 at the lowest, far less per
    // pass than the nail distance of 0.5.
    for (float z = 23; z >= 6; z -= 0.4f)
        MillCircle(host, 16, 14, z, 9 - (23 - z) * 0.05f);
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isWall = [](const auto& p) { return p.z > 8 && p.z < 22 && std::hypot(p.x - 16, p.y - 14) < 13; };
    EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isWall), 0);
}

/// Its floor lies in steps as fine as the nails, and rises towards the ridge.
TEST(RenderedHeightFields, HaveWholeEdgesAtRidgesOfAFinelyDividedRamp)
{
    constexpr float kSlope = 0.3f;
    // Shifts both slots against the nails by quarters of their distance.
    for (const float start : {0.0f, 0.25f, 0.5f, 0.75f})
    {
        MillingHost host({0, 0, 0}, {80, 30, 40}, 1);
        host.engine->SetTool(host.MakeEndMill(12, 60), 0);
        // The slots are 8 apart and the mill's radius is 6, so they overlap and meet halfway, at
        // start + 15. As the mill climbs, the front edge of its tip cuts a place deepest. That
        // edge is 6 ahead in the slot's middle but about 4.5 at the ridge, which thus stays some
        // 0.46 higher.
        for (const float y : {start + 11, start + 19})
            for (float x = -10; x < 90; ++x)
                host.engine->Cut(host.At(x, y, 10 + kSlope * x), host.At(x + 1, y, 10 + kSlope * (x + 1)));
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isRidge = [&](const auto& p) { return std::abs(p.y - start - 15) < 1 && p.x > 10 && p.x < 60; };
        // One line from x = 10 to x = 60 counts 50.
        EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isRidge), 50, 2) << start;
    }
}

/// A deeper cut leaves it there bit by bit, so a ledge begins that is narrower than the nails' distance.
TEST(RenderedHeightFields, HaveNoLinesOnAWallAboveTheStartOfALedge)
{
    constexpr auto kMetric = MillingHost::kMetric;
    for (const float wall : {20.0f, 20.066f})
    {
        MillingHost host({0, 0, 0}, {30, 40, 20}, 0.25f, VerifierUtil::QDV_FM_FIELD);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdBullMill>(10, cadcam::MakeCylinderHolder(50, 30, kMetric), 60, 40,
                cadcam::MakeCylinderArbor(10, 4, kMetric), 2, cadcam::qdBullMill::Shoulder(10, 40, kMetric), kMetric),
            0);
        // The mill's radius is 5, so its flank makes the wall at the given x.
        const float x = wall - 5;
        host.engine->Cut(host.At(x, -10, 12), host.At(x, 50, 12));
        host.engine->Cut(host.At(x, -10, 4), host.At(x, 20, 4));
        // Turns away from the wall in a quarter circle of radius 3. The flank's arc has a radius
        // of 8, so after 1 in y it has left the wall by 0.06 and after 2 by 0.25. The ledge at the
        // upper cut's floor thus starts with no width and needs 2 to get as wide as a nail
        // distance.
        host.engine->CircularCut(host.At(x, 20, 4), host.At(x - 3, 23, 4), {x - 3, 20, 4}, {0, 0, 1});
        Renderer renderer;
        host.engine->Render(&renderer);
        // The upper cut's fillet ends at 12 + 2 = 14, so this is the flat wall above it, without
        // the ends of the stock.
        const auto isOnWall = [&](const auto& p)
        { return std::abs(p.x - wall) < 0.1f && p.z > 14 && p.y > 1 && p.y < 39; };
        EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isOnWall), 0) << wall;
    }
}
} // namespace
