// count FIRST COUNT: triangles of reduced meshes
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "tests/meshes/MeshTesting.h"
#include <cstdio>
#include <cstdlib>
#include <ctime>
using namespace Verifier; using namespace Verifier::Programs;
int main(int argc, char** argv)
{
    std::size_t n[3]{}; double t = 0;
    for (unsigned i = strtoul(argv[1], nullptr, 10), end = i + atoi(argv[2]); i < end; ++i)
    {
        const Program program = DrawProgram(i);
        if (program.moves.empty()) continue;
        qdvRecordedEngine e; program.Simulate(e, L"2");
        const double h = e.GetActiveWorkpiece().GetPrecision();
        int k = 0;
        // The clock starts after the simulation, so t sums only the processor time of the three
        // GetMesh calls.
        const clock_t start = clock();
        // k moves on with each tolerance, so n[0], n[1] and n[2] gather the triangles for 0.03,
        // 0.2 and 1.0 times the precision. With h = 0.5 the tolerances are 0.015, 0.1 and 0.5.
        for (double s : {0.03, 0.2, 1.0}) n[k++] += e.GetMesh(nullptr, s * h, false)->GetTrianglesCount();
        t += double(clock() - start) / CLOCKS_PER_SEC;
    }
    std::printf("%zu %zu %zu triangles, %.2f s\n", n[0], n[1], n[2], t);
}
