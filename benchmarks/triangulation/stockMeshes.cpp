#include "benchmarks/FinishingPath.h"
#include "qdVerifierCore/src/triangulation/qdvROAMTriangulator.h"

#include <benchmark/benchmark.h>

/// The finished surface turns into triangles, as `GetMesh` asks for them. The argument is the number of threads.
namespace
{
using namespace Verifier;

const qdvHeightField2d& GetFinishedField()
{
    static const qdvHeightField2d field = []
    {
        auto result = benchmarks::MakePlate();
        benchmarks::Finish(result);
        return result;
    }();
    return field;
}

void CreateMesh(benchmark::State& state, float tolerance)
{
    const qdvHeightField2d& field = GetFinishedField();
    std::int64_t triangles = 0;
    for (auto _ : state)
        triangles += qdvROAMTriangulator(field, tolerance, static_cast<std::int32_t>(state.range(0)))
                         .CreateMesh()
                         ->GetTrianglesCount();
    state.SetItemsProcessed(triangles);
    state.counters["triangles"] = static_cast<double>(triangles / state.iterations());
}
BENCHMARK_CAPTURE(CreateMesh, asByDefault, benchmarks::kSpacing / 5)->Arg(1)->Arg(8)->UseRealTime();
BENCHMARK_CAPTURE(CreateMesh, everyNail, 0)->Arg(1)->Arg(8)->UseRealTime();

void Triangulate(benchmark::State& state)
{
    const qdvHeightField2d& field = GetFinishedField();
    std::int64_t triangles = 0;
    for (auto _ : state)
        qdvROAMTriangulator(field, 0, static_cast<std::int32_t>(state.range(0)))
            .Triangulate([&](auto piece) { triangles += piece.size(); });
    state.SetItemsProcessed(triangles);
}
BENCHMARK(Triangulate)->Arg(1)->Arg(8)->UseRealTime();
} // namespace
