// split FIRST COUNT: through cuts on three boards, milled and turned. What a handler is told against what another engine
// finds when it is asked.
#include "qdVerifierUtil/src/interface/qdvChunkDetectionHandler.h"
#include "tests/api/MillingHost.h"
#include <cstdio>
#include <random>
// Checks that a chunk handler is told the right number of pieces. Two engines make the same random
// cuts: one reports to the Watcher, which leaves the latest number in told, and the other has no
// handler and is asked after each move. When the numbers differ, the seed is printed and given up.
int told = 1;
struct Watcher : VerifierUtil::qdvChunkDetectionHandler
{
    void OnChunksChanged(qdKinetraVerifier&, std::uint64_t, std::uint64_t now) override { told = now; }
    void OnChunksChanged(qdKinetraVerifier&, int, int, int, int) override {}
};
int main(int, char** a)
{
    int wrong = 0, parted = 0;
    for (int seed = atoi(a[1]); seed < atoi(a[1]) + atoi(a[2]); ++seed)
    {
        std::mt19937 r(seed);
        // Odd seeds use whole numbers, which puts sizes and moves on multiples of the spacing of
        // 1. Even seeds fall anywhere.
        auto u = [&](float a, float b) { float v = a + (b - a) * (r() % 10001) / 10000; return seed % 2 ? std::round(v) : v; };
        const cadcam::qdTPoint3d<float> size{u(6, 40), u(6, 40), u(6, 40)};
        MillingHost x({0, 0, 0}, size, 1, VerifierUtil::QDV_FM_DEXELBLOCK), y({0, 0, 0}, size, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        // The block starts as one piece, and told would otherwise still hold the last seed's
        // number.
        told = 1;
        x.engine->EnableIncrementalChunkDetection(misc::MakeAutoPointer<Watcher>());
        const double d = r() % 2 ? 2 : 5;
        const bool flat = r() % 2; for (auto* h : {&x, &y}) h->engine->SetTool(flat ? h->MakeEndMill(d, 60) : h->MakeBallMill(d), 1);
        const int axis = r() % 3;
        const cadcam::qdTPoint3d<float> dirs[] = {{0, 0, 1}, {1, 0, 0}, {0, 1, 0}};
        // Three quarters of the directions are along an axis. The fixed 1.1 keeps a tilted one
        // from having no length.
        const auto q = r() % 4 ? MATH::Quaternion<float>::FromDirection(dirs[axis]) : MATH::Quaternion<float>::FromDirection({u(-1, 1), u(-1, 1), 1.1f});
        cadcam::qdTPoint3d<float> at{u(-3, 43), u(-3, 43), u(-3, 30)};
        for (int i = 0; i < 12; ++i)
        {
            cadcam::qdTPoint3d<float> to = at;
            to[r() % 3] = u(-3, 43);
            // The second draw may hit the same coordinate again, so this doesn't always give a
            // slanted move.
            if (r() % 3 == 0) to[r() % 3] = u(-3, 43);
            for (auto* h : {&x, &y}) h->engine->Cut({at, q}, {to, q});
            std::vector<int> ids;
            y.engine->GetChunks(ids);
            if (std::vector<int> own; (int)ids.size() != told)
            {
                // The number is kept before the watched engine is asked, in case that question
                // itself sets told.
                const int was = told;
                x.engine->GetChunks(own);
                ++wrong, std::printf("%d move %d: told %d, found %zu, the same engine %zu\n", seed, i, was, ids.size(), own.size());
                break;
            }
            parted = std::max(parted, told);
            at = to;
        }
    }
    std::printf("%d wrong, at most %d pieces\n", wrong, parted);
}
