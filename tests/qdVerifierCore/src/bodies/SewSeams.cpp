/*
 * Sews meshes whose triangles do not share their points and counts the open sides that remain,
 * either with FindBorder or from the number that the sewing returns. Flat patches must keep their
 * outer border, while solids must end up with no open side. Sewing changes the mesh in place, so
 * each case builds a new one. One test also passes the sewn mesh on to MakeClosedSurface, to see
 * that its volume survives.
 */
#include "qdVerifierCore/src/bodies/SewSeams.h"
#include "meshes/MeshBorder.h"
#include "qdVerifierCore/src/bodies/ClosedSurface.h"

#include "tests/meshes/MeshTesting.h"

#include <random>

namespace
{
/// Two squares side by side, whose sides at the seam are divided differently.
cadcam::FloatMesh MakePatches(float gap)
{
    // The seam is divided at y = 4 on one side and at y = 7 on the other, so neither dividing
    // point has a partner. Each patch has 5 open sides, two of them at the seam: 10 together, of
    // which 6 are left once it is sewn.
    const float x = 10 + gap;
    return cadcam::MakeMesh<float>({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}, {10, 4, 0}, {x, 0, 0}, {20, 0, 0},
                                       {20, 10, 0}, {x, 10, 0}, {x, 7, 0}},
        {{0, 1, 4}, {0, 4, 2}, {0, 2, 3}, {5, 6, 9}, {6, 7, 9}, {7, 8, 9}});
}

TEST(SewSeams, JoinsPatchesThatMeetWithinTheWidth)
{
    constexpr float kWidth = 0.1f;
    for (const float gap : {0.0f, 1e-5f, 0.05f, 0.2f})
    {
        cadcam::FloatMesh mesh = MakePatches(gap);
        Verifier::SewSeams(mesh, kWidth);
        EXPECT_EQ(cadcam::FindBorder(mesh).size(), gap < kWidth ? 6u : 10u) << gap;
    }
}

TEST(SewSeams, LeavesWiderOnesIfAskedTo)
{
    for (const float gap : {1e-5f, 5e-4f, 0.002f})
    {
        constexpr float kWidth = 1e-3f;
        cadcam::FloatMesh mesh = MakePatches(gap);
        // The returned number is that of the sides still open. A gap of 0.002 is twice the width,
        // so all 10 stay.
        EXPECT_EQ(Verifier::SewNarrowSeams(mesh, kWidth), gap < kWidth ? 6u : 10u) << gap;
    }
}

/// Some exports give each triangle corners of its own, which are rounded differently.
cadcam::FloatMesh TakeApart(const cadcam::DoubleMesh& mesh, float rounding, std::mt19937& random)
{
    std::uniform_real_distribution<float> error(-rounding, rounding);
    std::vector<cadcam::FloatPoint> points;
    std::vector<cadcam::Corners> triangles;
    for (const cadcam::Corners& corners : cadcam::GetCorners(mesh))
    {
        const auto first = static_cast<std::uint32_t>(points.size());
        triangles.push_back({first, first + 1, first + 2});
        for (const std::uint32_t corner : corners)
            points.push_back(cadcam::FloatPoint(mesh.GetPoints()[corner]) +
                             cadcam::FloatPoint{error(random), error(random), error(random)});
    }
    return cadcam::MakeMesh(points, triangles);
}

TEST(SewSeams, JoinsTrianglesWhoseCornersLieApart)
{
    constexpr float kWidth = 0.02f;
    for (const int sideCount : {40, 2000}) // of which the last are hardly longer than the gaps
    {
        std::mt19937 random(1);
        // Errors of up to 0.004 along each axis can part two copies of a corner by 0.008 * sqrt(3)
        // = 0.0139, which is still less than the width.
        cadcam::FloatMesh mesh = TakeApart(cadcam::MakeCylinder(10, 0, 20, sideCount), 0.2f * kWidth, random);
        EXPECT_EQ(Verifier::SewSeams(mesh, kWidth), 0u) << sideCount;
    }
}

TEST(SewSeams, KeepsBodiesThatTouchAndTrianglesThatComeTwice)
{
    const auto makeBox = [](double x, double y) { return cadcam::MakeBox<double>({x, y, 0}, {x + 10, y + 10, 10}); };
    cadcam::DoubleMesh touching = makeBox(0, 0);
    // Walls between neighbours now come twice, facing opposite ways, and all four boxes meet in
    // the line x = 10, y = 10. A side there has several possible partners.
    for (const auto& [x, y] : {std::pair(10, 0), std::pair(0, 10), std::pair(10, 10)})
        touching.Merge(makeBox(x, y));
    cadcam::DoubleMesh repeated = makeBox(0, 0);
    for (const std::size_t triangle : {0, 3, 8})
        repeated.GetTriangles().push_back(cadcam::DoubleMesh::Triangle(repeated.GetTriangles()[triangle]));
    // One generator serves all rounds, so each gets errors of its own, while the fixed seed makes
    // a run repeatable.
    std::mt19937 random(1);
    for (int i = 0; i < 10; ++i)
        for (const auto& [mesh, volume] : {std::pair(&touching, 4000), std::pair(&repeated, 1000)})
        {
            cadcam::FloatMesh apart = TakeApart(*mesh, 0.001f, random);
            // Even a width of 0 has to close the gaps that the rounding leaves.
            EXPECT_EQ(Verifier::SewSeams(apart, 0), 0u) << volume;
            const auto surface = Verifier::SI::MakeClosedSurface(apart, 0);
            std::vector<cadcam::Corners> triangles;
            for (const auto& triangle : surface.triangles)
                triangles.push_back(triangle.corners);
            // Having no open sides could also come from dropped or wrongly paired triangles, which
            // the volume would show.
            EXPECT_NEAR(GetVolume(cadcam::MakeMesh(surface.points, triangles)), volume, 0.001 * volume);
        }
}

TEST(SewSeams, LeavesSidesThatAreShorterThanTheWidth)
{
    constexpr std::uint32_t kCount = 100;
    std::vector<cadcam::FloatPoint> points{{}};
    std::vector<cadcam::Corners> triangles;
    for (std::uint32_t i = 0; i < kCount; ++i)
    {
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / kCount;
        points.push_back({std::cos(angle), std::sin(angle), 0});
        triangles.push_back({0, i + 1, (i + 1) % kCount + 1});
    }
    cadcam::FloatMesh disc = cadcam::MakeMesh(points, triangles);
    // A side of the rim is 2 * sin(pi / 100) = 0.063 long. Joining points merely because they are
    // closer than 0.1 would collapse the rim, so its 100 sides must all remain.
    Verifier::SewSeams(disc, 0.1f);
    EXPECT_EQ(cadcam::FindBorder(disc).size(), kCount);
}
} // namespace
