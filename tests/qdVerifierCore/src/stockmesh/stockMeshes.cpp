/*
 * Checks the clipping and splitting of meshes and the making of stock meshes by measuring the
 * results. Area, volume, bounding box and topology are compared rather than single triangles, so
 * the way a surface is divided may change without breaking the tests. Clipping leaves the cuts
 * open and is measured by area, whereas splitting closes them, so that volumes can be compared.
 */
#include "qdVerifierCore/src/bodies/MeshSplitter.h"
#include "qdVerifierCore/src/stockmesh/CreateMeshOfDefinition.h"
#include "qdVerifierGeom/Everywhere.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCylinder.h"
#include "tests/meshes/MeshTesting.h"

#include <numbers>

namespace
{
using namespace Verifier;
using cadcam::FloatMesh;
using cadcam::FloatPoint;

// The face normal is not scaled to length 1: its length is twice the triangle's area, hence the
// division.
double GetArea(const FloatMesh& mesh)
{
    double area = 0;
    for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i)
        area += Length(cadcam::GetFaceNormal(
                    mesh.GetTriangleVertex(i, 0), mesh.GetTriangleVertex(i, 1), mesh.GetTriangleVertex(i, 2))) /
                2;
    return area;
}

TEST(MeshSplitter, KeepsWhatLiesInTheBox)
{
    const FloatMesh whole = cadcam::MakeBox<float>({0, 0, 0}, {10, 20, 30});
    constexpr float kFar = kEverywhere.max.x;
    // For x from 4 on, the side at x = 10 keeps 20 * 30 = 600, and the four sides along x keep 6
    // of their 10 units, 2 * 6 * (20 + 30) = 600. The box from {4, 5, 29} leaves 6 * 15 of the top
    // and strips of 6 and 15, each 1 high.
    const struct
    {
        geom::TAlignedBox3<float> box;
        double area; ///< without the cuts, which stay open
        FloatPoint low;
        FloatPoint high;
    } cases[] = {
        {kEverywhere, 2200, {0, 0, 0}, {10, 20, 30}},
        {{{4, -kFar, -kFar}, kEverywhere.max}, 600 + 2 * 6 * 50, {4, 0, 0}, {10, 20, 30}},
        {{kEverywhere.min, {4, kFar, kFar}}, 600 + 2 * 4 * 50, {0, 0, 0}, {4, 20, 30}},
        {{kEverywhere.min, {kFar, 5, kFar}}, 300 + 2 * 5 * 40, {0, 0, 0}, {10, 5, 30}},
        {{{-kFar, -kFar, 29}, kEverywhere.max}, 200 + 60, {0, 0, 29}, {10, 20, 30}},
        {{{4, 5, 29}, kEverywhere.max}, 6 * 15 + 6 + 15, {4, 5, 29}, {10, 20, 30}},
        {{{0, 0, 0}, {10, 20, 30}}, 2200, {0, 0, 0}, {10, 20, 30}}, // sides in those of the box stay
        {{{-kFar, -kFar, 30}, kEverywhere.max}, 200, {0, 0, 30}, {10, 20, 30}},
    };
    for (const auto& test : cases)
    {
        // Clipping works in place, so each case needs a fresh copy.
        FloatMesh mesh = whole;
        MeshSplitter::ClipMesh(mesh, test.box);
        EXPECT_NEAR(GetArea(mesh), test.area, 1e-3);
        EXPECT_EQ(mesh.GetBoundingBox().GetMinimum(), test.low);
        EXPECT_EQ(mesh.GetBoundingBox().GetMaximum(), test.high);
    }
    FloatMesh mesh = whole;
    // The box begins at x = 11, beyond the mesh that ends at 10, so nothing may be left.
    MeshSplitter::ClipMesh(mesh, {{11, 0, 0}, {20, 20, 30}});
    EXPECT_EQ(mesh.GetTrianglesCount(), 0u);
}

TEST(MeshSplitter, ClosesBothPartsOfASplitMesh)
{
    const auto box = [](double low, double high, double bottom, double top) {
        return cadcam::MakeBox<double>({low, low, bottom}, {high, high, top});
    };
    cadcam::DoubleMesh stepped = box(0, 10, 0, 4); // with a cavity that holds a block, and a narrower part on it
    cadcam::DoubleMesh cavity = box(2, 8, 1, 3);
    // Swapping two corners turns each triangle round, so the cavity counts as negative volume. The
    // whole is 400 - 72 + 4 = 332.
    for (auto& triangle : cavity.GetTriangles())
        std::swap(triangle.vertexIndices[0], triangle.vertexIndices[1]);
    stepped.Merge(cavity);
    stepped.Merge(box(4, 6, 1.5, 2.5));
    // At height 2 the lower part has 200 - 36 + 2 = 166 and two pieces, the opened outer body and
    // half of the inner block. At 4 all lies below: outer surface, cavity and block make three.
    // Heights at or under the bottom leave the lower mesh empty.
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
        // An edge without a matching neighbour would count as bad, so zero shows that the cut was
        // closed.
        const cadcam::Topology topology = cadcam::GetTopology(GetCorners(lower));
        EXPECT_EQ(topology.badEdges, 0);
        EXPECT_EQ(topology.pieces, test.piecesBelow);
        EXPECT_EQ(cadcam::GetTopology(GetCorners(upper)).badEdges, 0);
    }
    cadcam::DoubleMesh none(cadcam::kMetric);
    // A mesh without triangles has no bounding box, so splitting it throws instead of giving two
    // empty parts.
    EXPECT_EQ(GetError([&] { MeshSplitter::SplitMeshAtZ(none, 0, none, none); }), "Uninitialized bounding box used");
}

TEST(CreateMeshOfDefinition, FollowsTheStockWhereverItStands)
{
    // The corners are crossed: x falls from 10 to 0 while y and z rise. The volume must still be
    // +1000, with the triangles facing outwards.
    const auto cube = CreateMeshOfDefinition(VerifierUtil::qdvInitStockCube({10, 0, 0}, {0, 20, 5}));
    EXPECT_EQ(cube->GetTrianglesCount(), 12u);
    EXPECT_FLOAT_EQ(cadcam::GetVolume(*cube), 1000);

    // The last axis has length 3. The height must stay 50 all the same; scaled by the axis, it
    // would give three times the volume.
    for (const FloatPoint& axis : {FloatPoint{0, 0, 1}, {1, 0, 0}, {1, 2, -2}})
    {
        const auto cylinder = CreateMeshOfDefinition(VerifierUtil::qdvInitStockCylinder(10, 50, axis, {20, 0, 5}));
        const double volume = std::numbers::pi * 100 * 50;
        // Flat facets only come near the round shape, so the volume may be off by 0.2 percent,
        // about 31 of 15708.
        EXPECT_NEAR(cadcam::GetVolume(*cylinder), volume, 0.002 * volume);
        EXPECT_NEAR(GetArea(*cylinder), std::numbers::pi * (2 * 100 + 20 * 50), 5);
    }
}
} // namespace
