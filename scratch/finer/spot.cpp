// spot NUMBER FACTOR X Y Z X Y Z  X Y Z [REACH]: the nails around a place (from the program's origin), of the whole stock and of its finer parts
#include <bits/stdc++.h>
// Opens the members of the engine, because main reads m_display. The standard headers come before
// this and are not affected, and both words are restored right after the one header.
#define private public
#define protected public
#include "qdVerifierCore/src/engine/qdvEngine.h"
#undef private
#undef protected
#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeSurface.h"
#include <cstdio>
#include <cstdlib>
#include <map>
using namespace Verifier; using namespace Verifier::Programs;
using D = cadcam::qdTPoint3d<double>;
// Prints the volume of a mesh and of each piece of it. Triangles belong to one piece if they are
// linked through points of the same number; points that merely lie at the same place don't join
// them.
static void Show(const char* what, const cadcam::FloatMesh& mesh, const D& o)
{
    const auto& points = mesh.GetPoints();
    qdvDsu sets(points.size());
    // Uniting a with b and b with c is enough to put all three corners into one set.
    for (const auto& [a, b, c] : GetCorners(mesh)) { sets.Unite(a, b); sets.Unite(b, c); }
    // The box starts inside out, so the first point sets both of its corners.
    struct P { int n = 0; double v = 0; D lo{1e9, 1e9, 1e9}, hi{-1e9, -1e9, -1e9}; };
    std::map<std::uint32_t, P> pieces; double all = 0;
    for (const auto& [a, b, c] : GetCorners(mesh))
    {
        // All corners of a triangle are in the same set by now, so any of them finds the piece.
        P& p = pieces[sets.Find(a)]; ++p.n;
        const D x = D(points[a]) - o, y = D(points[b]) - o, z = D(points[c]) - o;
        // The signed volume of the tetrahedron between the triangle and the origin: corners at 1
        // on each axis give 1/6. Over a closed surface the parts outside cancel, and a surface
        // that faces the other way, such as that of a hollow, counts as negative.
        const double v = Dot(x, Cross(y, z)) / 6; p.v += v; all += v;
        for (const D& q : {x, y, z}) for (int k = 0; k < 3; ++k) p.lo[k] = std::min(p.lo[k], q[k]), p.hi[k] = std::max(p.hi[k], q[k]);
    }
    std::printf("%s: volume %.4f\n", what, all);
    for (auto& [k, p] : pieces) std::printf("   %d triangles, volume %.4f, %.3f %.3f %.3f to %.3f %.3f %.3f\n", p.n, p.v, p.lo.x, p.lo.y, p.lo.z, p.hi.x, p.hi.y, p.hi.z);
}
// Prints the nails whose feet lie within reach of the place along both axes across them. The place
// counts from o, and the reach is a length, not a multiple of the precision.
static void Nails(const qdvExtFieldWorkpiece& stock, D o, D place, double reach, int model)
{
    for (const qdvListSurface& board : stock.GetSurfaces())
    {
        const auto order = board.GetNailDirection().GetAxisOrder();
        for (int j = 0; j < board.GetSecondAxis().count; ++j) for (int i = 0; i < board.GetFirstAxis().count; ++i)
        {
            double x = board.GetFirstAxis().GetCoordinate(i) - o[order[0]], y = board.GetSecondAxis().GetCoordinate(j) - o[order[1]];
            if (std::abs(x - place[order[0]]) > reach || std::abs(y - place[order[1]]) > reach) continue;
            std::printf("  %c nail at %c %.4f %c %.4f:", "XYZ"[order[2]], "XYZ"[order[0]], x, "XYZ"[order[1]], y);
            // In brackets stand the move and the chunk that the point belongs to.
            for (auto& p : board.GetNail(i, j)) std::printf(" %.4f(%d,%d)", p.height + board.GetBase() - o[order[2]], (int)p.data.GetMove(), (int)p.data.chunkId);
            std::puts("");
        }
    }
}
int main(int c, char** w)
{
    Program program = DrawProgram(strtoul(w[1], nullptr, 10));
    if (getenv("SHORT")) for (size_t i = program.moves.size(); i-- > 0;) { auto m = program.moves[i]; program.moves.erase(program.moves.begin() + i); if (FindFaultInSurface(program, strtoul(w[1], nullptr, 10)).empty()) program.moves.insert(program.moves.begin() + i, m); }
    // KEEP has one character for each move, and '1' keeps it. It is applied after SHORT, so it
    // counts the moves that are left by then and must be at least as long as their list.
    if (const char* k = getenv("KEEP")) { auto all = program.moves; program.moves.clear(); for (size_t i = 0; i < all.size(); ++i) if (k[i] == '1') program.moves.push_back(all[i]); }
    // Set after the shortening, which therefore still judged the program with its drawn precision
    // and pause.
    if (const char* k = getenv("PREC")) program.precision = atof(k);
    if (const char* k = getenv("PAUSE")) program.pause = Pause(atoi(k));
    for (auto& m : program.moves) printf("%zu steps: %s\n", m.steps.size(), m.text.c_str());
    qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    if (program.pause == Pause::Zoom) e.DecreaseZoom();
    e.MarkChunks();
    const auto at = [&](int i) { return (float)atof(w[i]); };
    // The reach is given in units of the precision: the default 0.6 means 0.3 at a precision of
    // 0.5.
    const D place(atof(w[9]), atof(w[10]), atof(w[11])); const double reach = c > 12 ? atof(w[12]) : 0.6;
    Nails(*e.GetActiveWorkpiece().FindExtended(), program.origin, place, reach * program.precision, 0);
    Show("whole", *e.GetMesh(nullptr, 0, false), program.origin);
    const char* why = "";
    // Asks the program itself, not the stock, with ever smaller margins; no answer is printed as
    // near.
    for (double s : {0.5, 0.1, 0.02, 0.002}) { auto f = program.FindMaterial(place, s); std::printf("outline: %s at %g\n", !f ? "near" : *f ? "material" : "air", s); }
    std::vector<int> ids; e.GetChunks(ids); std::printf("%zu chunks\n", ids.size());
    if (getenv("AGAIN")) { e.ResimulateStock(); Show("again", *e.GetMesh(nullptr, 0, false), program.origin); }
    // The corners go in as coordinates of the stock, whereas the place counts from the origin of
    // the program.
    e.Refine({{{at(3), at(4), at(5)}, {at(6), at(7), at(8)}, atoi(w[2]), 0}});
    Show("refined", *e.GetMesh(nullptr, 0, false), program.origin);
    e.GetChunks(ids); std::printf("%zu chunks\n", ids.size());
    // The reach remains that of the program's precision, so the nails of a part cover the same
    // square as those of the whole stock above.
    for (auto& part : e.m_display.GetFineParts().Get()) { std::printf("part by %d, box %g %g %g to %g %g %g\n", part.factor, part.box.min.x - program.origin.x, part.box.min.y - program.origin.y, part.box.min.z - program.origin.z, part.box.max.x - program.origin.x, part.box.max.y - program.origin.y, part.box.max.z - program.origin.z); Nails(*part.stock, program.origin, place, reach * program.precision, 0); }
}
