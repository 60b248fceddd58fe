/*
 * Runs the shared finishing path through a recording engine in three ways: without a log, with
 * one, and with one that is flushed. Each iteration builds a new engine while the clock is paused,
 * times the cuts alone, and pauses again to tear the engine down. The difference between the three
 * results is thus what recording adds to the cuts.
 */
#include "benchmarks/FinishingPath.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <benchmark/benchmark.h>

#include <filesystem>

/// What it costs a host to have its cuts recorded: the finishing path, one cut after the other.
namespace
{
using namespace benchmarks;

enum class Log
{
    None,
    Compressed,
    Flushed
};

void Cut(benchmark::State& state, Log log)
{
    constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
    const auto mill = misc::MakeAutoPointer<cadcam::qdSpherMill>(
        6, cadcam::MakeCylinderHolder(50, 30, kMetric), 40, 20, cadcam::MakeCylinderArbor(10, 5, kMetric), kMetric);
    const std::string fileName = std::filesystem::temp_directory_path() / "recordedCuts.zrb";
    for (auto _ : state)
    {
        state.PauseTiming();
        // On the heap, so that its destruction can be placed in the paused part below.
        auto host = std::make_unique<Verifier::qdvRecordedEngine>();
        Verifier::qdvRecordedEngine& engine = *host;
        engine.SetPrecision(kSpacing);
        engine.SetStockCube({0, 0, 0}, {100, 100, 30}, {}, {});
        engine.SetTool(mill, 0);
        engine.SetRecordFlushing(log == Log::Flushed);
        if (log != Log::None)
            engine.StartRecord(misc::qdstring(fileName));
        state.ResumeTiming();

        // Starts at 1, as a cut joins a point to the one before it. Passes aren't linked to each
        // other: 101 points give 100 cuts.
        for (const auto& pass : GetPasses())
            for (std::size_t i = 1; i < pass.size(); ++i)
                engine.Cut({pass[i - 1], {}}, {pass[i], {}});
        state.PauseTiming();
        host.reset(); // waits for the stock that the log starts with, which takes longer to compress than the cuts
        state.ResumeTiming();
    }
    // Also runs for Log::None, which writes nothing; removing a file that doesn't exist is no
    // error.
    std::filesystem::remove(fileName);
    state.SetItemsProcessed(state.iterations() * 20000);
}
BENCHMARK_CAPTURE(Cut, Unrecorded, Log::None)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Cut, Compressed, Log::Compressed)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Cut, Flushed, Log::Flushed)->Unit(benchmark::kMillisecond)->UseRealTime();
} // namespace
