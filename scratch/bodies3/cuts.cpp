// cuts NUMBER…: cuts of one program's surface: as made, simplified, and as meshes have it
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "meshes/TriangleTree.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/triangulation/CutEachOther.h"
#include "qdVerifierCore/src/triangulation/StockSurface.h"
#include "qdVerifierCore/src/stockmesh/ExportStock.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs; using namespace Verifier::Dual;
using D = cadcam::qdTPoint3d<double>;
// Simulates the drawn programs whose numbers the arguments give and measures how deep triangles of
// the resulting stock surface cut into each other. Each program is looked at in three ways:
// StockSurface with tolerance 0, StockSurface with a twentieth of the precision, and the engine's
// own mesh. Depths are divided by the stock's precision, so programs of different spacing can
// share one set of totals, printed at the end.
int main(int argc, char** argv)
{
  // N turns each argument into a run of programs: with N=3 the argument 7 covers 7, 8 and 9.
  // Corners of the deepest cut are printed only when the run is 1.
  const int range = getenv("N") ? atoi(getenv("N")) : 1; long total[3][4]{}; std::size_t tri[3]{};
  for (int a = 1; a < argc; ++a) for (unsigned k = strtoul(argv[a], nullptr, 10), end = k + range; k < end; ++k)
  {
    Program program = DrawProgram(k);
    if (program.model != VerifierUtil::QDV_FM_DEXELBLOCK || program.moves.empty()) continue;
    qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    if (program.pause == Pause::Zoom) e.DecreaseZoom();
    e.MarkChunks();
    auto& stock = e.GetActiveWorkpiece(); const double p = stock.GetPrecision(); const D o(program.origin);
    for (int way = 0; way < 3; ++way)
    {
      Surface s;
      if (way < 2) s = std::move(StockSurface(*stock.FindExtended(), {.tolerance = way == 0 ? 0.0f : float(0.05 * p)}).Get());
      else s = ToSurface(*e.GetMesh(nullptr, 0, false));
      tri[way] += s.triangles.size(); long n[4]{}; const double steps[] = {0, 0.005, 0.03, 0.05}; double most = 0; std::array<D,3> w{}, v{};
      const auto get = [&](const Corners& c) { return std::array<D, 3>{D(s.vertices[c[0]]), D(s.vertices[c[1]]), D(s.vertices[c[2]])}; };
      // The four counts are cumulative: a depth of 0.04 adds to the first three and not to the
      // fourth, and a depth of 0 adds to none. The deepest pair so far stays in w and v.
      for (auto& [x, y] : FindCuts(s)) { const double d = cadcam::GetDepthOfCut(get(x), get(y)) / p; for (int i = 0; i < 4; ++i) n[i] += d > steps[i], total[way][i] += d > steps[i]; if (d > most) most = d, w = get(x), v = get(y); }
      if (most > 0.005) { std::printf("%u way %d p %.3f cuts %ld %ld %ld %ld most %.4f", k, way, p, n[0], n[1], n[2], n[3], most); if (range == 1) for (auto& t : {w, v}) { std::puts(""); for (auto& c : t) std::printf("   %.4f %.4f %.4f", (c.x-o.x), (c.y-o.y), (c.z-o.z)); } std::puts(""); }
    }
  }
  for (int way = 0; way < 3; ++way) std::printf("way %d: %zu triangles, cuts %ld %ld %ld %ld\n", way, tri[way], total[way][0], total[way][1], total[way][2], total[way][3]);
}
