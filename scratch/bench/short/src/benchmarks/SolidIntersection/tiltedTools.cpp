/*
 * Compares the intersectors for one-sided and two-sided nails on the same zigzag path, each with
 * an upright ball mill and a leaning flat one. Field, Board and BoardAlongX make a full plate
 * while the clock is paused, then time the construction of an intersector and the run of Finish.
 * Finish knows nothing of the nails' direction: its caller passes a function that brings each
 * trace into the board's frame, and the height where the material ends in that frame. CountNails
 * adds the same nominal rate to all of them, so that the results can be compared.
 */
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorOneSide.h"
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorTwoSides.h"
#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <functional>
#include <numbers>

/// Mills of diameter 6 finish a waved surface of 100 x 100 mm in 20,000 moves of 1 mm, on a grid of 0.1 mm: a ball mill
/// and a flat one that leans. The nails are those that an upright mill covers on each move.
namespace
{
using namespace Verifier;
using Vector = cadcam::qdTPoint3d<float>;

constexpr float kRadius = 3;
constexpr float kHeight = 30;
const VerifierUtil::qdFieldCoordinateScaling kAxis{1001, 0.1f, 100, 0};

SI::qdvConvexSolid MakeBallMill()
{
    return {{{0, 0}, {kRadius, kRadius}, {kRadius, 30}}, {{-1, 0, kRadius, 0, kRadius}, {0, 0}}};
}

// The outline starts at the full radius instead of on the axis, which makes the bottom flat.
SI::qdvConvexSolid MakeEndMill()
{
    return {{{kRadius, 0}, {kRadius, 30}}, {{0, 0}}};
}

const Vector kUpright{0, 0, 1};
// About 19.8 degrees off the vertical: the tangent is the root of 0.2² + 0.3², 0.36.
const Vector kLeaning = cadcam::Normalized(Vector{0.2f, 0.3f, 1});

/// `toBoard` brings a trace into the frame of the nails.
template <class ToBoard>
void Finish(qdvSolidIntersectorBase& intersector, const Vector& axis, float top, const ToBoard& toBoard)
{
    IntersectorCallContext context{{}, false, qdvNailCallbackCaller({}, NailDirection(2, 0))};
    // Measured along the nails: 30 where they stand upright, but 100 where they lie along x.
    context.material.max.z = top;
    std::int32_t move = 0;
    for (int pass = 0; pass < 20; ++pass)
    {
        // Gives the tip's position. Odd passes run backwards, and passes lie 0.5 mm apart.
        const auto getPoint = [pass](int i)
        {
            const float x = static_cast<float>(pass % 2 ? 100 - i : i);
            const float y = 0.25f + pass / 2.0f;
            return Vector{x, y, 20 + 3 * std::sin(x / 10) * std::cos(y / 10)};
        };
        for (int i = 1; i <= 100; ++i)
            intersector.Intersect(
                toBoard(qdvRevolvedLinearToolTrace(getPoint(i - 1), axis, getPoint(i), axis)), {move++}, context);
    }
    intersector.Flush();
}

void CountNails(benchmark::State& state)
{
    // A move of 1 mm covers the mill's circle and a strip as wide as its diameter: 28.27 + 6 =
    // 34.27 mm², or about 3427 nails at 0.01 mm² each. The lean of the flat mill isn't taken into
    // account.
    constexpr double kNails = (std::numbers::pi * kRadius * kRadius + 2 * kRadius) / 0.01;
    state.counters["nails"] = benchmark::Counter(20000 * kNails, benchmark::Counter::kIsIterationInvariantRate);
}

void Field(benchmark::State& state, const SI::qdvConvexSolid& solid, const Vector& axis)
{
    for (auto _ : state)
    {
        state.PauseTiming();
        // Finish cuts into the board, so each iteration needs a full one.
        qdvHeightField2d board;
        board.Initialize(kAxis, kAxis, 0, kHeight);
        board.SetAllHeights(kHeight);
        state.ResumeTiming();
        qdvSolidIntersectorOneSide intersector(board, {}, solid);
        // The nails stand along z as the path does, so traces pass unchanged. std::identity
        // returns a reference to the temporary trace, which lives until Intersect returns.
        Finish(intersector, axis, kHeight, std::identity());
    }
    CountNails(state);
}
BENCHMARK_CAPTURE(Field, ballMill, MakeBallMill(), kUpright)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Field, leaningEndMill, MakeEndMill(), kLeaning)->Unit(benchmark::kMillisecond);

void Board(benchmark::State& state, const SI::qdvConvexSolid& solid, const Vector& axis)
{
    for (auto _ : state)
    {
        state.PauseTiming();
        // The 2 makes nails along z, over a grid in x and y.
        qdvListSurface board(2);
        board.Initialize(kAxis, kAxis, 0, kHeight);
        board.FillBox({{0, 0, 0}, {100, 100, kHeight}});
        state.ResumeTiming();
        qdvSolidIntersectorTwoSides intersector(board, {}, solid);
        Finish(intersector, axis, kHeight, std::identity());
    }
    CountNails(state);
}
BENCHMARK_CAPTURE(Board, ballMill, MakeBallMill(), kUpright)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Board, leaningEndMill, MakeEndMill(), kLeaning)->Unit(benchmark::kMillisecond);

/// Nails along the way of the mill.
void BoardAlongX(benchmark::State& state, const SI::qdvConvexSolid& solid, const Vector& axis)
{
    // Across the height: 301 nails, 0.1 mm apart, span 30 mm.
    const VerifierUtil::qdFieldCoordinateScaling heightAxis{301, 0.1f, kHeight, 0};
    for (auto _ : state)
    {
        state.PauseTiming();
        qdvListSurface board(0);
        // With nails along x the grid lies in y and z, and the range from 0 to 100 is the plate's
        // length. The axes have to be given in that order.
        board.Initialize(kAxis, heightAxis, 0, 100);
        board.FillBox({{0, 0, 0}, {100, kHeight, 100}});
        state.ResumeTiming();
        qdvSolidIntersectorTwoSides intersector(board, {}, solid);
        // The path is given in the stock's frame, so each trace has to be turned into the board's
        // before it meets the nails.
        Finish(intersector, axis, 100, [&](const qdvRevolvedLinearToolTrace& trace) { return board.ToBoard(trace); });
    }
    CountNails(state);
}
BENCHMARK_CAPTURE(BoardAlongX, ballMill, MakeBallMill(), kUpright)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(BoardAlongX, leaningEndMill, MakeEndMill(), kLeaning)->Unit(benchmark::kMillisecond);
} // namespace
