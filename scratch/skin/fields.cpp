// fields FIRST COUNT: the surface judge on programs of height fields only
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeSurface.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier::Programs;
int main(int, char** argv)
{
    const unsigned first = strtoul(argv[1], nullptr, 10), count = strtoul(argv[2], nullptr, 10);
    unsigned all = 0, faults = 0;
    for (unsigned n = first; n < first + count; ++n)
    {
        const Program program = DrawProgram(n);
        // Other models are passed over, so the total at the end can be less than COUNT.
        if (program.model != VerifierUtil::QDV_FM_FIELD) continue;
        ++all;
        const std::string fault = FindFaultInSurface(program, n);
        // An empty text means no fault. The flush puts a fault out at once, so it is kept if a
        // later program crashes.
        if (!fault.empty()) ++faults, std::printf("%u: %s\n", n, fault.substr(0, 200).c_str()), std::fflush(stdout);
    }
    std::printf("done %u +%u: %u of %u faulty\n", first, count, faults, all);
}
