/*
 * Cuts a stock in a MillingHost, mostly by turning, and checks what the engine's Render then hands
 * to a Renderer. The renderer keeps triangles and lines in groups, and the tests pick them by
 * place to sum lengths or areas and to compare normals, radii or colors, or they leave the
 * comparison to ExpectToShowTheStock. SetTool has to come before the cuts that use the tool, and
 * its number tells the surfaces of different tools apart. The fourth argument of MillingHost is
 * the nails' distance, so many sizes here are chosen for how they lie between the nails.
 */
#include "tests/api/pictures/PictureTesting.h"
#include "tools/mills/qdChamferMill.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"
#include "tools/turning/inserts/qdGrooveTurningTool.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <ranges>
#include <set>
#include <utility>
#include <vector>

namespace
{
// Adds up the side faces of a bar along x and weighs how well their normals point away from its
// axis, so missing area and wrong light both fail.
TEST_P(RenderedSurfaces, AreRoundAllAroundALyingCylinder)
{
    if (GetParam() == VerifierUtil::QDV_FM_FIELD)
        GTEST_SKIP() << "has no undersides";
    // At 20 the workspace just touches the bar of radius 20, at 25 it leaves room around it. The
    // picture has to pass the same checks in both.
    for (const float space : {20.0f, 25.0f}) // to the sides of the workspace
    {
        SCOPED_TRACE(space);
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.4f, GetParam());
        host.engine->SetStockCylinder(50, 20, {0, 0, 0}, {1, 0, 0}, {0, -space, -space}, {50, space, space});
        Renderer renderer;
        host.engine->Render(&renderer);
        // Lines along the axis would be edges between the bar's facets. The circles at its ends
        // run across this direction.
        EXPECT_LT(renderer.MeasureLines({1, 0, 0}, [](const auto&) { return true; }), 1);
        float area = 0;
        float alike = 0;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
            {
                const auto& [a, b, c] = triangle.positions;
                // The cross product of two sides stands upright on the triangle and is twice as
                // long as its area, so it serves as normal and as weight.
                const auto face = Cross(b - a, c - a);
                // Leaves out the flat ends, whose normals run along x. Side faces have an x near
                // 0, far from this limit.
                if (std::abs(face.x) > Length(face) / 2)
                    continue;
                area += Length(face) / 2;
                // Each corner stands for a third of the area, which is a sixth of the cross
                // product. The dot product is 1 where a normal points straight away from the axis,
                // so alike comes up to area only with perfect light.
                for (int i = 0; i < 3; ++i)
                    alike += Length(face) / 6 *
                             Dot(triangle.normals[i],
                                 Normalized(MillingHost::Point{0, triangle.positions[i].y, triangle.positions[i].z}));
            }
        constexpr float kPi = 3.14159265f;
        // This is about 6283, so 100 allows 1.6 percent. Either end would add 1257 if it were
        // counted.
        EXPECT_NEAR(area, 2 * kPi * 20 * 50, 100);
        // A mean of 0.998 belongs to normals that are off by about 3.6 degrees.
        EXPECT_GT(alike, 0.998f * area);
    }
}

/// It narrows towards its collar, where the tool's nose leaves a fillet that is two nails' distances wide.
TEST(RenderedBoards, HaveNoEdgesWhereATurnedBallMeetsItsCollar)
{
    constexpr double kNose = 0.8;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(56, 28, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
                             cadcam::qdHolderDefinition<double>{cadcam::qdTurningSolidDefinition<double>(
                                 MillingHost::kMetric, cadcam::qdTurningSolidDefinition<double>::InsertType::Diamond)},
                             2.0, kNose, 9.525, 35.0),
        0);
    // A frame places the middle of the tool's nose. On this circle of 25 around (0, 0, 28) it
    // leaves a ball of radius 25 - 0.8 = 24.2, with degrees counted from the upper end of the
    // axis.
    const auto at = [](int degrees) -> MATH::Frame<float>
    {
        const float angle = static_cast<float>(degrees) * 3.14159265f / 180;
        return {{25 * std::sin(angle), 0, 28 + 25 * std::cos(angle)},
            MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    // The last step starts at 130 and ends at 132, just where the next cut begins, so ball and
    // collar join without a gap.
    for (int degrees = 30; degrees < 132; degrees += 2)
        host.engine->Cut(at(degrees), at(degrees + 2));
    // From about (18.6, 11.3) the tool goes out past the stock's radius of 28 and rises by 0.7 on
    // the way, so the collar's face is nearly level.
    host.engine->Cut(at(132), {{32, 0, 12}, at(0).rotation});
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    // Takes only lines that start around the fillet. The collar's rim at radius 28 is a true edge
    // and has to stay out of the sum.
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (line.start.z < 20 && std::hypot(line.start.x, line.start.y) < 25)
                length += Length(line.end - line.start);
    EXPECT_LT(length, 1);
}

/// Also where each groove has a small fillet at the wall between them.
TEST(RenderedBoards, HaveSmoothWallsBetweenTurnedGrooves)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdGrooveTurningTool;
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.3f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(16, 10, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<Insert>(cadcam::qdHolderDefinition<double>{Holder(kMetric, Holder::InsertType::Groove)},
            2.0, Insert::Type::A, 0.05, Insert::Parameters{10, 1, 7, 4, 0}),
        0);
    // The steps of 1.1, 1.2 and 1.3 are about 3.7, 4 and 4.3 nails' distances, so the walls lie
    // differently between the nails.
    for (const float z : {12.0f, 10.9f, 9.7f, 8.4f})
    {
        const auto at = [z](float x) -> MATH::Frame<float> {
            return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
        };
        host.engine->Cut(at(12), at(8.8f));
        host.engine->Cut(at(8.8f), at(12));
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    // Edges around the axis belong to the grooves, lines along it do not. Below 14 the upper end
    // of the bar at 16 is left out.
    EXPECT_LT(renderer.MeasureLines({0, 0, 1}, [](const MillingHost::Point& place) { return place.z < 14; }), 1);
}

/// Some nails meet the floor that the cutter's tip leaves, others pass beside it or below where its sides would meet.
TEST(RenderedBoards, ShowTheBottomOfALineEngravedOnATurnedFace)
{
    constexpr auto kMetric = MillingHost::kMetric;
    // Both vectors have length 1, as 0.255 + 0.745 = 1, and are square to each other and to z. So
    // the face stands slanted to x and to y.
    const MillingHost::Point outwards{-0.505f, -0.863f, 0};
    const MillingHost::Point aside{0.863f, -0.505f, 0};
    const auto at = [&](float x, float y, float height) -> MATH::Frame<float>
    {
        return {outwards * height + aside * x + MillingHost::Point{0, 0, y},
            MATH::Quaternion<float>::FromDirection(outwards, 0)};
    };
    // The engraved line crosses the face at 35 degrees to the level, which is atan(0.7), once
    // falling and once rising.
    for (const float rise : {-0.7f, 0.7f})
    {
        MillingHost host({-5, -5, -4}, {5, 5, 4}, 0.14f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(14, 40), 0);
        // Lays the face at a height of 1 above the middle. The mill is 14 wide and the block 8
        // high, so one pass takes all of it.
        host.engine->Cut(at(-12, 0, 1), at(12, 0, 1));
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.1, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
                cadcam::MakeCylinderArbor(3, 5, kMetric), 0, 35, 3, cadcam::qdCornerRadiusType::None, kMetric),
            1);
        // The tip goes to a height of 0.4, so it is 0.6 deep in the face just milled.
        host.engine->Cut(at(-3, -3 * rise, 0.4f), at(3, 3 * rise, 0.4f));
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer, 0.08);
    }
}

