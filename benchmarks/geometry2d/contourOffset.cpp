/*
 * Times `OffsetRegion` by -2 on a ring whose radius swings between 45 and 55 in seven waves, and
 * has the benchmark library fit a complexity to the number of segments.
 */
#include "geometry2d/offset/qd2dContourOffsetter.h"

#include <benchmark/benchmark.h>

#include <cmath>

/// How the time to offset a wavy outline grows with the number of its elements.
namespace
{
using namespace cadcam;

void OffsetRegion(benchmark::State& state)
{
    const auto count = static_cast<int>(state.range(0));
    std::vector<qdTPoint2d<double>> points;
    for (int i = 0; i <= count; ++i)
    {
        // The modulo makes the last point equal the first exactly, which closes the outline.
        const double angle = 2 * M_PI * (i % count) / count;
        const double radius = 50 + 5 * std::sin(7 * angle);
        points.push_back({radius * std::cos(angle), radius * std::sin(angle)});
    }
    const std::vector polyLines{qd2dPolyLine<double>(points)};
    for (auto _ : state)
        benchmark::DoNotOptimize(qd2dContourOffsetter::OffsetRegion(polyLines, -2));
    state.SetComplexityN(count);
}
BENCHMARK(OffsetRegion)->Arg(10)->Arg(100)->Arg(1000)->Unit(benchmark::kMicrosecond)->Complexity();
} // namespace
