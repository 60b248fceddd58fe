// columns NUMBER [SIZE]: where the mesh of a height field encloses more or less than its nails, in columns of the stock
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
#include <cstdlib>
#include <map>
#include <string>
using namespace Verifier; using namespace Verifier::Programs;
using D = cadcam::qdTPoint3d<double>;
// Measures the same stock twice in square columns and prints those where the results disagree. The
// mesh is sampled on a fine grid, where each hit of a triangle adds or subtracts the height below
// it; the nails add their lengths times the area they stand for. Both use coordinates relative to
// the program's origin, otherwise they would fall into different columns.
int main(int argc, char** argv)
{
    Program program = DrawProgram(strtoul(argv[1], nullptr, 10));
    // One character for each move: "101" keeps the first and the third, and drops all behind the
    // end of the string.
    if (getenv("ONLY")) { auto moves = program.moves; program.moves.clear(); std::string s = getenv("ONLY"); for (std::size_t i = 0; i < moves.size(); ++i) if (i < s.size() && s[i] == '1') program.moves.push_back(moves[i]); }
    const double size = argc > 2 ? atof(argv[2]) : 1;
    qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    if (program.pause == Pause::Zoom) e.DecreaseZoom();
    e.MarkChunks();
    const double p = e.GetCurrentStockPrecision();
    const auto mesh = e.GetMesh(nullptr, 0, false);
    const D o = program.origin;
    std::map<std::pair<int,int>, std::pair<double,double>> columns;
    // Rounds down, so -0.5 belongs to column -1 and not to 0 at size 1. A column that is new
    // starts with zeros.
    const auto at = [&](double x, double y) -> auto& { return columns[{(int)std::floor(x / size), (int)std::floor(y / size)}]; };
    const auto& points = mesh->GetPoints();
    const double step = p / 4; // samples of the mesh
    for (const auto& c : cadcam::GetCorners(*mesh))
    {
        const D a = D(points[c[0]]) - o, b = D(points[c[1]]) - o, d = D(points[c[2]]) - o;
        const double area = Cross(b - a, d - a).z;
        // Triangles upright in z cover no area seen from above, and the weights below divide by
        // it.
        if (area == 0) continue;
        const auto [lx, hx] = std::minmax({a.x, b.x, d.x}); const auto [ly, hy] = std::minmax({a.y, b.y, d.y});
        // The odd fractions keep samples off edges at round coordinates, which would count for
        // both neighbours. With step 0.25 and lx 1, the first one is at 4.5001 * 0.25 = 1.125025.
        for (double x = (std::ceil(lx / step - 0.5001) + 0.5001) * step; x < hx; x += step)
            for (double y = (std::ceil(ly / step - 0.5003) + 0.5003) * step; y < hy; y += step)
            {
                const D q{x, y, 0};
                const double u = Cross(b - a, q - a).z / area, v = Cross(q - a, d - a).z / area; // of d and b
                if (u < 0 || v < 0 || u + v > 1) continue;
                // Faces that look up add and those that look down subtract: a top at 5 over a
                // bottom at 2 leaves 3 times the sample's area.
                at(x, y).first += (a.z + v * (b.z - a.z) + u * (d.z - a.z)) * step * step * (area > 0 ? 1 : -1);
            }
    }
    for (const Nail& nail : ReadNails(e, program.origin))
        for (std::size_t i = 1; i < nail.points.size(); i += 2)
            for (double dx : {-0.25 * p, 0.25 * p}) for (double dy : {-0.25 * p, 0.25 * p})
                if (const double x = nail.foot.x + dx, y = nail.foot.y + dy; x > 0 && y > 0 && x < 16 && y < 16)
                    at(x, y).second += (nail.points[i] - nail.points[i - 1]) * p * p / 4;
    double sum = 0, other = 0;
    for (auto& [k, v] : columns)
    {
        sum += v.first; other += v.second;
        // The limit is a mean height, so it grows with the column's area: 0.3 at size 2 allows a
        // volume of 1.2.
        if (std::abs(v.first - v.second) > (argc > 3 ? atof(argv[3]) : 0.3) * size * size) std::printf("%g %g: mesh %.3f nails %.3f\n", k.first * size, k.second * size, v.first, v.second);
    }
    std::printf("sum %.2f %.2f, stock %.2f\n", sum, other, e.GetCurrentStockVolume());
}
