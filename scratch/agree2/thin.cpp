// thin NUMBER: triangles of the mesh without an area that have three different corners
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
using namespace Verifier; using namespace Verifier::Programs;
using D = cadcam::qdTPoint3d<double>; using F = cadcam::qdTPoint3d<float>;
int main(int argc, char** argv)
{
  // The zoom is undone before the mesh is fetched, so the triangles are those of the whole stock.
  for (int k = 1; k < argc; ++k) { Program program = DrawProgram(strtoul(argv[k], nullptr, 10)); qdvRecordedEngine e; program.Simulate(e, L"2"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
  if (program.pause == Pause::Zoom) e.DecreaseZoom(); e.MarkChunks();
  const auto m = e.GetMesh(nullptr, 0, false); const auto& t = m->GetTriangles(); const auto& p = m->GetPoints();
  std::printf("%s model %d p %g: %zu triangles\n", argv[k], (int)program.model, e.GetActiveWorkpiece().GetPrecision(), t.size());
  // The length of the cross product is twice the area, which does just as well for the test
  // against zero.
  auto area = [&](int i) { const auto& [a,b,c] = t[i].vertexIndices; return Length(Cross(p[b]-p[a], p[c]-p[a])); };
  for (std::size_t i = 0; i < t.size(); ++i) if (area(i) == 0) { const auto& [a,b,c] = t[i].vertexIndices;
    // Gives index and coordinates of each corner, which tells one corner used twice from two
    // corners at the same place.
    std::printf("%zu:", i); for (auto v : t[i].vertexIndices) std::printf(" %u (%.7g %.7g %.7g)", v, p[v].x, p[v].y, p[v].z); std::puts("");
    // Triangles that share at least two indices with the thin one lie along one of its sides. The
    // search goes through all triangles for each thin one, and it goes by index, so a neighbour
    // with its own copies of the corners isn't found.
    for (std::size_t j = 0; j < t.size(); ++j) if (j != i) { int n = 0; for (auto v : t[j].vertexIndices) n += v==a||v==b||v==c; if (n >= 2) { std::printf("   beside %zu area %g:", j, area(j)); for (auto v : t[j].vertexIndices) std::printf(" %u (%.7g %.7g %.7g)", v, p[v].x, p[v].y, p[v].z); std::puts(""); } } } }
}
