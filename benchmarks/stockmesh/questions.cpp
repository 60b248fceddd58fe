#include "benchmarks/Engines.h"
#include "qdVerifierUtil/src/interface/qdPolyLine3dTreeNode.h"
#include "tools/mills/qdEndMill.h"

/// What hosts ask about the stock for each pocket of a part. The argument is the side of a plate in mm: an answer
/// mustn't take longer when the plate is larger.
namespace
{
using namespace benchmarks;
using Point = cadcam::qdTPoint3d<float>;

std::unique_ptr<qdvRecordedEngine> MakePlate(benchmark::State& state)
{
    const auto side = static_cast<float>(state.range(0));
    return MakeEngine(VerifierUtil::QDV_FM_DEXELBLOCK, 0.5f, {side, side, 20}, MakeMill<cadcam::qdEndMill>(4, 40, 30));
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

/// Of a bar that spins. The argument is its length.
void GetSectionOfBar(benchmark::State& state)
{
    const auto engine = MakePlate(state);
    engine->SetStockCylinder(static_cast<float>(state.range(0)), 20, {0, 0, 0}, {0, 0, 1}, {}, {});
    engine->SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
    engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    for (auto _ : state)
        benchmark::DoNotOptimize(engine->GetIntersectionPlanesStock({0, 0, 1}, {50}));
}
BENCHMARK(GetSectionOfBar)->Arg(100)->Arg(1600)->Unit(benchmark::kMillisecond);

/// Of a corner that is cut off, in a part that is refined.
void GetMeshOfChunk(benchmark::State& state)
{
    const auto engine = MakePlate(state);
    engine->Cut({{16, -5, -1}, {}}, {{16, 16, -1}, {}});
    engine->Cut({{16, 16, -1}, {}}, {{-5, 16, -1}, {}});
    engine->MarkChunks();
    engine->Refine({{{0, 0, 0}, {30, 30, 20}, 2, 0}});
    for (auto _ : state)
        benchmark::DoNotOptimize(engine->GetChunkMesh(2, nullptr, 0));
}
BENCHMARK(GetMeshOfChunk)->Arg(100)->Arg(400)->Unit(benchmark::kMillisecond);
} // namespace
