/*
 * Checks the triangle meshes that the milling engine derives from stocks stored as nails along Z.
 * A test sets up a host, shapes its stock by cuts or replaces it, may refine it, and then asks the
 * engine for a mesh. That mesh is compared with figures worked out by hand or with the engine's
 * own volume and chunks. Topology reveals holes and loose parts that volume would hide, while
 * volume and bounds reveal misplaced surfaces.
 */
#include "tests/api/MillingHost.h"
#include "tests/meshes/MeshTesting.h"

#include <numbers>

/// Meshes of stocks that may overhang, but only have nails along Z.
namespace
{
using cadcam::Topology;
using Point = MillingHost::Point;

class UprightHost : public MillingHost
{
public:
    // The stock has one corner at the origin. The precision is the distance between nails, which
    // tests use to scale thin walls.
    explicit UprightHost(const Point& size, float precision = 0.5f)
        : MillingHost({0, 0, 0}, size, precision, VerifierUtil::QDV_FM_EXTFIELD)
    {
    }

    // Moves the tool straight, without turning it. The points place the centre of its flat end,
    // and its length of 80 exceeds the stocks cut here, so the shank clears everything behind the
    // end. The tool is set anew each time, so one host can mix diameters.
    void Cut(double diameter, const Point& from, const Point& to, const MATH::Quaternion<float>& orientation = {})
    {
        engine->SetTool(MakeEndMill(diameter, 80), 0);
        engine->Cut({from, orientation}, {to, orientation});
    }
};

// The scalar part comes first: a quarter turn about X, which lays the tool's axis along Y.
const MATH::Quaternion<float> kAlongY{std::sqrt(0.5f), std::sqrt(0.5f), 0, 0};
// A closed surface has Euler number 2 - 2 * tunnels, so a piece without tunnels has 2.
constexpr Topology kSolid{.pieces = 1, .eulerNumber = 2};

TEST(UprightMesh, OfABoxIsThatBox)
{
    const UprightHost host({60, 50, 40});
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    EXPECT_EQ(cadcam::GetTopology(GetCorners(*mesh)), kSolid);
    EXPECT_NEAR(cadcam::GetVolume(*mesh), 60 * 50 * 40, 0.5);
    // With nails 0.5 apart, the top alone spans 120 by 100 squares, so flat areas must be merged
    // to stay below this.
    EXPECT_LT(mesh->GetTrianglesCount(), 1000u);
}

TEST(UprightMesh, HasOverhangsAndTunnels)
{
    UprightHost host({60, 60, 40}, 0.25f);
    const double boreArea = std::numbers::pi * 5 * 5;
    host.Cut(10, {30.1f, -5, 20.1f}, {30.1f, 65, 20.1f}, kAlongY);
    const auto bored = host.engine->GetMesh(nullptr, 0, false);
    EXPECT_EQ(cadcam::GetTopology(GetCorners(*bored)), (Topology{.pieces = 1, .eulerNumber = 0}));
    EXPECT_NEAR(cadcam::GetVolume(*bored), 60 * 60 * 40 - 60 * boreArea, 10);

    host.Cut(10, {30.1f, 30.2f, 45}, {30.1f, 30.2f, -5});
    const auto crossed = host.engine->GetMesh(nullptr, 0, false);
    // Two crossing tunnels make four openings that meet inside, which counts as three tunnels: 2 -
    // 2 * 3 = -4.
    EXPECT_EQ(cadcam::GetTopology(GetCorners(*crossed)), (Topology{.pieces = 1, .eulerNumber = -4}));
    // The bores share the body common to two equal cylinders crossing at right angles, 16/3 r³,
    // which would otherwise be subtracted twice.
    const double common = 16.0 / 3 * 5 * 5 * 5;
    EXPECT_NEAR(cadcam::GetVolume(*crossed), 60 * 60 * 40 - 100 * boreArea + common, 50);
}

TEST(UprightMesh, KeepsPartsThatAreAsThinAsANail)
{
    UprightHost host({20, 30, 12});
    host.Cut(10, {-10, 10, -1}, {8, 10, -1});
    // The first slot ends at y = 10 + 5 = 15 and this one starts at 20.6 - 5 = 15.6, leaving a
    // wall 0.6 thick.
    host.Cut(10, {-10, 20.6f, -1}, {8, 20.6f, -1});
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    EXPECT_EQ(cadcam::GetTopology(GetCorners(*mesh)), kSolid);
    EXPECT_NEAR(mesh->GetBoundingBox().GetMinimum().x, 0, 1e-5);
    // For x up to 7, both slots are at full width, so this box holds nothing but the wall.
    const auto wall = host.engine->GetMeshInBoundingBox({0, 13, 0}, {7, 17, 12}, 0);
    const auto box = wall->GetBoundingBox();
    EXPECT_NEAR(box.GetMaximum().y - box.GetMinimum().y, 0.6, 0.5);
}

/// In a wall that runs askew, nails mostly stand cornerwise. Holes in it would join the slots on both sides.
TEST(UprightMesh, KeepsWallsWholeThatAreHardlyThickerThanTheNailsAreApart)
{
    for (const float angle : {0.2f, 0.6f, 1.1f})
        for (const float thickness : {1.0f, 1.1f, 1.3f}) // in nail distances
        {
            constexpr float kPrecision = 0.3f;
            UprightHost host({30, 30, 6}, kPrecision);
            const Point along{std::cos(angle), std::sin(angle), 0};
            const Point across{-along.y, along.x, 0};
            for (const float side : {-1.0f, 1.0f})
            {
                // Moves each slot outwards by its radius plus half the wall. For thickness 1, that
                // is 3 + 0.15, leaving 0.3 between them.
                const Point middle = Point(15, 15, -1) + across * (side * (3 + thickness * kPrecision / 2));
                host.Cut(6, middle - along * 8, middle + along * 8);
            }
            const auto mesh = host.engine->GetMesh(nullptr, 0, false);
            // The slots stop short of the stock's sides, so they are two tunnels: 2 - 2 * 2 = -2.
            // A hole in the wall would add a third and give -4.
            EXPECT_EQ(cadcam::GetTopology(GetCorners(*mesh)), (Topology{.pieces = 1, .eulerNumber = -2}))
                << angle << ' ' << thickness;
        }
}

/// Each nail has them at another height.
TEST(UprightMesh, KeepsLeaningSheetsAndSlitsWhole)
{
    const Point middle{20, 20, 5};
    for (const Point& normal : {Point{0.7f, 0, 0.7f}, {0.5f, 0.5f, 0.7f}, {0.2f, 0.3f, 1}})
        for (const bool isSlit : {false, true})
        {
            SCOPED_TRACE(
                testing::Message() << (isSlit ? "slit" : "sheet") << " with normal " << normal.x << " " << normal.y);
            constexpr float kThickness = 0.3f; // in nail distances
            const UprightHost host({40, 40, 10}, 1);
            // Horizontal and at right angles to the normal, so the sweep stays within the leaning
            // plane. The normal must not be vertical, or this would have no length.
            const Point along = Normalized(Point{-normal.y, normal.x, 0}) * 60.0f;
            host.engine->SetTool(MillingHost::MakeEndMill(isSlit ? 10 : 160, isSlit ? kThickness : 80), 0);
            const auto cut = [&](const Point& direction, float distance)
            {
                const Point place = middle + Normalized(direction) * distance;
                const auto rotation = MATH::Quaternion<float>::FromDirection(direction);
                host.engine->Cut({place - along, rotation}, {place + along, rotation});
            };
            // A slit is a single sweep of a disc 0.3 thick. A sheet is what remains between two
            // wide cuts, each ending 0.15 from the middle on opposite sides.
            cut(normal, isSlit ? 0 : kThickness / 2);
            if (!isSlit)
                cut(normal * -1.0f, kThickness / 2);
            // Subtracting the full block leaves just the slit's volume, negative on both sides of
            // the ratio. Compared with 16000, a missing slit would go unnoticed.
            const double whole = isSlit ? 40 * 40 * 10 : 0;
            const double expected = host.engine->GetCurrentStockVolume() - whole;
            const auto mesh = host.engine->GetMesh(nullptr, 0, false);
            EXPECT_NEAR((cadcam::GetVolume(*mesh) - whole) / expected, 1, 0.2);
            EXPECT_EQ(cadcam::GetTopology(GetCorners(*mesh)).pieces, 1);
            std::vector<int> ids;
            EXPECT_EQ(host.engine->GetChunks(ids), 1);
        }
}

TEST(UprightMesh, EndsWithTheStockHoweverFineItIs)
{
    for (const int factor : {1, 2, 4})
    {
        UprightHost host({20, 10, 10}, 1);
        host.engine->SetStockCube({0, 0, 0}, {20, 10, 10}, {-5, -5, 0}, {25, 15, 10});
        host.Cut(4, {-10, 5, 6}, {30, 5, 6});
        host.engine->Refine({{{-9, -9, -9}, {40, 40, 40}, factor, 0}});
        // The slot is 4 wide and runs from z = 6 to the top at 10. Sides only 0.1 too far out
        // would add nearly 60, well beyond the tolerance.
        EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), 2000 - 20 * 4 * 4, 20) << factor;
    }
}

