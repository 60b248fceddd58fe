#include "qdVerifierCore/src/triangulation/qdvROAMTriangulator.h"

#include "foundation/ParallelFor.h"
#include "qdVerifierCore/src/nails/GridRows.h"

#include <algorithm>
#include <atomic>
#include <numeric>
#include <tuple>

namespace Verifier
{
using Corner = Roam::qdvROAMTerrain::Corner;

namespace
{
constexpr float kFar = geom::TAlignedBox3<float>::kFar;

Roam::GridPoint FindPoint(const qdvHeightField2d& field, const cadcam::qdTPoint3d<float>& place)
{
    return {SI::FindNearestLine(field.GetAxisX(), place.x), SI::FindNearestLine(field.GetAxisY(), place.y)};
}
} // namespace

qdvROAMTriangulator::qdvROAMTriangulator(const qdvHeightField2d& field, float tolerance, std::int32_t threadCount)
    : qdvROAMTriangulator(field, tolerance, threadCount, {{-kFar, -kFar, -kFar}, {kFar, kFar, kFar}})
{
}

qdvROAMTriangulator::qdvROAMTriangulator(
    const qdvHeightField2d& field, float tolerance, std::int32_t threadCount, const geom::TAlignedBox3<float>& part)
    : m_field(field),
      m_part(FindPoint(field, part.min), FindPoint(field, part.max)),
      m_threadCount(threadCount),
      m_terrain(field, tolerance / 2, m_threadCount, m_part)
{
}

std::vector<qdvTriangulator::Triangle> qdvROAMTriangulator::GetTriangles(std::int32_t patch) const
{
    std::vector<Triangle> triangles;
    for (const auto& [a, b, c] : m_terrain.GetTriangles(patch))
        triangles.push_back({{GetPosition(a), GetPosition(b), GetPosition(c)}});
    return triangles;
}

geom::TAlignedBox3<float> qdvROAMTriangulator::GetSpace(std::int32_t patch) const
{
    const auto [first, last] = m_terrain.GetReach(patch);
    return {{m_field.GetAxisX().GetCoordinate(first.x), m_field.GetAxisY().GetCoordinate(first.y), -kFar},
        {m_field.GetAxisX().GetCoordinate(last.x), m_field.GetAxisY().GetCoordinate(last.y), kFar}};
}

void qdvROAMTriangulator::Triangulate(const TriangleHandler& handler) const
{
    constexpr std::int32_t kPatchesAtOnce = 256;
    const std::vector<std::int32_t> patches = m_terrain.FindPatches(m_part);
    const auto patchCount = static_cast<std::int32_t>(patches.size());
    std::vector<std::vector<Triangle>> triangles(kPatchesAtOnce);
    for (std::int32_t first = 0; first < patchCount; first += kPatchesAtOnce)
    {
        const std::int32_t count = std::min(kPatchesAtOnce, patchCount - first);
        misc::ParallelFor(
            count, [&](std::int32_t i) { triangles[i] = GetTriangles(patches[first + i]); }, m_threadCount);
        for (std::int32_t i = 0; i < count; ++i)
            handler(triangles[i]);
    }
}

/// Twice through the triangles takes less time than keeping them for the second part.
qdvTriangulator::MeshPointer qdvROAMTriangulator::CreateMesh() const
{
    using Mesh = cadcam::qdTMesh<float>;
    constexpr std::uint32_t kUsed = 1;
    const std::vector<std::int32_t> patches = m_terrain.FindPatches(m_part);
    const auto patchCount = static_cast<std::int32_t>(patches.size());
    const auto countY = static_cast<std::size_t>(m_field.GetAxisY().count);
    const auto getPlace = [countY](const Corner& corner)
    { return 2 * (countY * corner.x + corner.y) + (corner.height > 0); };

    std::vector<std::uint32_t> indices(2 * m_field.GetNailCount()); // in the order of x, y and z, as meshes have it
    std::vector<std::size_t> firstOfPatch(patchCount + 1);
    std::vector<std::vector<Corner>> apart(patchCount); // more than one at a nail: few
    misc::ParallelFor(
        patchCount,
        [&](std::int32_t i)
        {
            const auto triangles = m_terrain.GetTriangles(patches[i]);
            firstOfPatch[i + 1] = triangles.size();
            for (const auto& triangle : triangles)
                for (const Corner& corner : triangle)
                    if (corner.stretch != 0)
                        apart[i].push_back(corner);
                    else
                        std::atomic_ref(indices[getPlace(corner)]).store(kUsed, std::memory_order_relaxed);
        },
        m_threadCount);
    std::partial_sum(firstOfPatch.begin(), firstOfPatch.end(), firstOfPatch.begin());

    Mesh::Points points;
    points.reserve(std::ranges::count(indices, kUsed));
    for (std::size_t place = 0; place < indices.size(); ++place)
    {
        if (indices[place] != kUsed)
            continue;
        const auto x = static_cast<std::int32_t>(place / 2 / countY);
        const auto y = static_cast<std::int32_t>(place / 2 % countY);
        const bool isTop = place % 2 != 0;
        indices[place] = static_cast<std::uint32_t>(points.size());
        points.push_back(GetPosition({x, y, isTop ? m_field.GetHeight(m_field.GetIndex(x, y)) : 0}));
    }

    const auto getKey = [](const Corner& corner) { return std::tuple(corner.x, corner.y, corner.stretch); };
    std::vector<Corner> split;
    for (const std::vector<Corner>& corners : apart)
        split.insert(split.end(), corners.begin(), corners.end());
    std::ranges::sort(split, {}, getKey);
    split.erase(std::ranges::unique(split).begin(), split.end());
    const auto firstSplit = static_cast<std::uint32_t>(points.size());
    for (const Corner& corner : split)
        points.push_back(GetPosition(corner));
    const auto getIndex = [&](const Corner& corner)
    {
        return corner.stretch == 0
                   ? indices[getPlace(corner)]
                   : firstSplit + static_cast<std::uint32_t>(
                                      std::ranges::lower_bound(split, getKey(corner), {}, getKey) - split.begin());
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

qdvTriangulator::Point qdvROAMTriangulator::GetPosition(const Corner& corner) const
{
    Point position{m_field.GetAxisX().GetCoordinate(corner.x), m_field.GetAxisY().GetCoordinate(corner.y),
        m_field.GetBase() + corner.height};
    if (corner.stretch != 0)
    {
        const auto [x, y] = m_terrain.GetShift(corner);
        position += Point{x * m_field.GetAxisX().spacing, y * m_field.GetAxisY().spacing, 0};
    }
    return position;
}
} // namespace Verifier
