#include "api/qdVerifier.h"
#include "qdVerifierUtil/src/interface/qdvIndexedAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <optional>
#include <vector>

namespace
{
class Renderer : public VerifierUtil::qdvIndexedAbstractRenderer
{
public:
    void DeleteGroup(std::uint32_t) override {}
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLineVertex*, std::size_t, bool, const std::uint32_t*,
        std::size_t) override
    {
    }
};

/// A host draws after every move of 2 mm in a milled plate. The time of a picture doesn't grow with the stock, whose
/// sides the first argument tells; the second one tells the model.
void DrawAfterEveryMove(benchmark::State& state)
{
    const auto size = static_cast<float>(state.range(0));
    MillingHost host(
        {0, 0, 0}, {size, size, 40}, 0.5f, static_cast<VerifierUtil::WorkpieceRepresentations>(state.range(1)));
    host.engine->SetTool(MillingHost::MakeEndMill(8, 60), 0);
    for (float y = 8; y < size; y += 12)
        host.engine->Cut(MillingHost::At(-5, y, 20), MillingHost::At(size + 5, y + 3, 20));
    Renderer renderer;
    host.engine->Render(&renderer);
    int move = 0;
    for ([[maybe_unused]] auto _ : state)
    {
        constexpr int kMovesPerRow = 30;
        const auto x = static_cast<float>(20 + 2 * (move % kMovesPerRow));
        const auto z = 19 - 0.01f * static_cast<float>(move / kMovesPerRow);
        host.engine->Cut(MillingHost::At(x, 30, z), MillingHost::At(x + 2, 30, z));
        host.engine->Render(&renderer);
        ++move;
    }
}
BENCHMARK(DrawAfterEveryMove)
    ->Iterations(60) // so that all builds draw after the same moves
    ->ArgsProduct(
        {{100, 200, 400}, {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK}})
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

/// A host draws for the first time after so many short moves of a ball mill, which go over the plate again and again,
/// always a little deeper. The time hardly grows with their number, as the surface is equally large.
void DrawAfterManyMoves(benchmark::State& state)
{
    constexpr int kInRow = 60;
    constexpr int kRows = 100;
    for ([[maybe_unused]] auto _ : state)
    {
        state.PauseTiming();
        std::optional<MillingHost> host;
        host.emplace(MillingHost::Point{}, MillingHost::Point{60, 60, 20}, 0.5f, VerifierUtil::QDV_FM_FIELD);
        host->engine->SetTool(MillingHost::MakeBallMill(6), 0);
        const auto at = [](int move)
        {
            const int row = move / kInRow;
            const auto x = static_cast<float>(row % 2 ? kInRow - move % kInRow : move % kInRow);
            const auto depth = static_cast<float>(row / kRows);
            return MillingHost::At(
                x, 0.6f * static_cast<float>(row % kRows), 19 - 0.02f * depth - 0.2f * std::sin(x / 5));
        };
        for (int move = 0; move < state.range(0); ++move)
            host->engine->BufferedCut(at(move), at(move + 1));
        std::vector<VerifierUtil::VerificationResult> results;
        host->engine->SimulateBufferedCuts(results);
        Renderer renderer;
        state.ResumeTiming();
        host->engine->Render(&renderer);
        state.PauseTiming();
        host.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(DrawAfterManyMoves)
    ->Arg(12000)
    ->Arg(600000)
    ->Iterations(3)
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);

/// A host draws a relief for the first time that a ball mill has finished in narrow rows of short moves. The argument
/// tells how many nail distances wide the mill is. Small ones must not take many times as long.
void DrawNarrowRows(benchmark::State& state)
{
    constexpr float kSize = 60;
    const auto at = [](float x, float y) { return MillingHost::At(x, y, 18 - std::sin(x / 7) * std::cos(y / 9)); };
    for ([[maybe_unused]] auto _ : state)
    {
        state.PauseTiming();
        std::optional<MillingHost> host;
        host.emplace(MillingHost::Point{}, MillingHost::Point{kSize, kSize, 20}, 1.0f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host->engine->SetTool(MillingHost::MakeBallMill(static_cast<double>(state.range(0))), 0);
        for (float y = 5; y < kSize - 5; y += 0.2f)
            for (float x = 5; x < kSize - 5; x += 0.5f)
                host->engine->BufferedCut(at(x, y), at(x + 0.5f, y));
        std::vector<VerifierUtil::VerificationResult> results;
        host->engine->SimulateBufferedCuts(results);
        Renderer renderer;
        state.ResumeTiming();
        host->engine->Render(&renderer);
        state.PauseTiming();
        host.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(DrawNarrowRows)
    ->Arg(2)
    ->Arg(4)
    ->Arg(8)
    ->Iterations(5)
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);

/// A host draws after every move of 1 mm in a bore that a helix has milled in so many short lines.
void DrawInBore(benchmark::State& state)
{
    constexpr float kDepth = 20;
    constexpr float kTurn = 0.07f; // of each line
    MillingHost host({0, 0, 0}, {60, 60, 30}, 0.2f, VerifierUtil::QDV_FM_FIELD);
    host.engine->SetTool(MillingHost::MakeEndMill(8, 60), 0);
    const auto at = [&](std::int64_t line)
    {
        const float angle = kTurn * static_cast<float>(line);
        const float depth = kDepth * static_cast<float>(line) / static_cast<float>(state.range(0));
        return MillingHost::At(30 + 12 * std::cos(angle), 30 + 12 * std::sin(angle), 30 - depth);
    };
    for (std::int64_t line = 0; line < state.range(0); ++line)
        host.engine->BufferedCut(at(line), at(line + 1));
    std::vector<VerifierUtil::VerificationResult> results;
    host.engine->SimulateBufferedCuts(results);
    Renderer renderer;
    host.engine->Render(&renderer);
    float x = 30;
    for ([[maybe_unused]] auto _ : state)
    {
        host.engine->Cut(MillingHost::At(x, 30, 20), MillingHost::At(x + 1, 30, 20));
        host.engine->Render(&renderer);
        ++x;
    }
}
BENCHMARK(DrawInBore)
    ->Arg(1000)
    ->Arg(10000)
    ->Iterations(10)
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

/// A host draws after every move of 4 mm beside a thread. The time hardly grows with the thread, whose turns the
/// argument tells.
void DrawBesideThread(benchmark::State& state)
{
    constexpr float kRadius = 12;
    constexpr float kPitch = 3;
    constexpr float kEnd = 25; // of the thread
    const float length = kEnd + kPitch * static_cast<float>(state.range(0));
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.3f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(length, kRadius, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(MillingHost::kMetric), 0);
    const auto turned = MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180);
    host.engine->ThreadCut({{kRadius - 1, 0, length + 5}, turned}, {{kRadius - 1, 0, kEnd}, turned}, kPitch, 0, true);
    host.engine->SetTool(MillingHost::MakeEndMill(4, 60), 0);
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto lying = MATH::Quaternion<float>::FromDirection({1, 0, 0});
    int move = 0;
    for ([[maybe_unused]] auto _ : state)
    {
        const float x = kRadius - 0.05f * static_cast<float>(++move);
        host.engine->Cut({{x, 0, 8}, lying}, {{x, 0, 12}, lying});
        host.engine->Render(&renderer);
    }
}
BENCHMARK(DrawBesideThread)
    ->Arg(15)
    ->Arg(60)
    ->Iterations(40)
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
} // namespace
