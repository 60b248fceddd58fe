// look NUMBER X Y Z R [tolerance] [refine]: pieces of the mesh near a place, before and after reduction
#include "foundation/qdvDsu.h"
#include "meshes/TriangleTree.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include <cstdio>
#include <cstdlib>
#include <map>
#include <functional>
using namespace Verifier;
using namespace Verifier::Programs;
// X Y Z are relative to the program's origin, which is why mesh points have it subtracted before
// they are compared or printed.
int main(int argc, char** argv)
{
    const unsigned number = std::strtoul(argv[1], nullptr, 10);
    const double at[3] = {atof(argv[2]), atof(argv[3]), atof(argv[4])}, reach = atof(argv[5]);
    Program program = DrawProgram(number);
    // ONLY is a mask over the moves: "101" keeps the first and the third, and moves past the end
    // of the string are dropped.
    if (getenv("ONLY")) { auto moves = program.moves; program.moves.clear(); std::string s = getenv("ONLY"); for (std::size_t i = 0; i < moves.size(); ++i) if (i < s.size() && s[i] == '1') program.moves.push_back(moves[i]); }
    qdvRecordedEngine engine;
    program.Simulate(engine, L"4");
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    engine.MarkChunks();
    // Refinement runs only with arguments 7 to 13 all present: a whole number, then two coordinate
    // triples. These are passed on as given, without adding the origin.
    if (argc > 13) engine.Refine({{{(float)atof(argv[8]), (float)atof(argv[9]), (float)atof(argv[10])}, {(float)atof(argv[11]), (float)atof(argv[12]), (float)atof(argv[13])}, atoi(argv[7]), 0}});
    if (getenv("NAILS"))
        for (const Nail& nail : ReadNails(engine, program.origin))
        {
            Verifier::Programs::Vector foot = nail.foot; double d = 0;
            // The component along the nail is left out, so this is the distance from the place to
            // the nail's line. For direction 2 only x and y count. NAILS holds the largest
            // distance still printed.
            for (int k = 0; k < 3; ++k) if (k != (int)nail.direction) d += std::pow(foot[k] - at[k], 2);
            if (std::sqrt(d) > atof(getenv("NAILS"))) continue;
            std::printf("nail %d at %.4f %.4f %.4f:", (int)nail.direction, foot.x, foot.y, foot.z);
            for (auto p : nail.points) std::printf(" %.4f", p);
            std::printf("\n");
        }
    {
        const auto whole = engine.GetMesh(nullptr, 0, false), reduced = engine.GetMesh(nullptr, (float)atof(argv[6]), false);
        const auto tree = [](const auto& mesh) { std::vector<cadcam::TriangleTree::Triangle> t; for (std::size_t i = 0; i < mesh->GetTrianglesCount(); ++i) t.push_back({{mesh->GetTriangleVertex(i, 0), mesh->GetTriangleVertex(i, 1), mesh->GetTriangleVertex(i, 2)}, 0}); return cadcam::TriangleTree(t); };
        const auto a = tree(whole), b = tree(reduced);
        // The comparison goes both ways: "lacks" measures from the whole mesh to the reduced one
        // and finds what reduction removed, "strays" measures back and finds what it put
        // elsewhere.
        for (const auto& [from, to, name] : {std::tuple(&a, &b, "lacks"), std::tuple(&b, &a, "strays")})
        {
            double most = 0; cadcam::TriangleTree::ExactPoint where;
            for (const auto& t : from->GetTriangles()) { const auto [p, q, r] = t.GetExactCorners();
                // Each triangle is sampled at one corner, the middle of one edge and its centroid,
                // so the result is the largest distance among samples and the true maximum can be
                // greater.
                for (const auto& place : {p, (p + q) / 2, (p + q + r) / 3}) if (const double d = to->FindNearest(place)->distance; d > most) { most = d; where = place; } }
            std::printf("%s by %.4f at %.4f %.4f %.4f\n", name, most, where.x - program.origin[0], where.y - program.origin[1], where.z - program.origin[2]);
        }
    }
    for (const float tolerance : {0.0f, (float)atof(argv[6])})
    {
        const auto mesh = engine.GetMesh(nullptr, tolerance, false);
        const auto& points = mesh->GetPoints();
        // Two unions join the three corners of a triangle, so a piece is a set of triangles linked
        // through shared point indices. Points at equal positions but with different indices don't
        // link pieces.
        qdvDsu sets(points.size());
        for (const auto& [a, b, c] : GetCorners(*mesh)) { sets.Unite(a, b); sets.Unite(b, c); }
        // The extreme starting values make the first triangle replace them.
        struct P { int n = 0; double v = 0, area = 0, near = 1e9; float lo[3]{1e9f,1e9f,1e9f}, hi[3]{-1e9f,-1e9f,-1e9f}; };
        std::map<std::uint32_t, P> pieces;
        for (const auto& [a, b, c] : GetCorners(*mesh))
        {
            P& p = pieces[sets.Find(a)];
            ++p.n;
            // All triangles of a piece are measured from the same point, its set's representative,
            // so the signed tetrahedra add up to the volume of a closed piece. A point on the
            // piece also keeps the numbers small, which loses less precision than measuring from a
            // far origin.
            const auto o = points[sets.Find(a)];
            const auto x = points[a] - o, y = points[b] - o, z = points[c] - o;
            p.v += Dot(x, Cross(y, z)) / 6; p.area += Length(Cross(y - x, z - x)) / 2;
            double d = 0;
            // The distance uses only the triangle's first corner, while the bounds take in all
            // three.
            for (int k = 0; k < 3; ++k) { d += std::pow(points[a][k] - program.origin[k] - at[k], 2); for (auto i : {a, b, c}) { p.lo[k] = std::min(p.lo[k], points[i][k]); p.hi[k] = std::max(p.hi[k], points[i][k]); } }
            p.near = std::min(p.near, std::sqrt(d));
            if (getenv("TRI") && std::sqrt(d) < reach)
            { std::printf("   "); for (auto i : {a, b, c}) std::printf(" (%u %.4f %.4f %.4f)", i, points[i].x - program.origin[0], points[i].y - program.origin[1], points[i].z - program.origin[2]); std::printf("\n"); }
        }
        std::printf("tolerance %g: %zu triangles, %zu pieces\n", tolerance, mesh->GetTrianglesCount(), pieces.size());
        for (auto& [k, p] : pieces) if (p.near < reach) std::printf("  %d triangles, volume %.5g area %.5g, nearest corner %.3f, from %.3f %.3f %.3f to %.3f %.3f %.3f\n", p.n, p.v, p.area, p.near, p.lo[0], p.lo[1], p.lo[2], p.hi[0], p.hi[1], p.hi[2]);
    }
}
