// Prints all nails near the place, and how far the mesh is; thickness of the hollow along the radius.
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeSurface.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "meshes/TriangleTree.h"
#include "tests/meshes/MeshTesting.h"
#include <cstdio>
using namespace Verifier::Programs;
using namespace Verifier;
int main()
{
    const unsigned n = 2811000170;
    Program program = DrawProgram(n);
    // Strips the program to the moves the fault needs: one is put back only if the fault vanishes
    // without it.
    for (std::size_t i = program.moves.size(); i-- > 0;)
    {
        const Move move = program.moves[i];
        program.moves.erase(program.moves.begin() + i);
        if (FindFaultInSurface(program, n).empty()) program.moves.insert(program.moves.begin() + i, move);
    }
    qdvRecordedEngine engine;
    program.Simulate(engine, L"4");
    std::printf("precision %g moves %zu\n", engine.GetActiveWorkpiece().GetPrecision(), program.moves.size());
    // Measured from the origin of the program, as the feet of the nails are; the mesh is not, so
    // the origin is added or taken off wherever the two meet.
    const Vector p{2.40032959, 5.40075684, 7.37231445};
    for (const Nail& nail : ReadNails(engine, program.origin))
    {
        const int d = nail.direction; double far = 0;
        // Only the distance across the nail counts, as the larger of the two other coordinates. A
        // nail that passes the place is therefore listed however far its foot is along its own
        // direction.
        for (int i = 0; i < 3; ++i) if (i != d) far = std::max(far, std::abs(nail.foot[i] - p[i]));
        if (far > 0.31) continue;
        std::printf("%c (%.4f %.4f %.4f):", "XYZ"[d], nail.foot.x, nail.foot.y, nail.foot.z);
        for (double h : nail.points) std::printf(" %.4f", h);
        std::puts("");
    }
    // Asks with growing tolerance; a question mark means that the program gives no answer at that
    // tolerance.
    for (double t : {0.0, .001, .002, .003, .004, .005, .006, .008, .01, .02})
    { auto m = program.FindMaterial(p, t); std::printf("tol %g: %s\n", t, m ? *m ? "material" : "none" : "?"); }
    const auto mesh = engine.GetMesh(nullptr, 0, false);
    std::vector<cadcam::TriangleTree::Triangle> ts;
    for (std::size_t i = 0; i < mesh->GetTrianglesCount(); ++i)
        ts.push_back(cadcam::TriangleTree::Triangle{{mesh->GetTriangleVertex(i, 0), mesh->GetTriangleVertex(i, 1), mesh->GetTriangleVertex(i, 2)}, 0});
    const cadcam::TriangleTree tree(ts);
    // The first radius that finds a triangle is printed, so the true distance is at most 0.05
    // less. Beyond 3 nothing is printed.
    for (double r = 0.05; r < 3; r += 0.05) if (tree.FindNearest(program.origin + p, r)) { std::printf("mesh within %g\n", r); break; }
    // the truth around the place: '.' none, '#' material, in the plane of the axis and the place
    const Vector axis{4.2 - 0.0287, 3.745 - 0.0287, 0};
    std::printf("%zu triangles, pieces near:\n", ts.size());
    // Judged by the centre of the triangle, so a large one may pass close by and not be listed.
    for (const auto& t : ts) { const auto [a,b,c] = t.GetExactCorners(); const Vector m = (a+b+c)/3 - program.origin - p;
        if (Length(m) < 0.5) std::printf("(%.3f %.3f %.3f)\n", m.x, m.y, m.z); }
}
