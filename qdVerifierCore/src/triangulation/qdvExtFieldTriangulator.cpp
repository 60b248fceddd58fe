#include "qdVerifierCore/src/triangulation/qdvExtFieldTriangulator.h"

#include "foundation/ParallelFor.h"

#include <algorithm>
#include <ranges>

namespace Verifier
{
namespace
{
using Dual::Place;
using Dual::RegionSurface;

constexpr std::uint32_t kNone = 0xFFFFFFFF;

/// The blocks that cover the grid, with a layer of cells beyond its ends.
class Regions
{
public:
    explicit Regions(const std::array<qdvWorkpiece::Scaling, 3>& axes)
    {
        for (int axis = 0; axis < 3; ++axis)
            m_counts[axis] = axes[axis].count / RegionSurface::kCells + 1;
    }

    std::int32_t GetCount() const { return m_counts[0] * m_counts[1] * m_counts[2]; }

    Place GetFirstCell(std::int32_t region) const
    {
        const std::int32_t x = region % m_counts[0];
        const std::int32_t y = region / m_counts[0] % m_counts[1];
        const std::int32_t z = region / m_counts[0] / m_counts[1];
        return {x * RegionSurface::kCells - 1, y * RegionSurface::kCells - 1, z * RegionSurface::kCells - 1};
    }

    std::int32_t Find(const Place& cell) const
    {
        const auto getPlace = [&cell](int axis) { return (cell[axis] + 1) / RegionSurface::kCells; };
        return getPlace(0) + m_counts[0] * (getPlace(1) + m_counts[1] * getPlace(2));
    }

private:
    Place m_counts;
};

/// What is left of a region's surface once its blocks are known.
struct Piece
{
    std::vector<Dual::Vector> vertices;
    std::vector<RegionSurface::Triangle> triangles;
    std::vector<RegionSurface::SharedVertices> shared;
    std::vector<std::uint32_t> indices; ///< of the vertices in the mesh, once they are known
    std::uint32_t ownCount = 0;
};

bool IsBefore(const Place& a, const Place& b)
{
    return std::ranges::lexicographical_compare(a | std::views::reverse, b | std::views::reverse);
}
} // namespace

qdvExtFieldTriangulator::qdvExtFieldTriangulator(
    const qdvExtFieldWorkpiece& stock, float tolerance, std::int32_t threadCount)
    : m_threadCount(threadCount)
{
    const Regions regions(stock.GetScaling());
    std::vector<Piece> pieces(regions.GetCount());
    misc::ParallelFor(threadCount, regions.GetCount(),
        [&](std::int32_t i)
        {
            const RegionSurface surface(stock, regions.GetFirstCell(i));
            Piece& piece = pieces[i];
            piece = {surface.GetVertices(), surface.GetTriangles(), surface.GetSharedVertices(), {}, 0};
            piece.indices.resize(piece.vertices.size());
            for (const auto& shared : piece.shared)
                if (regions.Find(shared.cell) != i)
                    std::fill_n(piece.indices.begin() + shared.first, shared.count, kNone);
            for (std::uint32_t& index : piece.indices)
                if (index != kNone)
                    index = piece.ownCount++;
        });

    std::vector<std::uint32_t> firstPoints{0};
    std::vector<std::size_t> firstTriangles{0};
    for (const Piece& piece : pieces)
    {
        firstPoints.push_back(firstPoints.back() + piece.ownCount);
        firstTriangles.push_back(firstTriangles.back() + piece.triangles.size());
    }
    m_points.resize(firstPoints.back());
    m_triangles.resize(firstTriangles.back());

    misc::ParallelFor(threadCount, regions.GetCount(),
        [&](std::int32_t i)
        {
            const Piece& piece = pieces[i];
            std::vector<std::uint32_t> indices = piece.indices;
            for (std::size_t k = 0; k < indices.size(); ++k)
                if (indices[k] != kNone)
                {
                    indices[k] += firstPoints[i];
                    m_points[indices[k]] = piece.vertices[k];
                }
            for (const auto& shared : piece.shared)
            {
                if (indices[shared.first] != kNone)
                    continue;
                const std::int32_t owner = regions.Find(shared.cell);
                const Piece& other = pieces[owner];
                const auto place =
                    std::ranges::lower_bound(other.shared, shared.cell, IsBefore, &RegionSurface::SharedVertices::cell);
                for (std::uint32_t k = 0; k < shared.count; ++k)
                    indices[shared.first + k] = firstPoints[owner] + other.indices[place->first + k];
            }
            auto triangle = m_triangles.begin() + firstTriangles[i];
            for (const auto& [corners, normal] : piece.triangles)
                *triangle++ = {indices[corners[0]], indices[corners[1]], indices[corners[2]]};
        });
}

void qdvExtFieldTriangulator::Triangulate(const TriangleHandler& handler) const
{
    constexpr std::size_t kTrianglesAtOnce = 4096;
    std::vector<Triangle> triangles;
    for (std::size_t first = 0; first < m_triangles.size(); first += kTrianglesAtOnce)
    {
        triangles.clear();
        const std::size_t end = std::min(first + kTrianglesAtOnce, m_triangles.size());
        for (std::size_t i = first; i < end; ++i)
        {
            const auto& [a, b, c] = m_triangles[i];
            triangles.push_back({m_points[a], m_points[b], m_points[c]});
        }
        handler(triangles);
    }
}

qdvTriangulator::MeshPointer qdvExtFieldTriangulator::CreateMesh() const
{
    using Mesh = cadcam::qdTMesh<float>;
    Mesh::Triangles triangles;
    triangles.reserve(m_triangles.size());
    for (const auto& [a, b, c] : m_triangles)
        triangles.push_back({.vertexIndices = {a, b, c},
            .normal = Normalized(cadcam::GetFaceNormal(m_points[a], m_points[b], m_points[c]))});
    return misc::MakeAutoPointer<Mesh>(misc::MakeAutoPointer<Mesh::Points>(m_points),
        misc::MakeAutoPointer<Mesh::Triangles>(std::move(triangles)), measures::qdMeasurable::Units::Metric);
}
} // namespace Verifier