/// Its root is rounder than the nails can tell. Those along the spindle miss it where others meet it.
TEST(RenderedBoards, ShowTheRootOfATurnedGroove)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(20, 15, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Insert(kMetric, Insert::InsertType::Diamond)}, 2.0, 0.2, 9.525, 35.0),
        0);
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    // Both ways share (9, 10) and go 3 up or down over 7, so they leave two cones whose root is at
    // radius 9 - 0.2 = 8.8. The nose is half a nails' distance.
    host.engine->Cut(at(16, 13), at(9, 10));
    host.engine->Cut(at(9, 10), at(16, 7));
    Renderer renderer;
    host.engine->Render(&renderer);
    ExpectToShowTheStock(host, renderer);
}

/// The flank of an insert leaves a cone, and its nose a fillet of two nails' distances. Wherever that begins, nails may
/// meet it only near its borders.
TEST(RenderedBoards, HaveNoEdgeAtTheFootOfATurnedCone)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(kMetric, Insert::InsertType::Diamond)};
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    // These are 25, 25.5 and about 25.9 nails' distances, so the foot of the cone meets the rows
    // of nails in three different ways.
    for (const float z : {10.0f, 10.2f, 10.37f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(20, 15, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, 0.8, 6.35, 55.0), 0);
        // Plunges at one height and then turns 4 downwards. The first cut leaves the cone and its
        // fillet, the second the neck below, with radius 12.8 - 0.8 = 12.
        host.engine->Cut(at(17, z), at(12.8f, z));
        host.engine->Cut(at(12.8f, z), at(12.8f, z - 4));
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        // The window holds the foot of the cone, but neither the end of the second cut at z - 4
        // nor the stock's surface at radius 15.
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (line.start.z > 8 && line.start.z < 14 && std::hypot(line.start.x, line.start.y) < 13)
                    length += Length(line.end - line.start);
        // Only a sum without lines is exactly 0, so one short line is enough to fail.
        EXPECT_EQ(length, 0) << z;
    }
}

/// Where the groove climbs, its floor rises gently to the wall before it meets it.
TEST(RenderedBoards, HaveAWholeEdgeAtTheFloorOfAGrooveAroundADrum)
{
    constexpr float kFloor = 21;
    constexpr float kStep = 0.026f; // of the angle
    constexpr float kClimb = 15;    // for an angle of 1
    constexpr float kAngle = 0.29f; // so far the edges are measured, to both sides
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.17f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(40, 26, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(host.MakeEndMill(8, 20), 0);
    // The mill's tip stays at radius kFloor and climbs by 15 for each radian, so it runs along a
    // helix that passes the middle height of 20 at angle 0.
    const auto at = [](float angle) -> MATH::Frame<float>
    {
        const MillingHost::Point outwards{std::cos(angle), std::sin(angle), 0};
        return {outwards * kFloor + MillingHost::Point{0, 0, 20 + kClimb * angle},
            MATH::Quaternion<float>::FromDirection(outwards)};
    };
    // Straight cuts over 0.026 leave the circle of 21 by less than 0.002. The last one may end a
    // little beyond 0.6, far from where edges are measured.
    for (float angle = -0.6f; angle < 0.6f; angle += kStep)
        host.engine->Cut(at(angle), at(angle + kStep));
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    // Flattens the groups into one range of lines. Radii below 23 keep the edges at the floor and
    // drop those at the drum's surface at 26, and the bound on y, about 6, keeps the rounded ends
    // of the groove out.
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (std::abs(line.start.y) < kFloor * std::sin(kAngle) && std::hypot(line.start.x, line.start.y) < kFloor + 2)
            length += Length(line.end - line.start);
    // Two edges from -0.29 to 0.29 make 4 * 0.29 radians, and each radian of the helix is
    // hypot(21, 15) = 25.8 long, so about 29.9 is expected.
    EXPECT_NEAR(length, 4 * kAngle * std::hypot(kFloor, kClimb), 2);
}

/// Its floor is hardly wider than two nails' distances, and its corners are rounded with less than one.
TEST(RenderedBoards, ShowTheSmallFilletsOfANarrowTurnedFloor)
{
    using Groove = cadcam::qdGrooveTurningTool;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.15f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(8, 5, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(misc::MakeAutoPointer<Groove>(cadcam::qdHolderDefinition<double>{Insert(
                                                           MillingHost::kMetric, Insert::InsertType::Groove)},
                             2.0, Groove::Type::A, 0.1, Groove::Parameters{12, 0.8, 9, 2.8, 0}),
        0);
    // The grooves are 2.05 apart, which is 13 and two thirds nails' distances, so each one starts
    // at another place between two rows.
    for (const float z : {2.03f, 4.08f, 6.13f})
        host.engine->Cut(at(7, z), at(4.4f, z));
    Renderer renderer;
    host.engine->Render(&renderer);
    ExpectToShowTheStock(host, renderer);
}

/// Each cell around the bar meets another bit of them, but all show the same ring: no edge, and no corner beside it.
TEST(RenderedBoards, ShowSmallTurnedFilletsAsEvenRings)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kRadius = 6.8f;
    constexpr float kFloor = 4.3f;
    for (const float nose : {0.4f, 0.8f, 1.6f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(21, 10, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
                                 cadcam::qdHolderDefinition<double>{Insert(kMetric, Insert::InsertType::Diamond)}, 2.0,
                                 nose, 9.525, 55.0),
            0);
        const auto at = [](float x, float z) -> MATH::Frame<float> {
            return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
        };
        // The nose stops once at (6.8, 4.3), and the fillet is an arc around that point. A nose of
        // 0.8 leaves a neck of radius 6 and a face at 3.5.
        host.engine->Cut(at(kRadius, 24), at(kRadius, kFloor));
        host.engine->Cut(at(kRadius, kFloor), at(12, kFloor));
        Renderer renderer;
        host.engine->Render(&renderer);
        // Holds the whole fillet for each nose, as its foot is at 2.7 at the lowest, but not the
        // rims at the top of 21 and at radius 10.
        const auto isInside = [](const MillingHost::Point& place)
        { return place.z > 2 && place.z < 20 && std::hypot(place.x, place.y) < 9.5f; };
        // The fillet runs smoothly into neck and face, so no line may lie in there with both ends.
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            EXPECT_FALSE(isInside(line.start) && isInside(line.end)) << nose;
        ExpectToShowTheStock(host, renderer);
    }
}

/// Their faces are much narrower than the nails are apart.
TEST(RenderedBoards, HaveNoLinesInTheSmallestTurnedFillets)
{
    constexpr float kNose = 0.1f;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)};
    // Adds the nose's radius, so that callers name the surfaces that are left: x is the radius of
    // the neck and z the height of the face.
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x + kNose, 0, z + kNose}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    // These are 28, 28.2 and about 28.6 nails' distances. The arc of the fillet is only 0.16 long,
    // so it can lie between two rows.
    for (const float face : {8.4f, 8.46f, 8.57f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.3f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(20, 12, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, kNose, 9.525, 55.0), 0);
        host.engine->Cut(at(9.3f, 22), at(9.3f, face));
        host.engine->Cut(at(9.3f, face), at(14, face));
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (line.start.z < 19 && std::hypot(line.start.x, line.start.y) < 11)
                length += Length(line.end - line.start);
        // One circle around the neck would be 58 long, so a limit of 1 leaves room for stray bits
        // only.
        EXPECT_LT(length, 1) << face;
    }
}

