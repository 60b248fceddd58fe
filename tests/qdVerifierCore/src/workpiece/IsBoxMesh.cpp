/*
 * Checks that IsBoxMesh accepts a plain box and refuses meshes that differ from one by a shifted
 * corner, a lost triangle or a cut edge.
 */
#include "qdVerifierCore/src/workpiece/IsBoxMesh.h"

#include "tests/meshes/MeshTesting.h"

namespace
{
using namespace cadcam;
using Verifier::IsBoxMesh;

TEST(Workpiece, KnowsABoxFromOtherMeshesOfTwelveTriangles)
{
    const FloatMesh box = MakeBox<float>({-5, 0, 2}, {5, 40, 30});
    EXPECT_TRUE(IsBoxMesh(box));

    FloatMesh crooked = box;
    crooked.GetPoints()[0].x += 0.02f;
    EXPECT_FALSE(IsBoxMesh(crooked));

    // The shift is smaller than the 0.02 above, but on a side of 1 it weighs more: 0.7 percent
    // against 0.2.
    FloatMesh taperedInInches = MakeBox<float>({0, 0, 0}, {1, 0.5f, 1});
    taperedInInches.GetPoints()[4].x += 0.007f;
    EXPECT_FALSE(IsBoxMesh(taperedInInches));

    FloatMesh open = box;
    open.GetTriangles().pop_back();
    EXPECT_FALSE(IsBoxMesh(open));

    // The same eight corners, but one edge of the box is cut away.
    FloatMesh notched = box;
    notched.GetTriangles()[0].vertexIndices = {2, 3, 5};
    notched.GetTriangles()[1].vertexIndices = {3, 1, 5};
    EXPECT_FALSE(IsBoxMesh(notched));
}
} // namespace
