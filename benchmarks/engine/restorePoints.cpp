#include "benchmarks/Engines.h"
#include "tools/mills/qdEndMill.h"

/// A host that can take back every cut: 300 short ones, with a restore point before each. What a point costs follows
/// the cut, so neither the size of the stock nor the points before count.
namespace
{
using namespace benchmarks;

constexpr int kCuts = 300;
const Tool kMill = MakeMill<cadcam::qdEndMill>(10, 80, 40);

void Cut(benchmark::State& state, bool hasPoints)
{
    const auto side = static_cast<float>(state.range(0)); // in mm, with as many nails
    MeasureCuts(
        state,
        [side] {
            return MakeEngine(VerifierUtil::QDV_FM_DEXELBLOCK, 1, {side, side, 50}, kMill);
        },
        [hasPoints](qdvRecordedEngine& engine)
        {
            for (int i = 0; i < kCuts; ++i)
            {
                if (hasPoints)
                    engine.CreateRestorePoint();
                const float x = 10 + 0.25f * static_cast<float>(i);
                engine.Cut({{x, 50, 45}, {}}, {{x + 0.25f, 50, 45}, {}});
            }
        });
    state.SetItemsProcessed(state.iterations() * kCuts);
}
BENCHMARK_CAPTURE(Cut, alone, false)->Arg(250)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Cut, afterPoint, true)->Arg(250)->Arg(1000)->Unit(benchmark::kMillisecond);

/// A cut that is tried and taken back, with its tool handed in anew. What came before doesn't count: the argument tells
/// how many cuts with a tool and a restore point each.
void TakeBack(benchmark::State& state)
{
    const auto engine = MakeEngine(VerifierUtil::QDV_FM_DEXELBLOCK, 1, {50, 50, 50}, kMill);
    const auto createPointAndCut = [&]
    {
        const misc::qdstring point = engine->CreateRestorePoint();
        engine->SetTool(kMill, 0);
        engine->Cut({{20, 20, 45}, {}}, {{21, 20, 45}, {}});
        return point;
    };
    for (std::int64_t i = 0; i < state.range(0); ++i)
        createPointAndCut();
    for (auto _ : state)
    {
        const misc::qdstring point = createPointAndCut();
        engine->Restore(point);
        engine->RemoveRestorePoint(point);
    }
}
BENCHMARK(TakeBack)->Arg(1)->Arg(20001)->Unit(benchmark::kMicrosecond);
} // namespace
