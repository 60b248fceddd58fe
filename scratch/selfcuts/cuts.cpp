// cuts NUMBER...: where surfaces of three boards cut themselves in programs of the judge, before they are reduced
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "meshes/TriangleTree.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/triangulation/CutEachOther.h"
#include "qdVerifierCore/src/triangulation/ReduceSurface.h"
#include "qdVerifierCore/src/triangulation/StockSurface.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs; using namespace Verifier::Dual;
using D = cadcam::qdTPoint3d<double>;
// Prints how many pairs of triangles cut each other and the corners of the pair that does so
// deepest, beside the depth that is allowed.
static void Show(const char* what, const Surface& s, double precision)
{
    int n = 0; double deepest = 0; std::pair<Corners, Corners> worst{};
    for (auto& [a, b] : FindCuts(s))
    {
        const auto get = [&](const Corners& c) { return std::array<D, 3>{D(s.vertices[c[0]]), D(s.vertices[c[1]]), D(s.vertices[c[2]])}; };
        const double d = cadcam::GetDepthOfCut(get(a), get(b));
        ++n; if (d > deepest) deepest = d, worst = {a, b};
    }
    // The allowed depth is a twentieth of the precision but at least 0.002: a precision of 0.1
    // gives 0.005, one of 0.02 gives 0.002 rather than 0.001. It is only printed; shallower cuts
    // are counted as well.
    std::printf("  %s: %zu triangles, %d cuts, deepest %.4f (allowed %.4f)\n", what, s.triangles.size(), n, deepest, std::max(0.05 * precision, 2e-3));
    if (n) for (const Corners& c : {worst.first, worst.second}) { for (auto v : c) std::printf("   %u (%.4f %.4f %.4f)", v, s.vertices[v].x, s.vertices[v].y, s.vertices[v].z); std::puts(""); }
}
int main(int argc, char** argv)
{
    for (int k = 1; k < argc; ++k)
    {
        const Program program = DrawProgram(strtoul(argv[k], nullptr, 10));
        qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
        if (program.pause == Pause::Zoom) e.DecreaseZoom();
        e.MarkChunks();
        // The engine hands out its workpiece as const, yet pending changes must be flushed into it
        // before surfaces are made from its nails.
        auto& stock = const_cast<qdvExtFieldWorkpiece&>(*e.GetActiveWorkpiece().FindExtended()); stock.FlushChanges();
        const float p = stock.GetPrecision();
        std::printf("%s precision %g\n", argv[k], p);
        // Without tolerance, to tell cuts that are there from the start from those that the
        // tolerance below brings.
        Show("tolerance 0", StockSurface(stock, {0, 1}).Get(), p);
        // Kept in a variable because the reduction below changes it in place.
        Surface s = StockSurface(stock, {0.05f * p, 1}).Get();
        Show("as for meshes", s, p);
        // A tenth of the tolerance above goes to the reduction: 0.0005 at a precision of 0.1. Cuts
        // that only show up here come from reducing.
        ReduceSurface(s, {0.1f * 0.05f * p, p}, 1); Show("reduced", s, p);
    }
}
