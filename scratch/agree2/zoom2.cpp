// zoom2: a height field zoomed to flat boxes that are full of material
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
using namespace Verifier;
// Zooms an uncut cube of 16 in three data models, near the origin and at 1000, and prints the mesh
// volume beside that of the zoomed box. As nothing was cut, the two numbers can be compared
// directly.
int main()
{
  for (int model = 1; model <= 3; ++model) for (float x : {0.f, 1000.f}) for (float low : {0.f, 3.f, 5.82f, 14.f}) for (float high : {7.06f, 12.f, 16.f}) { if (high <= low) continue;
    qdvRecordedEngine e; e.ForceDataModel((VerifierUtil::WorkpieceRepresentations)model); e.SetPrecision(0.5f); e.SetStockCube({x, x, x}, {x + 16, x + 16, x + 16}, {x, x, x}, {x + 16, x + 16, x + 16});
    // Points are moved back to the origin before the volume is summed, because products of float
    // coordinates near 1000 would swamp the small differences.
    e.IncreaseZoomToBB({x + 9, x + 3.6f, x + low}, {x + 15, x + 12, x + high}); const auto box = e.GetShownWorkpiece()->GetStockBox(); const auto s = box.GetSize(); auto m = e.GetMesh(nullptr, 0, false); for (auto& q : m->GetPoints()) q -= cadcam::qdTPoint3d<float>(x, x, x);
    std::printf("model %d at %g %g - %g: %.3f of %.3f\n", model, x, low, high, cadcam::GetVolume(*m), s.x * s.y * s.z); }
}
