/*
 * Runs one random program through two engines, simulated with the settings "1" and "8", and prints
 * the nails whose points differ, the first engine's before the bar and the second's after it.
 */
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs;
int main(int argc, char** argv)
{
    const unsigned n = std::strtoul(argv[1], nullptr, 10);
    Program program = DrawProgram(n);
    // With "l" only the last move is left to simulate.
    if (argc > 2 && argv[2][0] == 'l') { while (program.moves.size() > 1) program.moves.erase(program.moves.begin()); }
    qdvRecordedEngine engine, other;
    program.Simulate(engine, L"1");
    program.Simulate(other, L"8");
    const auto a = ReadNails(engine, program.origin), b = ReadNails(other, program.origin);
    // Compares by index, so both engines must give their nails in the same order and number.
    for (std::size_t i = 0; i < a.size(); ++i)
    {
        // A nail asked for by its foot is printed even if both agree.
        const bool isAsked = argc > 5 && std::abs(a[i].foot.x - atof(argv[3])) < 0.01 && std::abs(a[i].foot.y - atof(argv[4])) < 0.01 && std::abs(a[i].foot.z - atof(argv[5])) < 0.01;
        if (a[i].points != b[i].points || isAsked)
        {
            std::printf("%c at %.6f %.6f %.6f:", "XYZ"[a[i].direction], a[i].foot.x, a[i].foot.y, a[i].foot.z);
            for (double p : a[i].points) std::printf(" %.7f", p);
            std::printf(" |");
            for (double p : b[i].points) std::printf(" %.7f", p);
            std::puts("");
        }
    }
}
