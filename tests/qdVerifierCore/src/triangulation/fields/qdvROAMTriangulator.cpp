/*
 * Turns height fields made from formulas into meshes and checks these for closed edges, volume,
 * number of pieces, distance from the nails and number of triangles. A formula gets places
 * measured from the plate's corner; MakeField samples it at the nails, with its slopes, and
 * MakeMesh triangulates the field. The meshes lie in the field's own coordinates, so expected
 * points are shifted by the corner at (10, 20) and the base at -5.
 */
#include "qdVerifierCore/src/triangulation/fields/qdvROAMTriangulator.h"

#include "tests/meshes/MeshTesting.h"

#include <cmath>
#include <functional>
#include <random>

namespace
{
using namespace Verifier;
using cadcam::FloatPoint;
using Mesh = cadcam::qdTMesh<float>;

constexpr float kSpacing = 0.5f;
constexpr float kTolerance = 0.1f;
constexpr float kNear = 0.01f;
constexpr float kNone = qdvHeightField2d::kNoMaterial;

using Heights = std::function<float(float x, float y)>;

/// Nails over a plate with a corner at (10, 20), from its base at -5 up.
std::unique_ptr<qdvHeightField2d> MakeField(int countX, int countY, const Heights& getHeight)
{
    // A row of n nails has n - 1 gaps: 201 nails are 100 mm long and 121 are 60 mm. The volume
    // check counts on these sizes.
    const auto makeAxis = [](int count, float start) {
        return qdvHeightField2d::Scaling{count, kSpacing, kSpacing * static_cast<float>(count - 1), start};
    };
    auto field = std::make_unique<qdvHeightField2d>();
    field->Initialize(makeAxis(countX, 10), makeAxis(countY, 20), -5, 100);
    // A central difference over 0.02. At the border the formula is therefore also asked 0.01
    // beyond the plate and needs an answer there.
    const auto getRise = [](float before, float behind) { return (behind - before) / (2 * kNear); };
    for (int j = 0; j < countY; ++j)
        for (int i = 0; i < countX; ++i)
        {
            const float x = kSpacing * i;
            const float y = kSpacing * j;
            // A surface z = h(x, y) has the normal (-dh/dx, -dh/dy, 1), which isn't brought to the
            // length 1 here: a rise of 1/4 along X gives (-0.25, 0, 1). A step farther than 0.01
            // from a nail doesn't show in its normal.
            const FloatPoint normal{-getRise(getHeight(x - kNear, y), getHeight(x + kNear, y)),
                -getRise(getHeight(x, y - kNear), getHeight(x, y + kNear)), 1};
            field->SetNail(field->GetIndex(i, j), getHeight(x, y), {.normal = normal});
        }
    return field;
}

// Tests pass temporary fields and use the mesh after these are gone, so it must not refer to its
// field.
Mesh MakeMesh(const qdvHeightField2d& field, float tolerance = kTolerance, int threads = 1)
{
    return *qdvROAMTriangulator(field, tolerance, threads).CreateMesh();
}

// The name isn't only for messages: it also picks the checks that hold for a single shape.
struct Case
{
    const char* name;
    Heights getHeight;
    double thickness; ///< of the solid between the nails of 100 x 60 mm; 0 when it isn't worth a formula
};

float Wave(float x, float y)
{
    return 10 + 3 * std::sin(x / 5) * std::cos(y / 7);
}

TEST(ROAMTriangulator, ClosesEverySurfaceEdgeToEdge)
{
    // The noise draws a new number at each call, so the normals of its nails have nothing to do
    // with their heights.
    std::mt19937 random(1);
    const auto isBeside = [](float x, float low, float high) { return x < low || x > high; };
    // The slot has its walls at 25.25 and 35.25, halfway between nails: 10 of 60 mm wide and 10
    // deep, it takes 10 * 10 / 60 off the mean thickness. The engraving is 0.4 deep with sides
    // that rise by 0.8 per mm, so its cross-section along X is 0.4 * 0.4 / 0.8 = 0.2, which is
    // 0.002 of thickness over 100 mm. The ridge has its top at 9.375, but the nails at 9 and 9.5
    // are both 299.625 high, so only their normals tell of it.
    const Case cases[] = {
        {"box", [](float, float) { return 40.0f; }, 40},
        {"slot", [](float, float y) { return y > 25.25f && y < 35.25f ? 30.0f : 40.0f; }, 40 - 10 * 10 / 60.0},
        {"ramp", [](float x, float) { return 10 + x / 4; }, 22.5},
        {"wave", Wave, 0},
        {"ridge between equal nails", [](float x, float) { return 300 - std::max(9.375f - x, 3 * (x - 9.375f)); }, 0},
        {"grooves", [](float x, float y) { return 20 - std::sqrt(std::max(4 - y * y / 3, 0.0f)) * (x > 9.1f); }, 0},
        {"engraving",
            [](float x, float y) { return 20 - std::max(0.4f - std::abs(x - 0.75f * y - 30.1f) * 0.8f, 0.0f); },
            20 - 0.4 * 0.4 / 0.8 / 100},
        {"hole", [&](float x, float y) { return isBeside(x, 20, 40) || isBeside(y, 10, 40) ? Wave(x, y) : 0; }, 0},
        {"disc", [](float x, float y) { return std::hypot(x - 8, y) < 8 ? 5 : kNone; }, 0},
        {"thin floor below a wall", [](float x, float) { return x < 9.8f ? 20 : x - 9.79f; }, 0},
        {"noise", [&](float, float) { return static_cast<float>(random() % 7) - 2; }, 0},
        {"nothing", [](float, float) { return kNone; }, 0},
    };
    // The first size is the one with 100 x 60 mm. With 2 x 2 nails there is a single cell, and the
    // disc has only the two nails at x = 0.5 in it, which must still give a mesh.
    constexpr std::pair<int, int> kSizes[] = {{201, 121}, {2, 2}, {33, 65}, {34, 98}, {98, 161}, {66, 2}};
    for (const Case& test : cases)
        for (const auto& [countX, countY] : kSizes)
        {
            SCOPED_TRACE(test.name + std::string(" of ") + std::to_string(countX) + " x " + std::to_string(countY));
            const Mesh mesh = MakeMesh(*MakeField(countX, countY, test.getHeight));
            EXPECT_EQ(cadcam::GetTopology(GetCorners(mesh)).badEdges, 0) << "open edges";
            EXPECT_EQ(mesh.GetTrianglesCount() == 0, test.name == std::string("nothing")) << "whether it is empty";
            // The noise has heights from -2 to 4, so some nails end below the base. The mesh must
            // not follow them there.
            EXPECT_GE(mesh.GetBoundingBox().GetMinimum().z, -5) << "lowest point";
            if (test.thickness != 0 && countX == 201)
            {
                EXPECT_NEAR(cadcam::GetVolume(mesh), test.thickness * 100 * 60, 0.1) << "volume";
            }
            if (test.name == std::string("wave"))
            {
                EXPECT_EQ(mesh.GetBoundingBox().GetMinimum(), FloatPoint(10, 20, -5)) << "lowest corner";
                EXPECT_EQ(mesh.GetBoundingBox().GetMaximum().x, 10 + kSpacing * (countX - 1)) << "end along X";
                EXPECT_EQ(mesh.GetBoundingBox().GetMaximum().y, 20 + kSpacing * (countY - 1)) << "end along Y";
            }
        }
}

TEST(ROAMTriangulator, KeepsApartWhatASlitDivides)
{
    // Nails are kSpacing apart, so less than half of it on both sides takes away just one row.
    const auto isSlit = [](float x, float place) { return std::abs(x - place) < kSpacing / 2; };
    // In the third case two neighbouring diagonals of nails are missing, so no cell has nails from
    // both sides among its corners. In the last one the slit ends at y = 5, and the halves hang
    // together below that.
    const struct
    {
        Heights getHeight;
        int pieces;
    } cases[] = {
        {[&](float x, float) { return isSlit(x, 20) ? kNone : 10; }, 2},
        {[&](float x, float y) { return isSlit(x, 20) || isSlit(y, 12.5f) ? kNone : 10; }, 4},
        {[&](float x, float y) { return isSlit(x, y + 3) || isSlit(x, y + 3 + kSpacing) ? kNone : Wave(x, y); }, 2},
        {[&](float x, float y) { return isSlit(x, 20) && y > 5 ? kNone : 10; }, 1},
    };
    for (const auto& [getHeight, pieces] : cases)
    {
        const cadcam::Topology topology = cadcam::GetTopology(GetCorners(MakeMesh(*MakeField(81, 61, getHeight))));
        // A closed surface without a tunnel has the Euler number 2, so four pieces give 8. A
        // tunnel through one of them would lower the sum.
        EXPECT_EQ(topology, (cadcam::Topology{.pieces = pieces, .eulerNumber = 2 * pieces}));
    }
}

/// How far the nail ends from the plane of the triangle above or below it; the worst of all.
double GetLargestDeviation(const Mesh& mesh, const qdvHeightField2d& field)
{
    double largest = 0;
    const auto& axisX = field.GetAxisX();
    const auto& axisY = field.GetAxisY();
    std::vector<bool> isCovered(field.GetNailCount());
    for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i)
    {
        const FloatPoint& normal = mesh.GetTriangles()[i].normal;
        // The bottom points down and walls are upright; neither tells how far the top is from a
        // nail.
        if (normal.z < 1e-6f)
            continue;
        const FloatPoint corners[] = {
            mesh.GetTriangleVertex(i, 0), mesh.GetTriangleVertex(i, 1), mesh.GetTriangleVertex(i, 2)};
        for (std::int32_t y = 0; y < axisY.count; ++y)
            for (std::int32_t x = 0; x < axisX.count; ++x)
            {
                const std::size_t nail = field.GetIndex(x, y);
                const FloatPoint end{axisX.GetLine(x), axisY.GetLine(y), field.GetBase() + field.GetHeight(nail)};
                bool isInside = true;
                for (int k = 0; k < 3; ++k)
                {
                    const FloatPoint side = corners[(k + 1) % 3] - corners[k];
                    const FloatPoint offset = end - corners[k];
                    // Seen from above the corners run counter-clockwise, so a place inside lies to
                    // the left of each side and the cross product is positive. The margin keeps
                    // nails on an edge, which rounding could otherwise put outside the triangles
                    // on both sides of it.
                    isInside &= side.x * offset.y - side.y * offset.x > -1e-4f;
                }
                if (!isInside)
                    continue;
                isCovered[nail] = true;
                // With a normal of length 1 this is the distance at right angles to the plane, not
                // straight up. A nail on a shared edge is measured against each triangle there.
                largest = std::max<double>(largest, std::abs(Dot(end - corners[0], normal)));
            }
    }
    EXPECT_EQ(std::ranges::count(isCovered, false), 0) << "nails without a triangle";
    return largest;
}

