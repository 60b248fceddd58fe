#include "benchmarks/Engines.h"
#include "benchmarks/FinishingPath.h"
#include "tools/mills/qdSpherMill.h"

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
    const std::string fileName = std::filesystem::temp_directory_path() / "recordedCuts.zrb";
    const auto makeEngine = [&, mill = MakeMill<cadcam::qdSpherMill>(6, 40, 20)]
    {
        auto engine = MakeEngine(VerifierUtil::QDV_FM_FIELD, kSpacing, {100, 100, 30}, mill);
        engine->SetRecordFlushing(log == Log::Flushed);
        if (log != Log::None)
            engine->StartRecord(misc::qdstring(fileName));
        return engine;
    };
    MeasureCuts(state, makeEngine, // the stock that the log starts with takes longer to compress than the cuts
        [](qdvRecordedEngine& engine) {
            ForMoves([&](const Vector& from, const Vector& to) { engine.Cut({from, {}}, {to, {}}); });
        });
    std::filesystem::remove(fileName);
    state.SetItemsProcessed(state.iterations() * 20000);
}
BENCHMARK_CAPTURE(Cut, Unrecorded, Log::None)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Cut, Compressed, Log::Compressed)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Cut, Flushed, Log::Flushed)->Unit(benchmark::kMillisecond)->UseRealTime();
} // namespace
