/*
 * Times GetGougeList in two situations. ListGouges cuts the finishing path once, before the
 * measured loop, and then sets the mesh from MakeRelief as the target in each pass and asks for
 * the list; InField and InThreeBoards run it with different models and precisions. AfterSmallCuts
 * keeps one target and asks again after each further cut.
 */
#include "benchmarks/Engines.h"
#include "benchmarks/FinishingPath.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "tools/mills/qdSpherMill.h"

/// The first list of gouges of a waved surface that is finished in 20,000 moves. The argument is the number of
/// triangles of the target: the time must grow far less than it.
namespace
{
using namespace benchmarks;
using Mesh = cadcam::qdTMesh<float>;

/// What the ball mill leaves of the plate.
misc::qdAutoPointer<Mesh> MakeRelief(std::int64_t triangleCount)
{
    // Each cell of the grid takes two triangles: 20,000 give sqrt(10,000) = 100 cells a side,
    // 500,000 give 500. Walls and underside add 12 triangles per cell of a side, 1,200 in the
    // first case.
    const auto cells = static_cast<std::uint32_t>(std::sqrt(triangleCount / 2));
    const std::uint32_t row = cells + 1;
    Mesh::Points points;
    Mesh::Triangles triangles;
    const auto add = [&triangles](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        triangles.push_back({.vertexIndices = {a, b, c}});
    };
    const auto getPlace = [cells](std::uint32_t i) { return 100 * static_cast<float>(i) / static_cast<float>(cells); };
    for (std::uint32_t j = 0; j <= cells; ++j)
        for (std::uint32_t i = 0; i <= cells; ++i)
        {
            const float x = getPlace(i);
            const float y = getPlace(j);
            const float slopeX = 0.3f * std::cos(x / 10) * std::cos(y / 10);
            const float slopeY = -0.3f * std::sin(x / 10) * std::sin(y / 10);
            const float steepness = std::sqrt(1 + slopeX * slopeX + slopeY * slopeY);
            // On a slope the ball's flank cuts deeper than its tip, over a plane by kRadius *
            // (steepness - 1). At x = y = 0 the slopes are 0.3 and 0, the steepness is 1.044, and
            // the point lies 0.044 * kRadius lower.
            points.push_back({x, y, 20 + 3 * std::sin(x / 10) * std::cos(y / 10) + kRadius - kRadius * steepness});
            const auto here = static_cast<std::uint32_t>(points.size() - 1);
            if (i == 0 || j == 0)
                continue;
            // Both triangles run counterclockwise seen from above, so they face out of the solid.
            add(here - row - 1, here - row, here);
            add(here - row - 1, here, here - 1);
        }
    const auto middle = static_cast<std::uint32_t>(points.size()); // of the underside
    points.push_back({50, 50, 0});
    // Follows one border of the relief and closes it down to z = 0: two triangles of wall and one
    // of the underside for each step. The bottom points are pushed one after another, so bottom -
    // 1 is the previous one.
    const auto addWall = [&](std::uint32_t first, std::uint32_t step)
    {
        for (std::uint32_t i = 0; i <= cells; ++i)
        {
            const std::uint32_t top = first + i * step;
            const auto bottom = static_cast<std::uint32_t>(points.size());
            points.push_back({points[top].x, points[top].y, 0});
            if (i == 0)
                continue;
            add(top - step, bottom - 1, bottom);
            add(top - step, bottom, top);
            add(bottom, bottom - 1, middle);
        }
    };
    addWall(0, 1);
    addWall(cells, row);
    // The four walls go round counterclockwise, which keeps their triangles facing outwards. These
    // two walk backwards: the unsigned step wraps, so with 100 cells the point after 10200 is
    // 10199.
    addWall(cells * row + cells, 0 - 1U);
    addWall(cells * row, 0 - row);
    return misc::MakeAutoPointer<Mesh>(points, triangles, kMetric);
}

void ListGouges(benchmark::State& state, VerifierUtil::WorkpieceRepresentations model, float precision)
{
    const auto engine =
        MakeEngine(model, precision, {100, 100, 30}, MakeMill<cadcam::qdSpherMill>(2 * kRadius, 40, 20));
    ForMoves([&](const Vector& from, const Vector& to) { engine->BufferedCut({from, {}}, {to, {}}); });
    SimulateBufferedCuts(*engine);
    const auto relief = MakeRelief(state.range(0));
    for (auto _ : state)
    {
        engine->SetTarget(relief, true);
        state.counters["gouges"] = static_cast<double>(engine->GetGougeList().size());
    }
}

void InField(benchmark::State& state)
{
    ListGouges(state, VerifierUtil::QDV_FM_FIELD, kSpacing);
}
BENCHMARK(InField)->Arg(20000)->Arg(500000)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

void InThreeBoards(benchmark::State& state)
{
    ListGouges(state, VerifierUtil::QDV_FM_DEXELBLOCK, 2 * kSpacing);
}
BENCHMARK(InThreeBoards)->Arg(20000)->Arg(500000)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

/// After each small cut on an upright bar. The argument is its length: the time mustn't grow with it.
void AfterSmallCuts(benchmark::State& state)
{
    const auto length = static_cast<float>(state.range(0));
    const auto engine = MakeEngine(
        VerifierUtil::QDV_FM_DEXELBLOCK, 1, {60, 60, length}, MakeMill<cadcam::qdSpherMill>(2 * kRadius, 40, 20));
    // The target is the uncut bar itself, so whatever the cuts remove is missing from it.
    engine->SetTarget(engine->GetMesh(nullptr, 0, false), false);
    // The first list looks at the whole bar; fetching it here keeps that out of the measured time.
    engine->GetGougeList();
    const auto aside = MATH::Quaternion<float>::FromDirection({1, 0, 0});
    float height = 10;
    for (auto _ : state)
    {
        height += 0.2f;
        engine->Cut({{58, 30, height}, aside}, {{58, 32, height}, aside});
        benchmark::DoNotOptimize(engine->GetGougeList());
    }
}
// The fixed 400 iterations raise the height from 10 to about 90, which stays within the shorter
// bar and gives both lengths the same cuts.
BENCHMARK(AfterSmallCuts)->Arg(200)->Arg(3200)->Iterations(400)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
} // namespace
