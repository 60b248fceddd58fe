/*
 * Simulates cuts on small stocks, renders them, and checks the triangles and lines that come out
 * against geometry worked out by hand or against a second picture. A test sets up a MillingHost,
 * gives its engine a tool and cuts, and lets the engine render into a Renderer, which holds the
 * picture for measuring. A cut uses the tool that was set last, so the order of these calls
 * matters. RenderedSurfaces run once for each mode they are given as a parameter, RenderedBoards
 * ask for QDV_FM_DEXELBLOCK, and RenderedHeightFields name no mode.
 */
#include "tests/api/pictures/PictureTesting.h"
#include "tests/foundation/streams/StreamTesting.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <ranges>
#include <set>
#include <tuple>
#include <utility>

namespace
{
/// Also where its length is a multiple of that of the patches in which surfaces are made.
TEST_P(RenderedSurfaces, ShowAllOfTheTop)
{
    for (const float length : {80.0f, 82.0f, 100.0f})
    {
        const MillingHost host({0, 0, 0}, {length, 40, 10}, 0.25f, GetParam());
        Renderer renderer;
        host.engine->Render(&renderer);
        float area = 0;
        // A triangle counts where even its lowest corner is at 10, the height of the stock, so
        // walls that merely touch the top edge add nothing. Half the length of the cross product
        // is its area.
        for (const auto& [group, triangles] : renderer.triangles)
            for (const auto& [a, b, c] : triangles | std::views::transform(&qdvRenderTriangle::positions))
                area += std::min({a.z, b.z, c.z}) == 10 ? Length(Cross(b - a, c - a)) / 2 : 0;
        // If a strip of one nail distance were missing along the short side, 0.25 * 40 = 10 would
        // be lacking, ten times the tolerance.
        EXPECT_NEAR(area, length * 40, 1);
    }
}

/// As castings are, and parts that are turned over. The cuts are less deep or less wide than the nails are apart.
TEST_P(RenderedSurfaces, HaveTheSameEdgesWhetherTheStockCameAsABoxOrAsAMesh)
{
    using Point = MillingHost::Point;
    // Indexed by isMesh: the box comes first, the mesh second.
    std::array<Renderer, 2> renderers;
    for (const bool isMesh : {false, true})
    {
        const MillingHost host({0, 0, 0}, {40, 30, 10}, 0.5f, GetParam());
        // The mesh is taken from the uncut box itself, so both stocks have the same shape before
        // the first cut.
        if (isMesh)
            host.engine->SetMesh(host.engine->GetMesh(nullptr, 0, false), -1, {}, {});
        // At a height of 9.7 this mill goes 0.3 deep into the stock, less than the 0.5 between
        // nails.
        host.engine->SetTool(MillingHost::MakeEndMill(6, 20), 1);
        host.engine->Cut(host.At(8, 20, 9.7f), host.At(18, 24, 9.7f));
        host.engine->CircularSweepCut(host.At(36, 16, 9.7f), 360, {30, 16, 9.7f}, {0, 0, 1}, 0, 0);
        // Its groove is at most 0.3 wide, so it can run between nails that are 0.5 apart.
        host.engine->SetTool(MillingHost::MakeBallMill(0.3), 2);
        host.engine->Cut(host.At(4, 4, 9.8f), host.At(22, 11, 9.8f));
        host.engine->Render(&renderers[isMesh]);
    }
    // Each axis is compared by itself, so that surplus edges along one can't make up for edges
    // lacking along the other.
    for (const Point& direction : {Point(1, 0, 0), Point(0, 1, 0)})
    {
        const auto measure = [&](const Renderer& renderer)
        { return renderer.MeasureLines(direction, [](const Point&) { return true; }); };
        EXPECT_NEAR(measure(renderers[true]), measure(renderers[false]), 2);
    }
}

/// A slot leaves less than a nail distance below it, beside where blocks of the picture join the cells of the bottom.
TEST(RenderedBoards, HaveNoTrianglesWithoutAnArea)
{
    MillingHost host({0, 0, 0}, {40, 40, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(10, 25), 0);
    // The tip is at -1, below the stock, so the slot goes right through and has an outline in the
    // bottom too. With its radius of 5 the mill just reaches the side at x = 0 and passes the one
    // at y = 40.
    host.engine->Cut(host.At(35, 36, -1), host.At(5, 22, -1));
    Renderer renderer;
    host.engine->Render(&renderer);
    for (const auto& [a, b, c] : renderer.triangles | std::views::values | std::views::join |
                                     std::views::transform(&qdvRenderTriangle::positions))
        EXPECT_TRUE(a != b && b != c && c != a) << a.x << ' ' << a.y << ' ' << a.z;
}

/// On one side the floor of a leaning seat meets a slope. Beside there its wall hangs over, and ends just before a
/// nail.
TEST(RenderedBoards, HaveNoThornsWhereLeaningSeatsEndInASlope)
{
    using Point = MillingHost::Point;
    constexpr float kRadius = 2.2f;
    const Point slope = Normalized(Point{0, -0.6f, 0.8f});
    const Point axis = Normalized(Point{0.54f, -0.47f, 0.7f});
    // The way points from the tip up along the shank: the mill starts 20 out and moves down its
    // own axis, so it leaves a straight bore that ends at the tip.
    const auto plunge = [](MillingHost& host, const Point& tip, const Point& way)
    {
        const auto turn = MATH::Quaternion<float>::FromDirection(way);
        host.engine->Cut({tip + way * 20, turn}, {tip, turn});
    };
    // These are fractions of the precision of 0.17, such as 0.6 * 0.17 = 0.102 and 0.4 * 0.17 =
    // 0.068, so that the seat ends at other places between the nails each time.
    for (const Point& aside : {Point{0.102f, 0, 0}, {0, 0.068f, 0}, {0.051f, 0.119f, 0}, {0.051f, 0.136f, 0}})
    {
        MillingHost host({-6, -6, -6}, {6, 6, 6}, 0.17f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(30, 40), 0);
        // The corners of the stock are 10.4 from its middle and the mill has a radius of 15, so
        // this takes away everything above the plane through the origin and leaves one flat slope.
        plunge(host, {0, 0, 0}, slope);
        host.engine->SetTool(host.MakeEndMill(2 * kRadius, 40), 1);
        // The axis leans by about 33 degrees from the normal of the slope, so the floor of the
        // seat rises by 2.2 * 0.54 = 1.19 from its middle to its highest side. That is more than
        // the depth of 0.66, which is why the floor runs out into the slope there.
        const Point tip = aside - slope * 0.66f;
        plunge(host, tip, axis);
        Renderer renderer;
        host.engine->Render(&renderer);
        // A point on the rim lies on the wall of the bore, where its distance from the axis is the
        // radius, or on the floor, where it is level with the tip. The larger of both differences
        // is therefore zero on the swept shape. Lines count if they start in the plane of the
        // slope and near the tip, which leaves out the borders of the stock.
        float farthest = 0; // of its rim, from what the mill has swept
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
            if (const Point way = Point(line.start) - tip;
                std::abs(Dot(Point(line.start), slope)) < 0.01f && Length(way) < 2 * kRadius)
                farthest = std::max(farthest, std::abs(std::max(Length(Cross(way, axis)) - kRadius, -Dot(way, axis))));
        // Zero would mean that no line of the rim was found, and the next check would pass without
        // having tested anything.
        EXPECT_GT(farthest, 0);
        EXPECT_LT(farthest, 0.1f) << aside.x << " " << aside.y;
    }
}

/// One row may be passed by a nail, and the next one by another, where they look the same way: that is no step.
TEST(RenderedBoards, HaveNoSliversBetweenRowsInARoundHollow)
{
    MillingHost host({0, 0, 0}, {84, 84, 30}, 0.2933f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MakeBallMill(3), 0);
    host.engine->Cut(host.At(53.0073f, 37.3539f, 17.7763f), host.At(52.4416f, 36.7882f, 17.4981f));
    host.engine->Cut(host.At(51.817f, 36.6586f, 17.5988f), host.At(52.3827f, 37.2243f, 17.8757f));
    host.engine->Cut(host.At(52.3827f, 37.2243f, 17.8757f), host.At(52.7598f, 37.6014f, 18.057f));
    Renderer renderer;
    host.engine->Render(&renderer);
    // The limits in height keep out the edges of the stock itself, at 0 and 30.
    const auto isInside = [](const auto& place) { return std::abs(place.x - 52) < 2 && place.z > 15 && place.z < 29; };
    EXPECT_EQ(renderer.MeasureLines({0, 1, 0}, isInside), 0);
}

/// Below the bevel of its head, the nails across a stock miss the cylinder that an insert has left, and meet its fillet
/// or a flat instead.
TEST(RenderedBoards, HaveACircleAroundTheStocksEndBelowABevel)
{
    constexpr float kRadius = 16;
    constexpr float kNose = 0.4f;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)};
    // Both turning moves keep this one orientation, and just the position in the XZ plane changes.
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.24f, VerifierUtil::QDV_FM_DEXELBLOCK);
    // Replaces the unit box that the host was made with.
    host.engine->SetStockCylinder(6, 18.2f, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, kNose, 6.35, 55.0), 0);
    // The positions are those of the centre of the nose, hence kNose is added to the radius. The
    // first move makes the bevel, the second the cylinder. They meet at z = -0.028, just below the
    // end of the stock at 0, where the fillet has a radius of 16.4 - sqrt(0.4² - 0.028²), or about
    // 16.001. So the circle is there, though the cylinder itself begins below the stock.
    host.engine->Cut(at(kRadius + kNose + 4.4f, 2.572f), at(kRadius + kNose, -0.028f));
    host.engine->Cut(at(kRadius + kNose, -0.028f), at(kRadius + kNose, -2));
    host.engine->SetTool(host.MakeEndMill(16, 40), 1);
    // The flank of this mill passes at y = 24 - 8 = 16. It cuts a flat into the bevelled head and
    // just touches the circle.
    host.engine->Cut(host.At(-20, kRadius + 8, -1), host.At(20, kRadius + 8, -1));
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    // With both ends below 0.05, a line belongs to the rim at the stock's end. Being near the
    // radius is not enough: the sum of the lengths also shows gaps and lines that are drawn twice.
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (std::max(line.start.z, line.end.z) < 0.05f)
        {
            length += Length(line.end - line.start);
            EXPECT_NEAR(std::hypot(line.start.x, line.start.y), kRadius, 0.02f);
        }
    EXPECT_NEAR(length, 2 * std::numbers::pi_v<float> * kRadius, 0.5f);
}

