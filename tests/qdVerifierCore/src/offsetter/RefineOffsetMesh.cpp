#include "qdVerifierCore/src/offsetter/RefineOffsetMesh.h"

#include "meshes/GetTriangles.h"
#include "qdVerifierCore/src/offsetter/OffsetSurface.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{
using namespace Verifier;
using Point = OffsetSurface::Point;

TEST(RefineOffsetMesh, TellsHowFarTheMeshStrays)
{
    const cadcam::TriangleTree target(cadcam::GetTriangles(cadcam::MakeBox<float>({0, 0, 0}, {10, 10, 10})));
    const auto grown = cadcam::MakeBox<float>({-1, -1, -1}, {11, 11, 11}); // too few points for round edges
    const double error = RefineOffsetMesh(grown, OffsetSurface(target, 1), {0.01, 1, 0, false})->error;
    EXPECT_GT(error, 0.05);
    EXPECT_LE(error, 1);

    const auto shrunk = cadcam::MakeBox<float>({0.9f, 0.9f, 0.9f}, {9.1f, 9.1f, 9.1f});
    const RefinedOffsetMesh exact = *RefineOffsetMesh(shrunk, OffsetSurface(target, 1), {0.01, 1, 0, true});
    EXPECT_LE(exact.error, 0.01);
    EXPECT_NEAR(cadcam::GetVolume(*exact.mesh), 8 * 8 * 8, 0.001);
}

TEST(OffsetSurface, FindsSharpTips)
{
    // A roof with a slope of 1 to 10 on both sides and upright ends.
    const auto roof = cadcam::MakeMesh<float>({{0, -1, 0}, {20, -1, 0}, {0, 1, 0}, {20, 1, 0}, {0, 0, 10}, {20, 0, 10}},
        {{0, 2, 1}, {2, 3, 1}, {0, 1, 5}, {0, 5, 4}, {3, 2, 4}, {3, 4, 5}, {0, 4, 2}, {1, 3, 5}});
    const cadcam::TriangleTree target(cadcam::GetTriangles(roof));
    const OffsetSurface surface(target, 0.5);
    const double ridge = 10 - 0.5 * std::sqrt(101.0);
    for (const auto& [from, to] :
        {std::pair(Point{7, 0.01, ridge + 0.3}, Point{7, 0, ridge}),
            std::pair(Point{0.4, 0, ridge + 0.2}, Point{0.5, 0, ridge}), std::pair(Point{7, 0, 0.2}, Point{7, 0, 0.5})})
        EXPECT_LT(Length(surface.FindNearest(from) - to), 1e-4) << from.x << ' ' << from.z;
}
} // namespace
