/*
 * Welds small meshes and checks which points are left and where the triangles lead. Coordinates
 * are compared as rounded multiples of the step, or exactly if it is 0. The points that stay keep
 * their own coordinates, and lists shared with other meshes must not change.
 */
#include "meshes/WeldVertices.h"

#include "tests/meshes/MeshTesting.h"

namespace
{
using namespace cadcam;

TEST(WeldVertices, JoinsWhatFallsOnOneGridPlace)
{
    const FloatPoint far{9, 9, 9};
    const struct
    {
        const char* name;
        float step;
        FloatPoint first;
        FloatPoint second;
        std::size_t pointCount;
    } cases[] = {
        {"same cell", 0.01f, {0.004f, 0, 0}, {0.003f, 0, 0}, 4},
        {"halves go away from 0", 0.5f, {0.25f, 0, 0}, {0.5f, 0, 0}, 4},
        {"on both sides", 0.5f, {-0.25f, 0, 0}, {0.25f, 0, 0}, 5},
        {"last bit", 0, {1, 0, 0}, {std::nextafter(1.f, 2.f), 0, 0}, 5},
        {"signs of zero", 0, {0, 0, 0}, {-0.f, 0, -0.f}, 4},
    };
    // Of the seven points the unused one goes, and the double (0, 0, 5) becomes one, which leaves
    // five, or four if first and second are joined. With step 0.5, 0.25 rounds to 1 like 0.5 does,
    // but -0.25 to -1.
    for (const auto& [name, step, first, second, pointCount] : cases)
    {
        // Two triangles with an edge in common, and a point without a triangle.
        FloatMesh mesh =
            MakeMesh({far, first, {1, 5, 0}, {0, 0, 5}, second, {0, -5, 0}, {0, 0, 5}}, {{1, 2, 3}, {4, 6, 5}});
        WeldVertices(mesh, step);
        EXPECT_EQ(mesh.GetPoints().size(), pointCount) << name;
        EXPECT_EQ(mesh.GetPoint(0), first) << name;
        EXPECT_EQ(mesh.GetTriangleVertex(1, 1), (FloatPoint{0, 0, 5})) << name;
    }
}

TEST(WeldVertices, LeavesMeshesAloneThatHoldTheSameLists)
{
    // The point without a triangle gives welding something to remove, so a change to the shared
    // lists would show.
    FloatMesh mesh = MakeMesh({{5, 5, 5}, {0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {{1, 2, 3}});
    const FloatMesh other(mesh.GetSharedPoints(), mesh.GetSharedTriangles(), kMetric);
    WeldVertices(mesh, 0.1f);
    EXPECT_EQ(other.GetPoints().size(), 4u);
    EXPECT_EQ(other.GetTriangleVertex(0, 0), mesh.GetTriangleVertex(0, 0));

    FloatMesh broken({{0, 0, 0}}, {{.vertexIndices = {0, 0, 7}}}, kMetric);
    EXPECT_THROW(WeldVertices(broken, 0), misc::qdIdxRangeException<std::uint64_t>);
}
} // namespace
