/*
 * Checks the triangle meshes that the engine makes of milled stocks, against shapes known from
 * geometry: volumes, numbers of pieces and tunnels, and distances of corners from planes,
 * cylinders and swept balls. A test sets up a stock, sets a tool before it cuts, and then takes
 * the mesh with GetMesh; the choice of widths, depths and angles puts walls, steps and tips
 * between the nails, where the mesh has to work out what no nail has met. The last tests use
 * Display to abort a mesh and to follow its progress. Debug settings are shared by the whole
 * program, so tests that change them set them back.
 */
#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "qdVerifierGeom/PointDistances.h"
#include "settings/qdDebugSettings.h"
#include "tests/api/MillingHost.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/drills/qdDrill.h"
#include "tools/mills/qdChamferMill.h"

#include <limits>
#include <map>
#include <numbers>
#include <random>
#include <tuple>

/// Meshes of stocks with three boards of nails.
namespace
{
using cadcam::Topology;

// The nails are 0.5 apart, which is the measure for what counts as thin in the tests that use this
// host.
class ExtendedHost : public MillingHost
{
public:
    explicit ExtendedHost(const Point& size) : MillingHost({0, 0, 0}, size, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK) {}

    // Sets a new tool for each call and holds one orientation from start to end. The places are
    // those of the tool's tip.
    void Cut(double diameter, const Point& from, const Point& to, const MATH::Quaternion<float>& orientation = {})
    {
        engine->SetTool(MakeEndMill(diameter, 80), 0);
        engine->Cut({from, orientation}, {to, orientation});
    }
};

// Turns by angle about an axis in the xy plane, with the real part first and half the angle as
// quaternions need it. With direction 0 the axis is x, so an upright tool then points along (0,
// -sin(angle), cos(angle)); a quarter turn lays it along -y.
MATH::Quaternion<float> Lean(float angle, float direction)
{
    const float sine = std::sin(angle / 2);
    return {std::cos(angle / 2), sine * std::cos(direction), sine * std::sin(direction), 0};
}

TEST(ExtendedMesh, HasTheTunnelsOfCrossedHoles)
{
    ExtendedHost host({60, 60, 40});
    constexpr float kQuarterTurn = 1.57079633f;
    host.Cut(10, {30.1f, -5, 20.1f}, {30.1f, 65, 20.1f}, Lean(kQuarterTurn, 0));
    host.Cut(10, {30.1f, 30.2f, 45}, {30.1f, 30.2f, -5});
    VerifierUtil::RenderOptions options;
    options.ReduceTVertices = true;
    host.engine->SetRenderOptions(options);
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    // Two tunnels that cross have four openings and make a surface of genus 3, hence 2 - 2 * 3 =
    // -4. Tunnels that missed each other would give -2.
    EXPECT_EQ(cadcam::GetTopology(GetCorners(*mesh)), (Topology{.pieces = 1, .eulerNumber = -4}));
    // 144000 less the holes of 4712.4 and 3141.6, plus their common part 16 / 3 * 5^3 = 666.7,
    // which is in both.
    EXPECT_NEAR(cadcam::GetVolume(*mesh), 136812.7, 50);
}

TEST(ExtendedMesh, KeepsWallsAndSlotsThatAreThinnerThanACell)
{
    const Topology solid{.pieces = 1, .eulerNumber = 2};
    for (const float width : {0.05f, 0.2f, 0.45f, 0.55f, 1.2f})
    {
        SCOPED_TRACE(width);
        ExtendedHost walled({20, 30, 12});
        walled.Cut(10, {-10, 10, 5}, {30, 10, 5});
        // The first slot ends at y = 15 and the second starts at 15 + width, so the wall between
        // them is as thick as width. The slots take 20 * 10 * 7 = 1400 each, whatever the width.
        walled.Cut(10, {-10, 20 + width, 5}, {30, 20 + width, 5});
        const auto wall = walled.engine->GetMesh(nullptr, 0, false);
        EXPECT_EQ(cadcam::GetTopology(GetCorners(*wall)), solid);
        EXPECT_NEAR(cadcam::GetVolume(*wall), 7200 - 2 * 20 * 10 * 7, 10);

        ExtendedHost slotted({20, 30, 12});
        // The slot climbs 4 in y over 40 in x, which is 2 within the stock, so it runs askew to
        // the nails and is hypot(20, 2) = 20.1 long. At a width of 1.2 it takes about 169. The
        // Euler number 2 demands that it is a plain groove without bridges.
        slotted.Cut(width, {-10, 10, 5}, {30, 14, 5});
        const auto slot = slotted.engine->GetMesh(nullptr, 0, false);
        EXPECT_EQ(cadcam::GetTopology(GetCorners(*slot)), solid);
        EXPECT_NEAR(cadcam::GetVolume(*slot), 7200 - width * std::hypot(20, 2) * 7, 10);
    }
}

/// The ends of all edges where the surface turns by more than 45 degrees.
std::vector<MillingHost::Point> FindSharpPoints(const cadcam::FloatMesh& mesh)
{
    // Holds for each edge the normal of the first triangle that has it. The next triangle with the
    // same edge is compared with that one.
    std::map<std::pair<std::uint32_t, std::uint32_t>, MillingHost::Point> normals;
    std::vector<MillingHost::Point> points;
    for (const auto& triangle : mesh.GetTriangles())
        for (int i = 0; i < 3; ++i)
        {
            // Neighbours run through their common edge in opposite directions, so the indices are
            // sorted to give one key. The form of minmax that takes a list returns copies; the one
            // with two arguments would return references.
            const auto [low, high] = std::minmax({triangle.vertexIndices[i], triangle.vertexIndices[(i + 1) % 3]});
            const auto [other, isFirst] = normals.try_emplace({low, high}, Normalized(triangle.normal));
            // 0.7 is about the cosine of 45 degrees. Both ends are added for each sharp edge, so a
            // point can appear several times.
            if (!isFirst && Dot(other->second, Normalized(triangle.normal)) < 0.7f)
                points.insert(points.end(), {mesh.GetPoints()[low], mesh.GetPoints()[high]});
        }
    return points;
}

TEST(ExtendedMesh, KeepsTheEdgesOfSlotsStraight)
{
    using Point = MillingHost::Point;
    for (const float angle : {0.0f, 0.2f, 0.5f})
        for (const Point& tip : {Point(-20, 15.3f, 10.2f), Point(-20, 15, 10)}) // the second one between grid planes
        {
            SCOPED_TRACE(testing::Message() << "angle " << angle << ", height " << tip.z);
            ExtendedHost host({30, 30, 20});
            host.Cut(10, tip, tip + Point{70, 0, 0}, Lean(angle, 0));
            const auto mesh = host.engine->GetMesh(nullptr, 0, false);

            // The directions of the leaning tool: up along its axis, side across it. The slot's
            // floor goes through the tip, and its walls lie 5 to either side, the radius of the
            // mill. At angle 0 and y = 15.3 they are at y = 10.3 and 20.3.
            const Point up{0, -std::sin(angle), std::cos(angle)};
            const Point side{0, std::cos(angle), std::sin(angle)};
            const std::pair<Point, float> planes[] = {{{1, 0, 0}, 0}, {{1, 0, 0}, 30}, {{0, 1, 0}, 0}, {{0, 1, 0}, 30},
                {{0, 0, 1}, 0}, {{0, 0, 1}, 20}, {up, Dot(up, tip)}, {side, Dot(side, tip) - 5},
                {side, Dot(side, tip) + 5}};
            const auto sharpPoints = FindSharpPoints(*mesh);
            // Makes sure that there is something to check, as a mesh without sharp edges would
            // pass the loop.
            EXPECT_GT(sharpPoints.size(), 30u);
            for (const Point& point : sharpPoints)
                EXPECT_GE(std::ranges::count_if(planes, [&](const auto& plane)
                              { return std::abs(Dot(plane.first, point) - plane.second) < 0.002f; }),
                    2);
        }
}

/// Surfaces that nearly agree may meet far away: in round holes, and above all where upright nails only tell roughly
/// how the walls look.
TEST(ExtendedMesh, HasNoCornersBesideLeaningHoles)
{
    using Point = MillingHost::Point;
    struct Hole
    {
        float radius;
        Point tip;
        Point axis;
        VerifierUtil::WorkpieceRepresentations model = VerifierUtil::QDV_FM_EXTFIELD;
        // How far a corner of the mesh may lie from the nearest true surface. Stocks with three
        // boards are held to about half as much.
        float stray = 0.75f;
    };
    constexpr auto kBoards = VerifierUtil::QDV_FM_DEXELBLOCK;
    for (const auto& [radius, tip, axis, model, stray] :
        {Hole{3, {13, 2, 8}, {3, 2, 3}}, {3, {4, 2, 4}, {2, -3, 1}}, {2.5f, {11, 12, 7}, {3, -1, 1}},
            {2.5f, {3, 7, 13}, {2, -3, 0}}, {2, {12, 14, 3}, {2, 3, 2}}, {1, {3, 8, 9}, {3, 1, 0}},
            {1, {2, 4, 10}, {3, -2, 1}, kBoards, 0.35f}, {1, {10, 11, 5}, {2, 1, 3}, kBoards, 0.35f},
            {1, {2, 3, 14}, {3, -3, 1}, kBoards, 0.35f}, {1, {5, 13, 9}, {2, 1, 1}, kBoards, 0.35f}})
    {
        const MillingHost host({0, 0, 0}, {16, 16, 16}, 1, model);
        host.engine->SetTool(host.MakeBallMill(2 * radius), 0);
        const Point up = Normalized(axis);
        const auto lean = MATH::Quaternion<float>::FromDirection(up);
        host.engine->Cut({tip + up * 30, lean}, {tip, lean});
        const auto mesh = host.engine->GetMesh(nullptr, 0, false);
        for (const Point& place : mesh->GetPoints())
        {
            // Counted from the centre of the ball, which lies one radius above the tip.
            const Point way = place - tip - up * radius;
            // Distance from the hole's surface. Above the centre the part along the axis is taken
            // off, which leaves the distance from a cylinder; below it max() gives 0 and the ball
            // remains. With radius 3, a place 3 aside and 5 up gives |3 - 3| = 0, and so does one
            // 3 below the centre.
            const float toHole = std::abs(Length(way - up * std::max(Dot(way, up), 0.0f)) - radius);
            const float toSide = std::min(
                std::ranges::min({place.x, place.y, place.z}), 16 - std::ranges::max({place.x, place.y, place.z}));
            // A corner may belong to the hole or to a side of the block, so the nearer of the two
            // counts.
            EXPECT_LT(std::min(toHole, toSide), stray) << place.x << " " << place.y << " " << place.z;
        }
    }
}

/// Only some of the upright nails meet such crests, so their ends stand for what is between these.
TEST(ExtendedMesh, KeepsTheVolumeOfThinCrestsBetweenUprightNails)
{
    constexpr float kSize = 40;
    constexpr float kTop = 12;
    constexpr float kFloor = 6;
    constexpr float kTool = 6;
    for (const auto& [width, angle] : {std::pair(0.5f, 0.26f), {0.8f, 0.52f}})
    {
        SCOPED_TRACE(testing::Message() << "width " << width << ", angle " << angle);
        const MillingHost host({0, 0, 0}, {kSize, kSize, kTop}, 1, VerifierUtil::QDV_FM_EXTFIELD);
        host.engine->SetTool(MillingHost::MakeEndMill(kTool, 40), 0);
        const MillingHost::Point way{std::cos(angle), std::sin(angle), 0};
        // Eleven slots, each one mill and one crest further. The half step puts them between -4.5
        // and 5.5 of these distances from the middle, at 6.5 each that is -29.25 to 35.75, which
        // with the mill's radius covers the half diagonal of 28.3 on both sides.
        for (int slot = -5; slot <= 5; ++slot)
        {
            const MillingHost::Point middle =
                MillingHost::Point{kSize / 2, kSize / 2, kFloor} +
                MillingHost::Point{-way.y, way.x, 0} * ((kTool + width) * (static_cast<float>(slot) + 0.5f));
            host.engine->Cut({middle - way * 60, {}}, {middle + way * 60, {}});
        }
        // All that stands above the floor, since the slab below it is 40 * 40 * 6 = 9600.
        const double crests = cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)) - kSize * kSize * kFloor;
        // The part of the area that the crests take: 0.5 / 6.5 = 0.077 for the first pair, so they
        // should hold about 738 of the 9600 above the floor.
        const double share = width / (kTool + width);
        EXPECT_NEAR(crests / (kSize * kSize * (kTop - kFloor) * share), 1, 0.1);
    }
}

