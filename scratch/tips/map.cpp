/*
 * Prints level slices through the material of a drawn program as text, one for each height given
 * after the bounds and the step.
 */
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier::Programs;
int main(int argc, char** argv)
{
    const Program program = DrawProgram(std::strtoul(argv[1], nullptr, 10));
    const double x0 = atof(argv[2]), x1 = atof(argv[3]), y0 = atof(argv[4]), y1 = atof(argv[5]), s = atof(argv[6]);
    for (int a = 7; a < argc; ++a) { const double z = atof(argv[a]); std::printf("z %g\n", z);
        // Half steps in x make up for characters being about twice as high as wide; y falls so
        // that up is up.
        for (double y = y1; y >= y0; y -= s) { std::printf("%6.2f ", y); for (double x = x0; x <= x1; x += s / 2) std::putchar(program.FindMaterial({x, y, z}, 0).value_or(false) ? '#' : '.'); std::puts(""); } }
}