/// A ball mill that just reaches the side leaves next to nothing there between its passes.
TEST(RenderedBoards, HaveNoSliversWherePassesReachTheSide)
{
    for (const float precision : {0.25f, 0.4f, 1.0f})
    {
        SCOPED_TRACE(precision);
        MillingHost host({0, 0, 0}, {20, 40, 20}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeBallMill(8), 0);
        // The passes end at x = 16, so a radius of 4 reaches the side at 20 exactly. Halfway
        // between two passes, 0.4 from each, the mill gets to 16 + sqrt(16 - 0.16) = 19.98, which
        // leaves slivers 0.02 thick.
        for (float y = -4; y <= 44; y += 0.8f)
            host.engine->Cut(host.At(-5, y, 5), host.At(16, y, 5));
        Renderer renderer;
        host.engine->Render(&renderer);
        float highest = 0;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
                for (const auto& place : triangle.positions)
                    highest = std::max(highest, place.z);
        // The ball's centre is 4 above its tip at 5, and at that height it touches the side.
        // Slivers that were shown would stand up to the stock's top at 20.
        EXPECT_NEAR(highest, 9, precision);
    }
}

/// Both edges of such a terrace often pass the same cell of the grid.
TEST(RenderedBoards, HaveRoundTerracesHardlyWiderThanTheNailsDistance)
{
    MillingHost host({0, 0, 0}, {40, 40, 12}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetDrawMode(VerifierUtil::WDM_SOLID);
    host.engine->SetTool(host.MakeEndMill(8, 40), 0);
    float length = 0;
    for (int i = 0; i < 5; ++i)
    {
        // Each round is 1 deeper and 0.6 narrower than the one before, which leaves terraces 0.6
        // wide where nails are 0.5 apart. The outer walls have radii from 16 down to 13.6.
        const float radius = 12 - 0.6f * static_cast<float>(i);
        MillCircle(host, 20.3f, 20.1f, 11 - static_cast<float>(i), radius);
        length += 2 * 4 * (radius + 4); // rim and foot of the wall, there and back
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    // Takes in radii from 13.3 to 16.3, and so the outer walls, but not the inner ones around the
    // post in the middle, which are at 8 or less.
    const auto isOnTerrace = [](const auto& p)
    { return std::abs(std::hypot(p.x - 20.3f, p.y - 20.1f) - 14.8f) < 1.5f; };
    EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isOnTerrace), length, 0.01f * length);
}

