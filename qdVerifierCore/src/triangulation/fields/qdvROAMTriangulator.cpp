#include "qdVerifierCore/src/triangulation/fields/qdvROAMTriangulator.h"

#include "foundation/ParallelFor.h"

#include <algorithm>
#include <atomic>
#include <numeric>
#include <tuple>

namespace Verifier
{
qdvROAMTriangulator::qdvROAMTriangulator(const qdvHeightField2d& field, float tolerance, std::int32_t threadCount,
    const geom::TAlignedBox3<float>& part, const ToolWays* toolWays)
    : m_threadCount(threadCount), m_terrain(field, tolerance / 2, threadCount, part, {}, toolWays)
{
    m_terrain.LeaveOutBorders();
}

void qdvROAMTriangulator::Triangulate(const TriangleHandler& handler) const
{
    constexpr std::int32_t kPatchesAtOnce = 256;
    const std::vector<std::int32_t> patches = m_terrain.FindPatches();
    const auto patchCount = static_cast<std::int32_t>(patches.size());
    std::vector<std::vector<Triangle>> triangles(kPatchesAtOnce);
    for (std::int32_t first = 0; first < patchCount; first += kPatchesAtOnce)
    {
        const std::int32_t count = std::min(kPatchesAtOnce, patchCount - first);
        const auto triangulate = [&](std::int32_t i)
        {
            FieldLines lines = m_terrain.GetLines();
            std::vector<Triangle> own = std::move(triangles[i]); // in place, threads would share cache lines
            own.clear();
            m_terrain.ForEachTriangle(patches[first + i], lines,
                [&](const FieldTriangle& t) {
                    own.push_back({{t[0].position, t[1].position, t[2].position}});
                });
            triangles[i] = std::move(own);
        };
        misc::ParallelFor(count, triangulate, m_threadCount);
        for (std::int32_t i = 0; i < count; ++i)
            handler(triangles[i]);
    }
}

/// Corners first are places: those of the nails' ends, and behind them the patch's own points between nails.
qdvTriangulator::MeshPointer qdvROAMTriangulator::CreateMesh() const
{
    using Mesh = cadcam::qdTMesh<float>;
    constexpr std::uint32_t kUsed = 1;
    const std::vector<std::int32_t> patches = m_terrain.FindPatches();
    const auto patchCount = static_cast<std::int32_t>(patches.size());
    const GridPoint first = m_terrain.GetFirstNail();
    const GridPoint size = m_terrain.GetLastNail() - first + GridPoint{1, 1};
    const auto countY = static_cast<std::size_t>(size.y);
    const auto getPlace = [=](const FieldCorner& corner)
    {
        const GridPoint nail = corner.nail - first;
        return static_cast<std::uint32_t>(2 * (countY * nail.x + nail.y) + (corner.place != FieldCorner::Place::Base));
    };

    std::vector<std::uint32_t> indices(2 * countY * size.x); // in the order of x, y and z, as meshes have it
    const auto endOfNails = static_cast<std::uint32_t>(indices.size());
    std::vector<std::size_t> firstOfPatch(patchCount + 1);
    std::vector<std::vector<std::uint32_t>> corners(patchCount);
    std::vector<std::vector<Point>> between(patchCount); // nails
    misc::ParallelFor(
        patchCount,
        [&](std::int32_t i)
        {
            FieldLines lines = m_terrain.GetLines();
            std::vector<std::uint32_t> places;
            m_terrain.ForEachTriangle(patches[i], lines,
                [&](const FieldTriangle& triangle)
                {
                    for (const FieldCorner& corner : triangle) // one between finer nails may fall together with a top
                        if (corner.place == FieldCorner::Place::Between &&
                            corner.position != m_terrain.GetBorders().GetTop(corner.nail))
                        {
                            places.push_back(endOfNails + static_cast<std::uint32_t>(between[i].size()));
                            between[i].push_back(corner.position);
                        }
                        else
                        {
                            places.push_back(getPlace(corner));
                            std::atomic_ref(indices[places.back()]).store(kUsed, std::memory_order_relaxed);
                        }
                });
            firstOfPatch[i + 1] = places.size() / 3;
            corners[i] = std::move(places);
        },
        m_threadCount);
    std::partial_sum(firstOfPatch.begin(), firstOfPatch.end(), firstOfPatch.begin());

    Mesh::Points points;
    points.reserve(firstOfPatch.back() / 2 + 2); // as many as closed surfaces have
    for (std::size_t place = 0; place < indices.size(); ++place)
    {
        if (indices[place] != kUsed)
            continue;
        const GridPoint nail = first + GridPoint{static_cast<std::int32_t>(place / 2 / countY),
                                           static_cast<std::int32_t>(place / 2 % countY)};
        indices[place] = static_cast<std::uint32_t>(points.size());
        points.push_back(place % 2 != 0 ? m_terrain.GetBorders().GetTop(nail) : m_terrain.GetBorders().GetBase(nail));
    }

    const auto isBefore = [](const Point& a, const Point& b)
    { return std::tie(a.x, a.y, a.z) < std::tie(b.x, b.y, b.z); };
    const auto firstBetween = static_cast<std::ptrdiff_t>(points.size());
    for (const std::vector<Point>& places : between)
        points.insert(points.end(), places.begin(), places.end());
    std::sort(points.begin() + firstBetween, points.end(), isBefore);
    points.erase(std::unique(points.begin() + firstBetween, points.end()), points.end());

    Mesh::Triangles triangles(firstOfPatch.back());
    misc::ParallelFor(
        patchCount,
        [&](std::int32_t i)
        {
            const auto getIndex = [&](std::uint32_t place)
            {
                if (place < endOfNails)
                    return indices[place];
                const auto point = std::lower_bound(
                    points.begin() + firstBetween, points.end(), between[i][place - endOfNails], isBefore);
                return static_cast<std::uint32_t>(point - points.begin());
            };
            auto corner = corners[i].begin();
            for (std::size_t k = firstOfPatch[i]; k < firstOfPatch[i + 1]; ++k, corner += 3)
            {
                const auto& [a, b, c] =
                    triangles[k].vertexIndices = {getIndex(corner[0]), getIndex(corner[1]), getIndex(corner[2])};
                triangles[k].normal = Normalized(cadcam::GetFaceNormal(points[a], points[b], points[c]));
            }
        },
        m_threadCount);
    return misc::MakeAutoPointer<Mesh>(misc::MakeAutoPointer<Mesh::Points>(std::move(points)),
        misc::MakeAutoPointer<Mesh::Triangles>(std::move(triangles)), measures::qdMeasurable::Units::Metric);
}
} // namespace Verifier