/// A nose of 1.2 to 1.7 nails' distances leaves it, be the shoulder square or not. That hardly goes on behind it.
TEST(RenderedBoards, ShowTheFilletAtTheFootOfANarrowShoulder)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(kMetric, Insert::InsertType::Diamond)};
    struct Shoulder
    {
        float precision;
        float nose;
        float fall; ///< of the nose on its way outwards
        float foot; ///< below the nose's middle, in radii
    };
    // The tool falls while it goes 5 outwards, so a fall of 0 leaves the shoulder square, 5 tilts
    // it by 45 degrees and 8.5 by about 60.
    for (const auto& [precision, nose, fall, foot] : {Shoulder{0.5f, 0.6f, 0, 1}, {0.5f, 0.8f, 0, 1},
             {0.5f, 0.8f, 5, std::numbers::sqrt2_v<float> - 1}, {0.12f, 0.16f, 0, 1}, {0.24f, 0.4f, 8.5f, 0.2723f}})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(30, 14, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, nose, 6.35, 55.0), 0);
        const auto at = [](float x, float z) -> MATH::Frame<float> {
            return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
        };
        // Turns the shaft first and then the neck above the shoulder. Their radii are 9 and 7 less
        // the nose, so the shoulder is 2 wide, and when it is square the fillet takes a nose's
        // radius of that.
        host.engine->Cut(at(9, 33), at(9, 0));
        host.engine->Cut(at(7, 33), at(7, 15));
        host.engine->Cut(at(7, 15), at(12, 15 - fall));
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// An undercut takes the neck and leaves less than a nail distance of the fillet at its foot.
TEST(RenderedBoards, ShowLowTurnedSteps)
{
    constexpr float kNeck = 9;
    constexpr float kNose = 0.4f;
    constexpr float kFoot = 4.03f;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)};
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    for (const float step : {0.15f, 0.2f, 0.25f, 0.3f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(10, 14, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, kNose, 6.35, 55.0), 0);
        // Leaves a neck of radius 9 and a face at 4.03, with the fillet between them around (9.4,
        // 4.43).
        host.engine->Cut(at(kNeck + kNose, 12), at(kNeck + kNose, kFoot + kNose));
        host.engine->Cut(at(kNeck + kNose, kFoot + kNose), at(16, kFoot + kNose));
        // A plain rectangle whose corner at (0, 0) is the point that the frames move, so no nose
        // has to be added to them.
        host.engine->SetTool(
            MakeInsert(std::array<cadcam::qdTPoint2d<double>, 4>{{{0, 0}, {9, 0}, {9, 2}, {0, 2}}}), 1);
        // Goes in to radius 8, deeper than the neck, and cuts off the fillet at the height of the
        // step. For 0.2 that is where the fillet has the radius 9.4 - sqrt(0.16 - 0.04), about
        // 9.05, so a low step with a curved side is left.
        host.engine->Cut({{16, 0, kFoot + step}, {}}, {{8, 0, kFoot + step}, {}});
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// The tool's nose leaves it.
TEST(RenderedBoards, ShowTheFilletAtTheFootOfATurnedNeck)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(kMetric, Insert::InsertType::Diamond)};
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    // 17 nails' distances are 4.08, so the foot lies just below, at and just above a whole number
    // of them.
    for (const float foot : {4.06f, 4.08f, 4.1f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(10, 14, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, 0.4, 6.35, 55.0), 0);
        host.engine->Cut(at(11.4f, 12), at(11.4f, foot + 0.4f));
        host.engine->Cut(at(11.4f, foot + 0.4f), at(16, foot + 0.4f));
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// The neck's border wavers from nail to nail, but not the light beside it.
TEST(RenderedBoards, LightATurnedFilletAsItRises)
{
    constexpr float kNose = 1.2f;
    constexpr float kNeck = 10;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)};
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    for (const float foot : {4.0f, 4.07f, 4.15f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(10, 14, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, kNose, 6.35, 55.0), 0);
        // The nose stops at (11.2, foot + 1.2), which is the middle of the arc that the check
        // below measures from.
        host.engine->Cut(at(kNeck + kNose, 12), at(kNeck + kNose, foot + kNose));
        host.engine->Cut(at(kNeck + kNose, foot + kNose), at(16, foot + kNose));
        Renderer renderer;
        host.engine->Render(&renderer);
        float farthest = 0;
        // Normals on the fillet point to the middle of its arc, so their z is the height still
        // missing up to that middle, in radii. With a foot of 4 the middle is at 5.2, and a corner
        // at 4.9 should have a z of 0.3 / 1.2 = 0.25. Only the upper part beside the neck is
        // compared, where this stays below 0.5.
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
            for (int i = 0; i < 3; ++i)
                if (const float rise = (foot + kNose - triangle.positions[i].z) / kNose;
                    std::hypot(triangle.positions[i].x, triangle.positions[i].y) < kNeck + kNose / 2 && rise > 0 &&
                    rise < 0.5f)
                    farthest = std::max(farthest, std::abs(triangle.normals[i].z - rise));
        EXPECT_LT(farthest, 0.04f) << foot;
    }
}

