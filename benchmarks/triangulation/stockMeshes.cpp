/*
 * Times how finished stocks become triangles on one or eight threads. A height field goes through
 * the ROAM triangulator, either into a mesh or piece by piece; a dexel block has its surface
 * extracted, reduced and turned into a mesh. Both stocks are milled once, at the first request,
 * and then shared through const references, so the benchmarks of a kind start from the same
 * surface.
 */
#include "benchmarks/Engines.h"
#include "benchmarks/FinishingPath.h"
#include "qdVerifierCore/src/triangulation/blocks/StockSurface.h"
#include "qdVerifierCore/src/triangulation/fields/qdvROAMTriangulator.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/triangulation/reduction/ReduceSurface.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "tools/mills/qdSpherMill.h"

/// The finished surface turns into triangles, as `GetMesh` asks for them. The argument is the number of threads.
namespace
{
using namespace Verifier;
using namespace benchmarks;

const qdvHeightField2d& GetFinishedField()
{
    // Milled by the first caller and kept until the program ends, so the returned reference stays
    // valid. Callers fetch it before their timed loop, which keeps the milling out of the result.
    static const auto board = []
    {
        auto result = MakePlate();
        Finish(*result);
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
    state.SetItemsProcessed(triangles);
    // The mean per mesh, while the items above give triangles per second.
    state.counters["triangles"] = static_cast<double>(triangles / state.iterations());
}

void CreateMesh(benchmark::State& state, float tolerance)
{
    const qdvHeightField2d& field = GetFinishedField();
    CreateMeshes(state, [&](std::int32_t threads) { return qdvROAMTriangulator(field, tolerance, threads); });
}
BENCHMARK_CAPTURE(CreateMesh, asByDefault, kSpacing / 5)->Arg(1)->Arg(8)->UseRealTime();
BENCHMARK_CAPTURE(CreateMesh, everyNail, 0)->Arg(1)->Arg(8)->UseRealTime();

void Triangulate(benchmark::State& state)
{
    const qdvHeightField2d& field = GetFinishedField();
    std::int64_t triangles = 0;
    // Counts the pieces as they come and doesn't ask for a mesh, so the gap to `everyNail`, which
    // has the same tolerance of 0, shows what the mesh costs.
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
        auto result = MakeEngine(VerifierUtil::QDV_FM_DEXELBLOCK, kSpacing, {100, 100, 30},
            MakeMill<cadcam::qdSpherMill>(2 * kRadius, 40, 20));
        ForMoves([&](const Vector& from, const Vector& to) { result->BufferedCut({from, {}}, {to, {}}); });
        SimulateBufferedCuts(*result);
        return result;
    }();
    return *engine->GetActiveWorkpiece().FindExtended();
}

/// As a host gets it, for the tolerance.
void CreateMeshOfBoards(benchmark::State& state, float tolerance)
{
    const qdvExtFieldWorkpiece& stock = GetFinishedBoards();
    CreateMeshes(state,
        [&](std::int32_t threads)
        {
            Dual::StockSurface surface(stock, {kSpacing / 20, threads});
            // Reduces the surface in place, before it is moved into the triangulator. A tolerance
            // of 0, as in `exact`, is raised to `kSpacing / 200`.
            ReduceSurface(surface.Get(), {std::max(tolerance, kSpacing / 200), stock.GetPrecision()}, threads);
            return qdvExtFieldTriangulator(std::move(surface.Get()));
        });
}
BENCHMARK_CAPTURE(CreateMeshOfBoards, exact, 0)->Arg(1)->Arg(8)->UseRealTime();
BENCHMARK_CAPTURE(CreateMeshOfBoards, reduced, kSpacing / 2)->Arg(1)->Arg(8)->UseRealTime();
BENCHMARK_CAPTURE(CreateMeshOfBoards, coarse, 10 * kSpacing)->Arg(1)->Arg(8)->UseRealTime();
} // namespace
