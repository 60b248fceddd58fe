#include "meshes/qdMeshOrientationBuilder.h"

#include "MeshTesting.h"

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
} // namespace
} // namespace cadcam