/// A second insert takes the fillet at the foot of a neck, and of the face there nothing.
TEST(RenderedBoards, HaveCirclesBetweenColorsOnATurnedFace)
{
    constexpr float kFoot = 4.4f;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)};
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    for (const float neck : {9.0f, 9.06f, 9.12f, 9.18f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(10, 14, {0, 0, 0}, {0, 0, 1}, {}, {});
        // Both tools stop at the same height, the second further in. So the second takes the first
        // one's fillet and only grazes the face outside it, and their colors meet at radius neck,
        // where that fillet ended. The first pair sets the type for the braces after it.
        for (const auto& [number, radius] : {std::pair(0, neck), {1, 8.0f}})
        {
            host.engine->SetTool(
                misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, 0.4, 6.35, 55.0), number);
            host.engine->Cut(at(radius, 12), at(radius, kFoot));
            host.engine->Cut(at(radius, kFoot), at(16, kFoot));
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        std::vector<float> radii;
        // The border in question is at 9 to 9.18. The second fillet ends at 8 and the stock at 14,
        // so lines there stay out.
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (const float radius = std::hypot(line.start.x, line.start.y); radius > 8.2f && radius < 13)
                radii.push_back(radius);
        // Has to end the test here, as minmax must not get an empty range.
        ASSERT_FALSE(radii.empty());
        const auto [least, most] = std::ranges::minmax(radii);
        EXPECT_LT(most - least, 0.03f) << neck;
    }
}

/// Within two nail distances on both sides, the bevel between them is narrower than these.
TEST(RenderedBoards, HaveACircleAroundAFaceThatFlatsTouch)
{
    constexpr float kRadius = 14;
    constexpr float kTop = 5.99f;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(6, 17, {0, 0, 0}, {0, 0, 1}, {}, {});
    TurnBevel(host, kRadius, 6);
    host.engine->SetTool(host.MakeEndMill(16, 40), 1);
    // The mill's radius is 8, so with its middle 14 + 8 from the axis it touches the circle around
    // the face at one point on each side.
    for (const float side : {-1.0f, 1.0f})
        host.engine->Cut(host.At(-30, side * (kRadius + 8), 2), host.At(30, side * (kRadius + 8), 2));
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    // Both ends have to be in the top face at 6. Lines that run down the bevel or a flat have a
    // lower end and drop out.
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (std::min(line.start.z, line.end.z) > kTop)
        {
            length += Length(line.end - line.start);
            // Asks for the circle itself, so a detour fails even if the total length fits.
            EXPECT_NEAR(std::hypot(line.start.x, line.start.y), kRadius, 0.03f);
        }
    // The circle is about 88 long, so gaps of more than 1 in all fail, and so does a circle that
    // is drawn twice.
    EXPECT_NEAR(length, 2 * std::numbers::pi_v<float> * kRadius, 1);
}

/// They end where it begins.
TEST(RenderedBoards, ShowTheFilletAtTheFootOfAShoulderThatNailsRunAlong)
{
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kNose = 0.4f;
    constexpr float kFoot = 8;
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x + kNose, 0, z + kNose}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    // The fillet is 0.4 wide, which is one nails' distance in the third case and up to 1.7 in the
    // others. The radius of the shaft also shifts where it begins between the nails.
    for (const auto& [shaft, precision] :
        {std::pair(11.0f, 0.23f), {11.0f, 0.24f}, {11.0f, 0.4f}, {9.75f, 0.245f}, {10.75f, 0.23f}, {10.5f, 0.235f}})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(16, 14, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
                cadcam::qdHolderDefinition<double>{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)}, 2.0,
                kNose, 6.35, 55.0),
            0);
        host.engine->Cut(at(shaft, 20), at(shaft, kFoot));
        host.engine->Cut(at(shaft, kFoot), at(20, kFoot));
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// The taper below it looks more like the shaft than the fillet between does.
TEST(RenderedBoards, HaveOneRoundEdgeAtTheFootOfALowShoulderAboveATaper)
{
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kNose = 0.4f;
    constexpr float kFoot = 12;
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x + kNose, 0, z + kNose}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    for (const float shaft : {8.5725f, 8.575f, 8.6575f}) // nails stand in the fillet just beside it
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.25f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(20, 12, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
                cadcam::qdHolderDefinition<double>{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)}, 2.0,
                kNose, 6.35, 55.0),
            0);
        host.engine->Cut(at(shaft, 22), at(shaft, kFoot));
        // The fillet takes 0.4 of this way. Up to the corner with the taper, only about 0.14 of
        // flat face is left, less than the nails' distance.
        host.engine->Cut(at(shaft, kFoot), at(shaft + 0.5f, kFoot));
        host.engine->Cut(at(shaft + 0.5f, kFoot), at(shaft + 2, kFoot - 13));
        Renderer renderer;
        host.engine->Render(&renderer);
        float highest = 0;
        // Below 15, the one edge wanted is the rim of the shoulder at 12. A line at the upper end
        // of the fillet would be at 12.4 and go beyond the limit, and without lines highest stays
        // 0 and fails too.
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (line.start.z < 15)
                highest = std::max(highest, line.start.z);
        EXPECT_NEAR(highest, kFoot, 0.2f) << shaft;
    }
}