/// Between the whole stock's nails there are pieces that only these know.
TEST(UprightMesh, OfARefinedStockIsThatOfItsChunks)
{
    UprightHost host({15.86f, 10, 15.86f});
    // The radius of 10.2 exceeds half the width, 7.93, but not the 11.2 to the corners, so four
    // separate posts remain.
    host.Cut(20.4, {7.93f, -5, 7.93f}, {7.93f, 25, 7.93f}, kAlongY);
    host.engine->Refine({{{4, 0, 10}, {9, 6, 11}, 4, 0}});
    std::vector<int> ids;
    ASSERT_EQ(host.engine->GetChunks(ids), 4);
    double sum = 0;
    for (const int id : ids)
        sum += cadcam::GetVolume(*host.engine->GetChunkMesh(id, nullptr, 0));
    EXPECT_NEAR(sum, cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), 0.01);
}

TEST(UprightMesh, OfACylinderReachesItsSides)
{
    for (const float radius : {4.0f, 5.0f, 10.0f, 25.0f})
    {
        const UprightHost host({60, 60, 40});
        host.engine->SetStockCylinder(10, radius, {0, 0, 0}, {0, 0, 1}, {}, {});
        const auto mesh = host.engine->GetMesh(nullptr, 0, false);
        // The tolerance is below the nail distance of 0.5, so the outline has to be found between
        // nails.
        EXPECT_NEAR(mesh->GetBoundingBox().GetMinimum().x, -radius, 0.2);
        EXPECT_NEAR(mesh->GetBoundingBox().GetMaximum().y, radius, 0.2);
        const double volume = std::numbers::pi * radius * radius * 10;
        EXPECT_NEAR(cadcam::GetVolume(*mesh), volume, 0.015 * volume);
        for (const Point& point : mesh->GetPoints())
            EXPECT_LT(std::hypot(point.x, point.y), radius + 0.2f);
    }
}

