/*
 * Builds a holder as a closed mesh of revolution and times how long the offsetter takes to grow
 * it. `MakeHolder` sweeps a profile of five stretches into rings of points and joins neighbouring
 * rings with triangles. `GrowHolder` calls it once, then sets up a new offsetter in each
 * iteration.
 */
#include "qdVerifierCore/src/offsetter/qdMeshOffsetterExt.h"

#include <benchmark/benchmark.h>

#include <array>
#include <cmath>
#include <numbers>

/// What grows a holder that a CAD system has meshed finely, also on its flat faces. The argument is the number of
/// triangles: the time must grow far less than it.
namespace
{
using Mesh = cadcam::qdTMesh<float>;

misc::qdAutoPointer<Mesh> MakeHolder(std::int64_t triangleCount)
{
    struct Stretch
    {
        std::array<double, 2> from; ///< distance from the axis, height
        std::array<double, 2> to;
        double share; ///< of the rings
    };
    constexpr std::array<Stretch, 5> kProfile{{{{0, 0}, {16, 0}, 0.1}, {{16, 0}, {16, 40}, 0.3},
        {{16, 40}, {31.5, 52}, 0.2}, {{31.5, 52}, {31.5, 80}, 0.2}, {{31.5, 80}, {0, 80}, 0.2}}};
    const auto sides = static_cast<std::uint32_t>(std::sqrt(triangleCount));
    Mesh::Points points{{0, 0, 0}};
    for (const auto& [from, to, share] : kProfile)
    {
        // The shares add up to 1, so there are about `sides / 2` rings with two triangles per side
        // between neighbours, which gives about `sides * sides` in all. For 10,000, 100 sides and
        // 50 rings lead to 9,800 triangles, as the ring on the axis is left out.
        const double count = std::round(share * sides / 2);
        for (double ring = 1; ring <= count; ++ring)
        {
            const double radius = std::lerp(from[0], to[0], ring / count);
            const double height = std::lerp(from[1], to[1], ring / count);
            // The last stretch ends on the axis, where a ring would collapse; the single point
            // `top` closes the mesh there instead.
            if (radius > 0)
                for (std::uint32_t side = 0; side < sides; ++side)
                {
                    const double angle = 2 * std::numbers::pi * side / sides;
                    points.push_back(cadcam::qdTPoint3d<float>(
                        cadcam::qdTPoint3d<double>{radius * std::cos(angle), radius * std::sin(angle), height}));
                }
        }
    }
    const auto top = static_cast<std::uint32_t>(points.size());
    points.push_back({0, 0, 80});
    Mesh::Triangles triangles;
    const auto add = [&triangles](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        triangles.push_back({.vertexIndices = {a, b, c}});
    };
    for (std::uint32_t side = 0; side < sides; ++side)
    {
        const std::uint32_t next = (side + 1) % sides;
        // The bottom fan runs the other way round than the top one, so both face outwards.
        add(0, 1 + next, 1 + side);
        add(top, top - sides + side, top - sides + next);
        for (std::uint32_t ring = 1; ring + sides < top; ring += sides)
        {
            add(ring + side, ring + next, ring + sides + next);
            add(ring + side, ring + sides + next, ring + sides + side);
        }
    }
    return misc::MakeAutoPointer<Mesh>(points, triangles, measures::qdMeasurable::Units::Metric);
}

void GrowHolder(benchmark::State& state)
{
    const auto holder = MakeHolder(state.range(0));
    for (auto _ : state)
    {
        Verifier::qdMeshOffsetterExt offsetter;
        offsetter.SetTargetMesh(holder);
        offsetter.SetOffset(2);
        offsetter.SetPrecision(1);
        offsetter.SetTolerance(0.05f);
        offsetter.SetOffsetMode(1);
        // Counts the triangles of the result, not those of the holder.
        state.counters["triangles"] = static_cast<double>(offsetter.CalculateOffset()->GetTrianglesCount());
    }
}
BENCHMARK(GrowHolder)->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
} // namespace
