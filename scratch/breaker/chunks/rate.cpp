// Random cuts with a chunk handler on three boards and one: processor time of all. Prints volumes and reports, too.
#include "qdVerifierUtil/src/interface/qdvChunkDetectionHandler.h"
#include "tests/api/MillingHost.h"
#include <cstdio>
#include <ctime>
#include <random>
// Times random cuts while a chunk handler is attached, so that the cost of following the pieces
// shows up. The handler only counts its calls here, and main prints this count with the time and
// the volume left, by which two runs can be compared. The six kinds pair ball and end mills with
// long moves, short moves and short moves with a tilted tool.
int count = 0;
struct Watcher : VerifierUtil::qdvChunkDetectionHandler
{
    void OnChunksChanged(qdKinetraVerifier&, std::uint64_t, std::uint64_t) override { ++count; }
    void OnChunksChanged(qdKinetraVerifier&, int, int, int, int) override {}
};
int main()
{
    for (int kind = 0; kind < 6; ++kind)
    {
        MillingHost h({0, 0, 0}, {100, 60, 40}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
        h.engine->EnableIncrementalChunkDetection(misc::MakeAutoPointer<Watcher>());
        h.engine->SetTool(kind % 2 ? h.MakeEndMill(6, 40) : h.MakeBallMill(6), 1);
        std::mt19937 r(kind);
        auto u = [&](float a, float b) { return a + (b - a) * (r() % 10001) / 10000; };
        MATH::Frame<float> at = h.At(50, 30, 38);
        const std::clock_t start = std::clock();
        // Set-up is over by now, so neither its time nor its reports count.
        count = 0;
        for (int i = 0; i < 400; ++i)
        {
            MATH::Frame<float> to = h.At(u(0, 100), u(0, 60), u(20, 40));
            if (kind >= 2) to = h.At(at.position.x + u(-3, 3), at.position.y + u(-3, 3), at.position.z + u(-1, 1));
            // Both ends get the same rotation, so the tool doesn't turn during a move. It is set
            // again on each pass because the jump below starts from a fresh frame.
            if (kind >= 4) at.rotation = to.rotation = MATH::Quaternion<float>::FromDirection({0.6f, 0.2f, 1});
            h.engine->Cut(at, to);
            at = to;
            // Otherwise each move starts where the last one ended. After every twentieth the tool
            // jumps without cutting.
            if (i % 20 == 0) at = h.At(u(0, 100), u(0, 60), u(20, 40));
        }
        std::printf("%d: %.1f ms, %d reports, volume %.3f\n", kind, 1000. * (std::clock() - start) / CLOCKS_PER_SEC, count, h.engine->GetCurrentStockVolume());
    }
}