TEST(ROAMTriangulator, FollowsTheNailsWithinTheTolerance)
{
    // The row at 20.5 is 41 * 0.5 without rounding, so the comparison finds it. Places 0.01 beside
    // it aren't engraved, hence the normals show no groove across X and only the heights tell of
    // it.
    const auto engraved = [](float x, float y) { return Wave(x, y) - (x == 20.5f ? 2 : 0); }; // one nail wide
    for (const Heights& getHeight : {Heights(Wave), Heights(engraved)})
    {
        const auto field = MakeField(81, 61, getHeight);
        // The top has 80 x 60 cells, which would take 9600 triangles; the rest leaves room for
        // walls and bottom. Each greater tolerance must then need fewer triangles than the one
        // before.
        std::size_t lastCount = 12000; // with two triangles for every cell of the top
        for (const float tolerance : {0.0f, 0.02f, 0.1f, 0.5f})
        {
            const Mesh mesh = MakeMesh(*field, tolerance);
            EXPECT_LE(GetLargestDeviation(mesh, *field), tolerance + 1e-5) << "distance of a nail from the mesh";
            EXPECT_LT(mesh.GetTrianglesCount(), lastCount) << "triangles with the tolerance " << tolerance;
            lastCount = mesh.GetTrianglesCount();
        }
    }
}

