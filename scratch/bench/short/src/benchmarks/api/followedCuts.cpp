/*
 * Measures what cuts cost under different demands of the host. CutFollowed starts each iteration
 * with a new stock, switches on at most one wish, and times a whole path through the buffer.
 * CutWhileRefining keeps one stock for all iterations and times single direct cuts, with or
 * without refinement in the background. Both take their variants from the benchmark's integer
 * arguments.
 */
#include "api/qdVerifier.h"
#include "tests/api/MillingHost.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <cmath>
#include <span>
#include <thread>

/// A ball mill D6 finishes a waved surface in 1,000 moves while the host wants to know more, or less: what the second
/// argument tells. The first one is the model.
namespace
{
enum Wish
{
    Nothing,
    Volumes,
    Engagement,
    Nails,
    NoHistory
};

// Does nothing with the nails, so that their delivery is what is measured.
struct NailReceiver : VerifierUtil::qdRawNailAccess::Callback
{
    void ReceiveNails(std::span<const VerifierUtil::qdRawNailAccess::Nail>) override {}
};

void CutFollowed(benchmark::State& state)
{
    const auto model = static_cast<VerifierUtil::WorkpieceRepresentations>(state.range(0));
    const MillingHost::Tool mill = MillingHost::MakeBallMill(6);
    for ([[maybe_unused]] auto _ : state)
    {
        state.PauseTiming();
        const MillingHost host({0, 0, 0}, {60, 20, 30}, 0.1f, model);
        qdKinetraVerifier& engine = *host.engine;
        engine.EnableVolumeTracking(state.range(1) == Volumes);
        engine.EnableEngagementTracking(state.range(1) == Engagement);
        // The engine gets its address, so it has to live until the cuts are done.
        NailReceiver nails;
        if (state.range(1) == Nails)
            engine.GetExperimentalMethods().SetNailCallback(&nails, &nails, &nails, 1000);
        engine.SetNoCutHistory(state.range(1) == NoHistory);
        engine.SetTool(mill, 0);
        state.ResumeTiming();
        // Moves of 0.5 mm to and fro between x = 5 and 55, with 0.5 mm between passes: pass 1
        // starts at x = 55.
        const auto at = [](int pass, int i)
        {
            const float x = 5 + 0.5f * static_cast<float>(pass % 2 ? 100 - i : i);
            const float y = 5 + 0.5f * static_cast<float>(pass);
            return MillingHost::At(x, y, 20 + 3 * std::sin(x / 10) * std::cos(y / 10));
        };
        for (int pass = 0; pass < 10; ++pass)
            for (int i = 0; i < 100; ++i)
                engine.BufferedCut(at(pass, i), at(pass, i + 1));
        std::vector<VerifierUtil::VerificationResult> results;
        // Belongs to the measured time, as the calls above only fill the buffer.
        engine.SimulateBufferedCuts(results);
    }
}
// Three models and five wishes make 15 variants; Nothing is the one to compare the others with.
BENCHMARK(CutFollowed)
    ->ArgsProduct({{VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK},
        {Nothing, Volumes, Engagement, Nails, NoHistory}})
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);

/// Move by move, while parts of the stock are refined in the background if the argument says so.
void CutWhileRefining(benchmark::State& state)
{
    const MillingHost host({0, 0, 0}, {200, 200, 30}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 60), 0);
    if (state.range(0) != 0)
        host.engine->StartAutoRefine(0, {});
    int move = 0;
    for ([[maybe_unused]] auto _ : state)
    {
        state.PauseTiming();
        std::this_thread::sleep_for(std::chrono::milliseconds(70)); // after which the refinement begins
        state.ResumeTiming();
        // Each cut goes on where the last one ended. With 40 iterations x runs from 20 to 100, so
        // the remainder never wraps and no stretch is cut twice.
        const auto x = static_cast<float>(20 + 2 * (move++ % 80));
        host.engine->Cut(MillingHost::At(x, 50, 25), MillingHost::At(x + 2, 50, 25));
    }
}
// The number of iterations is fixed because the library would otherwise repeat such short cuts
// until enough time is measured, with a pause of 70 ms before each.
BENCHMARK(CutWhileRefining)->Arg(0)->Arg(1)->Iterations(40)->UseRealTime()->Unit(benchmark::kMillisecond);
} // namespace
