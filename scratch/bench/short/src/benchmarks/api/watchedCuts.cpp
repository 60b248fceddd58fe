#include "api/qdVerifier.h"
#include "qdVerifierUtil/src/interface/qdvChunkDetectionHandler.h"
#include "tests/api/MillingHost.h"

#include <benchmark/benchmark.h>

/// A mill D8 goes to and fro in a pocket, 2 mm at a time, while a handler waits for loose pieces, or the host asks for
/// the stock's volume after every move: the third argument tells. The time of a move doesn't grow with the stock, whose
/// sides the first one tells; the second one is the model.
namespace
{
enum Wish
{
    Pieces,
    Volume
};

class Watcher : public VerifierUtil::qdvChunkDetectionHandler
{
public:
    void OnChunksChanged(qdKinetraVerifier&, std::uint64_t, std::uint64_t) override {}
};

void CutWatched(benchmark::State& state)
{
    const auto size = static_cast<float>(state.range(0));
    MillingHost host(
        {0, 0, 0}, {size, size, 40}, 0.5f, static_cast<VerifierUtil::WorkpieceRepresentations>(state.range(1)));
    host.engine->SetTool(MillingHost::MakeEndMill(8, 60), 0);
    if (state.range(2) == Pieces)
        host.engine->EnableIncrementalChunkDetection(misc::MakeAutoPointer<Watcher>());
    int move = 0;
    for ([[maybe_unused]] auto _ : state)
    {
        constexpr int kMovesPerRow = 30;
        const auto x = static_cast<float>(20 + 2 * (move % kMovesPerRow));
        const auto z = 40 - 0.01f * static_cast<float>(move / kMovesPerRow + 1);
        host.engine->Cut(MillingHost::At(x, 30, z), MillingHost::At(x + 2, 30, z));
        ++move;
        if (state.range(2) == Volume)
            benchmark::DoNotOptimize(host.engine->GetCurrentStockVolume());
    }
}
BENCHMARK(CutWatched)
    ->ArgsProduct({{100, 400},
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK}, {Pieces, Volume}})
    ->Unit(benchmark::kMicrosecond);
} // namespace
