// open NUMBER...: open edges of a random program's mesh, with the triangles around
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/stockmesh/ExportStock.h"
#include <cstdio>
#include <cstdlib>
#include <map>
using namespace Verifier; using namespace Verifier::Programs;
int main(int argc, char** argv)
{
    for (int k = 1; k < argc; ++k)
    {
        Program program = DrawProgram(strtoul(argv[k], nullptr, 10));
        qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
        if (program.pause == Pause::Zoom) e.DecreaseZoom();
        e.MarkChunks();
        const double p = e.GetCurrentStockPrecision();
        const auto mesh = e.GetMesh(nullptr, 0, false);
        const auto& points = mesh->GetPoints();
        std::printf("== %s precision %g, %zu triangles, origin %g %g %g\n", argv[k], p, mesh->GetTrianglesCount(), program.origin.x, program.origin.y, program.origin.z);
        std::map<std::pair<unsigned, unsigned>, int> sides;
        // Each triangle adds one to its three directed sides and takes one from their reverses, so
        // two neighbours of like orientation cancel. Triangles 0 1 2 and 1 0 3 leave 0 for the
        // side from 0 to 1, while the side from 1 to 2 stays at 1.
        for (const auto& [a, b, c] : GetCorners(*mesh)) { ++sides[{a, b}]; ++sides[{b, c}]; ++sides[{c, a}]; --sides[{b, a}]; --sides[{c, b}]; --sides[{a, c}]; }
        // Places are printed in cells from the program's origin: with precision 0.5, a point 3
        // beyond it shows as 6.
        const auto print = [&](unsigned i) { const auto& q = points[i]; std::printf(" (%.4f %.4f %.9g)", (q.x - program.origin.x) / p, (q.y - program.origin.y) / p, (q.z - program.origin.z) / p); };
        // The reverse of an open side holds the negative count, so taking only positive ones names
        // each open side once.
        for (auto& [s, n] : sides) if (n > 0)
        {
            std::printf("open %d", n); print(s.first); print(s.second); std::puts("");
            // A triangle belongs to the side if two of its corners are the side's ends, in either
            // direction.
            for (const auto& t : GetCorners(*mesh)) { int has = 0; for (unsigned c : t) has += c == s.first || c == s.second; if (has == 2) { std::printf("   t"); for (unsigned c : t) print(c); std::puts(""); } }
        }
    }
}
