/*
 * Turns the terrain of a height field into plain triangles, handed out in batches, or into one
 * mesh whose triangles share their points. The terrain is built with the triangulator and only
 * read afterwards, so threads can ask for different patches at once. The mesh takes two passes
 * over the patches: the first counts triangles and notes which corners occur, the second fills in
 * indices and normals. The points are numbered in between, so both passes must see the same
 * triangles.
 */
#include "qdVerifierCore/src/triangulation/qdvROAMTriangulator.h"

#include "foundation/ParallelFor.h"

#include <algorithm>
#include <atomic>
#include <numeric>
#include <tuple>

namespace Verifier
{
namespace
{
constexpr float kFar = geom::TAlignedBox3<float>::kFar;
} // namespace

qdvROAMTriangulator::qdvROAMTriangulator(const qdvHeightField2d& field, float tolerance, std::int32_t threadCount)
    : qdvROAMTriangulator(field, tolerance, threadCount, {{-kFar, -kFar, -kFar}, {kFar, kFar, kFar}})
{
}

// The terrain gets half the tolerance because its nails may lie up to twice its own from the
// planes: 0.1 here becomes 0.05 there, and 0.1 again at worst.
qdvROAMTriangulator::qdvROAMTriangulator(
    const qdvHeightField2d& field, float tolerance, std::int32_t threadCount, const geom::TAlignedBox3<float>& part)
    : m_threadCount(threadCount), m_terrain(field, tolerance / 2, threadCount, part)
{
}

std::vector<qdvTriangulator::Triangle> qdvROAMTriangulator::GetTriangles(std::int32_t patch) const
{
    std::vector<Triangle> triangles;
    for (const auto& [a, b, c] : m_terrain.GetTriangles(patch))
        triangles.push_back({{a.position, b.position, c.position}});
    return triangles;
}

void qdvROAMTriangulator::Triangulate(const TriangleHandler& handler) const
{
    // Bounds the memory, as no more than 256 patches of triangles are held at a time. 600 patches
    // come in batches of 256, 256 and 88.
    constexpr std::int32_t kPatchesAtOnce = 256;
    const std::vector<std::int32_t> patches = m_terrain.FindPatches();
    const auto patchCount = static_cast<std::int32_t>(patches.size());
    std::vector<std::vector<Triangle>> triangles(kPatchesAtOnce);
    for (std::int32_t first = 0; first < patchCount; first += kPatchesAtOnce)
    {
        const std::int32_t count = std::min(kPatchesAtOnce, patchCount - first);
        misc::ParallelFor(
            count, [&](std::int32_t i) { triangles[i] = GetTriangles(patches[first + i]); }, m_threadCount);
        // Outside of the parallel loop, so the handler gets one patch after the other, in the
        // order of FindPatches.
        for (std::int32_t i = 0; i < count; ++i)
            handler(triangles[i]);
    }
}

/// Twice through the triangles takes less time than keeping them for the second part.
qdvTriangulator::MeshPointer qdvROAMTriangulator::CreateMesh() const
{
    using Mesh = cadcam::qdTMesh<float>;
    constexpr std::uint32_t kUsed = 1;
    const std::vector<std::int32_t> patches = m_terrain.FindPatches();
    const auto patchCount = static_cast<std::int32_t>(patches.size());
    const GridPoint first = m_terrain.GetFirstNail();
    const GridPoint size = m_terrain.GetLastNail() - first + GridPoint{1, 1};
    const auto countY = static_cast<std::size_t>(size.y);
    // Each nail has two places, base before top. With countY = 5, the nail (2, 3) past the first
    // gets 2 * (5 * 2 + 3) = 26 for its base and 27 for its top. The loop that numbers the points
    // reverses this. Corners between nails have no place here.
    const auto getPlace = [=](const FieldCorner& corner)
    {
        const GridPoint nail = corner.nail - first;
        return 2 * (countY * nail.x + nail.y) + (corner.place == FieldCorner::Place::Top);
    };

    std::vector<std::uint32_t> indices(2 * countY * size.x); // in the order of x, y and z, as meshes have it
    std::vector<std::size_t> firstOfPatch(patchCount + 1);
    std::vector<std::vector<qdvTriangulator::Point>> between(patchCount); // nails
    misc::ParallelFor(
        patchCount,
        [&](std::int32_t i)
        {
            const auto triangles = m_terrain.GetTriangles(patches[i]);
            firstOfPatch[i + 1] = triangles.size();
            // Patches share the nails on their common border, so two threads may mark the same
            // one; hence the atomic. Relaxed order is enough, as they store the same value and it
            // is read only after the loop.
            for (const auto& triangle : triangles)
                for (const FieldCorner& corner : triangle)
                    if (corner.place == FieldCorner::Place::Between)
                        between[i].push_back(corner.position);
                    else
                        std::atomic_ref(indices[getPlace(corner)]).store(kUsed, std::memory_order_relaxed);
        },
        m_threadCount);
    // Turns counts into starts: patches of 3, 0 and 5 triangles give 0, 3, 3, 8. Each patch can
    // then fill its own range without locks, and the last entry is the total.
    std::partial_sum(firstOfPatch.begin(), firstOfPatch.end(), firstOfPatch.begin());

    Mesh::Points points;
    points.reserve(std::ranges::count(indices, kUsed));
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
    // An offset instead of an iterator, since the insertions below may move the points in memory.
    const auto firstBetween = static_cast<std::ptrdiff_t>(points.size());
    for (const std::vector<Point>& places : between)
        points.insert(points.end(), places.begin(), places.end());
    // Neighbouring patches may both bring the same corner; once sorted, its copies stand together
    // and shrink to one.
    std::sort(points.begin() + firstBetween, points.end(), isBefore);
    points.erase(std::unique(points.begin() + firstBetween, points.end()), points.end());
    const auto getIndex = [&](const FieldCorner& corner)
    {
        if (corner.place != FieldCorner::Place::Between)
            return indices[getPlace(corner)];
        // Needs the order of the sort above. The corner must be among the points already, or the
        // index would be that of another one.
        return static_cast<std::uint32_t>(
            std::lower_bound(points.begin() + firstBetween, points.end(), corner.position, isBefore) - points.begin());
    };

    Mesh::Triangles triangles(firstOfPatch.back());
    misc::ParallelFor(
        patchCount,
        [&](std::int32_t i)
        {
            auto triangle = triangles.begin() + firstOfPatch[i];
            for (const auto& [a, b, c] : m_terrain.GetTriangles(patches[i]))
            {
                triangle->vertexIndices = {getIndex(a), getIndex(b), getIndex(c)};
                const auto& [first, second, third] = triangle->vertexIndices;
                triangle->normal = Normalized(cadcam::GetFaceNormal(points[first], points[second], points[third]));
                ++triangle;
            }
        },
        m_threadCount);
    return misc::MakeAutoPointer<Mesh>(misc::MakeAutoPointer<Mesh::Points>(std::move(points)),
        misc::MakeAutoPointer<Mesh::Triangles>(std::move(triangles)), measures::qdMeasurable::Units::Metric);
}
} // namespace Verifier
