// stray NUMBER... : how far reduced meshes of judge programs stray from whole ones at worst, in either direction, in
// shares of the tolerance. FIRST=n COUNT=n for many; MODEL; only prints those above LEAST (1.05).
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "meshes/TriangleTree.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/triangulation/CutEachOther.h"
#include "qdVerifierCore/src/stockmesh/ExportStock.h"
#include <cstdio>
#include <cstdlib>
#include <algorithm>
using namespace Verifier; using namespace Verifier::Programs;
using D = cadcam::qdTPoint3d<double>; using cadcam::TriangleTree;
static std::vector<TriangleTree::Triangle> Tri(const cadcam::qdTMesh<float>& mesh)
{
    std::vector<TriangleTree::Triangle> t;
    for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i)
        t.push_back({{mesh.GetTriangleVertex(i, 0), mesh.GetTriangleVertex(i, 1), mesh.GetTriangleVertex(i, 2)}, 0});
    return t;
}
struct Worst { double d = 0; D at; };
// Looks for the point of abc farthest from the tree by measuring centroids and halving triangles.
// w is shared by all triangles of a Stray call, so what is found early spares work later.
static void Visit(const TriangleTree& tree, D a, D b, D c, Worst& w, int depth)
{
    const D m = (a + b + c) / 3;
    const auto n = tree.FindNearest(m);
    if (!n) return;
    if (n->distance > w.d) w = {n->distance, m};
    const auto far = [&](const D& p) { return Length(n->triangle->GetNearestPoint(p) - p); };
    if (std::max({far(a), far(b), far(c)}) <= w.d) return; // distances to one triangle are convex
    const double r = std::max({Length(a - m), Length(b - m), Length(c - m)});
    // No point within r of m can be farther than distance + r, so a triangle that could raise w.d
    // by no more than 1% and 1e-4 is dropped.
    if (n->distance + r <= w.d * 1.01 + 1e-4 || depth == 0) return;
    const double ab = Length(a - b), bc = Length(b - c), ca = Length(c - a);
    // Halving the longest edge makes r shrink even for slivers, before the depth runs out.
    if (ab >= bc && ab >= ca) { D h = (a + b) / 2; Visit(tree, a, h, c, w, depth - 1); Visit(tree, h, b, c, w, depth - 1); }
    else if (bc >= ca) { D h = (b + c) / 2; Visit(tree, b, h, a, w, depth - 1); Visit(tree, h, c, a, w, depth - 1); }
    else { D h = (c + a) / 2; Visit(tree, c, h, b, w, depth - 1); Visit(tree, h, a, b, w, depth - 1); }
}
static Worst Stray(const TriangleTree& from, const TriangleTree& to, double least)
{
    // Starting from least means that smaller distances are never recorded and the place keeps its
    // default, which Do takes as the sign that nothing strayed too far.
    Worst w{least};
    for (auto& t : from.GetTriangles()) { auto [a, b, c] = t.GetExactCorners(); Visit(to, a, b, c, w, 24); }
    return w;
}
static void Do(unsigned long number, double least)
{
    const Program program = DrawProgram(number);
    if (program.moves.empty()) return;
    qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    if (program.pause == Pause::Zoom) e.DecreaseZoom();
    e.MarkChunks();
    const float p = e.GetCurrentStockPrecision();
    const auto whole = e.GetMesh(nullptr, 0, false);
    const TriangleTree tree(Tri(*whole));
    if (tree.IsEmpty()) return;
    for (double share : {0.03, 0.1, 0.2, 0.5, 1.0})
    {
        const double tol = share * p;
        const auto reduced = e.GetMesh(nullptr, float(tol), false);
        const TriangleTree r(Tri(*reduced));
        if (r.IsEmpty()) { std::printf("%lu tol %g: empty\n", number, tol); continue; }
        // The slack comes on top of tol * least: for p = 0.5 it is 0.102 with the field model and
        // 0.007 otherwise, so with least 1 a tol of 0.05 passes up to 0.152 or 0.057.
        const double slack = (program.model == VerifierUtil::QDV_FM_FIELD ? 0.2 : 0.01) * p + 2e-3;
        // in measures surface that the reduction added, out surface that it lost; a piece that
        // vanished can show in out alone.
        const Worst in = Stray(r, tree, tol * least + slack), out = Stray(tree, r, tol * least + slack);
        const bool bad = in.at != D() || out.at != D();
        if (bad)
        {
            std::printf("%lu model %d tol %g (%zu -> %zu):", number, int(program.model), tol, tree.GetTriangles().size(), r.GetTriangles().size());
            if (in.at != D()) std::printf(" new strays %.2f at %g %g %g", in.d / tol, in.at.x, in.at.y, in.at.z);
            if (out.at != D()) std::printf(" old lacks %.2f at %g %g %g", out.d / tol, out.at.x, out.at.y, out.at.z);
            std::puts("");
        }
        else std::printf("%lu ok %g %zu\n", number, share, r.GetTriangles().size());
        // Flushed after each result so that the output survives if a later program ends the run.
        std::fflush(stdout);
    }
}
int main(int argc, char** argv)
{
    const double least = getenv("LEAST") ? atof(getenv("LEAST")) : 1.0;
    for (int k = 1; k < argc; ++k) Do(strtoul(argv[k], nullptr, 10), least);
    // FIRST needs COUNT beside it, since its value goes straight to atoi; FIRST=100 COUNT=5 runs
    // programs 100 to 104.
    if (getenv("FIRST")) for (unsigned long i = strtoul(getenv("FIRST"), nullptr, 10), n = i + atoi(getenv("COUNT")); i < n; ++i) Do(i, least);
}
