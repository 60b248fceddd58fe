/*
 * Measures the finishing path at three levels: the whole engine, the bare intersector, and a plain
 * loop over an array of floats. The engine's variants differ in model, precision, tool,
 * orientation and division of the path, and all go through FinishWithEngine, which gets its moves
 * from ForMoves. It pauses the clock to build and destroy the engine and to work out the memory
 * used. The first benchmark argument is read there as the number of threads, so each variant has
 * to supply it.
 */
#include "benchmarks/FinishingPath.h"
#include "benchmarks/MakeBallMillMesh.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cmath>
#include <malloc.h>
#include <memory>
#include <vector>

/// A ball mill D6 finishes a waved surface of 100 x 100 mm in 20,000 moves on a grid of 0.1 mm. Beside the engine, and
/// the intersector that does its work, runs a plain loop that lowers one float per cell: what cuts are measured
/// against.
namespace
{
using namespace Verifier;
using namespace benchmarks;

using Tool = misc::qdAutoPointer<const cadcam::qdTool>;

constexpr auto kMetric = measures::qdMeasurable::Units::Metric;

Tool MakeBallMill(double diameter = 2 * kRadius)
{
    return misc::MakeAutoPointer<cadcam::qdSpherMill>(diameter, cadcam::MakeCylinderHolder(50, 30, kMetric), 40, 20,
        cadcam::MakeCylinderArbor(10, 5, kMetric), kMetric);
}

// What malloc has handed out and not got back, with the large blocks that it maps on their own.
// Unlike the resident set it falls when memory is freed, so differences between two calls make
// sense.
std::size_t GetUsedMemory()
{
    const auto memory = mallinfo2();
    return memory.uordblks + memory.hblkhd;
}

/// How often the whole path comes, each time a little deeper, and into how many moves each of its moves is divided.
struct Program
{
    std::int64_t rounds = 1;
    // Has to be at least 1; with 0 the path would have no moves.
    int steps = 1;
};

// Calls `cut` with both ends of each move, in the order of the path.
template <class Cut>
void ForMoves(const Program& program, const Cut& cut)
{
    // Each round lies 0.01 mm below the last, so that it still finds material to remove: round 3
    // runs 0.03 mm below the path.
    constexpr float kRoundDepth = 0.01f;
    for (std::int64_t round = 0; round < program.rounds; ++round)
        for (const auto& pass : GetPasses())
            for (std::size_t i = 1; i < pass.size(); ++i)
            {
                const Vector down{0, 0, -kRoundDepth * static_cast<float>(round)};
                const Vector step = (pass[i] - pass[i - 1]) * (1.0f / static_cast<float>(program.steps));
                Vector from = pass[i - 1] + down;
                for (int j = 1; j <= program.steps; ++j)
                {
                    // The last step takes the exact end instead of the sum, so that rounding
                    // errors don't add up and the next move starts where this one ended.
                    const Vector to = j == program.steps ? pass[i] + down : from + step;
                    cut(from, to);
                    from = to;
                }
            }
}

// The common body of the engine's benchmarks. Filling the buffer and simulating it are timed
// together.
void FinishWithEngine(benchmark::State& state, VerifierUtil::WorkpieceRepresentations model, float precision,
    const MATH::Quaternion<float>& orientation, const Tool& tool = MakeBallMill(), const Program& program = {})
{
    for (auto _ : state)
    {
        state.PauseTiming();
        auto owner = std::make_unique<qdvRecordedEngine>();
        qdvRecordedEngine& engine = *owner;
        VerifierUtil::qdvExperimentalSettings settings;
        // One thread means that the engine doesn't cut in parallel; other numbers leave that to
        // the engine and set no limit.
        settings.m_disableParallelCutting = state.range(0) == 1;
        engine.SetExperimentalSettings(settings);
        engine.ForceDataModel(model);
        engine.SetPrecision(precision);
        engine.SetStockCube({0, 0, 0}, {100, 100, 30}, {}, {});
        engine.SetTool(tool, 0);
        // Taken once stock and tool are there, so that the difference below is what the cuts add.
        const std::size_t memoryBefore = GetUsedMemory();
        state.ResumeTiming();

        ForMoves(program,
            [&](const Vector& from, const Vector& to) {
                engine.BufferedCut({from, orientation}, {to, orientation});
            });
        std::vector<VerifierUtil::VerificationResult> results;
        engine.SimulateBufferedCuts(results);
        benchmark::DoNotOptimize(results.data());

        state.PauseTiming();
        // There is one result for each move, which also holds for divided moves. The number is
        // kept, as the results go next.
        const std::size_t moves = results.size();
        // Frees the storage, which clear() would keep, so that it doesn't count as memory of the
        // moves.
        results = std::vector<VerifierUtil::VerificationResult>();
        // Null for a model without these boards, such as the height field. Boards are judged by
        // bytes per nail, the others by what each move leaves behind.
        if (auto* boards = engine.GetActiveWorkpiece().FindExtended())
        {
            std::size_t nails = 0;
            for (const qdvListSurface& board : boards->GetSurfaces())
                nails += board.GetNailCount();
            state.counters["bytes/nail"] = static_cast<double>(boards->GetMemorySize()) / nails;
        }
        else
            state.counters["bytes/move"] = static_cast<double>(GetUsedMemory() - memoryBefore) / moves;
        // Adds to the sum so far, as the call replaces the old number.
        state.SetItemsProcessed(state.items_processed() + moves);
        // Destroyed while the clock is still paused.
        owner.reset();
        state.ResumeTiming();
    }
}

// Processor time of the whole process shows the work done on all threads, while real time decides
// how long the benchmark runs.
void UseThreads(benchmark::internal::Benchmark* benchmark)
{
    benchmark->ArgName("threads")
        ->Arg(1)
        
        ->Unit(benchmark::kMillisecond)
        ->MeasureProcessCPUTime()
        ->UseRealTime();
}

void Engine(benchmark::State& state)
{
    FinishWithEngine(state, VerifierUtil::QDV_FM_FIELD, kSpacing, {});
}
BENCHMARK(Engine)->Apply(UseThreads);

/// A million moves take fifty times as long as 20,000, and each keeps the same memory.
void LongProgram(benchmark::State& state)
{
    // The rounds are the second argument, after the threads, so the order in ArgsProduct below
    // matters.
    FinishWithEngine(state, VerifierUtil::QDV_FM_FIELD, kSpacing, {}, MakeBallMill(), {.rounds = state.range(1)});
}
BENCHMARK(LongProgram)
    ->ArgNames({"threads", "rounds"})
    ->ArgsProduct({{1}, {1, 4}})
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime();

/// Moves of 0.1 mm, as curved surfaces have them: what a move costs beside its nails.
void ShortMoves(benchmark::State& state)
{
    // Ten steps turn a move of 1 mm along x into ten of 0.1 mm.
    FinishWithEngine(state, VerifierUtil::QDV_FM_FIELD, kSpacing, {}, MakeBallMill(), {.steps = 10});
}
BENCHMARK(ShortMoves)->Apply(UseThreads);

/// The height field with as many nails as one of the three boards below, which are three fields.
void CoarseField(benchmark::State& state)
{
    // Twice the spacing leaves about a quarter of the nails: 501 x 501 instead of 1001 x 1001.
    FinishWithEngine(state, VerifierUtil::QDV_FM_FIELD, 2 * kSpacing, {});
}
BENCHMARK(CoarseField)->Apply(UseThreads);

/// Nails in three directions, 0.2 mm apart.
void ThreeBoards(benchmark::State& state)
{
    FinishWithEngine(state, VerifierUtil::QDV_FM_DEXELBLOCK, 2 * kSpacing, {});
}
BENCHMARK(ThreeBoards)->Apply(UseThreads);

/// The same with the tool 15 degrees off.
void ThreeBoardsLeaning(benchmark::State& state)
{
    // A quaternion holds half the angle: 0.9914449 and 0.1305262 are the cosine and sine of 7.5
    // degrees, here about y.
    FinishWithEngine(state, VerifierUtil::QDV_FM_DEXELBLOCK, 2 * kSpacing, {0.9914449f, 0, 0.1305262f, 0});
}
BENCHMARK(ThreeBoardsLeaning)->Apply(UseThreads);

/// A thin mill leaves ribs between its passes, so that nails across them have hundreds of points.
void ThreeBoardsWithRibs(benchmark::State& state)
{
    // Passes lie 0.5 mm apart, so a mill of 0.4 mm leaves a rib of 0.1 mm between two of them.
    constexpr double kDiameter = 0.4;
    FinishWithEngine(state, VerifierUtil::QDV_FM_DEXELBLOCK, 2 * kSpacing, {}, MakeBallMill(kDiameter));
}
BENCHMARK(ThreeBoardsWithRibs)->Apply(UseThreads);

/// A mesh instead of the ball mill.
void EngineWithMesh(benchmark::State& state)
{
    // The same radius as the ball mill, with 64 sides and thus 2048 triangles, so that the results
    // can be compared with Engine.
    FinishWithEngine(state, VerifierUtil::QDV_FM_FIELD, kSpacing, {}, MakeBallMillMesh(kRadius, 64));
}
BENCHMARK(EngineWithMesh)->Apply(UseThreads);

void ThreeBoardsWithMesh(benchmark::State& state)
{
    FinishWithEngine(state, VerifierUtil::QDV_FM_DEXELBLOCK, 2 * kSpacing, {}, MakeBallMillMesh(kRadius, 64));
}
BENCHMARK(ThreeBoardsWithMesh)->Apply(UseThreads);

void Intersector(benchmark::State& state)
{
    for (auto _ : state)
    {
        state.PauseTiming();
        // Finish lowers the plate, so each iteration needs a new one.
        const auto board = MakePlate();
        state.ResumeTiming();

        Finish(*board);
        benchmark::DoNotOptimize(board->GetHeights().data());
    }
    state.SetItemsProcessed(state.iterations() * 20000);
}
BENCHMARK(Intersector)->Unit(benchmark::kMillisecond);

// Lowers each cell near a move to the underside of the ball that passes over it. Both ends are
// positions of the tip, and they must differ in x or y, as the length in plan is a divisor.
void LowerOver(std::vector<float>& heights, const Vector& from, const Vector& to)
{
    const float dx = to.x - from.x;
    const float dy = to.y - from.y;
    const float dz = to.z - from.z;
    const float length = std::sqrt(dx * dx + dy * dy);
    const float slope = dz / length;
    const float root = std::sqrt(1 + slope * slope);
    // Clamped to the grid, since the mill reaches beyond the plate's edges: x = -3 gives cell 0.
    const auto cell = [](float x) { return std::clamp(static_cast<int>(x / kSpacing), 0, kCells - 1); };
    const int lastI = cell(std::max(from.x, to.x) + kRadius);
    const int lastJ = cell(std::max(from.y, to.y) + kRadius);
    for (int j = cell(std::min(from.y, to.y) - kRadius); j <= lastJ; ++j)
        for (int i = cell(std::min(from.x, to.x) - kRadius); i <= lastI; ++i)
        {
            const float x = i * kSpacing - from.x;
            const float y = j * kSpacing - from.y;
            const float side = (y * dx - x * dy) / length;
            // Cut upright along the move, at this distance beside it, the ball is a circle, and
            // this is its radius squared. Below zero the cell is out of reach.
            const float square = kRadius * kRadius - side * side;
            if (square < 0)
                continue;
            const float along = (x * dx + y * dy) / length;
            // Where along the move the ball lies lowest over the cell. On a level move that is
            // right above it; with slope 0.75 and a square of 9 it is 0.6 * 3 = 1.8 mm before it.
            // Clamping to the ends is right because the height over the cell has a single minimum
            // along the move.
            const float center = std::clamp(along - slope / root * std::sqrt(square), 0.0f, length);
            const float drop = square - (along - center) * (along - center);
            // Happens past the ends of the move, where the clamped ball doesn't reach the cell.
            if (drop < 0)
                continue;
            float& height = heights[j * kCells + i];
            // The tip's height plus the radius is the ball's centre, and the root leads down to
            // its surface. Right below the centre of a level move the root is 3, which leaves the
            // height of the tip. The minimum keeps what earlier moves cut deeper.
            height = std::min(height, from.z + slope * center + kRadius - std::sqrt(drop));
        }
}

void PlainLoop(benchmark::State& state)
{
    for (auto _ : state)
    {
        std::vector<float> heights(kCells * kCells, 30.0f);
        for (const auto& pass : GetPasses())
            for (std::size_t i = 1; i < pass.size(); ++i)
                LowerOver(heights, pass[i - 1], pass[i]);
        // Nobody reads the heights, so without this the compiler could drop the loop.
        benchmark::DoNotOptimize(heights.data());
    }
    state.SetItemsProcessed(state.iterations() * 20000);
}
BENCHMARK(PlainLoop)->Unit(benchmark::kMillisecond);
} // namespace
