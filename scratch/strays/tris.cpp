// tris NUMBER TOLERANCE X Y Z SIZE [MOVE…]: triangles near a place, of the mesh without and with a tolerance
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeProgram.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
#include <cstdlib>
#include <algorithm>
using namespace Verifier::Programs;
using namespace Verifier;
int main(int argc, char** argv)
{
    Program p = DrawProgram(std::strtoul(argv[1], 0, 10));
    double P[3] = {atof(argv[3]), atof(argv[4]), atof(argv[5])}, S = atof(argv[6]);
    // Keeps the moves with the given indices, counted from 0, in the order of the arguments.
    if (argc > 7) { auto all = p.moves; p.moves.clear(); for (int i = 7; i < argc; ++i) p.moves.push_back(all[atoi(argv[i])]); }
    qdvRecordedEngine e;
    p.Simulate(e, L"4");
    // Both meshes come from one simulation, so they differ by the tolerance alone.
    for (float tol : {0.0f, float(atof(argv[2]))})
    {
        auto m = e.GetMesh(nullptr, tol, false);
        std::printf("tolerance %g\n", tol);
        for (size_t i = 0; i < m->GetTrianglesCount(); ++i)
        {
            double c[3][3]; bool near = true;
            // Corners are taken relative to the program's origin, as X, Y and Z are.
            for (int k = 0; k < 3; ++k) for (int j = 0; j < 3; ++j) c[k][j] = double(m->GetTriangleVertex(i, k)[j]) - p.origin[j];
            // The box of the triangle must meet the cube on each axis. At X 10 and SIZE 2, corners
            // at 5, 6 and 9 pass, as 9 >= 8 and 5 <= 12.
            for (int j = 0; j < 3; ++j) near &= std::min({c[0][j], c[1][j], c[2][j]}) <= P[j] + S && std::max({c[0][j], c[1][j], c[2][j]}) >= P[j] - S;
            if (near) { for (auto& k : c) std::printf("  (%.4f %.4f %.4f)", k[0], k[1], k[2]); std::puts(""); }
        }
    }
}
