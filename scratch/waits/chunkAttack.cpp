// Whether what a chunk handler was told after each cut is what a whole look finds: random cuts with mills at any angle.
// chunkAttack FIRST COUNT
#include "perf.h"
#include "qdVerifierUtil/src/interface/qdvChunkDetectionHandler.h"
#include <random>
// Checks the chunk count reported after cuts against a full count by the engine. Watcher keeps the
// last number it was told, and main makes random cuts and compares. It starts at 1 because an
// uncut block is one piece and nothing may have been told yet.
struct Watcher : VerifierUtil::qdvChunkDetectionHandler
{
    void OnChunksChanged(qdKinetraVerifier&, std::uint64_t, std::uint64_t now) override { count = now; }
    void OnChunksChanged(qdKinetraVerifier&, int, int, int, int) override {}
    std::uint64_t count = 1;
};
int main(int argc, char** argv)
{
    SetThreads(1); setenv("ONE", "1", 1);
    int bad = 0, cuts = 0;
    for (int round = atoi(argv[1]); round < atoi(argv[1]) + atoi(argv[2]); ++round)
    {
        // The round is the seed, so a failing one can be run again alone.
        std::mt19937 random(round);
        // Odd rounds pick from 33 even steps, 0.625 apart between -2 and 18, so that places often
        // coincide.
        const auto pick = [&](float low, float high) { return low + (high - low) * (round % 2 ? static_cast<float>(random() % 33) / 32 : static_cast<float>(random() % 100003) / 100002); };
        auto e = MakeEngine(kBoards, 0.5f, {0, 0, 0}, {16, 16, 8});
        const auto watcher = misc::MakeAutoPointer<Watcher>();
        e->EnableIncrementalChunkDetection(watcher);
        for (int cut = 0; cut < 25; ++cut)
        {
            e->SetTool(random() % 2 == 0 ? Flat(pick(0.2f, 4)) : random() % 2 ? Ball(pick(0.5f, 5)) : Bull(4, 1), 0);
            const auto lean = [&] { return random() % 3 ? 0.f : random() % 2 ? pick(-0.1f, 0.1f) : pick(-1.6f, 1.6f); };
            const Quat q = Lean(lean(), lean());
            P3 a{pick(-2, 18), pick(-2, 18), pick(-2, 10)}, b = a;
            // Two times in three only one coordinate changes, giving a move along an axis.
            if (random() % 3) b[random() % 3] = pick(-2, 18); else b = {pick(-2, 18), pick(-2, 18), pick(-2, 10)};
            e->Cut({a, q}, {b, q}); ++cuts;
            // Checks follow about a quarter of the cuts, so an error may stem from an earlier cut
            // than the one printed.
            if (random() % 4 != 0) continue;
            const auto told = watcher->count;
            if (const auto real = e->GetNumberOfChunks(); told != real)
            {
                printf("round %d cut %d: told %d, are %d\n", round, cut, int(told), int(real)); ++bad;
                break;
            }
        }
    }
    printf("%d wrong of %d cuts\n", bad, cuts);
}