/// A scratch in a steep slope lies near its plane, but not where the slope ends in a wall.
TEST(ROAMTriangulator, FollowsTheNailsStraightUpAtTheBorder)
{
    // The slope rises by 5 per mm, so a scratch 0.2 deep is only 0.2 / sqrt(26), about 0.04, away
    // from its plane and within the tolerance of 0.1. Straight up it is beyond it. At x = 0 and x
    // = 6 the scratch is 4.8 and 34.8 above the base, which is -0.2 and 29.8 in the mesh.
    const auto scratched = [](float x, float y) { return 5 + 5 * x - (y == 3 ? 2 * kTolerance : 0); };
    const Mesh mesh = MakeMesh(*MakeField(13, 13, scratched));
    for (const FloatPoint& scratch : {FloatPoint{10, 23, -2 * kTolerance}, {16, 23, 30 - 2 * kTolerance}})
        EXPECT_TRUE(std::ranges::any_of(
            mesh.GetPoints(), [&](const FloatPoint& point) { return Length(point - scratch) < 1e-4f; }))
            << "the mesh has no corner in the scratch at " << scratch.x;
}

TEST(ROAMTriangulator, MakesTheSameTrianglesWithAnyNumberOfThreadsAndPieceByPiece)
{
    const auto field = MakeField(700, 650, Wave); // more patches than come at once
    const Mesh mesh = MakeMesh(*field);
    const Mesh other = MakeMesh(*field, kTolerance, 8);
    EXPECT_EQ(mesh.GetPoints(), other.GetPoints()) << "points with one thread and with eight";
    EXPECT_EQ(mesh.GetTriangles(), other.GetTriangles()) << "triangles with one thread and with eight";

    std::size_t count = 0;
    std::size_t differences = 0;
    // The count runs on from call to call and serves as the index in the whole mesh, so the pieces
    // must come one after the other in the mesh's own order.
    qdvROAMTriangulator(*field, kTolerance, 8)
        .Triangulate(
            [&](std::span<const qdvTriangulator::Triangle> triangles)
            {
                for (const auto& [corners, kind] : triangles)
                {
                    for (int i = 0; i < 3; ++i)
                        differences += corners[i] != mesh.GetTriangleVertex(count, i);
                    ++count;
                }
            });
    EXPECT_EQ(count, mesh.GetTrianglesCount()) << "triangles that came piece by piece";
    EXPECT_EQ(differences, 0u) << "corners that differ when they come piece by piece";
}