/// Nails that run beside it miss it.
TEST(RenderedBoards, ShowTheSmallRoundingAroundATurnedFace)
{
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    constexpr float kNose = 0.4f;
    constexpr float kRounding = 0.35f;
    constexpr float kFace = 12.3f;
    constexpr float kShaft = 8;
    constexpr int kSteps = 10;
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    // Leads the nose around the middle of the rounding, (7.65, 11.95), at a distance of 0.35 + 0.4
    // = 0.75. Step 0 gives (7.65, 12.7), which is on the way over the face, and step 10 gives
    // (8.4, 11.95), on the way down the shaft, so the rounding joins both without a corner.
    const auto onEdge = [&](int step)
    {
        const float angle = std::numbers::pi_v<float> / 2 * static_cast<float>(step) / kSteps;
        constexpr float kWay = kRounding + kNose;
        return at(kShaft - kRounding + kWay * std::sin(angle), kFace - kRounding + kWay * std::cos(angle));
    };
    for (const float precision : {0.3f, 0.32f, 0.35f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(14, 10, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
                cadcam::qdHolderDefinition<double>{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)}, 2.0,
                kNose, 6.35, 55.0),
            0);
        // Goes past the axis to -1, so that no stub is left in the middle of the face.
        host.engine->Cut(at(12, kFace + kNose), at(-1, kFace + kNose));
        // Ten straight cuts, each over 9 degrees, leave the true arc by about 0.002 only.
        for (int step = 0; step < kSteps; ++step)
            host.engine->Cut(onEdge(step), onEdge(step + 1));
        host.engine->Cut(onEdge(kSteps), at(kShaft + kNose, 5));
        host.engine->Cut(at(kShaft + kNose, 5), at(12, 5));
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// Its rim lies between two rows of nails, and the floor of the groove below stands where it could end, too.
TEST(RenderedBoards, HaveNoTeethInTheRimOfACollar)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    using Groove = cadcam::qdGrooveTurningTool;
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    MillingHost host({0, 0, 0}, {1, 1, 1}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(60, 16, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Insert(kMetric, Insert::InsertType::Diamond)}, 2.0, 0.8, 6.35, 55.0),
        0);
    host.engine->Cut(at(13, 62), at(13, 10));
    // This slope of 45 degrees leads from the neck of radius 13 - 0.8 = 12.2 to the collar of
    // 14.2. It meets the collar at a height of about 7.67, and that is the rim in question.
    host.engine->Cut(at(13, 10), at(15, 8));
    host.engine->Cut(at(15, 8), at(15, 3));
    host.engine->SetTool(
        misc::MakeAutoPointer<Groove>(cadcam::qdHolderDefinition<double>{Insert(kMetric, Insert::InsertType::Groove)},
            2.0, Groove::Type::A, 0.1, Groove::Parameters{12, 2, 9, 4, 0}),
        1);
    host.engine->Cut(at(17, 5), at(13.5f, 5));
    Renderer renderer;
    host.engine->Render(&renderer);
    // Sums how far lines go in or out. A line around the axis keeps its radius and adds nothing,
    // while each tooth adds its way out and its way back.
    float way = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (line.start.z > 6 && line.start.z < 9)
                way += std::abs(std::hypot(line.end.x, line.end.y) - std::hypot(line.start.x, line.start.y));
    EXPECT_LT(way, 15);
}

/// Its floor bends so much within a cell that planes at the ends of nails there miss the corner with the cone.
TEST(RenderedBoards, HaveARoundRimAlongARoundGrooveInACone)
{
    constexpr double kNose = 0.6;
    constexpr float kRadius = 10; // of the cone at the groove
    // The outline starts with a straight side, goes around a half circle from (0, -0.6) over
    // (-0.6, 0) to (0, 0.6) and ends with the other side. So the middle of the half circle is the
    // point that the frames move.
    std::vector<cadcam::qdTPoint2d<double>> nose{{6, -kNose}};
    for (int i = 0; i <= 24; ++i)
        nose.emplace_back(-kNose * std::sin(i * std::numbers::pi / 24), -kNose * std::cos(i * std::numbers::pi / 24));
    nose.emplace_back(6, kNose);
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(6, 12, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(MakeInsert(nose), 0);
    // The way goes 3.2 inwards over 8 downwards. At a height of 3 the middle of the nose is at
    // 10.646, and the nose reaches 0.6 * sqrt(1.16) = 0.646 further in, so the cone has just the
    // radius kRadius there.
    host.engine->Cut(host.At(kRadius + 2.246f, 0, 7), host.At(kRadius - 0.954f, 0, -1));
    host.engine->SetTool(MakeInsert(nose), 1);
    host.engine->Cut(host.At(14, 0, 3), host.At(kRadius, 0, 3));
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    float low = 3;
    float high = 0;
    // The groove lies between 2.4 and 3.6, so this band holds only its lower rim, where the half
    // circle meets the cone at a height of 2.44 and a radius of 9.78.
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (line.start.z > 2 && line.start.z < 3)
        {
            length += Length(line.end - line.start);
            low = std::min(low, line.start.z);
            high = std::max(high, line.start.z);
        }
    // The rim is about 61.4 long, so nearly all of it has to be there. Without this check a
    // picture without lines would pass, as high - low is then -3.
    EXPECT_GT(length, 60);
    EXPECT_LT(high - low, 0.05f);
}

/// Nails that just reach into a cell lose the vote there, but tell best how the floor looks.
TEST(RenderedBoards, LightTheFootOfAWallThatAMillLeavesInStepsAroundADrum)
{
    constexpr float kFloor = 21.4f;
    constexpr float kPi = std::numbers::pi_v<float>;
    // The height of the way rises from 14 at 190 degrees to 44 at 290, and the sine makes it level
    // at both ends. At 270 the share is 0.8 and the height about 42.5.
    const auto climb = [](int degrees)
    {
        const float share = static_cast<float>(degrees - 190) / 100;
        return 14 + 30 * share - 15 / kPi * std::sin(2 * kPi * share);
    };
    const auto at = [&](int degrees) -> MATH::Frame<float>
    {
        const float turn = static_cast<float>(degrees) * kPi / 180;
        const MillingHost::Point outwards{std::cos(turn), std::sin(turn), 0};
        // Even degrees take their own height, as both terms are then the same. Odd ones take the
        // mean of their neighbours, 261 that of 260 and 262, so the climb is straight over two
        // degrees although the turn goes on by one.
        const int odd = degrees % 2;
        return {outwards * kFloor + MillingHost::Point{0, 0, (climb(degrees - odd) + climb(degrees + odd)) / 2},
            MATH::Quaternion<float>::FromDirection(outwards)};
    };
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(44, 30, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(host.MakeEndMill(10, 40), 0);
    for (int i = 260; i < 290; ++i)
        host.engine->Cut(at(i), at(i + 1));
    Renderer renderer;
    host.engine->Render(&renderer);
    float highest = 0;
    // Looks at corners close to the floor's radius, at about 273 to 278 degrees. The floor faces
    // away from the axis and the wall up along it, so a z near 1 is light of the wall on the
    // floor.
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (const int i : {0, 1, 2})
            if (const auto& [x, y, z] = triangle.positions[i];
                x > 1 && x < 3 && y < 0 && z < 40 && std::hypot(x, y) < kFloor + 0.2f)
                highest = std::max(highest, triangle.normals[i].z);
    EXPECT_LT(highest, 0.95f);
}

/// They turn just enough for an edge, or not quite, and where the nose went around it in steps, some nails end between
/// its sides.
TEST(RenderedBoards, HaveWholeEdgesOrNoneBetweenTurnedCones)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kNose = 0.3f;
    constexpr float kRadius = 21;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    struct Case
    {
        float above; // how far the surface looks up there, as an angle
        float below;
        float precision;
        bool hasEdge = true;
    };
    // The first three turn by 26.6 degrees, as atan(3) - atan(1) is the same angle as atan(0.5),
    // and have to show an edge. The last one turns by atan(0.42), 22.8 degrees, and must not.
    for (const auto& [above, below, precision, hasEdge] : {Case{std::atan(3.0f), std::atan(1.0f), 0.15f},
             Case{std::atan(0.5f), 0, 0.16f}, Case{std::atan(0.5f), 0, 0.2f}, Case{std::atan(0.42f), 0, 0.16f, false}})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(2.7f, 22, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
                                 cadcam::qdHolderDefinition<double>{Insert(kMetric, Insert::InsertType::Diamond)}, 2.0,
                                 kNose, 6.35, 55.0),
            0);
        // Starts at the edge, (21, 1.5), goes by beyond along a surface that looks up by steep,
        // and then a nose's radius straight off it. So the nose touches that surface there. A
        // negative beyond lies above the edge.
        const auto at = [](float steep, float beyond) -> MATH::Frame<float>
        {
            const float x = kRadius + beyond * std::sin(steep) + kNose * std::cos(steep);
            const float z = 1.5f - beyond * std::cos(steep) + kNose * std::sin(steep);
            return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
        };
        MATH::Frame<float> last = at(above, -6);
        // Step 0 comes down the upper cone to the edge. Steps 1 to 8 only turn the nose around the
        // edge, and step 9 goes 3 down the lower cone, where min keeps the angle at below.
        for (int i = 0; i <= 9; ++i)
        {
            const auto next = at(above + (below - above) * std::min(i / 8.0f, 1.0f), i > 8 ? 3.0f : 0.0f);
            host.engine->Cut(last, next);
            last = next;
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        float around = 0;
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (std::abs(line.start.z - 1.5f) < 0.05f && std::abs(line.end.z - 1.5f) < 0.05f)
                around += Length(line.end - line.start);
        // The circle is about 132 long. The same tolerance of 2 holds where no edge is wanted.
        EXPECT_NEAR(around, hasEdge ? 2 * std::numbers::pi_v<float> * kRadius : 0, 2) << above << ", " << precision;
    }
}

