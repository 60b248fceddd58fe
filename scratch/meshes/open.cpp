/*
 * Lists the edges of a program's mesh that do not cancel, with every triangle on them. Each
 * triangle counts its edges +1 or -1 by direction, so a nonzero rest marks a gap, an overlap or a
 * flipped neighbour. An optional second argument sets the tolerance of the mesh.
 */
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
#include <map>
using namespace Verifier; using namespace Verifier::Programs;
int main(int argc, char** argv)
{
  const unsigned k = strtoul(argv[1], nullptr, 10); Program program = DrawProgram(k); qdvRecordedEngine e; program.Simulate(e, L"1");
  if (program.pause == Pause::Zoom) e.DecreaseZoom(); e.MarkChunks(); const auto m = e.GetMesh(nullptr, argc > 2 ? atof(argv[2]) : 0, false); const auto& p = m->GetPoints();
  // Keyed by vertex number, so vertices that coincide but are numbered apart also show up.
  std::map<std::pair<int,int>, int> s; for (auto& t : m->GetTriangles()) for (int i = 0; i < 3; ++i) { int a = t.vertexIndices[i], b = t.vertexIndices[(i+1)%3]; if (a < b) ++s[{a,b}]; else --s[{b,a}]; }
  std::printf("precision %g origin %g %g %g\n", e.GetActiveWorkpiece().GetPrecision(), program.origin.x, program.origin.y, program.origin.z);
  for (auto& [k, n] : s) if (n) { auto [a,b] = k; std::printf("%d: %d (%.7g %.7g %.7g) %d (%.7g %.7g %.7g)\n", n, a, p[a].x,p[a].y,p[a].z, b, p[b].x,p[b].y,p[b].z);
    for (auto& t : m->GetTriangles()) { int c = 0; for (int i : t.vertexIndices) c += i == a || i == b; if (c == 2) { std::printf("   "); for (int i : t.vertexIndices) std::printf(" %d (%.7g %.7g %.7g)", i, p[i].x, p[i].y, p[i].z); puts(""); } } }
}
