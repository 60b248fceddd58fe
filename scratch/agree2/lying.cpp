/*
 * Makes a round bar of radius 10 lying along x and prints the mesh corners with y above 7.5, each
 * with its distance from the circle, negative inside.
 */
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
using namespace Verifier; using D = cadcam::qdTPoint3d<double>;
int main(int argc, char** argv)
{
    qdvRecordedEngine e; e.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD); e.SetPrecision(1); const float r = 10;
    e.SetStockCylinder(6, r, {0, 0, 0}, {1, 0, 0}, {0, -r, -r}, {6, r, r});
    const auto m = e.GetMesh(nullptr, 0, false);
    for (const auto& q : m->GetPoints()) if (q.y > r - 2.5) std::printf("%.3f %.3f %.3f: %.3f\n", q.x, q.y, q.z, std::hypot(q.y, q.z) - r);
}
