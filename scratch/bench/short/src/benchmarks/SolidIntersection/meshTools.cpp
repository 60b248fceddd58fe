/*
 * Measures how long it takes to find the nails that a mesh tool crosses as it moves. MakeBallMill
 * turns an outline into a revolved mesh and that into a closed surface, once, before the clock
 * runs. For each move FindNails then makes a sweep of the surface, limits its box to the material,
 * lets the sweep enter its crossings and counts the nails that come out. Nothing is cut, so the
 * iterations all do the same work.
 */
#include "geometry2d/qd2dPolyLine.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceSweep.h"
#include "tools/meshing/CreateRevolvedMesh.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>

/// A ball mill of diameter 10, handed in as a mesh of 5,000 triangles, finishes a waved surface of 100 x 100 mm in
/// 5,000 moves over nails 0.5 mm apart.
namespace
{
using namespace Verifier::SI;
using Vector = ClosedSurface::Vector;

constexpr double kRadius = 5;

ClosedSurface MakeBallMill()
{
    constexpr int kArcPoints = 24;
    constexpr int kSides = 108;
    std::vector<cadcam::qdTPoint2d<double>> outline;
    for (int i = 0; i < kArcPoints; ++i)
    {
        // Runs from the tip at (0, 0) to the equator at (5, 5) in 23 equal steps.
        const double angle = std::numbers::pi / 2 * i / (kArcPoints - 1);
        outline.push_back({kRadius * std::sin(angle), kRadius * (1 - std::cos(angle))});
    }
    outline.push_back({kRadius, 30});
    // Back on the axis, so that the revolved body is closed at the top.
    outline.push_back({0, 30});
    // The largest gap between a circle of radius 5 and a polygon of 108 sides, about 0.0021 mm:
    // the tolerance is chosen through the number of sides it stands for.
    const double tolerance = kRadius * (1 - std::cos(std::numbers::pi / kSides));
    cadcam::qdTMesh<float> mesh(measures::qdMeasurable::Units::Metric);
    mesh.Assign(*cadcam::CreateRevolvedMesh(cadcam::qd2dPolyLine<double>(outline), tolerance, mesh.GetUnits()));
    return MakeClosedSurface(mesh, 0);
}

void FindNails(benchmark::State& state, int)
{
    const ClosedSurface surface = MakeBallMill();
    // 201 nails, 0.5 mm apart, span 100 mm with both edges.
    const NailCrossings::Scaling axis{201, 0.5f, 100, 0};
    std::size_t nailCount = 0;
    for (auto _ : state)
        for (int pass = 0; pass < 10; ++pass)
        {
            const auto getPoint = [&](int i)
            {
                const double x = pass % 2 ? 100 - i : i;
                const double y = 2 * pass + 0.25;
                return surface.middle + Vector{x, y, 20 + 3 * std::sin(x / 10) * std::cos(y / 10)};
            };
            for (int i = 1; i <= 100; ++i)
            {
                const SurfaceSweep sweep(surface, {{}, getPoint(i - 1), getPoint(i)});
                auto box = sweep.GetBox();
                // The shank reaches 30 mm above the tip and so far out of the plate. The box is a
                // copy, so the sweep itself stays whole.
                box.max.z = 30; // the top of the material
                NailCrossings crossings(axis, axis, {}, box);
                sweep.AddTo(crossings);
                crossings.TakeNails([&](std::int32_t, std::int32_t, const auto&) { ++nailCount; });
            }
        }
    // Keeps the compiler from dropping the count, and with it the work behind it.
    benchmark::DoNotOptimize(nailCount);
    state.counters["triangles"] = static_cast<double>(surface.triangles.size());
    state.counters["moves"] = benchmark::Counter(5000, benchmark::Counter::kIsIterationInvariantRate);
}
BENCHMARK_CAPTURE(FindNails, heightField, 0)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(FindNails, board, 1)->Unit(benchmark::kMillisecond);
} // namespace
