// fields FIRST COUNT [v]: the judge of surfaces, height fields only, each program with three different questions
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeSurface.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier::Programs;
int main(int argc, char** argv)
{
    const unsigned first = std::strtoul(argv[1], nullptr, 10), count = std::strtoul(argv[2], nullptr, 10);
    unsigned faults = 0, asked = 0;
    for (unsigned n = first; n < first + count; ++n)
    {
        const Program drawn = DrawProgram(n);
        // Programs passed over here don't count as asked, so the last line may show fewer fields
        // than COUNT.
        if (drawn.model != VerifierUtil::QDV_FM_FIELD || drawn.moves.empty()) continue;
        ++asked;
        for (unsigned k = 0; k < 3; ++k)
        {
            Program program = drawn;
            // The question is n + k: program 7 is asked 7, 8 and 9 until a fault turns up.
            std::string fault = FindFaultInSurface(program, n + k);
            if (fault.empty()) continue;
            ++faults;
            std::printf("%u/%u: %s\n", n, k, fault.substr(0, 300).c_str());
            if (argc > 3)
            {
                // Leaves out one move after another, from the last, and puts back those without
                // which no fault is found. Of A, B, C with B at fault, C goes, B returns, A goes.
                // Erasing shifts only moves already tried, so i stays right.
                for (std::size_t i = program.moves.size(); i-- > 0;)
                {
                    const Move move = program.moves[i];
                    program.moves.erase(program.moves.begin() + i);
                    if (FindFaultInSurface(program, n + k).empty()) program.moves.insert(program.moves.begin() + i, move);
                }
                std::printf("%s\n%s\n", FindFaultInSurface(program, n + k).c_str(), program.GetText().c_str());
            }
            std::fflush(stdout);
            // One fault is enough, so the sum at the end counts programs, not questions.
            break;
        }
    }
    std::printf("done %u +%u: %u fields, %u faulty\n", first, count, asked, faults);
}