/// Some nails meet it, others miss it.
TEST(RenderedBoards, ShowARebateThatIsNarrowerThanTheNailsDistance)
{
    constexpr float kTop = 6;
    for (const auto& [angle, width] : {std::pair(0.1f, 0.2f), {0.1f, 0.33f}, {0.6f, 0.2f}, {0.6f, 0.33f}})
    {
        SCOPED_TRACE(testing::Message() << angle << ' ' << width);
        MillingHost host({-12, -12, 0}, {12, 12, kTop}, 0.35f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(6, 20), 0);
        const MillingHost::Point along{std::cos(angle), std::sin(angle), 0};
        const MillingHost::Point across{-along.y, along.x, 0};
        // The mill's radius of 3 is taken off to get from the wall to its path. The first cut
        // leaves a wall at 4.2, for a width of 0.2, and is 0.28 deep; the second goes down to 2
        // with its wall at 4. What remains between them is the rebate. On the other side the
        // second cut reaches farther, to -2, so there is none.
        for (const auto& [wall, height] : {std::pair(4 + width, kTop - 0.28f), {4.0f, 2.0f}})
        {
            const MillingHost::Point middle = across * (wall - 3) + MillingHost::Point{0, 0, height};
            host.engine->Cut({middle - along * 30.0f, {}}, {middle + along * 30.0f, {}});
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer, 0.06);
    }
}

