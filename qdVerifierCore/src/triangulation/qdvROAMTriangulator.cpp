#include "qdVerifierCore/src/triangulation/qdvROAMTriangulator.h"

#include "foundation/ParallelFor.h"

#include <algorithm>

namespace Verifier
{
using Corner = Roam::qdvROAMTerrain::Corner;

qdvROAMTriangulator::qdvROAMTriangulator(const qdvHeightField2d& field, float tolerance, std::int32_t threadCount)
    : m_field(field), m_threadCount(threadCount), m_terrain(field, tolerance / 2, threadCount)
{
}

void qdvROAMTriangulator::Triangulate(const TriangleHandler& handler) const
{
    const std::int32_t rowsAtOnce = 2 * m_threadCount;
    std::vector<std::vector<Triangle>> rows(rowsAtOnce);
    for (std::int32_t first = 0; first < m_terrain.GetRowCount(); first += rowsAtOnce)
    {
        const std::int32_t count = std::min(rowsAtOnce, m_terrain.GetRowCount() - first);
        misc::ParallelFor(m_threadCount, count,
            [&](std::int32_t i)
            {
                rows[i].clear();
                for (const auto& [a, b, c] : m_terrain.GetTriangles(first + i))
                    rows[i].push_back({GetPosition(a), GetPosition(b), GetPosition(c)});
            });
        for (std::int32_t i = 0; i < count; ++i)
            handler(rows[i]);
    }
}

qdvTriangulator::MeshPointer qdvROAMTriangulator::CreateMesh() const
{
    using Mesh = cadcam::qdTMesh<float>;
    const std::int32_t rowCount = m_terrain.GetRowCount();
    std::vector<std::vector<Roam::qdvROAMTerrain::Triangle>> rows(rowCount);
    misc::ParallelFor(m_threadCount, rowCount, [&](std::int32_t row) { rows[row] = m_terrain.GetTriangles(row); });

    // Points in the order of x, y and z, as meshes have them.
    constexpr std::uint32_t kUsed = 1;
    const auto countY = static_cast<std::size_t>(m_field.GetAxisY().count);
    const auto getPlace = [countY](const Corner& corner)
    { return 2 * (countY * corner.x + corner.y) + (corner.height > 0); };
    std::vector<std::uint32_t> indices(2 * m_field.GetNailCount());
    for (const auto& row : rows)
        for (const auto& triangle : row)
            for (const Corner& corner : triangle)
                indices[getPlace(corner)] = kUsed;

    Mesh::Points points;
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

    std::vector<std::size_t> firstOfRow{0};
    for (const auto& row : rows)
        firstOfRow.push_back(firstOfRow.back() + row.size());
    Mesh::Triangles triangles(firstOfRow.back());
    misc::ParallelFor(m_threadCount, rowCount,
        [&](std::int32_t row)
        {
            auto triangle = triangles.begin() + firstOfRow[row];
            for (const auto& [a, b, c] : rows[row])
            {
                triangle->vertexIndices = {indices[getPlace(a)], indices[getPlace(b)], indices[getPlace(c)]};
                const auto& [i, j, k] = triangle->vertexIndices;
                triangle->normal = Normalized(cadcam::GetFaceNormal(points[i], points[j], points[k]));
                ++triangle;
            }
        });
    return misc::MakeAutoPointer<Mesh>(misc::MakeAutoPointer<Mesh::Points>(std::move(points)),
        misc::MakeAutoPointer<Mesh::Triangles>(std::move(triangles)), measures::qdMeasurable::Units::Metric);
}

qdvTriangulator::Point qdvROAMTriangulator::GetPosition(const Corner& corner) const
{
    return {m_field.GetAxisX().GetCoordinate(corner.x), m_field.GetAxisY().GetCoordinate(corner.y),
        m_field.GetBase() + corner.height};
}
} // namespace Verifier