TEST(ExtendedMesh, KnowsWhereStepsRunThatAreLowerThanTheNailsDistance)
{
    using Point = MillingHost::Point;
    for (const float depth : {0.1f, 0.2f, 0.4f})
    {
        ExtendedHost host({40, 30, 10});
        const Point from{-10, 8, 10 - depth};
        const Point to{50, 21, 10 - depth};
        host.Cut(6, from, to);
        const auto mesh = host.engine->GetMesh(nullptr, 0, false);
        const Point way = Normalized(to - from);
        const auto& places = mesh->GetPoints();
        double area = 0;
        for (const auto& triangle : mesh->GetTriangles())
        {
            const auto& [a, b, c] = triangle.vertexIndices;
            const Point place = (places[a] + places[b] + places[c]) / 3;
            // Points along the normal and is twice as long as the triangle is large, hence the
            // division by 2 where areas are added.
            const Point cross = Cross(places[b] - places[a], places[c] - places[a]);
            // Leaves the walls of the step: what lies low, what lies within 1 of the ends, and
            // what faces upwards by more than half is passed over.
            if (place.z < 9.5f || std::min(place.x, 40 - place.x) < 1 || cross.z > 0.5f * Length(cross))
                continue;
            // With a way of length 1 the cross product is the distance from the middle line of the
            // slot, and the walls stand one radius of the mill, 3, beside it.
            EXPECT_NEAR(Length(Cross(Point{place.x - from.x, place.y - from.y, 0}, way)), 3, 0.1) << depth;
            area += Length(cross) / 2;
        }
        // Two walls between x = 1 and 39, longer than 38 each as they run askew: about 77.8
        // together, so 7.8 of area at a depth of 0.1.
        const float length = 2 * 38 / way.x;
        EXPECT_NEAR(area, length * depth, 0.1 * length * depth);
    }
}

