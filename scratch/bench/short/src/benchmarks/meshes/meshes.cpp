/*
 * Times the steps a triangle mesh goes through: collecting loose triangles, joining them to a
 * mesh, orienting it and writing it to a file. All start from the same generated surface, and each
 * benchmark prepares the earlier steps outside of its timed loop.
 */
#include "meshes/WriteMeshToSTL.h"
#include "meshes/qdMeshHelper.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <filesystem>

namespace
{
using namespace cadcam;
constexpr auto kMetric = measures::qdMeasurable::Units::Metric;

/// The loose triangles of a wavy surface, as the stock's triangulation delivers them: two for each of side x side
/// cells.
qdTMeshBuilder<float> MakeSurface(std::int64_t side)
{
    // Neighbouring cells compute a shared corner from the same indices, so its coordinates are
    // exactly equal and can be joined.
    const auto getPoint = [](std::int64_t x, std::int64_t y) {
        return qdTPoint3d<float>{0.1f * x, 0.1f * y, std::sin(0.01f * x) * std::cos(0.02f * y)};
    };
    qdTMeshBuilder<float> builder(kMeshPrecision<float>);
    builder.Reserve(2 * side * side);
    for (std::int64_t y = 0; y < side; ++y)
        for (std::int64_t x = 0; x < side; ++x)
        {
            // Both triangles share the diagonal and run around in the same direction. A side of
            // 300 gives 180,000 of them.
            builder.AddTriangle(getPoint(x, y), getPoint(x + 1, y), getPoint(x, y + 1));
            builder.AddTriangle(getPoint(x + 1, y), getPoint(x + 1, y + 1), getPoint(x, y + 1));
        }
    return builder;
}

void CollectTriangles(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(MakeSurface(state.range(0)));
}
BENCHMARK(CollectTriangles)->Arg(300)->Unit(benchmark::kMillisecond);

void JoinPoints(benchmark::State& state)
{
    const auto builder = MakeSurface(state.range(0));
    qdTMesh<float> mesh(kMetric);
    for (auto _ : state)
        mesh.SetFromBuilder(builder);
}
BENCHMARK(JoinPoints)->Arg(100)->Arg(300)->Unit(benchmark::kMillisecond);

void Orient(benchmark::State& state)
{
    qdTMesh<float> mesh(kMetric);
    mesh.SetFromBuilder(MakeSurface(state.range(0)));
    for (auto _ : state)
    {
        bool changed = false;
        qdMeshHelper::MeshPointer result;
        qdMeshHelper::OrientMesh(changed, result, mesh, {.skipDuplicates = true});
    }
}
BENCHMARK(Orient)->Arg(300)->Unit(benchmark::kMillisecond);

void WriteSTL(benchmark::State& state)
{
    qdTMesh<float> mesh(kMetric);
    mesh.SetFromBuilder(MakeSurface(state.range(0)));
    // Every iteration writes to this same path, and the file is removed once after the last.
    const std::filesystem::path file = std::filesystem::temp_directory_path() / "qd-benchmark.stl";
    for (auto _ : state)
        WriteMeshToSTL(misc::qdstring(file.string()), mesh, true, false);
    std::filesystem::remove(file);
}
BENCHMARK(WriteSTL)->Arg(300)->Unit(benchmark::kMillisecond);
} // namespace
