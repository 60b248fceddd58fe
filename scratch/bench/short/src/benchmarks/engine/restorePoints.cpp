#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tools/mills/qdEndMill.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <benchmark/benchmark.h>

#include <memory>

/// A host that can take back every cut: 300 short ones, with a restore point before each. What a point costs follows
/// the cut, so neither the size of the stock nor the points before count.
namespace
{
using namespace Verifier;

constexpr int kCuts = 300;

misc::qdAutoPointer<const cadcam::qdTool> MakeMill()
{
    constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
    return misc::MakeAutoPointer<cadcam::qdEndMill>(
        10, cadcam::MakeCylinderHolder(50, 30, kMetric), 80, 40, cadcam::MakeCylinderArbor(10, 5, kMetric), kMetric);
}

void Cut(benchmark::State& state, bool hasPoints)
{
    const auto side = static_cast<float>(state.range(0)); // in mm, with as many nails
    for (auto _ : state)
    {
        state.PauseTiming();
        auto owner = std::make_unique<qdvRecordedEngine>();
        qdvRecordedEngine& engine = *owner;
        engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine.SetPrecision(1);
        engine.SetStockCube({0, 0, 0}, {side, side, 50}, {}, {});
        engine.SetTool(MakeMill(), 0);
        state.ResumeTiming();

        for (int i = 0; i < kCuts; ++i)
        {
            if (hasPoints)
                engine.CreateRestorePoint();
            const float x = 10 + 0.25f * static_cast<float>(i);
            engine.Cut({{x, 50, 45}, {}}, {{x + 0.25f, 50, 45}, {}});
        }
        state.PauseTiming();
        owner.reset();
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations() * kCuts);
}
BENCHMARK_CAPTURE(Cut, alone, false)->Arg(250)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Cut, afterPoint, true)->Arg(250)->Arg(1000)->Unit(benchmark::kMillisecond);

/// A cut that is tried and taken back, with its tool handed in anew. What came before doesn't count: the argument tells
/// how many cuts with a tool and a restore point each.
void TakeBack(benchmark::State& state)
{
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
    engine.SetPrecision(1);
    engine.SetStockCube({0, 0, 0}, {50, 50, 50}, {}, {});
    const auto createPointAndCut = [&, tool = MakeMill()]
    {
        const misc::qdstring point = engine.CreateRestorePoint();
        engine.SetTool(tool, 0);
        engine.Cut({{20, 20, 45}, {}}, {{21, 20, 45}, {}});
        return point;
    };
    for (std::int64_t i = 0; i < state.range(0); ++i)
        createPointAndCut();
    for (auto _ : state)
    {
        const misc::qdstring point = createPointAndCut();
        engine.Restore(point);
        engine.RemoveRestorePoint(point);
    }
}
BENCHMARK(TakeBack)->Arg(1)->Arg(20001)->Unit(benchmark::kMicrosecond);
} // namespace