/// Where two cuts meet, single nails end in the flank of the mill, which hardly touched them.
TEST_P(RenderedSurfaces, HaveNoSpecksWhereALeaningMillTurns)
{
    MillingHost host({0, 0, 0}, {80, 80, 20}, 0.5f, GetParam());
    host.engine->SetTool(host.MakeEndMill(16, 60), 0);
    // The lean is applied before the turn, so the mill leans the same way relative to its path all
    // along the arc.
    const auto getPlace = [](float degrees)
    {
        const auto turn = MATH::Quaternion<float>::FromAxisAngle(degrees, {0, 0, 1});
        const auto lean = MATH::Quaternion<float>::FromAxisAngle(-20, {0, 1, 0});
        return MillingHost::Frame{turn.Rotate({38, 0, 12}), turn * lean};
    };
    for (float degrees = 0; degrees < 90; degrees += 5)
        host.engine->Cut(getPlace(degrees), getPlace(degrees + 5));
    Renderer renderer;
    host.engine->Render(&renderer);
    // The slot is 8 wide to each side of the arc, so 5 stays clear of its walls. Keeping 10 from
    // both axes leaves out its ends at the sides of the stock.
    const auto isGround = [](const auto& p)
    { return std::abs(std::hypot(p.x, p.y) - 38) < 5 && std::min(p.x, p.y) > 10; };
    // One edge along the whole of this arc would already measure about 27 along each axis.
    EXPECT_LT(renderer.MeasureLines({1, 0, 0}, isGround) + renderer.MeasureLines({0, 1, 0}, isGround), 4);
}