/// Flats leave short pieces of a turned chamfer, at whose ends the face is narrower than the nails' distance.
TEST(RenderedBoards, HaveWholeEdgesAlongPiecesOfATurnedChamfer)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kNose = 0.2f;
    constexpr float kRadius = 8.6f; // of the face
    // The angle at which the chamfer falls, in radians. It has to fit the last turning cut, which
    // goes 2.4 outwards and 2 down: atan(2 / 2.4) is 0.695.
    constexpr float kSlope = 0.695f;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(10.5f, 10, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Insert(kMetric, Insert::InsertType::Diamond)}, 2.0, kNose, 6.35, 55.0),
        0);
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z + kNose}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    // How far the nose moves as it rolls around the edge at (8.6, 10), from straight above it to
    // square off the chamfer: 0.128 outwards and 0.046 down. With these the edge stays sharp.
    const float aside = kNose * std::sin(kSlope);
    const float down = kNose - kNose * std::cos(kSlope);
    host.engine->Cut(at(0, 10), at(kRadius, 10));
    host.engine->Cut(at(kRadius, 10), at(kRadius + aside, 10 - down));
    host.engine->Cut(at(kRadius + aside, 10 - down), at(kRadius + aside + 2.4f, 10 - down - 2));
    host.engine->SetTool(host.MakeEndMill(12, 40), 0);
    // Six flats stand 14.5 - 6 = 8.5 from the axis, 0.1 inside the rim of the face. Each takes
    // 17.5 degrees of that rim, so pieces of 42.5 degrees stay between them.
    for (int i = 0; i < 6; ++i)
    {
        const float turn = static_cast<float>(i) * std::numbers::pi_v<float> / 3;
        const MillingHost::Point outwards{std::cos(turn), std::sin(turn), 0};
        const MillingHost::Point along{-outwards.y, outwards.x, 0};
        const auto middle = outwards * 14.5f - MillingHost::Point{0, 0, 1};
        host.engine->Cut({middle - along * 14.0f, {}}, {middle + along * 14.0f, {}});
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    // Tells whether a place is on the circle between face and chamfer. Both ends of a line are
    // tested, so the straight rims of the flats do not count as part of it.
    const auto isOnEdge = [](const auto& place)
    { return std::abs(place.z - 10) < 0.02f && std::abs(std::hypot(place.x, place.y) - kRadius) < 0.03f; };
    float length = 0;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (isOnEdge(line.start) && isOnEdge(line.end))
            length += Length(line.end - line.start);
    EXPECT_GT(length, 4 * 4.5f) << "misses more than the two shortest pieces";
}

/// A chamfer half as wide as it is high, and a groove with small fillets whose walls are lower than the nails'
/// distance.
TEST(RenderedBoards, ShowNarrowTurnedSurfaces)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    using Groove = cadcam::qdGrooveTurningTool;
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    MillingHost host({0, 0, 0}, {1, 1, 1}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(45, 36, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Insert(kMetric, Insert::InsertType::Diamond)}, 2.0, 0.4, 6.35, 55.0),
        0);
    // Falls 4 while it goes out 2. At the stock's top of 45 this leaves a radius of about 34.05,
    // and the shaft of 34.6 begins 1.1 lower, so the chamfer is hardly higher than one nails'
    // distance.
    host.engine->Cut(at(33, 48), at(35, 44));
    host.engine->Cut(at(35, 44), at(35, -2));
    host.engine->SetTool(
        misc::MakeAutoPointer<Groove>(cadcam::qdHolderDefinition<double>{Insert(kMetric, Insert::InsertType::Groove)},
            2.0, Groove::Type::A, 0.1, Groove::Parameters{12, 2, 9, 4, 0}),
        1);
    host.engine->Cut(at(40, 28), at(34, 28));
    Renderer renderer;
    host.engine->Render(&renderer);
    ExpectToShowTheStock(host, renderer);
}

