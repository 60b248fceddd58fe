// fieldthin FIRST COUNT: height fields whose meshes have triangles without an area, which files leave open
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
using namespace Verifier; using namespace Verifier::Programs;
int main(int argc, char** argv)
{
  int fields = 0, thin = 0, all = 0; const unsigned first = strtoul(argv[1], nullptr, 10);
  // Programs of other models and those without moves are passed over before fields grows, so the
  // final line counts only height fields that were simulated.
  for (unsigned k = first; k < first + atoi(argv[2]); ++k) { Program program = DrawProgram(k); if (program.model != VerifierUtil::QDV_FM_FIELD || program.moves.empty()) continue; ++fields; qdvRecordedEngine e; program.Simulate(e, L"1");
  if (program.pause == Pause::Zoom) e.DecreaseZoom(); const auto m = e.GetMesh(nullptr, 0, false); const auto& p = m->GetPoints(); int n = 0;
  // The cross product is compared with exact zero in float. That catches triangles with coinciding
  // corners, with corners on one line and those whose area rounds to nothing, but not slivers with
  // a tiny area. A third argument prints their corners.
  for (auto& t : m->GetTriangles()) { const auto& [a,b,c] = t.vertexIndices; if (Cross(p[b]-p[a], p[c]-p[a]) == cadcam::qdTPoint3d<float>()) { ++n; if (argc > 3) std::printf("  (%g %g %g) (%g %g %g) (%g %g %g)\n", p[a].x,p[a].y,p[a].z,p[b].x,p[b].y,p[b].z,p[c].x,p[c].y,p[c].z); } }
  if (n) { ++thin; std::printf("%u: %d\n", k, n); } all += n; }
  std::printf("%d fields, %d with %d triangles without an area\n", fields, thin, all);
}
