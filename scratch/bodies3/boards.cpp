/*
 * Turns the result of a finishing path into triangles in two forms. The benchmarks take it as a
 * single height field and measure whole meshes or bare pieces, at two tolerances and with one or
 * eight threads. Main cuts the same path into a stock with three boards and prints the number of
 * triangles before and after reduction.
 */
#include "benchmarks/FinishingPath.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/triangulation/ReduceSurface.h"
#include "qdVerifierCore/src/triangulation/StockSurface.h"
#include "qdVerifierCore/src/triangulation/qdvROAMTriangulator.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <benchmark/benchmark.h>

/// The finished surface turns into triangles, as `GetMesh` asks for them. The argument is the number of threads.
namespace
{
using namespace Verifier;

const qdvHeightField2d& GetFinishedField()
{
    // Made at the first call and kept. The benchmarks ask for it before their timed loops, so the
    // cutting isn't measured.
    static const auto board = []
    {
        auto result = benchmarks::MakePlate();
        benchmarks::Finish(*result);
        return result;
    }();
    return *board;
}

/// Measures how fast the triangulators from `make(threadCount)` create meshes.
template <class Make>
void CreateMeshes(benchmark::State& state, const Make& make)
{
    std::int64_t triangles = 0;
    for (auto _ : state)
        triangles += make(static_cast<std::int32_t>(state.range(0))).CreateMesh()->GetTrianglesCount();
    // The sum over all iterations gives triangles per second, while the counter below shows those
    // of one mesh.
    state.SetItemsProcessed(triangles);
    state.counters["triangles"] = static_cast<double>(triangles / state.iterations());
}

void CreateMesh(benchmark::State& state, float tolerance)
{
    const qdvHeightField2d& field = GetFinishedField();
    CreateMeshes(state, [&](std::int32_t threads) { return qdvROAMTriangulator(field, tolerance, threads); });
}
// Wall time is what shows a gain from threads, as the CPU time of the calling thread leaves out
// the work of others.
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

/// The same path on three boards of nails.
const qdvExtFieldWorkpiece& GetFinishedBoards()
{
    static const auto engine = []
    {
        constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
        auto result = std::make_unique<qdvRecordedEngine>();
        result->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        result->SetPrecision(benchmarks::kSpacing);
        result->SetStockCube({0, 0, 0}, {100, 100, 30}, {}, {});
        result->SetTool(misc::MakeAutoPointer<cadcam::qdSpherMill>(2 * benchmarks::kRadius,
                            cadcam::MakeCylinderHolder(50, 30, kMetric), 40, 20,
                            cadcam::MakeCylinderArbor(10, 5, kMetric), kMetric),
            0);
        // Each pair of successive points is one cut, so a pass of five points gives four. Nothing
        // is cut between passes, and a single point gives no cut.
        for (const auto& pass : benchmarks::GetPasses())
            for (std::size_t i = 1; i < pass.size(); ++i)
                result->BufferedCut({pass[i - 1], {}}, {pass[i], {}});
        std::vector<VerifierUtil::VerificationResult> results;
        result->SimulateBufferedCuts(results);
        return result;
    }();
    return *engine->GetActiveWorkpiece().FindExtended();
}

} // namespace
#include <cstdio>
// The surface is built anew for each tolerance because the reduction changes it in place, which is
// also why `exact` is taken first. A tolerance of 0 is raised to 1/200 of the spacing, so even
// that run may merge triangles that lie almost in a plane.
int main(int n, char**) { const qdvExtFieldWorkpiece& stock = GetFinishedBoards(); for (float tolerance : {0.f, benchmarks::kSpacing / 2}) { Dual::StockSurface surface(stock, {benchmarks::kSpacing / 20, 1}); const auto exact = surface.Get().triangles.size(); ReduceSurface(surface.Get(), {std::max(tolerance, benchmarks::kSpacing / 200), stock.GetPrecision()}, 1); std::printf("%zu %zu\n", exact, surface.Get().triangles.size()); } }
