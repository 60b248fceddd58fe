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

/// A tool turns a bar, 0.1 mm deeper in each pass, with or without a handler that waits for loose pieces. The first
/// argument tells the bar's radius: the handler's share doesn't grow with the bar's section, of which most stays.
void TurnWatched(benchmark::State& state)
{
    const auto radius = static_cast<float>(state.range(0));
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(100, radius, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    host.engine->SetTool(MillingHost::MakeEndMill(4, 60), 0);
    if (state.range(1))
        host.engine->EnableIncrementalChunkDetection(misc::MakeAutoPointer<Watcher>());
    const auto lying = MATH::Quaternion<float>::FromDirection({1, 0, 0});
    const auto cut = [&](int move)
    {
        constexpr int kMovesPerPass = 90;
        const auto z = static_cast<float>(5 + move % kMovesPerPass);
        const auto x = radius - 0.1f * static_cast<float>(move / kMovesPerPass + 1);
        host.engine->Cut({{x, 0, z}, lying}, {{x, 0, z + 1}, lying});
    };
    int move = 0;
    cut(move); // the first one measures the whole stock
    for ([[maybe_unused]] auto _ : state)
        cut(++move);
}
BENCHMARK(TurnWatched)->ArgsProduct({{50, 200}, {0, 1}})->Unit(benchmark::kMicrosecond);
} // namespace
