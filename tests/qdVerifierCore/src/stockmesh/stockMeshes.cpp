#include "qdVerifierCore/src/bodies/MeshSplitter.h"
#include "qdVerifierCore/src/stockmesh/CreateMeshOfDefinition.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCylinder.h"
#include "tests/meshes/MeshTesting.h"

#include <numbers>

namespace
{
using namespace Verifier;
using cadcam::FloatMesh;
using cadcam::FloatPoint;
using MeshSplitter::Side;

double GetArea(const FloatMesh& mesh)
{
    double area = 0;
    for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i)
        area += Length(cadcam::GetFaceNormal(
                    mesh.GetTriangleVertex(i, 0), mesh.GetTriangleVertex(i, 1), mesh.GetTriangleVertex(i, 2))) /
                2;
    return area;
}

TEST(MeshSplitter, KeepsOneSideOfThePlane)
{
    const FloatMesh box = cadcam::MakeBox<float>({0, 0, 0}, {10, 20, 30});
    const struct
    {
        int axis;
        float value;
        Side side;
        double area; ///< without the cut, which stays open
        FloatPoint low;
        FloatPoint high;
    } cases[] = {
        {0, 4, Side::Above, 600 + 2 * 6 * 50, {4, 0, 0}, {10, 20, 30}},
        {0, 4, Side::Below, 600 + 2 * 4 * 50, {0, 0, 0}, {4, 20, 30}},
        {1, 5, Side::Below, 300 + 2 * 5 * 40, {0, 0, 0}, {10, 5, 30}},
        {2, 29, Side::Above, 200 + 60, {0, 0, 29}, {10, 20, 30}},
        {2, 0, Side::Above, 2200, {0, 0, 0}, {10, 20, 30}}, // the side in the plane stays
        {2, 30, Side::Below, 2200, {0, 0, 0}, {10, 20, 30}},
        {2, 30, Side::Above, 200, {0, 0, 30}, {10, 20, 30}},
    };
    for (const auto& test : cases)
    {
        FloatMesh mesh = box;
        MeshSplitter::ClipMesh(mesh, test.axis, test.value, test.side);
        EXPECT_NEAR(GetArea(mesh), test.area, 1e-3);
        EXPECT_EQ(mesh.GetBoundingBox().GetMinimum(), test.low);
        EXPECT_EQ(mesh.GetBoundingBox().GetMaximum(), test.high);
    }
    FloatMesh mesh = box;
    MeshSplitter::ClipMesh(mesh, 0, 11, Side::Above);
    EXPECT_EQ(mesh.GetTrianglesCount(), 0u);
}

TEST(MeshSplitter, ClosesBothPartsOfASplitMesh)
{
    const auto box = [](double low, double high, double bottom, double top) {
        return cadcam::MakeBox<double>({low, low, bottom}, {high, high, top});
    };
    cadcam::DoubleMesh stepped = box(0, 10, 0, 4); // with a cavity that holds a block, and a narrower part on it
    cadcam::DoubleMesh cavity = box(2, 8, 1, 3);
    for (auto& triangle : cavity.GetTriangles())
        std::swap(triangle.vertexIndices[0], triangle.vertexIndices[1]);
    stepped.Merge(cavity);
    stepped.Merge(box(4, 6, 1.5, 2.5));
    const struct
    {
        float height;
        double below;
        double above;
        int piecesBelow;
    } cases[] = {
        {0.5f, 50, 282, 1},
        {2, 166, 166, 2},
        {3, 232, 100, 2},
        {4, 332, 0, 3},
        {-1, 0, 332, 0},
        {0, 0, 332, 0},
    };
    for (const auto& test : cases)
    {
        SCOPED_TRACE(test.height);
        cadcam::DoubleMesh lower(cadcam::kMetric);
        cadcam::DoubleMesh upper(cadcam::kMetric);
        MeshSplitter::SplitMeshAtZ(stepped, test.height, lower, upper);
        EXPECT_NEAR(cadcam::GetVolume(lower), test.below, 1e-9);
        EXPECT_NEAR(cadcam::GetVolume(upper), test.above, 1e-9);
        const cadcam::Topology topology = cadcam::GetTopology(GetCorners(lower));
        EXPECT_EQ(topology.badEdges, 0);
        EXPECT_EQ(topology.pieces, test.piecesBelow);
        EXPECT_EQ(cadcam::GetTopology(GetCorners(upper)).badEdges, 0);
    }
    cadcam::DoubleMesh none(cadcam::kMetric);
    EXPECT_EQ(GetError([&] { MeshSplitter::SplitMeshAtZ(none, 0, none, none); }), "Uninitialized bounding box used");
}

TEST(CreateMeshOfDefinition, FollowsTheStockWhereverItStands)
{
    const auto cube = CreateMeshOfDefinition(VerifierUtil::qdvInitStockCube({10, 0, 0}, {0, 20, 5}));
    EXPECT_EQ(cube->GetTrianglesCount(), 12u);
    EXPECT_FLOAT_EQ(cadcam::GetVolume(*cube), 1000);

    for (const FloatPoint& axis : {FloatPoint{0, 0, 1}, {1, 0, 0}, {1, 2, -2}})
    {
        const auto cylinder = CreateMeshOfDefinition(VerifierUtil::qdvInitStockCylinder(10, 50, axis, {20, 0, 5}));
        const double volume = std::numbers::pi * 100 * 50;
        EXPECT_NEAR(cadcam::GetVolume(*cylinder), volume, 0.002 * volume);
        EXPECT_NEAR(GetArea(*cylinder), std::numbers::pi * (2 * 100 + 20 * 50), 5);
    }
}
} // namespace
