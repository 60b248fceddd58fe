/*
 * Looks into one fixed program, plain and disturbed, to see which of its moves and which
 * tolerances bring up collision flags. It first simulates ever longer tails of the program, with
 * and without its pause, and prints one row of flags for each. Then it runs all moves but the last
 * and lists the nails near a chosen spot, so the stock of both forms can be compared just before
 * that move.
 */
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "qdVerifierUtil/src/moves/qdLinearMove.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier::Programs;
int main(int argc, char** argv)
{
    const unsigned n = 2700001722;
    const Disturbance d = DrawDisturbance(n);
    Program a = DrawRoundProgram(n, {}), b = DrawRoundProgram(n, d);
    std::printf("%zu moves\n%s\n", b.moves.size(), b.GetText().c_str());
    for (int keep = 1; keep <= int(b.moves.size()); ++keep)
    for (int zoom : {0, 1})
        for (Program p : {a, b})
        {
            // Keeps the last moves only. With 9 moves and keep 2, the first 7 go, and the tail
            // meets stock they have not cut.
            p.moves.erase(p.moves.begin(), p.moves.end() - keep);
            if (!zoom) p.pause = Pause::None;
            std::printf("last %d zoom %d:", keep, zoom);
            for (float t : {1e-3f, 1e-2f, 2e-2f, 3e-2f, 5e-2f}) {
            Verifier::qdvRecordedEngine e;
            e.SetCollisionTolerance(t); e.SetRapidCollisionTolerance(t);
            auto r = p.Simulate(e, L"1");
            std::printf(" %d", int(r.last.collisionFlags));
            }
            std::printf("\n");
        }
    // what the stock has near the top before the last move
    for (Program p : {a, b})
    {
        p.moves.pop_back();
        p.pause = Pause::None;
        Verifier::qdvRecordedEngine e;
        p.Simulate(e, L"1");
        for (const Nail& nail : ReadNails(e, p.origin))
        {
            // Nails along Z are judged by their last point, the others by the height of their
            // foot. An empty Z nail gets 0 and so drops out.
            double top = nail.direction == 2 ? (nail.points.empty() ? 0 : nail.points.back()) : nail.foot.z;
            if (top > 15.5 && !nail.points.empty() && std::hypot(nail.foot.x - 6, nail.direction == 2 ? nail.foot.y - 8 : 0) < 4.5)
            {
                std::printf("%c %.6f %.6f %.6f:", "XYZ"[nail.direction], nail.foot.x, nail.foot.y, nail.foot.z);
                for (double q : nail.points) std::printf(" %.6f", q);
                std::printf("\n");
            }
        }
        std::printf("--\n");
    }
}
