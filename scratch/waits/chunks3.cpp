// Processor time a move with and without a chunk handler on three boards, for mills at several angles and sizes.
#include "perf.h"
#include "qdVerifierUtil/src/interface/qdvChunkDetectionHandler.h"
// Does nothing when chunks change, so the extra time in the second run comes from detection and
// the call itself, not from work done in the handler.
struct Chunks : VerifierUtil::qdvChunkDetectionHandler { void OnChunksChanged(qdKinetraVerifier&, std::uint64_t, std::uint64_t) override {} };
int main(int argc, char** argv)
{
    SetThreads(1); setenv("ONE", "1", 1);
    // The number goes up for skipped cases too, so a case keeps its number however the program is
    // called. With four tools and three modes a step takes 12 numbers: 13 is step 2, ball 6, mode
    // 1.
    const int only = argc > 1 ? atoi(argv[1]) : -1; int number = 0;
    for (const float step : {0.5f, 2.f})
    for (const auto& [name, tool] : {std::pair{"ball 6", Ball()}, {"ball 2", Ball(2)}, {"flat 6", Flat()}, {"bull 6", Bull()}})
        for (int mode = 0; mode < 3; ++mode, ++number)
        {
            if (only >= 0 && only != number) continue;
            // The count shrinks as the step grows, 100 at 0.5 and 25 at 2, so that their product
            // stays 50.
            const auto moves = Finish(3, 50 / step, step, 0.5f, mode);
            const auto run = [&](bool on) { return Least(only >= 0 ? 1 : 2, kBoards, 0.1f, {60, 20, 30}, tool, [&](auto& e) { if (on) e.EnableIncrementalChunkDetection(misc::MakeAutoPointer<Chunks>()); }, [&](auto& e) { for (auto& m : moves) e.Cut(m.a, m.b); }); };
            const double a = run(false), b = run(true);
            printf("%2d step %.1f %s mode %d: %.3f ms a move, with handler %.3f (+%.3f)\n", number, step, name, mode, a / moves.size(), b / moves.size(), (b - a) / moves.size());
        }
}
