#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/interface/qdPolyLine3dTreeNode.h"
#include "tools/mills/qdEndMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <benchmark/benchmark.h>

/// What hosts ask about the stock for each pocket of a part. The argument is the side of a plate in mm: an answer
/// mustn't take longer when the plate is larger.
namespace
{
using namespace Verifier;
using Point = cadcam::qdTPoint3d<float>;

std::unique_ptr<qdvRecordedEngine> MakePlate(benchmark::State& state)
{
    auto engine = std::make_unique<qdvRecordedEngine>();
    engine->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
    engine->SetPrecision(0.5f);
    const auto side = static_cast<float>(state.range(0));
    engine->SetStockCube({0, 0, 0}, {side, side, 20}, {}, {});
    return engine;
}

void GetHeightInPocket(benchmark::State& state)
{
    const auto engine = MakePlate(state);
    const VerifierUtil::qdPolyLine3dTreeNode pocket{
        cadcam::qd3dPolyLine<float>({Point{12, 28, 0}, {18, 28, 0}, {18, 32, 0}, {12, 32, 0}, {12, 28, 0}}), {}};
    Point place;
    for (auto _ : state)
        benchmark::DoNotOptimize(engine->GetRemainingStockHeight({0, 0, 1}, 0, {pocket}, place));
}
BENCHMARK(GetHeightInPocket)->Arg(100)->Arg(400)->Unit(benchmark::kMillisecond);

void GetSection(benchmark::State& state)
{
    const auto engine = MakePlate(state);
    for (auto _ : state)
        benchmark::DoNotOptimize(engine->GetIntersectionPlanesStock({1, 0, 0}, {50}));
}
BENCHMARK(GetSection)->Arg(100)->Arg(400)->Unit(benchmark::kMillisecond);

/// Of a corner that is cut off, in a part that is refined.
void GetMeshOfChunk(benchmark::State& state)
{
    const auto engine = MakePlate(state);
    constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
    engine->SetTool(misc::MakeAutoPointer<cadcam::qdEndMill>(4, cadcam::MakeCylinderHolder(50, 30, kMetric), 40, 30,
                        cadcam::MakeCylinderArbor(4, 5, kMetric), kMetric),
        0);
    engine->Cut({{16, -5, -1}, {}}, {{16, 16, -1}, {}});
    engine->Cut({{16, 16, -1}, {}}, {{-5, 16, -1}, {}});
    engine->MarkChunks();
    
    for (auto _ : state)
        benchmark::DoNotOptimize(engine->GetChunkMesh(2, nullptr, 0));
}
BENCHMARK(GetMeshOfChunk)->Arg(100)->Arg(400)->Unit(benchmark::kMillisecond);
} // namespace
