// chunkcuts NUMBER FACTOR X Y Z X Y Z: where meshes of chunks cut themselves in a refined part (SHORT=1: the shortened program)
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "meshes/TriangleTree.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/triangulation/CutEachOther.h"
#include "qdVerifierCore/src/stockmesh/ExportStock.h"
#include <cstdio>
#include <cstdlib>
#include <string>
using namespace Verifier; using namespace Verifier::Programs; using namespace Verifier::Dual;
using D = cadcam::qdTPoint3d<double>;
static void Show(const std::string& name, const cadcam::FloatMesh& mesh, const D& o, double p)
{
    const auto& points = mesh.GetPoints();
    const auto get = [&](const Corners& c) { return std::array<D, 3>{D(points[c[0]]), D(points[c[1]]), D(points[c[2]])}; };
    int n = 0, all = 0; double v = 0;
    // Sums signed tetrahedra from the origin of the program, which gives the volume if the mesh is
    // closed.
    for (const auto& c : GetCorners(mesh)) { const auto q = get({c[0], c[1], c[2]}); v += Dot(q[0] - o, Cross(q[1] - o, q[2] - o)) / 6; }
    std::printf("== %s: %zu triangles, volume %.3f\n", name.c_str(), mesh.GetTrianglesCount(), v);
    for (auto& [a, b] : FindCuts(ToSurface(mesh)))
    {
        ++all;
        const double d = cadcam::GetDepthOfCut(get(a), get(b));
        // Cuts no deeper than 0.02 of the precision are left out of n. Deeper ones are all counted
        // but only six are printed: with eight of them, six appear and the last line says 8 deep.
        if (d <= 0.02 * p || ++n > 6) continue;
        std::printf(" cut %.4f\n", d);
        for (const Corners& c : {a, b}) { std::printf("   "); for (auto q : get(c)) std::printf(" (%.4f %.4f %.4f)", q.x - o.x, q.y - o.y, q.z - o.z); std::puts(""); }
    }
    std::printf(" %d cuts, %d deep\n", all, n);
}
int main(int argc, char** w)
{
    const Program program = DrawProgram(strtoul(w[1], nullptr, 10));
    qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    // A program that pauses to zoom gets its zoom step here, before the chunks are marked.
    if (program.pause == Pause::Zoom) e.DecreaseZoom();
    e.MarkChunks();
    const double p = e.GetActiveWorkpiece().GetPrecision();
    const auto at = [&](int i) { return (float)atof(w[i]); };
    for (int refined = 0; refined < 2; ++refined)
    {
        // The second round needs the factor and all six coordinates; without them only the
        // unrefined meshes are shown.
        if (refined) { if (argc < 9) break; e.Refine({{{at(3), at(4), at(5)}, {at(6), at(7), at(8)}, atoi(w[2]), 0}}); }
        Show(refined ? "refined" : "whole", *e.GetMesh(nullptr, 0, false), program.origin, p);
        // Asked for again in each round, so that the ids belong to the current state of the
        // engine.
        std::vector<int> ids; e.GetChunks(ids);
        for (int id : ids) Show("chunk " + std::to_string(id), *e.GetChunkMesh(id, nullptr, 0), program.origin, p);
    }
}