/// Its floor is narrower than the nails' distance, so some cells only know its sides, which would meet far below.
TEST(ExtendedMesh, HasNoGrooveDeeperThanItsTool)
{
    constexpr float kFloor = 8;
    ExtendedHost host({40, 30, 10});
    const auto holder = cadcam::MakeCylinderHolder(40, 30, cadcam::kMetric);
    // The tip is 0.4 wide and the nails are 0.5 apart, so the floor can slip between them.
    host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdChamferMill>(0.4, holder, 60.0, 5.0,
                             cadcam::MakeCylinderArbor(6, 5, cadcam::kMetric), 0.0, 30.0, 6.0,
                             cadcam::qdCornerRadiusType::None, cadcam::kMetric),
        0);
    host.engine->Cut({{-10, 8, kFloor}, {}}, {{50, 21, kFloor}, {}});
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    for (const auto& place : mesh->GetPoints())
        EXPECT_TRUE(place.z < 0.01f || place.z > kFloor - 0.02f || std::min(place.x, 40 - place.x) < 0.01f)
            << place.x << ' ' << place.y << ' ' << place.z;
}

/// The planes of their sides go on and meet far behind their ends.
TEST(ExtendedMesh, EndsWithSlitsBetweenNails)
{
    using Point = MillingHost::Point;
    struct Slit
    {
        double width;
        Point axis;
        Point way;
    };
    for (const auto& [width, axis, way] : {Slit{0.24, {0.82f, 0.09f, -0.57f}, {0.51f, 0.35f, 0.79f}},
             Slit{0.33, {0.8f, -0.56f, 0.22f}, {0.57f, 0.82f, 0}}})
    {
        ExtendedHost host({20, 20, 20});
        const Point end{10, 10, 10};
        // The tip lies 40 below the place where the slit ends, along the axis. The cube's half
        // diagonal is 17.3, so the tool of length 80 goes right through it.
        const Point tip = end - Normalized(axis) * 40.0f;
        host.Cut(width, tip - way * 30.0f, tip, MATH::Quaternion<float>::FromDirection(Normalized(axis)));
        // The part of the way that is square to the axis. Only this counts for how far the slit
        // reaches, as moving along its own axis doesn't take the tool forward.
        const Point across = Normalized(Cross(Cross(axis, way), axis));
        const auto mesh = host.engine->GetMesh(nullptr, 0, false);
        for (const Point& place : mesh->GetPoints())
        {
            const bool isInside =
                std::min({place.x, place.y, place.z, 20 - place.x, 20 - place.y, 20 - place.z}) > 0.01f;
            // The round tool reaches half its width past the end, and 0.35 more is allowed: 0.47
            // for the slit of 0.24. Corners on the cube's skin are left out, as those at its edges
            // lie further on without belonging to the slit.
            EXPECT_TRUE(!isInside || Dot(place - end, across) < width / 2 + 0.35) << width;
        }
    }
}

