/*
 * Draws programs by number, looks for faults in each and prints the faulty ones with a count at
 * the end. The first letter of the first argument chooses how programs are drawn and which check
 * serves as find. A further argument also cuts a faulty program down to fewer moves, with the same
 * find as the measure.
 */
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeSurface.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <functional>
using namespace Verifier::Programs;
int main(int argc, char** argv)
{
    if (argc < 4) return std::puts("judge p|d|s FIRST COUNT [v]"), 2;
    const char kind = argv[1][0];
    const unsigned first = std::strtoul(argv[2], nullptr, 10), count = std::strtoul(argv[3], nullptr, 10);
    unsigned faults = 0;
    for (unsigned n = first; n < first + count; ++n)
    {
        const Disturbance disturbance = kind == 'd' ? DrawDisturbance(n) : Disturbance{};
        Program program = kind == 'd' ? DrawRoundProgram(n, disturbance) : DrawProgram(n);
        std::function<std::string(const Program&)> find = FindFault;
        if (kind == 's') find = [n](const Program& p) { return FindFaultInSurface(p, n); };
        std::string fault = find(program);
        // A disturbed program without a fault of its own is still compared with the undisturbed
        // one of the same number.
        if (fault.empty() && kind == 'd')
            fault = FindFaultInChange(DrawRoundProgram(n, {}), program, disturbance.GetReach());
        if (fault.empty()) continue;
        ++faults;
        std::printf("%c %u: %s\n", kind, n, fault.substr(0, 300).c_str());
        // A fault that shows only in that comparison can't be cut down, because find doesn't see
        // it.
        if (argc > 4 && !find(program).empty())
        {
            // Going from the last move to the first keeps the indices still to come valid after an
            // erase. A move without which the fault is gone is put back in its place.
            for (std::size_t i = program.moves.size(); i-- > 0;)
            {
                const Move move = program.moves[i];
                program.moves.erase(program.moves.begin() + i);
                if (find(program).empty()) program.moves.insert(program.moves.begin() + i, move);
            }
            std::printf("%s\n%s\n", find(program).c_str(), program.GetText().c_str());
        }
        // What was found stays visible even if a later program crashes.
        std::fflush(stdout);
    }
    std::printf("done %c %u +%u: %u faulty\n", kind, first, count, faults);
}
