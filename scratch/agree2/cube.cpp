// cube: volumes of cubes with upright nails, and with a corner taken away
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
using namespace Verifier; using D = cadcam::qdTPoint3d<double>;
int main(int argc, char** argv)
{
  for (float x : {5.f, 10.3f, 20.f, 39.61f}) for (float y : {4.f, 7.7f, 33.3f}) for (float p : {0.3f, 1.f}) {
    qdvRecordedEngine e; e.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD); e.SetPrecision(p); e.SetStockCube({0, 0, 0}, {x, y, 9}, {0, 0, 0}, {x, y, 9});
    // A share of the exact volume, so 1.00000 is a perfect cube.
    std::printf("%g %g p %g: %.5f", x, y, p, cadcam::GetVolume(*e.GetMesh(nullptr, 0, false)) / (x * y * 9));
    // The box reaches beyond the stock on three sides. Only x from 0 to 2.2, y from 0 to 1.3 and z
    // from 5 to 9 lie within it, so 2.2 * 1.3 * 4 = 11.44 should go.
    e.BooleanSubtract(misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({-1, -1, 5}, {2.2f, 1.3f, 11}))); std::printf(" less %.4f of %.4f\n", x * y * 9 - cadcam::GetVolume(*e.GetMesh(nullptr, 0, false)), 2.2 * 1.3 * 4); }
}
