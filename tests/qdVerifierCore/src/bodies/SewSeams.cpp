#include "qdVerifierCore/src/bodies/SewSeams.h"
#include "meshes/MeshBorder.h"

#include "tests/meshes/MeshTesting.h"

#include <random>

namespace
{
/// Two squares side by side, whose sides at the seam are divided differently.
cadcam::FloatMesh MakePatches(float gap)
{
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
        EXPECT_EQ(Verifier::SewNarrowSeams(mesh, kWidth), gap < kWidth ? 6u : 10u) << gap;
    }
}

/// Some exports give each triangle corners of its own, which are rounded differently.
TEST(SewSeams, JoinsTrianglesWhoseCornersLieApart)
{
    constexpr float kWidth = 0.02f;
    for (const int sideCount : {40, 2000}) // of which the last are hardly longer than the gaps
    {
        std::mt19937 random(1);
        std::uniform_real_distribution<float> rounding(-0.2f * kWidth, 0.2f * kWidth);
        const auto cylinder = cadcam::MakeCylinder(10, 0, 20, sideCount);
        std::vector<cadcam::FloatPoint> points;
        std::vector<cadcam::Corners> triangles;
        for (const cadcam::Corners& corners : cadcam::GetCorners(cylinder))
        {
            const auto first = static_cast<std::uint32_t>(points.size());
            triangles.push_back({first, first + 1, first + 2});
            for (const std::uint32_t corner : corners)
                points.push_back(cadcam::FloatPoint(cylinder.GetPoints()[corner]) +
                                 cadcam::FloatPoint{rounding(random), rounding(random), rounding(random)});
        }
        cadcam::FloatMesh mesh = cadcam::MakeMesh(points, triangles);
        EXPECT_EQ(Verifier::SewSeams(mesh, kWidth), 0u) << sideCount;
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
    Verifier::SewSeams(disc, 0.1f);
    EXPECT_EQ(cadcam::FindBorder(disc).size(), kCount);
}
} // namespace