/// The passes leave low steps on the slope, which aren't walls.
TEST(ExtendedMesh, KeepsTheSidesOfFinishedPartsFlat)
{
    constexpr float kSide = 60;
    ExtendedHost host({kSide, 20, 20});
    host.engine->SetTool(MillingHost::MakeBallMill(6), 0);
    const auto getPlace = [](float x, float y) {
        return MillingHost::Frame{{x, y, 12 + 3 * std::sin(0.12f * x + 0.07f * y)}, {}};
    };
    // Passes 0.6 apart, made of short moves of 2 from x = 51 to 65, so the mill runs over the side
    // at 60. The tip follows a wave between 9 and 15 in height.
    for (float y = 0; y <= 20; y += 0.6f)
        for (float x = 51; x < 65; x += 2)
            host.engine->Cut(getPlace(x, y), getPlace(x + 2, y));
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    for (const auto& place : mesh->GetPoints())
        EXPECT_TRUE(place.x > kSide - 0.01f || place.x < kSide - 0.3f) << place.x << " at " << place.y;
}

/// The groove leaves a thin wedge, which the bar's wall ends between the nails.
TEST(ExtendedMesh, StaysInTheBarWhereAGrooveRunsOut)
{
    constexpr float kRadius = 20;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(20, kRadius, {0, 0, -20}, {0, 0, 1}, {}, {});
    host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDrill>(2, cadcam::MakeCylinderHolder(2, 1, cadcam::kMetric),
                             30, 30, cadcam::MakeCylinderArbor(2, 1, cadcam::kMetric), 60.0,
                             cadcam::qdDrill::Shoulder(2, 30, cadcam::kMetric), cadcam::kMetric),
        0);
    const auto lying = MATH::Quaternion<float>::FromDirection({1, 0, 0});
    // The drill lies along x with its tip at 17.3, so it goes 2.7 deep at y = 0. The bar's skin is
    // at that x where y is about 10, as 20^2 - 17.3^2 = 100.7, and there the groove runs out. It
    // also nears the end face at z = 0 on its way.
    host.engine->Cut({{17.3f, -15, -1.75f}, lying}, {{17.3f, 15, -0.25f}, lying});
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    for (const auto& place : mesh->GetPoints())
        EXPECT_LT(std::hypot(place.x, place.y), kRadius + 0.02f) << place.z;
}

