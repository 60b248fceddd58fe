// Writes the mesh and the picture of one program's stock as lists of triangles: ring OUT-PREFIX
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include <cstdio>
#include <cstdlib>
#include <map>
using namespace Verifier::Programs;
// Gathers the rendered triangles by group. An update replaces what the group had, so the map holds
// the latest picture; lines are ignored.
struct Pic : VerifierUtil::qdvAbstractRenderer {
  std::map<std::uint32_t, std::vector<VerifierUtil::qdvRenderTriangle>> g;
  void DeleteGroup(std::uint32_t i) override { g.erase(i); }
  void UpdateTrianglesBasic(std::uint32_t i, const VerifierUtil::qdvRenderTriangle* t, std::size_t n) override { g[i].assign(t, t + n); }
  void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {}
};
// Takes the program's seed, the output prefix and optionally a number of moves. The mesh and the
// picture come from the same engine after one simulation, so the two files can be compared.
int main(int c, char** v) {
  Program p = DrawProgram(std::strtoul(v[1], 0, 10));
  // Keeps the first moves, which shows the stock partway. The number shouldn't exceed the
  // program's own count, as resize would append moves.
  if (c > 3) p.moves.resize(std::atoi(v[3]));
  Verifier::qdvRecordedEngine e; p.Simulate(e, L"1");
  e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
  if (p.pause == Pause::Zoom) e.DecreaseZoom();
  e.MarkChunks();
  std::printf("precision %g moves %zu\n%s\n", e.GetActiveWorkpiece().GetPrecision(), p.moves.size(), p.GetText().c_str());
  std::string o = v[2];
  FILE* f = std::fopen((o + ".mesh").c_str(), "w");
  auto m = e.GetMesh(nullptr, 0, false);
  // One triangle per line as nine numbers, corner after corner. The picture below uses the same
  // layout.
  for (size_t i = 0; i < m->GetTrianglesCount(); ++i) { for (int k = 0; k < 3; ++k) { auto q = m->GetTriangleVertex(i, k); std::fprintf(f, "%.7g %.7g %.7g ", q.x, q.y, q.z);} std::fputs("\n", f);} std::fclose(f);
  Pic pic; e.Render(&pic);
  f = std::fopen((o + ".pic").c_str(), "w");
  for (auto& [i, ts] : pic.g) for (auto& t : ts) { for (int k = 0; k < 3; ++k) { auto q = t.positions[k]; std::fprintf(f, "%.7g %.7g %.7g ", q.x, q.y, q.z);} std::fputs("\n", f);} std::fclose(f);
}