// Slots that were in the stock when it was saved keep the color of the mesh after loading, while a
// slot that is cut afterwards gets another one.
TEST_P(RenderedSurfaces, DontShowMovesThatCameWithALoadedStock)
{
    const TemporaryFolder folder;
    const misc::qdstring file(folder.File("stock.qdst"));
    MillingHost first({0, 0, 0}, {80, 40, 20}, 1, GetParam());
    first.engine->SetTool(MillingHost::MakeEndMill(4, 40), 3);
    first.engine->Cut(first.At(-5, 20, 12), first.At(85, 20, 12));
    first.engine->SaveStock(file, nullptr);

    // This stock is much smaller than the saved one. The cut at x = 40 meets material because
    // loading has replaced it.
    MillingHost host({0, 0, 0}, {10, 10, 10}, 1, GetParam());
    // Pure blue marks what counts as uncut, and is recognized by it below.
    host.engine->SetMeshColor(0, 0, 1, 1);
    host.engine->LoadStock(file, nullptr);
    host.engine->SetTool(MillingHost::MakeEndMill(4, 40), 4);
    host.engine->Cut(host.At(40, -5, 12), host.At(40, 45, 12));
    Renderer renderer;
    host.engine->Render(&renderer);
    std::set<bool> looksUncut[2]; // the old slot and the new one
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
        {
            const auto middle = (triangle.positions[0] + triangle.positions[1] + triangle.positions[2]) / 3;
            const bool isFloor = std::ranges::all_of(
                triangle.positions, [](const MillingHost::Point& corner) { return std::abs(corner.z - 12) < 0.1f; });
            // The old slot runs along X at y = 20, the new one along Y at x = 40. Floor left of 30
            // can belong just to the old one, and farther right, floor more than 10 from y = 20
            // just to the new one. Around the crossing nothing is judged.
            if (isFloor && (middle.x < 30 || std::abs(middle.y - 20) > 10))
                looksUncut[middle.x > 30].insert(triangle.colors[0].blue > 0.99f && triangle.colors[0].red < 0.01f);
        }
    // Comparing whole sets also fails if no floor was found, or if a slot has both looks.
    EXPECT_EQ(looksUncut[0], std::set{true});
    EXPECT_EQ(looksUncut[1], std::set{false});
}

/// Of a picture that is made anew, each with its normal, as far as they lie to the right.
std::multiset<std::array<float, 6>> DrawCorners(const MillingHost& host, float left = -1)
{
    Renderer renderer;
    // Without this, the picture could keep parts from an earlier one, and the comparison would not
    // be of pictures made from scratch.
    host.engine->ForceRedraw();
    host.engine->Render(&renderer);
    // The order in which triangles arrive makes no difference here, but how often a corner occurs
    // does.
    std::multiset<std::array<float, 6>> corners;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (const int i : {0, 1, 2})
            if (const auto& [place, normal] = std::tie(triangle.positions[i], triangle.normals[i]); place.x > left)
                corners.insert({place.x, place.y, place.z, normal.x, normal.y, normal.z});
    return corners;
}

/// Before anything is cut, and when a mill has taken less than a nail's distance all around.
TEST(RenderedHeightFields, StayTheSameWhereABallMillOnlyTouchesTheTop)
{
    const MillingHost host({0, 0, 0}, {24, 20, 10});
    host.engine->SetTool(MakeBallMill(2), 0);
    host.engine->Cut(host.At(25, 12, 7), host.At(-2.5f, 8, 7));
    const auto before = DrawCorners(host);
    // The tip moves at the height of the top, so the ball touches it without going in.
    host.engine->Cut(host.At(15, 14, 10), host.At(24, 1.5f, 10));
    EXPECT_EQ(DrawCorners(host), before);
}

