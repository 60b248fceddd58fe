// reduce MESH.obj TOLERANCE PRECISION [DEPTH]: reduces it, and tells where it cuts itself before and after
#include "tests/meshes/MeshTesting.h"
#include "meshes/TriangleTree.h"
#include "qdVerifierCore/src/triangulation/CutEachOther.h"
#include "qdVerifierCore/src/triangulation/ReduceSurface.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Dual;
using Exact = cadcam::qdTPoint3d<double>;
// Reads a triangle mesh, reports where its triangles cut each other, reduces it in place and
// reports again with the same limit, so the two reports compare. The limit only chooses which cuts
// are printed one by one; the count and the greatest depth in the closing line cover every pair
// found.
void Tell(const Surface& s, double least)
{
    int n = 0; double most = 0;
    for (const auto& [f, g] : FindCuts(s))
    {
        const auto at = [&](const Corners& c) { return std::array<Exact, 3>{Exact(s.vertices[c[0]]), Exact(s.vertices[c[1]]), Exact(s.vertices[c[2]])}; };
        const auto a = at(f), b = at(g); const double d = cadcam::GetDepthOfCut(a, b); ++n; most = std::max(most, d);
        if (d > least) { std::printf("%g deep:", d); for (auto& t : {a, b}) { std::printf("  "); for (auto& p : t) std::printf(" (%.4f %.4f %.4f)", p.x, p.y, p.z); } std::printf("\n"); }
    }
    std::printf("%zu triangles, %d cuts, %g deep\n", s.triangles.size(), n, most);
}
int main(int argc, char** argv)
{
    Surface s; FILE* f = std::fopen(argv[1], "r"); char line[256];
    // Only plain "v x y z" and "f a b c" lines fit here: the first letter alone decides, and what
    // is not a vertex is taken as a triangle. Corners count from 1 in the file and from 0 in the
    // surface.
    while (std::fgets(line, 256, f)) if (line[0] == 'v') { Vector v; std::sscanf(line, "v %f %f %f", &v.x, &v.y, &v.z); s.vertices.push_back(v); }
      else { Triangle t; std::sscanf(line, "f %u %u %u", &t.corners[0], &t.corners[1], &t.corners[2]); for (auto& c : t.corners) --c; s.triangles.push_back(t); }
    const double least = argc > 4 ? std::atof(argv[4]) : 0.002;
    Tell(s, least); ReduceSurface(s, {float(std::atof(argv[2])), float(std::atof(argv[3]))}, 1); Tell(s, least);
}
