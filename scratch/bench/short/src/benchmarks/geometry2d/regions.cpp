#include "geometry2d/regions/qd2dRegion.h"

#include <benchmark/benchmark.h>

#include <cmath>

/// How the time to grow a wavy outline increases with the number of its corners.
namespace
{
void GrowRegion(benchmark::State& state)
{
    const auto count = static_cast<int>(state.range(0));
    cadcam::qd2dPolygon outline;
    for (int i = 0; i < count; ++i)
    {
        const double angle = 2 * M_PI * i / count;
        const double radius = 50 + 5 * std::sin(7 * angle);
        outline.push_back({radius * std::cos(angle), radius * std::sin(angle)});
    }
    for (auto _ : state)
        benchmark::DoNotOptimize(cadcam::Grow({outline}, -2, 0.01));
    state.SetComplexityN(count);
}
BENCHMARK(GrowRegion)->Arg(10)->Arg(100)->Arg(1000)->Unit(benchmark::kMicrosecond)->Complexity();
} // namespace
