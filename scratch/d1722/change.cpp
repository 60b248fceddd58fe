/*
 * Shortens a drawn program as long as its plain and its disturbed form still show a fault between
 * them, then prints the collisions of both at several tolerances. Both forms come from the same
 * number, and their moves are removed and put back in pairs, so equal indices keep meaning the
 * same move. The final loop simulates each form in a new engine for each tolerance.
 */
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeProgram.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier::Programs;
int main(int argc, char** argv)
{
    const unsigned n = std::strtoul(argv[1], nullptr, 10);
    const Disturbance d = DrawDisturbance(n);
    Program a = DrawRoundProgram(n, {}), b = DrawRoundProgram(n, d);
    std::printf("reach %g angle %g shift %g inches %d\n", d.GetReach(), d.angle, Length(d.shift), d.goesThroughInches);
    std::printf("%s\n", FindFaultInChange(a, b, d.GetReach()).c_str());
    // Goes backwards, so removals do not shift the moves still to be tried. The last move is never
    // tried: with 5 moves the first i is 3.
    for (std::size_t i = a.moves.size() - 1; i-- > 0;)
    {
        const Move m = a.moves[i], k = b.moves[i];
        a.moves.erase(a.moves.begin() + i); b.moves.erase(b.moves.begin() + i);
        if (FindFaultInChange(a, b, d.GetReach()).empty())
            a.moves.insert(a.moves.begin() + i, m), b.moves.insert(b.moves.begin() + i, k);
    }
    std::printf("%s\n%s\n%s\n", FindFaultInChange(a, b, d.GetReach()).c_str(), a.GetText().c_str(), b.GetText().c_str());
    for (float t : {3e38f, 1e-3f, 5e-3f, 1e-2f, 2e-2f, 5e-2f, 0.1f, 0.2f, 0.5f})
        for (Program* p : {&a, &b})
        {
            Verifier::qdvRecordedEngine e;
            e.SetCollisionTolerance(t); e.SetRapidCollisionTolerance(t);
            auto r = p->Simulate(e, L"1");
            std::printf("%g %s: %d maybe %d  volume %.6f\n", t, p == &a ? "plain" : "disturbed", int(r.last.collisionFlags), int(r.last.maybeCollision), double(e.GetCurrentStockVolume()));
        }
}
