/*
 * Builds height fields from formulas, turns them into meshes and checks that these are closed, for
 * each shape with each size of field. The formulas get places relative to the plate's corner, and
 * their heights count from its base, so the mesh starts at (10, 20, -5) though the formulas start
 * at zero. Where the volume is known, and for the outer limits of the wave, the mesh is compared
 * with those too.
 */
#include "qdVerifierCore/src/triangulation/qdvROAMTriangulator.h"

#include "tests/meshes/MeshTesting.h"

#include <cmath>
#include <functional>
#include <map>
#include <random>

namespace
{
using namespace Verifier;
using cadcam::FloatPoint;
using Mesh = cadcam::qdTMesh<float>;

constexpr float kSpacing = 0.5f;
constexpr float kTolerance = 0.1f;
constexpr float kNone = qdvHeightField2d::kNoMaterial;

using Heights = std::function<float(float x, float y)>;

/// Nails over a plate with a corner at (10, 20), from its base at -5 up.
qdvHeightField2d MakeField(int countX, int countY, const Heights& getHeight)
{
    const auto makeAxis = [](int count, float start) {
        return qdvHeightField2d::Scaling{count, kSpacing, kSpacing * static_cast<float>(count - 1), start};
    };
    qdvHeightField2d field;
    field.Initialize(makeAxis(countX, 10), makeAxis(countY, 20), -5);
    for (int y = 0; y < countY; ++y)
        for (int x = 0; x < countX; ++x)
            field.GetHeights()[field.GetIndex(x, y)] = getHeight(kSpacing * x, kSpacing * y);
    return field;
}

Mesh MakeMesh(const qdvHeightField2d& field, float tolerance = kTolerance, int threads = 1)
{
    return *qdvROAMTriangulator(field, tolerance, threads).CreateMesh();
}

/// How often an edge has a triangle on one side only.
int CountOpenEdges(const Mesh& mesh)
{
    // The key has the smaller corner first. A triangle that follows the edge upwards adds 1, one
    // that follows it downwards takes 1 away, so an edge with four triangles, two each way, counts
    // as closed as well.
    std::map<std::pair<std::uint32_t, std::uint32_t>, int> balance;
    for (const auto& [a, b, c] : cadcam::GetCorners(mesh))
        for (const auto& [from, to] : {std::pair(a, b), std::pair(b, c), std::pair(c, a)})
            balance[std::minmax(from, to)] += from < to ? 1 : -1;
    int count = 0;
    for (const auto& [edge, sum] : balance)
        count += sum != 0;
    return count;
}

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
    // The noise draws its heights from here, so each size gets other ones, from -2 to 4, yet the
    // same in every run.
    std::mt19937 random(1);
    const auto isBeside = [](float x, float low, float high) { return x < low || x > high; };
    // The limits of the slot lie midway between nails, so it is 10 wide on average and leaves 40 -
    // 10 * 10 / 60 = 38.33. The ramp goes from 10 to 35, on average 22.5.
    const Case cases[] = {
        {"box", [](float, float) { return 40.0f; }, 40},
        {"slot", [](float, float y) { return y > 25.25f && y < 35.25f ? 30.0f : 40.0f; }, 40 - 10 * 10 / 60.0},
        {"ramp", [](float x, float) { return 10 + x / 4; }, 22.5},
        {"wave", Wave, 0},
        {"hole", [&](float x, float y) { return isBeside(x, 20, 40) || isBeside(y, 10, 40) ? Wave(x, y) : 0; }, 0},
        {"disc", [](float x, float y) { return std::hypot(x - 8, y) < 8 ? 5 : kNone; }, 0},
        {"noise", [&](float, float) { return static_cast<float>(random() % 7) - 2; }, 0},
        {"nothing", [](float, float) { return kNone; }, 0},
    };
    constexpr std::pair<int, int> kSizes[] = {{201, 121}, {2, 2}, {33, 65}, {34, 98}, {98, 161}, {66, 2}};
    for (const Case& test : cases)
        for (const auto& [countX, countY] : kSizes)
        {
            SCOPED_TRACE(test.name + std::string(" of ") + std::to_string(countX) + " x " + std::to_string(countY));
            const Mesh mesh = MakeMesh(MakeField(countX, countY, test.getHeight));
            EXPECT_EQ(CountOpenEdges(mesh), 0);
            // Even with 2 x 2 nails the disc has material: the nail at (0.5, 0) lies 7.5 from its
            // centre, less than 8.
            EXPECT_EQ(mesh.GetTrianglesCount() == 0, test.name == std::string("nothing"));
            // The thickness holds for 100 x 60 mm only, which 201 x 121 nails span: 200 * 0.5 by
            // 120 * 0.5.
            if (test.thickness != 0 && countX == 201)
            {
                EXPECT_NEAR(cadcam::GetVolume(mesh), test.thickness * 100 * 60, 0.1);
            }
            if (test.name == std::string("wave"))
            {
                EXPECT_EQ(mesh.GetBoundingBox().GetMinimum(), FloatPoint(10, 20, -5));
                EXPECT_EQ(mesh.GetBoundingBox().GetMaximum().x, 10 + kSpacing * (countX - 1));
                EXPECT_EQ(mesh.GetBoundingBox().GetMaximum().y, 20 + kSpacing * (countY - 1));
            }
        }
}

} // namespace
