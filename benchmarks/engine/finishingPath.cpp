/*
 * Times one finishing job at three levels: the recorded engine, the height field with Finish, and
 * a bare array with LowerOver. FinishWithEngine serves the three engine benchmarks, which differ
 * in model, precision and orientation, and hands back the memory per nail for their counter. All
 * report moves as items, so their rates can be compared directly.
 */
#include "benchmarks/FinishingPath.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cmath>
#include <vector>

/// A ball mill D6 finishes a waved surface of 100 x 100 mm in 20,000 moves on a grid of 0.1 mm. Beside the engine, and
/// the intersector that does its work, runs a plain loop that lowers one float per cell: what cuts are measured
/// against.
namespace
{
using namespace Verifier;
using namespace benchmarks;

/// Returns the bytes that a nail takes in the end.
double FinishWithEngine(benchmark::State& state, VerifierUtil::WorkpieceRepresentations model, float precision,
    const MATH::Quaternion<float>& orientation)
{
    // This stands for the plain height field. Only if the active workpiece turns out to be a
    // qdvExtFieldWorkpiece is it replaced, by its memory divided by the nails of all its surfaces.
    double bytesPerNail = qdvHeightField2d::GetBytesPerNail();
    constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
    const auto holder = cadcam::MakeCylinderHolder(50, 30, kMetric);
    const auto arbor = cadcam::MakeCylinderArbor(10, 5, kMetric);
    for (auto _ : state)
    {
        state.PauseTiming();
        qdvRecordedEngine engine;
        VerifierUtil::qdvExperimentalSettings settings;
        // Argument 1 turns parallel cutting off; any other value, such as 4, leaves it on.
        settings.m_disableParallelCutting = state.range(0) == 1;
        engine.SetExperimentalSettings(settings);
        engine.ForceDataModel(model);
        engine.SetPrecision(precision);
        engine.SetStockCube({0, 0, 0}, {100, 100, 30}, {}, {});
        engine.SetTool(misc::MakeAutoPointer<cadcam::qdSpherMill>(6, holder, 40, 20, arbor, kMetric), 0);
        state.ResumeTiming();

        // Filling the buffer is measured together with the simulation. A pass of n points gives n
        // - 1 moves, and the end of one pass isn't joined to the start of the next.
        for (const auto& pass : GetPasses())
            for (std::size_t i = 1; i < pass.size(); ++i)
                engine.BufferedCut({pass[i - 1], orientation}, {pass[i], orientation});
        std::vector<VerifierUtil::VerificationResult> results;
        engine.SimulateBufferedCuts(results);
        benchmark::DoNotOptimize(results.data());
        state.PauseTiming(); // the engine goes
        if (auto* boards = dynamic_cast<qdvExtFieldWorkpiece*>(&engine.GetActiveWorkpiece()))
        {
            std::size_t nails = 0;
            for (const qdvListSurface& board : boards->GetSurfaces())
                nails += board.GetNailCount();
            bytesPerNail = static_cast<double>(boards->GetMemorySize()) / nails;
        }
        state.ResumeTiming();
    }
    // The number of moves is written out here and in the other benchmarks, so it must follow any
    // change of the path.
    state.SetItemsProcessed(state.iterations() * 20000);
    return bytesPerNail;
}

void UseThreads(benchmark::internal::Benchmark* benchmark)
{
    // Real time counts, as the CPU time of the main thread alone would leave out the work of other
    // threads.
    benchmark->ArgName("threads")->Arg(1)->Arg(4)->Unit(benchmark::kMillisecond)->UseRealTime();
}

void Engine(benchmark::State& state)
{
    state.counters["bytes/nail"] = FinishWithEngine(state, VerifierUtil::QDV_FM_FIELD, kSpacing, {});
}
BENCHMARK(Engine)->Apply(UseThreads);

/// Nails in three directions, 0.2 mm apart.
void ThreeBoards(benchmark::State& state)
{
    state.counters["bytes/nail"] = FinishWithEngine(state, VerifierUtil::QDV_FM_DEXELBLOCK, 2 * kSpacing, {});
}
BENCHMARK(ThreeBoards)->Apply(UseThreads);

/// The same with the tool 15 degrees off.
void ThreeBoardsLeaning(benchmark::State& state)
{
    // A quaternion holds half the angle: 0.9914449 and 0.1305262 are the cosine and sine of 7.5
    // degrees, here about the y axis.
    state.counters["bytes/nail"] =
        FinishWithEngine(state, VerifierUtil::QDV_FM_DEXELBLOCK, 2 * kSpacing, {0.9914449f, 0, 0.1305262f, 0});
}
BENCHMARK(ThreeBoardsLeaning)->Apply(UseThreads);

void Intersector(benchmark::State& state)
{
    for (auto _ : state)
    {
        state.PauseTiming();
        // Cutting lowers the field, so each iteration needs a fresh plate, made while the clock
        // stands.
        qdvHeightField2d field = MakePlate();
        state.ResumeTiming();

        Finish(field);
        benchmark::DoNotOptimize(field.GetHeights().data());
    }
    state.SetItemsProcessed(state.iterations() * 20000);
}
BENCHMARK(Intersector)->Unit(benchmark::kMillisecond);

// Lowers each cell to the lowest point that the ball reaches above it during a straight move of
// its tip. The move must have a horizontal part, because its length is a divisor.
void LowerOver(std::vector<float>& heights, const Vector& from, const Vector& to)
{
    const float dx = to.x - from.x;
    const float dy = to.y - from.y;
    const float dz = to.z - from.z;
    const float length = std::sqrt(dx * dx + dy * dy);
    const float slope = dz / length;
    const float root = std::sqrt(1 + slope * slope);
    // Clamping keeps the indices inside the array when the ball reaches over the plate's edge;
    // cells that it doesn't touch are sorted out below.
    const auto cell = [](float x) { return std::clamp(static_cast<int>(x / kSpacing), 0, kCells - 1); };
    const int lastI = cell(std::max(from.x, to.x) + kRadius);
    const int lastJ = cell(std::max(from.y, to.y) + kRadius);
    for (int j = cell(std::min(from.y, to.y) - kRadius); j <= lastJ; ++j)
        for (int i = cell(std::min(from.x, to.x) - kRadius); i <= lastI; ++i)
        {
            const float x = i * kSpacing - from.x;
            const float y = j * kSpacing - from.y;
            const float side = (y * dx - x * dy) / length;
            const float square = kRadius * kRadius - side * side;
            // The cell lies farther from the line of the move than the radius.
            if (square < 0)
                continue;
            const float along = (x * dx + y * dy) / length;
            // The ball is lowest over the cell not when its center passes it but a little before
            // on a rising move, and after on a falling one. With slope 0.75, root is 1.25; a
            // square of 9 then gives 0.6 * 3 = 1.8 before. Clamping holds the center between the
            // ends of the move.
            const float center = std::clamp(along - slope / root * std::sqrt(square), 0.0f, length);
            const float drop = square - (along - center) * (along - center);
            // Happens only where the center was clamped: the cell lies beyond the round end of the
            // move.
            if (drop < 0)
                continue;
            float& height = heights[j * kCells + i];
            // Taking the minimum means that a cell never rises, and that the order of the moves
            // doesn't matter.
            height = std::min(height, from.z + slope * center + kRadius - std::sqrt(drop));
        }
}

void PlainLoop(benchmark::State& state)
{
    for (auto _ : state)
    {
        // Starts at 30, the top of the engine's stock. Unlike the plate of Intersector, this array
        // is made within the measured time.
        std::vector<float> heights(kCells * kCells, 30.0f);
        for (const auto& pass : GetPasses())
            for (std::size_t i = 1; i < pass.size(); ++i)
                LowerOver(heights, pass[i - 1], pass[i]);
        benchmark::DoNotOptimize(heights.data());
    }
    state.SetItemsProcessed(state.iterations() * 20000);
}
BENCHMARK(PlainLoop)->Unit(benchmark::kMillisecond);
} // namespace