/// Its corners leave them on the floor, half a millimeter high and as sharp as a knife.
TEST(RenderedBoards, ShowRidgesBetweenPlungesOfAGrooveTool)
{
    // Radius of the grooves, 0.5 less than the 12 that the frames go to.
    constexpr float kFloor = 11.5f;
    constexpr int kSectors = 24;
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    for (const float precision : {0.25f, 0.4f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(20, 15, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdGrooveTurningTool>(MillingHost::kMetric), 0);
        for (const float z : {6.0f, 10.0f, 14.0f})
            host.engine->Cut(at(16, z), at(12, z));
        Renderer renderer;
        host.engine->Render(&renderer);
        // Holds the greatest radius in each sector of 15 degrees. A sector without a corner in the
        // band stays 0, so a gap in the ridge fails the lower limit.
        std::array<float, kSectors> tops{};
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
                for (const auto& [x, y, z] : triangle.positions)
                    if (z > 9 && z < 11)
                    {
                        // atan2 goes from -pi to pi, so this goes from 0 to 24. Just at pi it is
                        // 24, one too many for the array, and min puts it into the last sector.
                        const float sector = (std::atan2(y, x) / (2 * std::numbers::pi_v<float>)+0.5f) * kSectors;
                        float& top = tops[std::min(static_cast<int>(sector), kSectors - 1)];
                        top = std::max(top, std::hypot(x, y));
                    }
        // The ridge is to stand 0.5 above the floor. The lowest sector must show half of that and
        // the highest at most 0.1 more, so neither dents nor spikes pass.
        EXPECT_GT(std::ranges::min(tops), kFloor + 0.25f) << precision;
        EXPECT_LT(std::ranges::max(tops), kFloor + 0.6f) << precision;
    }
}

/// The light of this shaft changes within two nails' distances where its cone begins and where it ends.
TEST(RenderedBoards, AreLitEvenlyUpToWhereACylinderTurnsIntoACone)
{
    constexpr float kPrecision = 0.2f;
    constexpr float kNose = 0.4f;
    constexpr float kLow = 6;
    constexpr float kHigh = 16;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)};
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    for (const float degrees : {4.0f, 6.0f})
    {
        const float angle = degrees * std::numbers::pi_v<float> / 180;
        MillingHost host({0, 0, 0}, {1, 1, 1}, kPrecision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(22, 14, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, kNose, 6.35, 55.0), 0);
        // At a bend the nose has to stop this much higher than the bend itself, 0.014 for 4
        // degrees, to touch both surfaces. Without it the bends would not lie at kLow and kHigh,
        // where the check below takes them to be.
        const float rise = kNose * std::tan(angle / 2); // of the middle of the nose
        // The lower cylinder has radius 13. The upper one is slimmer by what the cone loses over
        // its height of 10, about 0.7 for 4 degrees.
        const float low = 13 + kNose;
        const float high = low - (kHigh - kLow) * std::tan(angle);
        host.engine->Cut(at(high, 24), at(high, kHigh + rise));
        host.engine->Cut(at(high, kHigh + rise), at(low, kLow + rise));
        host.engine->Cut(at(low, kLow + rise), at(low, -1));
        Renderer renderer;
        host.engine->Render(&renderer);
        float wrong = 0; // area
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
            {
                const auto& [a, b, c] = triangle.positions;
                const float z = (a.z + b.z + c.z) / 3;
                // Leaves 0.4 free on both sides of each bend. The ends of the shaft stay out as
                // well, as their faces look along the axis.
                const bool isNearTurn = std::min(std::abs(z - kLow), std::abs(z - kHigh)) < 2 * kPrecision;
                if (isNearTurn || z < 1 || z > 21)
                    continue;
                // The shaft is slimmer above, so the cone looks up by angle and its normals have a
                // z of sin(angle). On the cylinders it is 0.
                const float right = z > kLow && z < kHigh ? std::sin(angle) : 0;
                // Allows the mean normal of a triangle a quarter of the cone's own z, about one
                // degree for the cone of 4 degrees.
                if (std::abs((triangle.normals[0].z + triangle.normals[1].z + triangle.normals[2].z) / 3 - right) >
                    std::sin(angle) / 4)
                    wrong += Length(Cross(b - a, c - a)) / 2;
            }
        // About a hundredth of the area that is looked at.
        EXPECT_LT(wrong, 15) << degrees;
    }
}

