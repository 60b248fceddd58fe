// spot NUMBER: points of a height field's mesh at mid height that lie on walls, and how far the outlines are from there
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs;
using D = cadcam::qdTPoint3d<double>;
// The first argument is the number of a program and has to be there. ONLY in the environment can
// thin out its moves.
int main(int argc, char** argv)
{
    Program program = DrawProgram(strtoul(argv[1], nullptr, 10));
    // Keeps the moves whose place in ONLY holds a 1 and drops those beyond its end: with 101 and
    // five moves, the first and the third stay.
    if (getenv("ONLY")) { auto moves = program.moves; program.moves.clear(); std::string s = getenv("ONLY"); for (std::size_t i = 0; i < moves.size(); ++i) if (i < s.size() && s[i] == '1') program.moves.push_back(moves[i]); }
    std::printf("%s\n", program.GetText().c_str());
    qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    const double p = e.GetCurrentStockPrecision();
    const auto mesh = e.GetMesh(nullptr, 0, false);
    const D o = program.origin; const auto& points = mesh->GetPoints();
    int k = 0; double sum = 0, n = 0;
    for (const auto& c : cadcam::GetCorners(*mesh))
    {
        // Mesh points count from the stock's zero and outlines from the program's origin, hence
        // the shift.
        const D a = D(points[c[0]]) - o, b = D(points[c[1]]) - o, d = D(points[c[2]]) - o;
        // The cross product is as long as twice the area, so dividing by that gives a unit normal.
        // Slivers go first, as they would divide by almost nothing.
        const D nn = Cross(b - a, d - a); const double area = Length(nn) / 2; if (area < 1e-9) continue; const D normal = nn / (2 * area);
        if (std::abs(normal.z) > 0.1) continue;
        const D m = (a + b + d) / 3; if (m.x < 0.1 || m.y < 0.1 || m.x > 15.9 || m.y > 15.9) continue;
        double lo = -2, hi = 2; // material at m + normal * t
        // Looks through the whole height, from 0.02 in steps of 0.1, and calls a place empty as
        // soon as one height surely is. Undecided heights count as material.
        const auto in = [&](double t) { const D q = m + normal * t; for (double z = 0.02; z < 16; z += 0.1) { const auto f = program.FindMaterial({q.x, q.y, z}, 0.001); if (f && !*f) return false; } return true; };
        // Starts 1.5 behind the triangle and goes outwards by 0.01 until a cut column turns up. A
        // positive t means that the outlines leave more than the mesh does; about 1.5 means that
        // no wall was met.
        double t = -1.5; if (!in(t)) continue; while (in(t) && t < 1.5) t += 0.01;
        sum += t * area; n += area;
        if (k++ % 40 == 0) std::printf("(%.3f %.3f %.3f) normal (%.3f %.3f) true wall %.3f\n", m.x, m.y, m.z, normal.x, normal.y, t);
    }
    std::printf("mean %.4f over %.1f\n", sum / n, n);
}
