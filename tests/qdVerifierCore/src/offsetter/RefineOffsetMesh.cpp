#include "qdVerifierCore/src/offsetter/RefineOffsetMesh.h"

#include "meshes/GetTriangles.h"
#include "qdVerifierCore/src/offsetter/OffsetSurface.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace
{
using namespace Verifier;

TEST(RefineOffsetMesh, TellsHowFarTheMeshStrays)
{
    const cadcam::TriangleTree target(cadcam::GetTriangles(cadcam::MakeBox<float>({0, 0, 0}, {10, 10, 10})));
    const OffsetSurface surface(target, 1);
    const auto grown = cadcam::MakeBox<float>({-1, -1, -1}, {11, 11, 11}); // with sharp corners
    const double corner = std::sqrt(3.0) - 1;
    const auto refine = [&](int levels)
    {
        return RefineOffsetMesh(
            grown, surface, {.tolerance = 0.01, .precision = 1, .levels = levels, .progressHandler = nullptr});
    };

    const RefinedOffsetMesh without = refine(0);
    EXPECT_GT(without.error, 0.05);
    EXPECT_LE(without.error, corner);
    const RefinedOffsetMesh with = refine(10);
    EXPECT_LE(with.error, 0.01);
    constexpr double kPi = std::numbers::pi;
    EXPECT_NEAR(cadcam::GetVolume(*with.mesh), 1000 + 600 + 30 * kPi + 4 / 3.0 * kPi, 4);
}
} // namespace
