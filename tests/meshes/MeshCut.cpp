#include "meshes/MeshCut.h"

#include "tests/meshes/MeshTesting.h"

namespace
{
using cadcam::DoubleMesh;
using cadcam::MeshCut;

TEST(MeshCut, ClosesOutlinesAcrossHoles)
{
    const DoubleMesh box = cadcam::MakeBox<double>({0, 0, 0}, {10, 20, 30});
    for (const std::vector<int>& missingTriangles : {std::vector<int>{}, {4}, {4, 7}, {4, 5}})
    {
        DoubleMesh mesh = box;
        for (const int triangle : missingTriangles)
            mesh.GetTriangles()[triangle].vertexIndices = {0, 0, 0};
        MeshCut cut(mesh, {0, 0, 2});
        cut.SetLevel(30);
        const auto outlines = cut.FindOutlines();
        ASSERT_EQ(outlines.size(), 1u);
        EXPECT_EQ(outlines[0].front(), outlines[0].back());
        cadcam::DoublePoint area;
        for (std::size_t i = 1; i < outlines[0].size(); ++i)
            area += Cross(outlines[0][i - 1], outlines[0][i]) / 2.0;
        EXPECT_NEAR(area.z, 200, 1e-9);
    }
}
} // namespace