/// Nails along X lead from one to the other.
TEST(RenderedBoards, StayTheSameFarFromACut)
{
    const MillingHost host({0, 0, 0}, {50, 40, 12}, 0.49f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(7, 30), 3);
    host.engine->Cut(host.At(12, 6, 10), host.At(32, 14, 10));
    host.engine->Cut(host.At(12, 7, 10), host.At(28, 22, 10));
    host.engine->SetTool(host.MakeEndMill(8, 30), 2);
    host.engine->Cut(host.At(47, 4, 10), host.At(53.2f, 16, 10));
    host.engine->Cut(host.At(47, 5, 10), host.At(35, 14, 10));
    host.engine->SetTool(host.MakeBallMill(8.7), 3);
    host.engine->Cut(host.At(37.1f, 17, 10), host.At(77, 12.2f, 10.01f));
    host.engine->SetTool(host.MakeBallMill(28), 0);
    host.engine->Cut(host.At(8, 13, 10), host.At(24, 25, 10));
    const auto before = DrawCorners(host, 30);
    host.engine->SetTool(host.MakeBallMill(10.43), 1);
    // This mill has a radius of 5.2 and starts at x = 7.5, so it reaches no farther than 12.7.
    // Corners beyond 30 must be equal to the last digit.
    host.engine->Cut(host.At(7.5f, 16.9f, 9.95f), host.At(-19, 19.6f, 10));
    EXPECT_EQ(DrawCorners(host, 30), before);
}

