#include "qdVerifierCore/src/collision/MeasureClearance.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdOpenMPParams.h"
#include "qdVerifierCore/src/workpiece/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <mutex>

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;
using Triangle = cadcam::TriangleTree::Triangle;
using Box = qdvListSurface::AlignedBox;

/// Keeps the smallest distance of every chunk. Threads may add to it.
class Nearest
{
public:
    void Add(const Clearance& clearance)
    {
        const std::lock_guard lock(m_mutex);
        const auto [found, isNew] = m_clearances.emplace(clearance.chunkId, clearance);
        if (!isNew && clearance.distance < found->second.distance)
            found->second = clearance;
    }

    std::vector<Clearance> GetAll() const
    {
        std::vector<Clearance> all;
        for (const auto& [chunkId, clearance] : m_clearances)
            all.push_back(clearance);
        return all;
    }

private:
    std::mutex m_mutex;
    std::map<std::int32_t, Clearance> m_clearances;
};

Box GetBox(const std::array<Point, 3>& corners)
{
    Box box;
    for (const Point& corner : corners)
        box.Extend(corner);
    return box;
}

/// How near the surface of the stock comes to the mesh.
class SurfaceMeter
{
public:
    SurfaceMeter(const cadcam::TriangleTree& mesh, const MATH::Frame<float>& placement, float reach, Nearest& nearest)
        : m_mesh(mesh), m_toMesh(placement.Inverse()), m_reach(reach), m_nearest(nearest)
    {
    }

    void Measure(const qdvListSurface& board, const Box& region) const
    {
        const auto isBetween = [](float low, float x, float high) { return low <= x && x <= high; };
        const float depth = board.GetNailTolerance();
        misc::ParallelFor(qdOpenMPParams::GetThreadCount(), board.GetSecondAxis().count,
            [&](std::int32_t j)
            {
                const float v = board.GetSecondAxis().GetCoordinate(j);
                if (!isBetween(region.min.y, v, region.max.y))
                    return;
                for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
                {
                    const float u = board.GetFirstAxis().GetCoordinate(i);
                    if (!isBetween(region.min.x, u, region.max.x))
                        continue;
                    for (const qdvSurfaceElement& point : board.GetNail(i, j))
                        if (isBetween(region.min.z, point.height, region.max.z))
                            MeasurePoint(
                                util::FromNewZ(board.GetDirection(), Point{u, v, board.GetBase() + point.height}),
                                point.data.chunkId, depth);
                }
            });
    }

private:
    void MeasurePoint(const Point& place, std::int32_t chunkId, float depth) const
    {
        const cadcam::TriangleTree::ExactPoint inMesh(m_toMesh.Transform(place));
        const auto nearest = m_mesh.FindNearest(inMesh);
        if (nearest->distance > depth && m_mesh.IsInside(inMesh, {0, 1, 2}))
            m_nearest.Add({Clearance::kOverlap, place, chunkId});
        else if (nearest->distance <= m_reach)
            m_nearest.Add({static_cast<float>(nearest->distance), place, chunkId});
    }

    const cadcam::TriangleTree& m_mesh;
    MATH::Frame<float> m_toMesh;
    float m_reach;
    Nearest& m_nearest;
};

/// Finds where the surface of the mesh runs inside the material, which the surface of the stock needn't show.
class PenetrationFinder
{
public:
    PenetrationFinder(const qdvListSurface& board, float spacing, Nearest& nearest)
        : m_board(board), m_spacing(spacing), m_nearest(nearest)
    {
    }

    /// Looks at places as dense as the nails. The triangle is in the board's frame.
    void Search(const std::array<Point, 3>& corners, const Box& material) const
    {
        if (!GetBox(corners).Overlaps(material))
            return;
        const auto& [a, b, c] = corners;
        const std::array<float, 3> lengths{Length(b - a), Length(c - b), Length(a - c)};
        const auto longest = std::ranges::max_element(lengths) - lengths.begin();
        if (lengths[longest] <= m_spacing)
            return Test((a + b + c) * (1 / 3.0f));
        const Point& from = corners[longest];
        const Point& to = corners[(longest + 1) % 3];
        const Point& opposite = corners[(longest + 2) % 3];
        const Point middle = (from + to) * 0.5f;
        Search({from, middle, opposite}, material);
        Search({middle, to, opposite}, material);
    }

private:
    /// All nails around the place must have material there: then it doesn't just touch.
    void Test(const Point& place) const
    {
        const auto [firstU, lastU] = FindLines(m_board.GetFirstAxis(), place.x);
        const auto [firstV, lastV] = FindLines(m_board.GetSecondAxis(), place.y);
        std::int32_t chunkId = qdvVertexData::kNone;
        for (const std::int32_t i : {firstU, lastU})
            for (const std::int32_t j : {firstV, lastV})
            {
                if (i < 0 || j < 0 || i >= m_board.GetFirstAxis().count || j >= m_board.GetSecondAxis().count)
                    return;
                const qdvSurfaceElement* entry = FindMaterial(m_board.GetNail(i, j), place.z);
                if (!entry)
                    return;
                chunkId = entry->data.chunkId;
            }
        const Point inStock(place.x, place.y, place.z + m_board.GetBase());
        m_nearest.Add({Clearance::kOverlap, util::FromNewZ(m_board.GetDirection(), inStock), chunkId});
    }

    std::pair<std::int32_t, std::int32_t> FindLines(const qdvListSurface::Scaling& axis, float coordinate) const
    {
        constexpr float kOnLine = 0.001f; // of the way to the next one
        const float line = (coordinate - axis.start) / axis.spacing;
        return {static_cast<std::int32_t>(std::floor(line - kOnLine)),
            static_cast<std::int32_t>(std::ceil(line + kOnLine))};
    }

    const qdvSurfaceElement* FindMaterial(const qdvNail& nail, float height) const
    {
        const float depth = m_board.GetNailTolerance();
        for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
            if (nail[entry].height + depth < height && height < nail[entry + 1].height - depth)
                return &nail[entry];
        return nullptr;
    }

    const qdvListSurface& m_board;
    float m_spacing;
    Nearest& m_nearest;
};
} // namespace

std::vector<Clearance> MeasureClearance(
    qdvExtFieldWorkpiece& workpiece, const cadcam::TriangleTree& mesh, const MATH::Frame<float>& placement, float reach)
{
    const qdvWorkpiece::Box material = workpiece.GetMaterialBox();
    if (!material.IsInitialized())
        return {};
    std::vector<Triangle> placed = mesh.GetTriangles();
    Box region;
    for (Triangle& triangle : placed)
    {
        for (Point& corner : triangle.corners)
            corner = placement.Transform(corner);
        region.Extend(GetBox(triangle.corners));
    }
    const Point margin(reach, reach, reach);
    region = {region.min - margin, region.max + margin};
    const Box materialBox{material.GetMinimum(), material.GetMaximum()};
    if (!region.Overlaps(materialBox))
        return {};

    Nearest nearest;
    const SurfaceMeter meter(mesh, placement, reach, nearest);
    for (const qdvListSurface& board : workpiece.GetSurfaces())
        meter.Measure(board, board.ToBoard(region));

    const qdvListSurface& board = workpiece.GetSurface(2);
    const PenetrationFinder finder(board, workpiece.GetPrecision(), nearest);
    const Point base(0, 0, board.GetBase());
    for (const Triangle& triangle : placed)
    {
        const auto& [a, b, c] = triangle.corners;
        finder.Search({a - base, b - base, c - base}, board.ToBoard(materialBox));
    }
    return nearest.GetAll();
}
} // namespace Verifier
