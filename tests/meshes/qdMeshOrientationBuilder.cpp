/*
 * Feeds triangles to the orientation builder in both of its ways: by corner positions, which it
 * joins itself, and by indices into points handed over later. The first test expects a closed
 * outward box, the second a strip that no winding can suit.
 */
#include "meshes/qdMeshOrientationBuilder.h"

#include "MeshTesting.h"

#include <numbers>

namespace cadcam
{
namespace
{
TEST(MeshOrientationBuilder, JoinsLooseTrianglesIntoAClosedMesh)
{
    const DoubleMesh box = MakeBox<double>({1, 1, 1}, {3, 3, 3});
    qdMeshOrientationBuilder<double> builder({});
    for (std::size_t i = 0; i < box.GetTrianglesCount(); ++i)
    {
        // Every third triangle gets its first two corners swapped: the bool serves as corner index
        // 0 or 1.
        const bool turned = i % 3 == 0;
        builder.AddTriangle(
            box.GetTriangleVertex(i, turned), box.GetTriangleVertex(i, !turned), box.GetTriangleVertex(i, 2));
    }
    bool changed = false;
    const auto [triangles, points] = builder.GetResult(changed);
    const DoubleMesh result(points, triangles, kMetric);
    EXPECT_TRUE(changed);
    EXPECT_EQ(result.GetPoints().size(), 8u);
    EXPECT_NEAR(GetVolume(result), 8, 1e-12);
}

TEST(MeshOrientationBuilder, TurnsNothingWhereNoWindingSuitsAll)
{
    constexpr std::uint32_t kCount = 9; // triangles of a Moebius strip
    std::vector<FloatPoint> points;
    qdMeshOrientationBuilder<float> builder({.rule = qdMeshOrientationOptions<float>::Rule::Area});
    for (std::uint32_t i = 0; i < kCount; ++i)
    {
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / kCount;
        points.push_back({std::cos(angle), std::sin(angle), static_cast<float>(i % 2)});
        // Swapping the first two corners at odd i makes neighbours agree all along the strip. Only
        // the closing edge conflicts: triangles 8 (8, 0, 1) and 0 (0, 1, 2) both run from 0 to 1.
        const std::uint32_t next = (i + 1) % kCount;
        builder.AddTriangle(i % 2 == 0 ? i : next, i % 2 == 0 ? next : i, (i + 2) % kCount);
    }
    bool changed = false;
    std::vector<misc::qdAutoPointer<qdContainerMesh<float>::Triangles>> parts;
    builder.Orient(points, true, changed, parts);
    EXPECT_EQ(parts.size(), 1u);
    EXPECT_FALSE(changed);
}
} // namespace
} // namespace cadcam
