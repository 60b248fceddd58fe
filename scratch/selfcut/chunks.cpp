// chunks NUMBER FACTOR X Y Z X Y Z: pieces of the whole mesh and of the chunks' meshes, refined there
#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include <cstdio>
#include <cstdlib>
#include <map>
using namespace Verifier; using namespace Verifier::Programs;
using D = cadcam::qdTPoint3d<double>;
// Prints the connected pieces of the whole mesh and of each chunk's mesh, first as simulated and
// then again after a box has been refined. Both rounds share one engine, so the second shows what
// the refinement changed. Chunks are marked once before, and their ids are fetched anew in each
// round.
static void Show(const char* what, const cadcam::FloatMesh& mesh, const D& o)
{
    const auto& points = mesh.GetPoints();
    qdvDsu sets(points.size());
    // Two unions are enough to join three corners. Only shared indices connect triangles: points
    // at the same place with different indices leave pieces apart.
    for (const auto& [a, b, c] : GetCorners(mesh)) { sets.Unite(a, b); sets.Unite(b, c); }
    struct P { int n = 0; double v = 0; D lo{1e9, 1e9, 1e9}, hi{-1e9, -1e9, -1e9}; };
    std::map<std::uint32_t, P> pieces; double all = 0;
    for (const auto& [a, b, c] : GetCorners(mesh))
    {
        P& p = pieces[sets.Find(a)]; ++p.n;
        const D x = D(points[a]) - o, y = D(points[b]) - o, z = D(points[c]) - o;
        // Signed volume of the tetrahedron between the triangle and the origin; corners at 1 on
        // each axis give 1/6. In a closed piece the parts outside cancel out, and a hollow turned
        // inwards counts as negative.
        const double v = Dot(x, Cross(y, z)) / 6; p.v += v; all += v;
        for (const D& q : {x, y, z}) for (int k = 0; k < 3; ++k) p.lo[k] = std::min(p.lo[k], q[k]), p.hi[k] = std::max(p.hi[k], q[k]);
    }
    std::printf("%s: volume %.4f\n", what, all);
    for (auto& [k, p] : pieces) std::printf("   %d triangles, volume %.4f, %.3f %.3f %.3f to %.3f %.3f %.3f\n", p.n, p.v, p.lo.x, p.lo.y, p.lo.z, p.hi.x, p.hi.y, p.hi.z);
}
int main(int, char** w)
{
    const Program program = DrawProgram(strtoul(w[1], nullptr, 10));
    qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    if (program.pause == Pause::Zoom) e.DecreaseZoom();
    e.MarkChunks();
    const auto at = [&](int i) { return (float)atof(w[i]); };
    for (int refined = 0; refined < 2; ++refined)
    {
        if (refined) e.Refine({{{at(3), at(4), at(5)}, {at(6), at(7), at(8)}, atoi(w[2]), 0}});
        Show(refined ? "refined" : "whole", *e.GetMesh(nullptr, 0, false), program.origin);
        std::vector<int> ids; e.GetChunks(ids);
        for (int id : ids) Show(("chunk " + std::to_string(id)).c_str(), *e.GetChunkMesh(id, nullptr, 0), program.origin);
    }
}