/// Thin crests end at the bar's skin, which no nail may meet there.
TEST(ExtendedMesh, StaysInTheBarWhereMillsRunOut)
{
    struct Cut
    {
        float radius;
        double diameter;
        MillingHost::Point from;
        MillingHost::Point to;
    };
    for (const auto& [radius, diameter, from, to] :
        {Cut{6.5f, 2.5, {-0.5f, -2.5f, -4.5f}, {15, -4.5f, -4.5f}}, {6.5f, 6.5, {13.5f, -1.5f, -6}, {3, -4.5f, -6}},
            {9, 5, {17, -3, 7.5f}, {13.5f, 3, -7.5f}}, {9, 2.5, {21.5f, 7.5f, 8.5f}, {2, -2.5f, -2.5f}}})
    {
        const MillingHost host({0, 0, 0}, {1, 1, 1}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        // Replaces the small block of the constructor, whose size then no longer matters. The bar
        // lies along x, so the distance from its axis is told by y and z.
        host.engine->SetStockCylinder(20, radius, {0, 0, 0}, {1, 0, 0}, {}, {});
        host.engine->SetTool(host.MakeBallMill(diameter), 0);
        host.engine->Cut({from, {}}, {to, {}});
        const auto mesh = host.engine->GetMesh(nullptr, 0, false);
        for (const auto& place : mesh->GetPoints())
            EXPECT_LT(std::hypot(place.y, place.z), radius + 0.25f) << place.x << " " << place.y << " " << place.z;
    }
}

/// Nails meet a thin rod only once or twice across, mostly on both sides of a cell.
TEST(ExtendedMesh, HasThinRodsAsThickAsTheyAre)
{
    constexpr float kLength = 10;
    for (const float radius : {0.8f, 0.9f, 1.2f})
    {
        double volume = 0;
        // Directions askew to the grid, so that the boards meet each rod differently. The test
        // takes the mean of the six volumes, because a single rod can come out somewhat too thick
        // or too thin by where the nails happen to meet it.
        const std::array<MillingHost::Point, 6> axes{
            {{3, 2, 1}, {1, -2, 3}, {-2, 1, 2}, {5, 3, 4}, {-1, 4, 2}, {2, 3, -3}}};
        for (const auto& axis : axes)
        {
            const MillingHost host({0, 0, 0}, {1, 1, 1}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
            host.engine->SetStockCylinder(kLength, radius, {0, 0, 0}, Normalized(axis), {}, {});
            volume += cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)) / axes.size();
        }
        const double expected = std::numbers::pi * radius * radius * kLength;
        // 20.1 for the thinnest rod, whose diameter of 1.6 is hardly more than the distance of 1
        // between nails; the mean may be off by 1.
        EXPECT_NEAR(volume, expected, 0.05 * expected) << radius;
    }
}

/// A leaning mill leaves a tip at the corner, with no nail of the top around it.
TEST(ExtendedMesh, ShowsNoChunkAboveTheStockItCameFrom)
{
    const MillingHost host({0, 0, 0}, {30, 20, 10}, 0.8f, VerifierUtil::QDV_FM_DEXELBLOCK);
    // The last two points give the stock more room than it fills, up to z = 16. A tip that is
    // drawn too high isn't held back by the border and shows up in the bounding box.
    host.engine->SetStockCube({0, 0, 0}, {30, 20, 10}, {-6, -6, 0}, {36, 26, 16});
    host.engine->SetTool(host.MakeBallMill(7), 0);
    const auto leaning = MATH::Quaternion<float>::FromDirection({1, 1, 2});
    host.engine->Cut({{26.5f, 15.5f, 8.5f}, leaning}, {{27.5f, 5, 8.5f}, leaning});
    // Comes before GetChunkMesh, which takes a chunk by its number. The mesh of the chunk and that
    // of the whole stock are both checked for the tip.
    host.engine->MarkChunks();
    EXPECT_LT(host.engine->GetMesh(nullptr, 0, false)->GetBoundingBox().GetMaximum().z, 10.1f);
    EXPECT_LT(host.engine->GetChunkMesh(1, nullptr, 0)->GetBoundingBox().GetMaximum().z, 10.1f);
}

