// cuts FIRST COUNT: programs on three boards whose mesh cuts itself by more than 0.002 nail distances, and all cuts by depth. SWEPT=1: vertices on sweeps, FIELDS=1: height fields, too
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "meshes/TriangleTree.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/triangulation/CutEachOther.h"
#include "qdVerifierCore/src/stockmesh/ExportStock.h"
#include "settings/qdDebugSettings.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs; using namespace Verifier::Dual;
using D = cadcam::qdTPoint3d<double>;
// Runs a range of program numbers and measures how deeply each finished mesh cuts itself. Every
// program gets its own engine, whose precision is the unit for both the mesh tolerance and the
// depths, so coarse and fine stocks can be compared. A line is printed for each program whose
// worst cut passes the limit, and totals over the whole range come last.
int main(int argc, char** argv)
{
    const unsigned first = strtoul(argv[1], nullptr, 10), count = strtoul(argv[2], nullptr, 10);
    const bool fields = getenv("FIELDS");
    const double tol = getenv("TOL") ? atof(getenv("TOL")) : 0;
    long n[5]{}; long tri = 0, programs = 0, bad = 0; const double steps[] = {0, 0.002, 0.01, 0.03, 0.05};
    for (unsigned k = first; k < first + count; ++k)
    {
        Program program = DrawProgram(k);
        // Programs skipped here do not enter the totals, so the final count can be smaller than
        // COUNT.
        if ((program.model != VerifierUtil::QDV_FM_DEXELBLOCK && !fields) || program.moves.empty()) continue;
        qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
        if (program.pause == Pause::Zoom) e.DecreaseZoom();
        e.MarkChunks();
        const double p = e.GetActiveWorkpiece().GetPrecision();
        const auto mesh = e.GetMesh(nullptr, tol * p, false); ++programs;
        const auto& points = mesh->GetPoints(); tri += mesh->GetTrianglesCount();
        const auto get = [&](const Corners& c) { return std::array<D, 3>{D(points[c[0]]), D(points[c[1]]), D(points[c[2]])}; };
        double worst = 0; int all = 0; D place;
        // The counters are cumulative: a depth of 0.02 raises the first three, for 0, 0.002 and
        // 0.01. A cut of depth zero counts in all but in none of the steps, as the comparison is
        // strict.
        for (auto& [a, b] : FindCuts(ToSurface(*mesh))) { const double d = cadcam::GetDepthOfCut(get(a), get(b)) / p; ++all; if (d > worst) worst = d, place = get(a)[0]; for (int i = 0; i < 5; ++i) n[i] += d > steps[i]; }
        // Flushing at once keeps the lines already found if a later program ends the run.
        if (worst > 0.002) ++bad, std::printf("%u model %d: %d cuts, worst %.4f nail distances (%.4f of %g) at %g %g %g\n", k, (int)program.model, all, worst, worst * p, p, place.x, place.y, place.z), std::fflush(stdout);
    }
    std::printf("%ld programs, %ld bad, %ld triangles, cuts deeper than 0, .002, .01, .03, .05: %ld %ld %ld %ld %ld\n", programs, bad, tri, n[0], n[1], n[2], n[3], n[4]);
}