TEST(ROAMTriangulator, MakesNoSmallTrianglesWhereTheGridEndsWithinAPatch)
{
    const auto box = [](float, float) { return 40.0f; };
    const std::size_t most = MakeMesh(*MakeField(97, 65, box)).GetTrianglesCount(); // 3 x 2 whole patches
    // These sizes still take 3 x 2 patches of 32 cells a side: 66 x 34 nails have 65 x 33 cells
    // and reach just one cell into the last patches. Cut patches may not need more triangles than
    // whole ones.
    for (const auto& [countX, countY] : {std::pair(96, 65), {97, 64}, {78, 46}, {66, 34}})
        EXPECT_LE(MakeMesh(*MakeField(countX, countY, box)).GetTrianglesCount(), most) << countX << " x " << countY;
}

/// So a step that runs across the grid becomes a smooth slope, also one down to the bottom.
TEST(ROAMTriangulator, TurnsDiagonalsAlongEdges)
{
    for (const bool rises : {false, true})
        for (const float low : {5.0f, 0.0f})
        {
            // Sums and differences of x and y go in steps of 0.5, so the edge passes between nails
            // at 7.5 and 8 and none lies on it.
            const auto edge = [&](float x, float y) { return (rises ? x - y + 5 : x + y) < 7.75f ? 10 : low; };
            const Mesh mesh = MakeMesh(*MakeField(33, 33, edge));
            for (const auto& triangle : mesh.GetTriangles())
                if (triangle.normal.z > 1e-6f && triangle.normal.z < 0.999f)
                {
                    // What is left here is the slope, without level faces, walls and bottom. If
                    // the edge runs along x - y = 2.75, its normal has opposite x and y; along x +
                    // y = 7.75 they are equal.
                    EXPECT_NEAR(triangle.normal.x, rises ? -triangle.normal.y : triangle.normal.y, 1e-5f)
                        << "the slope leans across the edge";
                }
        }
}

/// Of finer steps, each nail would end in another one.
TEST(ROAMTriangulator, KeepsALedgeLevelThatHoldsOneRowOfNails)
{
    // The nails at 3 are still 20 high and those from 4 on are 10, so the ledge of 14 has only the
    // row at 3.5.
    const Mesh mesh = MakeMesh(*MakeField(13, 13, [](float x, float) { return x < 3.2f ? 20 : x < 3.7f ? 14 : 10; }));
    // This holds only if z is 0, 1 or -1: a slope with 0.7 would give 0.2 instead of 0.5.
    for (const auto& triangle : mesh.GetTriangles())
        EXPECT_NEAR(std::abs(std::abs(triangle.normal.z) - 0.5f), 0.5f, 1e-4f) << "faces are level or upright";
}

/// Else tips between steep cuts would grow far above all that is left there.
TEST(ROAMTriangulator, LetsNoFlankOfASingleNailRiseAboveIt)
{
    constexpr float kSlope = 3;
    // Only the nail at (3, 3) is a tip. It is 6 high, but its normal has the slope 3: half a
    // spacing farther its flank would be at 6.75.
    const auto tip = [](float x, float y)
    {
        const bool isTip = std::hypot(x - 3, y - 3) < kSpacing / 2;
        return isTip ? 6 + kSlope * (x - 3) : x + y < kSpacing ? 12 : 5;
    };
    const Mesh mesh = MakeMesh(*MakeField(13, 13, tip));
    float highest = 0;
    // The limit at 12 leaves out the corner nail, which is 12 high. Adding 5 makes heights above
    // the base from z.
    for (const FloatPoint& point : mesh.GetPoints())
        if (point.x > 12)
            highest = std::max(highest, point.z + 5);
    EXPECT_NEAR(highest, 6, 1e-4f) << "height of the tip";
}
} // namespace
