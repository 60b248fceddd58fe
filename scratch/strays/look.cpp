// look NUMBER TOLERANCE X Y SIZE: heights of nails and of both meshes along X at Y
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "meshes/TriangleTree.h"
#include <cstdio>
#include <cstdlib>
#include <algorithm>
using namespace Verifier::Programs;
using namespace Verifier;
// The highest point of the mesh over x, y, found by trying each triangle; -1e9 if none covers the
// place.
static double top(const cadcam::qdTMesh<float>& m, double x, double y)
{
    double best = -1e9;
    for (size_t i = 0; i < m.GetTrianglesCount(); ++i)
    {
        auto a = m.GetTriangleVertex(i, 0), b = m.GetTriangleVertex(i, 1), c = m.GetTriangleVertex(i, 2);
        // Twice the signed area seen from above; near 0 the triangle is upright and has no single
        // height at x, y.
        double d = (double(b.x) - a.x) * (double(c.y) - a.y) - (double(b.y) - a.y) * (double(c.x) - a.x);
        if (std::abs(d) < 1e-12) continue;
        // u and v are the shares of the ways to b and c. For (0,0,0), (2,0,2), (0,2,0) at 1, 0.5:
        // d is 4, u 0.5, v 0.25, height 1. Dividing by d makes both windings work.
        double u = ((x - a.x) * (double(c.y) - a.y) - (y - a.y) * (double(c.x) - a.x)) / d;
        double v = ((double(b.x) - a.x) * (y - a.y) - (double(b.y) - a.y) * (x - a.x)) / d;
        // The slack keeps a place on the edge between two triangles from falling through both.
        if (u < -1e-9 || v < -1e-9 || u + v > 1 + 1e-9) continue;
        best = std::max(best, a.z + u * (double(b.z) - a.z) + v * (double(c.z) - a.z));
    }
    return best;
}
int main(int argc, char** argv)
{
    Program p = DrawProgram(std::strtoul(argv[1], 0, 10));
    float tol = atof(argv[2]); double X = atof(argv[3]), Y = atof(argv[4]), S = atof(argv[5]);
    // keep only moves that are named
    if (argc > 6) { auto all = p.moves; p.moves.clear(); for (int i = 6; i < argc; ++i) p.moves.push_back(all[atoi(argv[i])]); }
    else std::printf("%s\n", p.GetText().c_str());
    qdvRecordedEngine e;
    p.Simulate(e, L"4");
    auto nails = ReadNails(e, p.origin);
    auto whole = e.GetMesh(nullptr, 0, false), red = e.GetMesh(nullptr, tol, false);
    std::printf("whole %zu reduced %zu\n", whole->GetTrianglesCount(), red->GetTrianglesCount());
    double wm = 0, rm = 0;
    for (auto& n : nails) if (n.points.size() >= 2) {
        double x = n.foot[0], y = n.foot[1], z = n.points.back();
        // Nails count from the program's origin, meshes don't: it is added to ask and taken off
        // the answer.
        double w = top(*whole, p.origin[0] + x, p.origin[1] + y) - p.origin[2], r = top(*red, p.origin[0] + x, p.origin[1] + y) - p.origin[2];
        if (std::abs(x - X) <= S && std::abs(y - Y) <= S)
            std::printf("%.3f %.3f nail %.4f whole %+.4f reduced %+.4f truth inside %d\n", x, y, z, w - z, r - z, p.FindMaterial({x + .25, y, z - 0.01}, 0) ? *p.FindMaterial({x + .25, y, z - 0.01}, 0) : -1);
        // Taken over nails outside the window too. A foot that no triangle covers gives about 1e9
        // here.
        wm = std::max(wm, std::abs(w - z)); rm = std::max(rm, std::abs(r - z));
    }
    std::printf("most: whole %.4f reduced %.4f\n", wm, rm);
}