// The rims follow the true circle rather than the steps of the grid, for an untouched cylinder and
// for one that was milled down by less than the nail distance.
TEST(RenderedHeightFields, AreAsRoundAsTheirStock)
{
    for (const float depth : {0.0f, 0.3f})
    {
        SCOPED_TRACE(depth);
        MillingHost host;
        host.engine->SetPrecision(1);
        host.engine->SetStockCylinder(30, 70, {5, 3, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(host.MakeEndMill(10, 40), 0);
        // A mill with a radius of 5 on a circle of 75 - depth leaves a radius of 70 - depth, and
        // its tip at -1 trims the side over the full height.
        if (depth > 0)
            MillCircle(host, 5, 3, -1, 75 - depth);
        Renderer renderer;
        host.engine->Render(&renderer);
        float length = 0;
        for (const auto& [group, lines] : renderer.lines)
            for (const qdvRenderLine& line : lines)
            {
                EXPECT_NEAR(std::hypot(line.start.x - 5, line.start.y - 3), 70 - depth, 0.03f);
                length += Length(line.end - line.start);
            }
        EXPECT_NEAR(length, 4 * std::numbers::pi * (70 - depth), 5) << "at the top and at the bottom";
    }
}

/// Their walls are as long as hundreds of nails are apart.
TEST(RenderedHeightFields, HaveFewTrianglesInStraightSlots)
{
    // One slot runs along the nails' rows, the other slightly across them.
    for (const float aside : {0.0f, 7.0f})
    {
        MillingHost host({0, 0, 0}, {200, 60, 20}, 0.5f);
        host.engine->SetTool(host.MakeEndMill(10, 40), 0);
        host.engine->Cut(host.At(-10, 25, 12), host.At(210, 25 + aside, 12));
        Renderer renderer;
        host.engine->Render(&renderer);
        std::size_t count = 0;
        for (const auto& [group, all] : renderer.triangles)
            count += all.size();
        // Two triangles for each square of the grid would make 400 * 120 * 2 = 96000.
        EXPECT_LT(count, 2500u) << aside;
        EXPECT_EQ(renderer.CountBadEdges(), 0u) << aside;
        // The slanted slot rises by 7 over the 220 of its path, thus by 6.4 over the stock's 200,
        // which makes its floor 200.1 long and 10 wide.
        EXPECT_NEAR(renderer.MeasureFloor(12, 0, 200), 10 * std::hypot(200.0f, aside / 220 * 200), 2) << aside;
        ExpectToShowTheStock(host, renderer);
    }
}

/// Also where no nail stands on it.
TEST(RenderedHeightFields, HaveWholeStepsNarrowerThanTheNailsDistance)
{
    constexpr float kWidth = 0.3f;
    const float slope = std::tan(std::numbers::pi_v<float> / 12);
    for (const bool isRound : {false, true})
    {
        MillingHost host({0, 0, 0}, {60, 40, 10}, 0.5f);
        if (isRound)
            host.engine->SetStockCylinder(10, 40, {30, 20, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(MillingHost::MakeEndMill(10, 60), 0);
        // The slots run at 15 degrees to X. Moving the second by 0.3 * hypot(1, slope) = 0.31
        // along Y puts its wall 0.3 farther out, measured square to it. As it is less deep, a step
        // of that width remains at a height of 5.
        for (const auto& [y, z] : {std::pair(15.0f, 2.0f), {15 + kWidth * std::hypot(1.0f, slope), 5.0f}})
            host.engine->Cut(host.At(-10, y - 40 * slope, z), host.At(70, y + 40 * slope, z));
        Renderer renderer;
        host.engine->Render(&renderer);
        // The extent along Y times that along X gives the area of the slanted strip: 0.31 * 30 =
        // 9.3.
        EXPECT_NEAR(renderer.MeasureFloor(5, 15, 45), 30 * kWidth * std::hypot(1.0f, slope), 0.5f) << isRound;
    }
}

/// They run between the nails, and no nail knows of them, or one or two do.
TEST(RenderedHeightFields, HaveWholeCutsAsNarrowAsTheNailsDistance)
{
    struct Cut
    {
        double width;
        MillingHost::Point from;
        MillingHost::Point to;
    };
    constexpr float kDepth = 1;
    MillingHost host({-0.3f, -300, 0}, {80, 30, 5}, 1); // nails stand a little closer along one axis
    Renderer renderer;
    host.engine->Render(&renderer);
    // The volume of the uncut stock, from which the first cut is subtracted.
    double last = 80.3 * 330 * 5;
    for (const auto& [width, from, to] : {Cut{0.9, {5, 10.5f, 4}, {70, 10.5f, 4}}, {0.5, {5, 14.2f, 4}, {30, 16.9f, 4}},
             {0.3, {40.6f, 20, 4}, {40.4f, 25, 4}}, {0.6, {50.5f, 20.5f, 6}, {50.5f, 20.5f, 4}},
             {1.3, {60.2f, 20.3f, 6}, {60.2f, 20.3f, 4}}, {1.3, {61.3f, 21.4f, 6}, {61.3f, 21.4f, 4}}})
    {
        SCOPED_TRACE(width);
        host.engine->SetTool(MillingHost::MakeEndMill(width, 20), 0);
        host.engine->Cut({from, {}}, {to, {}});
        // The cuts add up in one stock, and one renderer receives every picture, so the surface
        // must stay whole from each change to the next.
        host.engine->Render(&renderer);
        double volume = 0;
        // Adds up the signed volumes of the tetrahedra between the origin and each triangle. That
        // gives the volume of the body as long as the surface is closed and its triangles are
        // wound alike.
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        {
            const auto& [a, b, c] = triangle.positions;
            volume += Dot(a, Cross(b, c)) / 6;
        }
        const auto radius = static_cast<float>(width / 2);
        // Seen from above, a cut is a rectangle with half a circle at each end: for the first one
        // 0.9 * 65 + 0.64 = 59.1. A plunge has no length, which leaves the circle.
        const float area =
            2 * radius * std::hypot(to.x - from.x, to.y - from.y) + std::numbers::pi_v<float> * radius * radius;
        // The exchange hands back the volume before this cut and stores the new one for the next
        // round.
        EXPECT_NEAR(std::exchange(last, volume) - volume, area * kDepth, 0.05f * area * kDepth);
        EXPECT_EQ(renderer.CountBadEdges(), 0);
        // The mesh that the engine exports must agree with the picture it draws.
        EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), volume, 0.2f);
    }
}
} // namespace
