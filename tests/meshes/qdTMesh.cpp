/*
 * Checks the bounding box of a mesh and the narrowing of a double mesh to float. The box must
 * follow whatever changes the mesh, be it a method or a write through the references that its
 * getters return. Narrowing must replace all the target held and leave only numbers that a float
 * holds well.
 */
#include "MeshTesting.h"

#include <functional>

namespace cadcam
{
namespace
{
using Box = qd3dBoundingBox<float>;

TEST(Mesh, BoxHoldsTheCornersOfTrianglesOnly)
{
    // Without triangles there is no box, even if points exist. Below, the unused point at x = 1000
    // must not widen it.
    EXPECT_FALSE(FloatMesh(kMetric).GetBoundingBox().IsInitialized());
    EXPECT_FALSE(MakeMesh<float>({{1, 2, 3}}, {}).GetBoundingBox().IsInitialized());
    const FloatMesh mesh = MakeMesh<float>({{0, 0, 0}, {1, 2, 3}, {-1, 5, 0}, {1000, 0, 0}}, {{0, 1, 2}});
    EXPECT_EQ(mesh.GetBoundingBox(), Box({-1, 0, 0}, {1, 5, 3}));
}

TEST(Mesh, BoxFollowsEveryChange)
{
    const FloatMesh other = MakeBox<float>({-9, 0, 0}, {0, 9, 9});
    qdTMeshBuilder<float> builder(1e-6f);
    builder.AddTriangle({0, 0, 0}, {1, 0, 0}, {0, 1, 0});
    const std::pair<const char*, std::function<void(FloatMesh&)>> changes[] = {
        {"convert", [](FloatMesh& mesh) { mesh.SetUnits(kInch, false); }},
        {"merge sorted", [&](FloatMesh& mesh) { mesh.MergeSorted(other); }},
        {"merge", [&](FloatMesh& mesh) { mesh.Merge(other); }},
        {"share", [&](FloatMesh& mesh) { mesh.SetData(other.GetSharedPoints(), other.GetSharedTriangles()); }},
        {"build", [&](FloatMesh& mesh) { mesh.SetFromBuilder(builder); }},
        {"assign", [&](FloatMesh& mesh) { mesh = other; }},
        {"move",
            [](FloatMesh& mesh) {
                mesh.SetPointPosition(7, {100, 0, 0}, false);
            }},
        {"points", [](FloatMesh& mesh) { mesh.GetPoints()[0].x = -100; }},
        {"triangles", [](FloatMesh& mesh) { mesh.GetTriangles().resize(1); }},
        {"clear", [](FloatMesh& mesh) { mesh.Clear(); }},
    };
    for (const auto& [name, change] : changes)
    {
        FloatMesh mesh = MakeBox<float>({0, 0, 0}, {1, 2, 3});
        // Asking for the box before the change matters: a result remembered from here would be out
        // of date afterwards.
        const Box before = mesh.GetBoundingBox();
        change(mesh);
        EXPECT_NE(mesh.GetBoundingBox(), before) << name;
    }
}

// Too large values are cut to 3e38 in size, which the mesh builder still accepts. Values below the
// smallest normal float, about 1.18e-38, become 0: 1e-38 vanishes and 2e-38 stays.
TEST(Mesh, NarrowsFromDoubleWithoutInfiniteOrDenormalNumbers)
{
    DoubleMesh source = MakeMesh<double>({{1, 1e39, -1e300}, {0.1, 1e-40, 0}}, {{0, 1, 1}});
    source.SetUnits(kInch, true);
    source.GetNormals().push_back({0, 0, 1});
    source.GetTriangles()[0].normalIndices[1] = 0;
    source.GetTriangles()[0].normal = {1e-38, 2e-38, 1};
    // The target starts as a filled box, so any points, triangles or units left over from it would
    // show.
    FloatMesh target = MakeBox<float>({0, 0, 0}, {1, 1, 1});
    FloatMesh::AssignFromDouble(source, target);
    EXPECT_EQ(target.GetUnits(), kInch);
    EXPECT_EQ(target.GetPoints(), std::vector<FloatPoint>({{1, 3e38f, -3e38f}, {0.1f, 0, 0}}));
    EXPECT_EQ(target.GetNormals(), std::vector<FloatPoint>({{0, 0, 1}}));
    EXPECT_EQ(target.GetTriangles()[0].normalIndices[1], 0);
    EXPECT_EQ(target.GetTriangles()[0].normal, FloatPoint(0, 2e-38f, 1));
}
} // namespace
} // namespace cadcam
