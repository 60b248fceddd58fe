// host NUMBER...: what a host can do with a mesh that cuts itself: its deepest cut, its volume, that of a stock made of it (nails as far apart, and half as far), and of offset meshes on both sides with its area times the distance
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "meshes/TriangleTree.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/triangulation/CutEachOther.h"
#include "qdVerifierCore/src/stockmesh/ExportStock.h"
#include "qdVerifierCore/src/offsetter/qdMeshOffsetterExt.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs; using namespace Verifier::Dual;
using D = cadcam::qdTPoint3d<double>; using Mesh = cadcam::qdTMesh<float>;
// Takes the finished mesh of each given program and puts it through further uses, to see how much
// its cuts into itself disturb them. The volume, area and cuts of the first mesh are the
// reference. The mesh then becomes the stock of a second engine, and the target of an offsetter,
// and each result is measured the same way about the same origin. Differences are divided by area,
// so that parts of different size can be compared.
static std::pair<double, double> Measure(const Mesh& mesh, const D& o)
{
    double v = 0, area = 0;
    // Each triangle adds the signed volume of its tetrahedron with o, so parts outside the solid
    // cancel. Subtracting o first keeps the coordinates small and the products exact enough for
    // parts far from zero.
    for (const auto& c : GetCorners(mesh)) { const D a = D(mesh.GetPoints()[c[0]]) - o, b = D(mesh.GetPoints()[c[1]]) - o, d = D(mesh.GetPoints()[c[2]]) - o; v += Dot(a, Cross(b, d)) / 6; area += Length(Cross(b - a, d - a)) / 2; }
    return {v, area};
}
// Gives the number of cuts and the deepest one in the mesh's own units, not in nail distances;
// both are zero when there are none.
static std::pair<int, double> Cuts(const Mesh& mesh)
{
    const auto& points = mesh.GetPoints(); double worst = 0; int n = 0;
    const auto get = [&](const Corners& c) { return std::array<D, 3>{D(points[c[0]]), D(points[c[1]]), D(points[c[2]])}; };
    for (auto& [a, b] : FindCuts(ToSurface(mesh))) ++n, worst = std::max(worst, cadcam::GetDepthOfCut(get(a), get(b)));
    return {n, worst};
}
int main(int argc, char** argv)
{
    // The try is the body of the loop, so a program that throws prints its message and the next
    // one still runs.
    for (int k = 1; k < argc; ++k) try
    {
        Program program = DrawProgram(strtoul(argv[k], nullptr, 10));
        qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
        if (program.pause == Pause::Zoom) e.DecreaseZoom();
        e.MarkChunks();
        const double p = e.GetActiveWorkpiece().GetPrecision();
        const auto mesh = e.GetMesh(nullptr, getenv("TOL") ? atof(getenv("TOL")) * p : 0, false);
        const auto [v, area] = Measure(*mesh, program.origin); const auto [n, worst] = Cuts(*mesh);
        std::printf("%s: nails %g, %d cuts, deepest %.4f; volume %.3f, area %.1f\n", argv[k], p, n, worst, v, area);
        for (const double finer : {1.0, 2.0})
        {
            qdvRecordedEngine other; other.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); other.SetPrecision(p / finer);
            const auto box = e.GetActiveWorkpiece().GetStockBox(); const cadcam::FloatPoint m{1, 1, 1};
            other.SetMesh(mesh, -1, box.min - m, box.max + m);
            const double w = other.GetCurrentStockVolume(); const auto again = other.GetMesh(nullptr, 0, false);
            // The volume error is spread over the surface as a layer and given in nail distances:
            // 10 too much on an area of 1000 with nails 0.5 apart is 0.02.
            std::printf("  as a stock with nails %g: volume %.3f (off by %.4f nail distances over the surface), its mesh %.3f, %d cuts\n", p / finer, w, (w - v) / area / p, Measure(*again, program.origin).first, Cuts(*again).first);
        }
        for (const double offset : getenv("OFF") ? std::vector<double>{0.05, 0.1, 0.2, 0.3, 0.4, 0.45, 0.5, 0.55, 0.6, 1.0} : std::vector<double>{0.5, -0.3})
        {
            qdMeshOffsetterExt offsetter; offsetter.SetTargetMesh(mesh); offsetter.SetOffset(offset); offsetter.SetPrecision(p); offsetter.SetOffsetMode(0);
            const auto grown = offsetter.CalculateOffset(); const auto [w, a] = Measure(*grown, program.origin);
            // Near 1 is right, for both signs of the offset. A cube of side 10 grown to side 11
            // changes by 331; divided by 0.5 and by the mean area 663 that is 0.998.
            std::printf("  offset by %g: volume %.3f, changed by %.3f for each unit of area and distance, %d cuts\n", offset, w, (w - v) / offset / ((area + a) / 2), Cuts(*grown).first);
        }
    }
    catch (const std::exception& x) { std::printf("  %s\n", x.what()); }
    catch (...) { std::puts("  thrown"); }
}
