// cuts2 NUMBER TOL: reduces alone; with the cuts before and after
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
static void Show(const char* what, const Surface& s, double precision)
{
    std::printf("  %s: %zu triangles\n", what, s.triangles.size());
    for (auto& [a, b] : FindCuts(s))
    {
        // Widens the corners to double before the depth is worked out, as cuts can be far smaller
        // than the coordinates.
        const auto get = [&](const Corners& c) { return std::array<D, 3>{D(s.vertices[c[0]]), D(s.vertices[c[1]]), D(s.vertices[c[2]])}; };
        std::printf("    depth %.4f", cadcam::GetDepthOfCut(get(a), get(b)));
        // Positions are printed as they stand in the surface, with the origin of the program not
        // taken off.
        for (const Corners& c : {a, b}) { for (auto v : c) std::printf(" (%.3f %.3f %.3f)", s.vertices[v].x, s.vertices[v].y, s.vertices[v].z); std::printf(" |"); } std::puts("");
    }
}
int main(int argc, char** argv)
{
    const Program program = DrawProgram(strtoul(argv[1], nullptr, 10));
    qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    if (program.pause == Pause::Zoom) e.DecreaseZoom();
    e.MarkChunks();
    // Pending changes must be in the stock before the surface is built from it, and flushing needs
    // write access, hence the cast.
    auto& stock = const_cast<qdvExtFieldWorkpiece&>(*e.GetActiveWorkpiece().FindExtended()); stock.FlushChanges();
    const float p = stock.GetPrecision();
    // This tolerance scales with the precision, while the one from the command line below is taken
    // as it is.
    Surface s = StockSurface(stock, {0.05f * p, 1}).Get();
    Show("as for meshes", s, p);
    // Reduces s in place, so the first listing has to come before it.
    ReduceSurface(s, {float(atof(argv[2])), p}, 1); Show("reduced", s, p);
}
