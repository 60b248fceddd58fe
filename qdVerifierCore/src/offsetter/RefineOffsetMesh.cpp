#include "qdVerifierCore/src/offsetter/RefineOffsetMesh.h"

#include "foundation/ParallelFor.h"
#include "qdVerifierCore/src/offsetter/OffsetSurface.h"
#include "qdVerifierCore/src/triangulation/ReduceSurface.h"
#include "qdVerifierCore/src/triangulation/qdvExtFieldTriangulator.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <set>

namespace Verifier
{
namespace
{
using Corners = std::array<Dual::Vector, 3>;

/// Calls `work(i)` for all indices on all threads.
template <class Work>
void ForAll(std::size_t count, const Work& work)
{
    constexpr std::size_t kAtOnce = 64;
    misc::ParallelFor(static_cast<std::int32_t>((count + kAtOnce - 1) / kAtOnce),
        [&](std::int32_t part)
        {
            const std::size_t first = part * kAtOnce;
            for (std::size_t i = first; i < std::min(first + kAtOnce, count); ++i)
                work(i);
        });
}

/// Where parts of a surface touch, they stay apart by as little as there is: an edge of both would have four triangles.
void KeepApart(std::vector<Dual::Vector>& vertices)
{
    std::set<std::array<float, 3>> taken;
    for (Dual::Vector& vertex : vertices)
        while (!taken.insert({vertex.x, vertex.y, vertex.z}).second)
            vertex.x = std::nextafter(vertex.x, std::numeric_limits<float>::max());
}

double GetError(const Corners& corners, const OffsetSurface& surface, double least)
{
    using Point = OffsetSurface::Point;
    return surface.GetLargestError({Point(corners[0]), Point(corners[1]), Point(corners[2])}, least);
}
} // namespace

RefinedOffsetMesh RefineOffsetMesh(const cadcam::qdTMesh<float>& mesh, const OffsetSurface& surface, double tolerance)
{
    constexpr double kMargin = 0.95; // for rounding, and what the error is estimated too high
    Dual::Surface moved = Dual::ToSurface(mesh);
    ForAll(moved.vertices.size(),
        [&](std::size_t i)
        {
            if (const auto place = surface.FindNearest(OffsetSurface::Point(moved.vertices[i])))
                moved.vertices[i] = Dual::Vector(*place);
        });
    const double wanted = kMargin * tolerance;
    const auto isNear = [&](const Corners& corners) { return GetError(corners, surface, wanted) <= wanted * 1.001; };
    const auto most = static_cast<float>(wanted);
    Dual::ReduceSurface(moved, {most, most}, qdvTriangulator::GetThreadCount(), isNear);
    KeepApart(moved.vertices);

    std::vector<double> errors(moved.triangles.size());
    ForAll(errors.size(),
        [&](std::size_t i)
        {
            const auto& [a, b, c] = moved.triangles[i].corners;
            errors[i] = GetError({moved.vertices[a], moved.vertices[b], moved.vertices[c]}, surface, wanted);
        });
    const double worst = errors.empty() ? std::numeric_limits<double>::max() : std::ranges::max(errors);
    const auto refined = qdvExtFieldTriangulator(std::move(moved)).CreateMesh();
    refined->SetUnits(mesh.GetUnits(), true);
    return {refined, worst};
}
} // namespace Verifier
