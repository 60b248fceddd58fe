// A last pass parts a block beside a piece that is already loose: what the handler is told and what there is.
#include "perf.h"
#include "qdVerifierUtil/src/interface/qdvChunkDetectionHandler.h"
struct Watcher : VerifierUtil::qdvChunkDetectionHandler
{
    void OnChunksChanged(qdKinetraVerifier&, std::uint64_t, std::uint64_t now) override { count = now; }
    void OnChunksChanged(qdKinetraVerifier&, int, int, int, int) override {}
    std::uint64_t count = 1;
};
int main()
{
    SetThreads(1);
    auto e = MakeEngine(kBoards, 1, {0, 0, 0}, {20, 10, 30});
    const auto watcher = misc::MakeAutoPointer<Watcher>();
    e->EnableIncrementalChunkDetection(watcher);
    const auto cut = [&](float d, P3 a, P3 b, Quat q) { e->SetTool(misc::MakeAutoPointer<cadcam::qdEndMill>(d, Holder(), 80., 60., Arbor(), kMetric), 0); e->Cut({a, q}, {b, q});
        const auto told = watcher->count; printf("told %d, are %d\n", int(told), int(e->GetNumberOfChunks())); };
    cut(0.4, {8.5, -2, 10}, {8.5, 12, 10}, {});
    cut(1, {8.5, -2, 10.5}, {8.5, 12, 10.5}, Quat::FromDirection({-1, 0, 0}));
    for (float z : {20, 5, -1}) cut(0.4, {10.5, -2, z}, {10.5, 12, z}, {});
}