/// There, nails meet material so thin that their ends could be moved past each other.
TEST(RenderedBoards, ShowTheTopOfABarBesideRowsThatEndAtItsSide)
{
    MillingHost host({}, {1, 1, 1}, 0.14f / 1.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(6, 16, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(MakeBallMill(3), 0);
    host.engine->Cut(host.At(-6.597f, 13.86f, 3), host.At(-1.601f, 13.86f, 3));
    host.engine->Cut(host.At(-1.215f, 14.04f, 3), host.At(-6.205f, 14.04f, 3));
    host.engine->Cut(host.At(-5.78f, 14.22f, 3), host.At(-0.771f, 14.22f, 3));
    Renderer renderer;
    host.engine->Render(&renderer);
    // The whole top would be pi * 16 * 16, about 804, so the three passes take 23 of it. A
    // tolerance of 1 notices when a little more is missing at the bar's side.
    EXPECT_NEAR(renderer.MeasureFloor(6, -17, 17), 781, 1);
}

/// What turns looks round from outside, without the hole and the flat that a mill has left before.
TEST(RenderedBoards, HaveNoMillsColorWhileTheStockTurns)
{
    MillingHost host({-1, -1, -1}, {1, 1, 1}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(30, 10, {-15, 0, 0}, {1, 0, 0}, {}, {});
    // The mill works while the stock stands still, so it leaves one hole through the axis and a
    // flat on one side only.
    host.engine->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    host.engine->SetTool(host.MakeEndMill(6, 50), 1);
    host.engine->Cut(host.At(6, 0, 14), host.At(6, 0, -14));
    host.engine->Cut(host.At(-6, -14, 7), host.At(-6, 14, 7));
    // Comes after the cuts and before Render, so that the stock milled at rest is shown as it
    // turns.
    host.engine->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    Renderer renderer;
    host.engine->Render(&renderer);
    std::set<std::array<float, 3>> colors;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        if (std::hypot(triangle.positions[0].y, triangle.positions[0].z) > 5) // the hole also crosses the axis
            colors.insert({triangle.colors[0].red, triangle.colors[0].green, triangle.colors[0].blue});
    // Hole and flat were cut under number 1, so a second color here would be theirs. The set keeps
    // equal colors once.
    EXPECT_EQ(colors.size(), 1);
}

/// Their surfaces tell where a cone begins, even if it is flat.
TEST(RenderedBoards, HaveStraightBordersBetweenColorsWhereAConeBegins)
{
    for (const float slope : {0.08f, 0.15f, 0.25f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(40, 9, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(MillingHost::kMetric), 0);
        // At a height of 25 the tool is at the stock's own radius of 9, above it further in and
        // below it further out. So the cone takes the upper part of the bar and runs out into its
        // surface. Where it does depends on the nose and the slope, so only the spread of the
        // border is checked.
        const auto at = [&](float z) -> MATH::Frame<float> {
            return {{9 + slope * (25 - z), 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
        };
        host.engine->Cut(at(45), at(-10));
        Renderer renderer;
        host.engine->Render(&renderer);
        float low = 40;
        float high = 0;
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
                if (line.start.z > 1 && line.start.z < 39)
                {
                    low = std::min(low, line.start.z);
                    high = std::max(high, line.start.z);
                }
        // low starts at 40 and high at 0, so this holds only if a line was found. The spread alone
        // would be -40 and pass.
        EXPECT_GE(high, low);
        EXPECT_LT(high - low, 0.05f) << slope;
    }
}

/// Beside its middle, the mill's face leaves the floor as it stands at the end.
TEST(RenderedBoards, HaveNoLinesInTheFloorWhereAMillStopsOnItsWayAroundABar)
{
    MillingHost host({-21, -21, 0}, {21, 21, 44}, 0.22f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(44, 21, {}, {0, 0, 1}, {}, {});
    host.engine->SetTool(host.MakeEndMill(10, 60), 0);
    const MillingHost::Point middle{0, 0, 22};
    const auto stand = [&](float angle)
    {
        const MillingHost::Point out{std::cos(angle), std::sin(angle), 0};
        return MillingHost::Frame{middle + out * 10, MATH::Quaternion<float>::FromDirection(out)};
    };
    const MillingHost::Frame end = stand(-1.7f);
    // Goes 0.35 radians around the bar, from an x of about -4.6 to -1.3, so the floor beyond the
    // last x is as the mill's face leaves it at the end.
    host.engine->BufferedCut(stand(-2.05f), end);
    std::vector<VerifierUtil::VerificationResult> results;
    // The one cut here is buffered, so it has to be simulated before it is rendered. The results
    // are not looked at.
    host.engine->SimulateBufferedCuts(results);
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    // Takes lines ahead of the mill's last middle and within 4.93 of it. The mill's radius is 5,
    // so the true edge between floor and wall stays out.
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (line.start.x > end.position.x && cadcam::Length((line.start + line.end) / 2 - end.position) < 4.93f)
                length += cadcam::Length(line.end - line.start);
    EXPECT_EQ(length, 0);
}

/// Each cell around the bar meets another bit of them, and their borders have other colours beside them.
TEST(RenderedBoards, ShowSmallTurnedRoundingsWithEvenBorders)
{
    constexpr float kNose = 0.2f;
    constexpr float kRadius = 12;
    constexpr float kFace = 10;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)};
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    for (const auto& [precision, rounding] :
        {std::pair{0.25f, 0.1f}, {0.25f, 0.3f}, {0.25f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.6f}, {0.5f, 0.8f}})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(14, kRadius, {0, 0, 0}, {0, 0, 1}, {}, {});
        // The same tool gets both numbers, so its shape is equal and only the number sets the
        // rounding apart from the face.
        const auto tool = misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, kNose, 6.35, 55.0);
        host.engine->SetTool(tool, 0);
        host.engine->Cut(at(14, kFace + kNose), at(-1, kFace + kNose));
        host.engine->SetTool(tool, 1);
        // The nose goes around the middle of the rounding, and both ends are rounding + kNose from
        // it: for 0.5 they are 10.2 - 9.5 = 0.7 above it and 12.2 - 11.5 = 0.7 beside it. So the
        // arc runs smoothly into the face and the side, and its borders show by their colors.
        host.engine->CircularCut(at(kRadius - rounding, kFace + kNose), at(kRadius + kNose, kFace - rounding),
            {kRadius - rounding, 0, kFace - rounding}, {0, 1, 0});
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (line.start.z > 5 && std::hypot(line.start.x, line.start.y) > kRadius / 2)
                length += Length(line.end - line.start);
        // One circle lies on the face at kRadius - rounding, the other on the side at kRadius. For
        // a rounding of 0.5 they make 2 * pi * 23.5, about 148.
        EXPECT_NEAR(length, 2 * std::numbers::pi_v<float> * (2 * kRadius - rounding), 15)
            << precision << ", " << rounding;
    }
}

/// The nose has left its fillet right beside it, so only one cylinder and one arc meet there.
TEST(RenderedBoards, HaveALineAroundTheSharpEdgeOfATurnedCollar)
{
    constexpr float kNose = 0.4f;
    constexpr float kFace = 6.07f;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)};
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x + kNose, 0, z + kNose}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    // The fillet reaches from radius 7 to 7.4. A collar of 7.3 cuts it off at a height of about
    // 6.08, one of 7.4 ends just with it, and one of 7.5 leaves 0.1 of flat face, one nails'
    // distance.
    for (const float collar : {7.3f, 7.4f, 7.5f})
    {
        MillingHost host({0, 0, 0}, {1, 1, 1}, 0.1f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(12, 9, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, kNose, 9.525, 55.0), 0);
        host.engine->Cut(at(7, 12), at(7, kFace));
        host.engine->Cut(at(7, kFace), at(collar, kFace));
        host.engine->Cut(at(collar, kFace), at(collar, 3));
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (line.start.z > 5 && line.start.z < 8)
                length += Length(line.end - line.start);
        // Wants one single circle, 45.9 long for a collar of 7.3. A gap or a second line at the
        // fillet would soon go beyond 0.5.
        EXPECT_NEAR(length, 2 * std::numbers::pi_v<float> * collar, 0.5f) << collar;
    }
}
} // namespace