/// Beside the slot a film is left that is thinner than the nails' distance. Only nails far from it meet its top.
TEST(ExtendedMesh, StaysInTheBarWhoseFaceWasMilled)
{
    for (const auto& [x, aside] : {std::pair(0.5f, 0.0f), {1.5f, 0.0f}, {2.5f, 0.0f}, {0.5f, 2.5f}, {2.5f, 2.5f}})
    {
        const MillingHost host({0, 0, 0}, {1, 1, 1}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(16, 6.5f, {0, 0, 0}, {0, 0, 1}, {}, {});
        host.engine->SetTool(host.MakeEndMill(7.5, 60), 0);
        // The slot is 7.5 wide. At x = 2.5 its edge is at 6.25 and the bar's skin at 6.5, so the
        // film is 0.25 thick at most. With aside the slot runs slantwise from x - aside to x +
        // aside.
        host.engine->Cut(host.At(x - aside, -8, 3.5f), host.At(x + aside, 8, 3.5f));
        host.engine->SetTool(host.MakeEndMill(40, 60), 0);
        // Takes the end of the bar down from 16 to 5 all over, as the mill of 40 is far wider than
        // the bar of 13. The top of the mesh must be there, even where the nearest nails don't
        // tell it.
        host.engine->Cut(host.At(0, 0, 5), host.At(0, 1, 5));
        EXPECT_NEAR(host.engine->GetMesh(nullptr, 0, false)->GetBoundingBox().GetMaximum().z, 5, 0.05)
            << x << " " << aside;
    }
}

/// Between two cuts a crest is left that no nail meets where the uncut face ends it.
TEST(ExtendedMesh, StaysInTheBlockWhereThereIsRoomAboveIt)
{
    const MillingHost host({0, 0, 0}, {1, 1, 1}, 0.7f, VerifierUtil::QDV_FM_DEXELBLOCK);
    // The room above the block, up to 16, is air that the mesh could wrongly reach into; the top
    // has to stay at 10.
    host.engine->SetStockCube({0, 0, 0}, {30, 20, 10}, {-6, -6, 0}, {36, 26, 16});
    const auto leaning =
        MATH::Quaternion<float>::FromDirection(Normalized(MillingHost::Point{-0.317f, 0.171f, 0.933f}));
    host.engine->SetTool(host.MakeEndMill(5.5, 60), 0);
    host.engine->Cut({{24.5f, 9, 4.5f}, leaning}, {{24, 0, 6.5f}, leaning});
    host.engine->SetTool(host.MakeBallMill(5), 0);
    host.engine->Cut(host.At(22.5f, 14.5f, 8.5f), host.At(9.5f, 19, 8));
    EXPECT_NEAR(host.engine->GetMesh(nullptr, 0, false)->GetBoundingBox().GetMaximum().z, 10, 0.1);
}

TEST(ExtendedMesh, FollowsRoundWallsWithinTheTolerance)
{
    ExtendedHost host({20, 20, 10});
    host.Cut(10, {10.1f, 9.8f, 15}, {10.1f, 9.8f, -5});
    // Each mesh must have fewer triangles than the one before with a smaller tolerance. The start
    // value also limits the finest mesh to fewer than 1000.
    std::size_t lastCount = 1000;
    for (const float tolerance : {0.0f, 0.1f, 0.4f})
    {
        const auto mesh = host.engine->GetMesh(nullptr, tolerance, false);
        EXPECT_LT(mesh->GetTrianglesCount(), lastCount);
        lastCount = mesh->GetTrianglesCount();
        float largest = 0;
        for (std::size_t i = 0; i < lastCount; ++i)
        {
            const auto middle =
                (mesh->GetTriangleVertex(i, 0) + mesh->GetTriangleVertex(i, 1) + mesh->GetTriangleVertex(i, 2)) / 3;
            const float radius = std::hypot(middle.x - 10.1f, middle.y - 9.8f);
            // Picks the wall of the hole: upright triangles nearer than 9 to its axis. The outer
            // sides of the block are upright too, but 9.8 or more away.
            if (std::abs(mesh->GetTriangles()[i].normal.z) < 0.1f && radius < 9)
                largest = std::max(largest, std::abs(radius - 5));
        }
        // Flat triangles can't follow a round wall exactly, so 0 would mean that no triangle of
        // the wall was found.
        EXPECT_GT(largest, 0);
        EXPECT_LT(largest, 0.05f + tolerance);
    }
}

/// How far the corners of a mesh, and the middles of its triangles and their sides, lie from another mesh at most.
float GetLargestDistance(const cadcam::FloatMesh& from, const cadcam::FloatMesh& to)
{
    const auto getDistance = [&to](const MillingHost::Point& place)
    {
        // Squares are compared and the root is taken once at the end. If to has no triangles, the
        // start value remains and the distance is huge, so the test fails rather than passes.
        float nearest = std::numeric_limits<float>::max();
        for (std::size_t i = 0; i < to.GetTrianglesCount(); ++i)
        {
            Verifier::geom::PointTriangle3Query query{
                place, {to.GetTriangleVertex(i, 0), to.GetTriangleVertex(i, 1), to.GetTriangleVertex(i, 2)}, {}, {}};
            nearest = std::min(nearest, SquaredDistancePointTriangle3(query));
        }
        return std::sqrt(nearest);
    };
    float largest = 0;
    for (std::size_t i = 0; i < from.GetTrianglesCount(); ++i)
    {
        const auto a = from.GetTriangleVertex(i, 0);
        const auto b = from.GetTriangleVertex(i, 1);
        const auto c = from.GetTriangleVertex(i, 2);
        for (const auto& place : {a, (a + b) / 2, (b + c) / 2, (c + a) / 2, (a + b + c) / 3})
            largest = std::max(largest, getDistance(place));
    }
    return largest;
}

TEST(ExtendedMesh, KeepsSharpTipsAndTheAirBesideThinWallsWithinTheTolerance)
{
    using Host = MillingHost;
    const std::tuple<Host::Tool, Host::Point, Host::Point> cuts[] = {
        {Host::MakeEndMill(7, 40), {14.2f, 8.6f, 2.3f}, {8.8f, 1.2f, 3.6f}}, // runs out of the stock at a small angle
        {Host::MakeBallMill(6), {-4, 4, 1}, {21, -1, 2}},                    // leaves a wall that ends in a tip
    };
    for (const auto& [tool, from, to] : cuts)
    {
        ExtendedHost host({15, 10, 6});
        host.engine->SetTool(tool, 0);
        host.engine->Cut({from, {}}, {to, {}});
        const auto whole = host.engine->GetMesh(nullptr, 0, false);
        for (const float tolerance : {0.05f, 0.1f, 0.2f, 0.5f})
        {
            const auto mesh = host.engine->GetMesh(nullptr, tolerance, false);
            // The first way finds what the coarser mesh has lost, such as a tip cut off. The
            // second finds what it has added, such as air beside a thin wall that was filled.
            EXPECT_LT(GetLargestDistance(*whole, *mesh), 1.1f * tolerance) << tolerance;
            EXPECT_LT(GetLargestDistance(*mesh, *whole), 1.1f * tolerance) << tolerance;
        }
    }
}

TEST(ExtendedMesh, IsClosedWhateverWasCut)
{
    // A fixed seed, so that each run makes the same cuts and a failure can be repeated.
    std::mt19937 random(1);
    const auto pick = [&random](float low, float high)
    { return std::uniform_real_distribution<float>(low, high)(random); };
    for (const double diameter : {6.0, 2.0, 0.3})
    {
        SCOPED_TRACE(diameter);
        ExtendedHost host({30, 30, 20});
        // A hundred leaning cuts at random places, many of which start or end inside the block or
        // cross others. They may part the stock, so the number of pieces isn't tested, just that
        // edges fit together and that the volume is within 4 percent of the stock's own.
        for (int i = 0; i < 100; ++i)
        {
            const MATH::Quaternion<float> orientation = Lean(pick(0, 0.6f), pick(0, 6.28f));
            const auto pickPlace = [&] { return MillingHost::Point(pick(-5, 35), pick(-5, 35), pick(8, 18)); };
            host.Cut(diameter, pickPlace(), pickPlace(), orientation);
        }
        const auto mesh = host.engine->GetMesh(nullptr, 0, false);
        EXPECT_EQ(cadcam::GetTopology(GetCorners(*mesh)).badEdges, 0);
        EXPECT_NEAR(cadcam::GetVolume(*mesh) / host.engine->GetCurrentStockVolume(), 1, 0.04);
    }
}

TEST(ExtendedMesh, IsOnePieceWhereToolsOnlyTouchNails)
{
    MillingHost host({0, 0, 0}, {16, 16, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    const auto expectOnePiece = [&host]
    { EXPECT_EQ(cadcam::GetTopology(GetCorners(*host.engine->GetMesh(nullptr, 0, false))).pieces, 1); };
    host.engine->SetTool(MillingHost::MakeBallMill(4), 0);
    // The ball has radius 2 around (13, 10), so it reaches x = 11 and 15 and y = 8 and 12, exactly
    // where nails are. Touching these must not leave specks that count as pieces of their own.
    host.engine->Cut(host.At(13, 10, 20), host.At(13, 10, 7));
    expectOnePiece();
    // Half a circle of radius 3 with a mill of radius 2: its inner and outer edges are 1 and 5
    // from (6, 6), so they touch nails again.
    host.engine->CircularCut(host.At(3, 6, 5), host.At(9, 6, 5), {6, 6, 5}, {0, 0, 1});
    expectOnePiece();
}

TEST(ExtendedMesh, LiesOnWhatTheToolsHaveSweptIfWanted)
{
    using Point = MillingHost::Point;
    const auto findWorst = [](bool isWanted)
    {
        MillingHost host({0, 0, 0}, {30, 30, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(MillingHost::MakeBallMill(10), 0);
        host.engine->CircularCut(host.At(40, -10, 12), host.At(-10, -10, 12), {15, -10, 12}, {0, 0, 1});
        host.engine->Cut(host.At(-10, 21, 13), host.At(40, 23, 11));
        // Read while the mesh is made, so it is switched on for that one call and off right after
        // it, before any check.
        qdDebugSettings::SetValue(L"UseSweepDistTriangulator", isWanted ? L"1" : L"0");
        const auto mesh = host.engine->GetMesh(nullptr, 0, false);
        qdDebugSettings::SetValue(L"UseSweepDistTriangulator", L"0");
        EXPECT_EQ(cadcam::GetTopology(GetCorners(*mesh)), (Topology{.pieces = 1, .eulerNumber = 2}));

        float worst = 0;
        for (const Point& place : mesh->GetPoints())
        {
            // Below z = 15 both grooves are still formed by the ball, whose centre runs at 17 on
            // the arc and from 18 to 16 on the line. The formulas below don't hold for the upright
            // walls above that.
            if (place.z < 1 || place.z > 15 || place.x < 1 || place.x > 29) // in the grooves
                continue;
            // Distance from the circle of radius 25 on which the ball's centre runs. The lowest
            // place of the groove at (15, 15, 12) is 0 off in the plane and 5 below, so it gives
            // 5, the ball's radius.
            const float ofArc = std::hypot(std::hypot(place.x - 15, place.y + 10) - 25, place.z - 17);
            const Point way = Normalized(Point(50, 2, -2));
            const float ofLine = Length(Cross(place - Point(-10, 21, 18), way));
            // A corner belongs to one of the grooves, so the better fit counts for it, and the
            // worst of all corners for the mesh.
            worst = std::max(worst, std::min(std::abs(ofArc - 5), std::abs(ofLine - 5)));
        }
        return worst;
    };
    // Checks that the usual mesh is off by more than 0.02; otherwise the next line would prove
    // nothing about the switch.
    EXPECT_GT(findWorst(false), 0.02f);
    EXPECT_LT(findWorst(true), 0.001f);
}

// Plays the host's progress window: it keeps the last values that the engine has told it, and the
// tests set isAborted themselves to ask for an end.
class Display : public qdKinetraVerifierProgressHandler
{
public:
    bool IsAborted() override { return isAborted; }
    void SetAborted(bool aborted) override { isAborted = aborted; }
    void SetCount(std::int32_t steps) override { count = steps; }
    void SetPosition(std::int32_t step) override { position = step; }
    void SetOperationKind(std::int32_t number) override { kind = number; }

    bool isAborted = false;
    std::int32_t count = 0;
    std::int32_t position = 0;
    std::int32_t kind = 0;
};

TEST(StockMeshes, EndWhenTheHostWantsIt)
{
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        MillingHost host({0, 0, 0}, {20, 30, 12}, 0.5f, model);
        Display display;
        display.isAborted = true;
        host.engine->SetProgressHandler(&display);
        EXPECT_THROW(host.engine->GetMesh(nullptr, 0.1f, false), Verifier::qdAbortedOperationException);
        // IsAborted just returns the flag, so the engine has to clear it through SetAborted when
        // it gives up. If it stayed set, the next GetMesh would throw as well.
        EXPECT_FALSE(display.isAborted); // so the next call works
        EXPECT_GT(host.engine->GetMesh(nullptr, 0.1f, false)->GetTrianglesCount(), 0u);
        display.isAborted = true;
        EXPECT_THROW(host.engine->MarkChunks(), Verifier::qdAbortedOperationException);
        EXPECT_EQ(host.engine->MarkChunks(), 1u);
        // The display is declared after the host and ends before it, so the engine must let go of
        // its pointer first.
        host.engine->SetProgressHandler(nullptr);
    }
}

TEST(ExtendedMesh, ShowsItsProgressAndIsFinishedUnlessSwitchedOff)
{
    ExtendedHost host({20, 30, 12});
    Display display;
    host.engine->SetProgressHandler(&display);
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    host.engine->SetProgressHandler(nullptr);
    EXPECT_EQ(display.kind, qdKinetraVerifierProgressHandler::Surface);
    EXPECT_GT(display.count, 1);
    // The last step reported has to be the full count, or a progress bar would stop short of its
    // end.
    EXPECT_EQ(display.position, display.count);
    EXPECT_NEAR(cadcam::GetVolume(*mesh), 7200, 1);

    qdDebugSettings::SetValue(L"GenerateTriangles", L"0");
    // With the triangles switched off there is still a mesh, just an empty one, so callers needn't
    // expect null here. The setting goes back to 1 for the tests that follow.
    EXPECT_EQ(host.engine->GetMesh(nullptr, 0, false)->GetTrianglesCount(), 0u);
    qdDebugSettings::SetValue(L"GenerateTriangles", L"1");
}
} // namespace
