/*
 * Builds meshes from flat contours and compares their area vectors, the sums of half of the face
 * normals, with known ones. One such vector tells size and facing at once: turning a square over
 * changes the sign, and a hole takes its area away. The upper corner of the bounding box tells
 * where the mesh stands.
 */
#include "meshes/CreatePlanarMesh.h"

#include "tests/meshes/MeshTesting.h"

namespace
{
using namespace cadcam;
using WMAdapter::qdMeshPlane;

// The last point repeats the first, so the line is closed; with low < high it runs
// counterclockwise.
qd2dPolyLine<double> MakeSquare(double low, double high)
{
    return qd2dPolyLine<double>({{low, low}, {high, low}, {high, high}, {low, high}, {low, low}});
}

/// As long as the mesh is large: a face normal is twice as long as its triangle.
DoublePoint GetAreaVector(const DoubleMesh& mesh)
{
    DoublePoint sum;
    for (const auto& triangle : mesh.GetTriangles())
        sum += triangle.normal / 2;
    return sum;
}

TEST(CreatePlanarMesh, LiesInItsPlane)
{
    // The square from 1 to 3 has area 4. Flipping changes the sign of that area, but not the
    // place.
    const struct
    {
        qdMeshPlane plane;
        bool isFlipped;
        DoublePoint areaVector;
        DoublePoint highest;
    } cases[] = {
        {qdMeshPlane::Z, false, {0, 0, 4}, {3, 3, 5}},
        {qdMeshPlane::Z, true, {0, 0, -4}, {3, 3, 5}},
        {qdMeshPlane::Y, false, {0, -4, 0}, {3, 5, 3}},
        {qdMeshPlane::X, false, {4, 0, 0}, {5, 3, 3}},
    };
    for (const auto& [plane, isFlipped, areaVector, highest] : cases)
    {
        const auto mesh = WMAdapter::CreatePlanarMesh({MakeSquare(1, 3)}, 5, kInch, isFlipped, plane);
        EXPECT_EQ(GetAreaVector(*mesh), areaVector);
        EXPECT_EQ(mesh->GetBoundingBox().GetMaximum(), highest);
        EXPECT_EQ(mesh->GetPoints().size(), 3 * mesh->GetTrianglesCount()) << "points of their own";
        EXPECT_EQ(mesh->GetUnits(), kInch);
    }
    EXPECT_EQ(
        WMAdapter::CreatePlanarMesh({MakeSquare(1, 3)}, 5, kInch, false, qdMeshPlane{3})->GetTrianglesCount(), 0u);
}

TEST(CreatePlanarMesh, FindsOutWhichContoursAreHoles)
{
    // All four run the same way and are out of order, so only nesting can tell the holes: 81 is
    // filled, 49 cut out, 1 filled again inside it, and 1 stands apart, which makes 34.
    const WMAdapter::PolyLines squares{MakeSquare(4, 5), MakeSquare(1, 8), MakeSquare(0, 9), MakeSquare(10, 11)};
    const auto mesh = WMAdapter::CreatePlanarMeshFromContours(squares, 0, kMetric, false, qdMeshPlane::Z);
    EXPECT_EQ(GetAreaVector(*mesh), (DoublePoint{0, 0, 81 - 49 + 1 + 1}));
    EXPECT_EQ(WMAdapter::CreatePlanarMeshFromContours({}, 0, kInch, false, qdMeshPlane::Z)->GetUnits(), kInch);
}
} // namespace
