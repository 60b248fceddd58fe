// deepest NUMBER...: all cuts of a program's mesh with itself that are deeper than allowed (MASK=0101: only those moves)
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "meshes/TriangleTree.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/triangulation/CutEachOther.h"
#include "qdVerifierCore/src/stockmesh/ExportStock.h"
#include <cstdio>
#include <cstdlib>
#include <set>
#include <string>
using namespace Verifier; using namespace Verifier::Programs; using namespace Verifier::Dual;
using D = cadcam::qdTPoint3d<double>;
// Simulates each program given, looks for pairs of triangles in its mesh that cut each other, and
// measures how deep they do. Deep ones are printed with their corners, and a last line counts all
// cuts and the deep ones. TOL in the environment changes the second argument for the mesh, and
// CELL lists triangles of one region before the search.
int main(int argc, char** argv)
{
    for (int k = 1; k < argc; ++k)
    {
        const Program program = DrawProgram(strtoul(argv[k], nullptr, 10));
        qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
        if (program.pause == Pause::Zoom) e.DecreaseZoom();
        e.MarkChunks();
        const double p = e.GetCurrentStockPrecision();
        const auto mesh = e.GetMesh(nullptr, getenv("TOL") ? atof(getenv("TOL")) : 0, false);
        const auto& points = mesh->GetPoints();
        const D o = program.origin;
        std::printf("== %s precision %g model %d, %zu triangles\n", argv[k], p, (int)program.model, mesh->GetTrianglesCount());
        // Corners stay in the mesh's own coordinates here; the origin is subtracted only for the
        // output and for CELL.
        const auto get = [&](const Corners& c) { return std::array<D, 3>{D(points[c[0]]), D(points[c[1]]), D(points[c[2]])}; };
        if (const char* cell = getenv("CELL")) // X,Y,X,Y: all triangles whose middle lies between
        {
            // Lower X and Y first, then the upper ones, relative to the origin: "0,0,2,3" takes
            // middles with x from 0 to 2 and y from 0 to 3, at any height.
            double l[4]; sscanf(cell, "%lf,%lf,%lf,%lf", l, l + 1, l + 2, l + 3);
            for (const auto& c : GetCorners(*mesh))
            {
                const auto q = get({c[0], c[1], c[2]}); const D m = (q[0] + q[1] + q[2]) / 3 - o;
                if (m.x < l[0] || m.x > l[2] || m.y < l[1] || m.y > l[3]) continue;
                std::printf("  t"); for (auto v : q) std::printf(" (%.4f %.4f %.4f)", v.x - o.x, v.y - o.y, v.z - o.z); std::puts("");
            }
        }
        int n = 0, all = 0; std::set<std::pair<int,int>> cells;
        for (auto& [a, b] : FindCuts(ToSurface(*mesh)))
        {
            ++all;
            const double d = cadcam::GetDepthOfCut(get(a), get(b));
            // The limit follows the precision but never drops below 0.002: precision 0.1 allows
            // 0.005, while 0.02 would give 0.001 and gets 0.002.
            if (d <= std::max(0.05 * p, 2e-3)) continue;
            // Counts before it skips, so the total includes deep cuts beyond the six that are
            // printed.
            if (++n > 6) continue;
            std::printf(" cut %.4f\n", d);
            for (const Corners& c : {a, b}) { std::printf("   "); for (auto q : get(c)) std::printf(" (%.4f %.4f %.4f)", q.x - o.x, q.y - o.y, q.z - o.z); std::puts(""); }
        }
        std::printf(" %d cuts, %d deep\n", all, n);
    }
}
