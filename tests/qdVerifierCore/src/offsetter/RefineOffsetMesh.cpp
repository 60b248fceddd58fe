#include "qdVerifierCore/src/offsetter/RefineOffsetMesh.h"

#include "meshes/GetTriangles.h"
#include "qdVerifierCore/src/offsetter/OffsetSurface.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

namespace
{
using namespace Verifier;

TEST(RefineOffsetMesh, GivesBackTheMeshRatherThanAWorseOne)
{
    const cadcam::TriangleTree target(cadcam::GetTriangles(cadcam::MakeBox<float>({0, 0, 0}, {10, 10, 10})));
    const auto grown = cadcam::MakeBox<float>({-1, -1, -1}, {11, 11, 11}); // with sharp corners
    const auto refine = [&](double precision)
    {
        const OffsetRefinement refinement{.tolerance = 0.01,
            .precision = precision,
            .levels = 0,
            .isInside = false,
            .takesAnyMesh = true,
            .progressHandler = nullptr};
        return cadcam::GetVolume(*RefineOffsetMesh(grown, OffsetSurface(target, 1), refinement));
    };
    constexpr double kWhole = 12 * 12 * 12;
    EXPECT_LT(refine(2), kWhole - 100); // the corners are on the surface, and the faces between them below it
    EXPECT_FLOAT_EQ(refine(0.1), kWhole);
}
} // namespace
