// only PROGRAM MOVE X Y Z: one move of a random program alone, a nail and what the judge says of it
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs;
int main(int argc, char** argv)
{
    // The same number must draw the same program again, or MOVE would mean another move.
    Program program = DrawProgram(std::strtoul(argv[1], nullptr, 10));
    // at throws if there is no such move. The braces copy the move before the old list is
    // replaced.
    program.moves = {program.moves.at(atoi(argv[2]))};
    std::puts(program.GetText().c_str());
    qdvRecordedEngine engine;
    program.Simulate(engine, L"1");
    for (const Nail& nail : ReadNails(engine, program.origin))
        if (std::abs(nail.foot.x - atof(argv[3])) < 0.01 && std::abs(nail.foot.y - atof(argv[4])) < 0.01 && std::abs(nail.foot.z - atof(argv[5])) < 0.01)
        {
            std::printf("%c at %.6f %.6f %.6f:", "XYZ"[nail.direction], nail.foot.x, nail.foot.y, nail.foot.z);
            for (double p : nail.points) std::printf(" %.7f", p);
            std::printf("\nright, by 1e-3:");
            bool was = false;
            Vector place = nail.foot;
            // Starts half a step off zero, so the tests fall between whole thousandths.
            for (double h = 0.0005; h < 16; h += 0.001)
            {
                place[nail.direction] = h;
                // Material is expected where the move doesn't come nearer than 0 to the place.
                const bool is = !program.moves[0].ComesNearer(place, 0);
                // Prints only the changes, starting from no material, so the numbers read like the
                // nail's points above: material from 0 to 3 gives 0.0005 and 3.0005, each at most
                // one step late.
                if (is != was) std::printf(" %.4f", h), was = is;
            }
            std::puts("");
        }
}