TEST(UprightMesh, OfATurnedBlockReachesItsCorners)
{
    const UprightHost host({60, 60, 40});
    const cadcam::FloatMesh block = cadcam::MakeBox<float>({-10, -7, 0}, {10, 7, 10});
    std::vector<Point> points;
    for (const auto& [x, y, z] : block.GetPoints())
        points.push_back({(x - y) * std::sqrt(0.5f), (x + y) * std::sqrt(0.5f), z});
    const auto turned = misc::MakeAutoPointer<cadcam::FloatMesh>(points, block.GetTriangles(), cadcam::kMetric);
    turned->UpdateAllTriangleNormals();
    host.engine->SetMesh(turned, 0.01f, {}, {});
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    EXPECT_NEAR(mesh->GetBoundingBox().GetMinimum().x, -17 * std::sqrt(0.5f), 0.01);
    EXPECT_NEAR(mesh->GetBoundingBox().GetMaximum().y, 17 * std::sqrt(0.5f), 0.01);
}

/// There the surface lies lower than on any nail.
TEST(UprightMesh, ReachesTheCornerBesideTheLastNails)
{
    UprightHost host({16, 16, 16});
    const auto upwards = MATH::Quaternion<float>::FromDirection({-1, -1, -1});
    // Leaves only the tip where x + y + z exceeds 46.2, a tetrahedron with edges of 1.8 along the
    // stock's corner at 16, 16, 16.
    host.Cut(100, {16, 16, -16}, {16, 16, 14.2f}, upwards);
    EXPECT_EQ(cadcam::GetTopology(GetCorners(*host.engine->GetMesh(nullptr, 0, false))), kSolid);
}

TEST(UprightMesh, HasNoSpikesWhereSteepSurfacesMeetOthersAtTheSides)
{
    UprightHost host({6.25f, 9.25f, 9.7f});
    host.Cut(6, {4, 17.5f, 4.25f}, {-2, 7.5f, 4.25f});
    // Start and end coincide, so the leaning tool cuts where it stands, its shank rising through
    // the stock from far below.
    host.Cut(5.5, {22, 27, -45}, {22, 27, -45}, {0.97f, 0.175f, -0.175f, 0});
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    float highest = 0;
    for (const Point& point : mesh->GetPoints())
        if (point.x < 1 && point.y > 8.8f)
            highest = std::max(highest, point.z);
    EXPECT_LT(highest, 4.3f);
}
} // namespace
