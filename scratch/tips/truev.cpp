/*
 * Estimates the volume and the bounds of the material of drawn programs by asking for it at the
 * centres of 160 x 160 x 160 cells.
 */
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier::Programs;
int main(int argc, char** argv)
{
    for (int a = 1; a < argc; ++a)
    {
        const Program program = DrawProgram(std::strtoul(argv[a], nullptr, 10));
        const int n = 160; double count = 0; const double s = kSize / n; double lo[3] = {99,99,99}, hi[3] = {-99,-99,-99};
        for (int i = 0; i < n; ++i) for (int j = 0; j < n; ++j) for (int k = 0; k < n; ++k)
        {
            const double p[3] = {(i + .5) * s, (j + .5) * s, (k + .5) * s};
            const auto m = program.FindMaterial({p[0], p[1], p[2]}, 0);
            if (m.value_or(false)) { ++count; for (int q = 0; q < 3; ++q) { lo[q] = std::min(lo[q], p[q]); hi[q] = std::max(hi[q], p[q]); } }
        }
        // The bounds are those of cell centres, so the material can reach about half a cell
        // further. Without any material they stay at 99 and -99.
        std::printf("%s: %g (%.2f %.2f %.2f - %.2f %.2f %.2f)\n", argv[a], count * s * s * s, lo[0], lo[1], lo[2], hi[0], hi[1], hi[2]);
    }
}
