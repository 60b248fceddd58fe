#include "qdVerifierCore/src/collision/MeasureClearance.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdOpenMPParams.h"
#include "qdVerifierCore/src/collision/EdgeFinder.h"
#include "qdVerifierCore/src/workpiece/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <mutex>
#include <optional>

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
    explicit Nearest(float reach) : m_reach(reach) {}

    /// What a distance must fall below to count.
    float GetLimit(std::int32_t chunkId)
    {
        const std::lock_guard lock(m_mutex);
        const auto found = m_clearances.find(chunkId);
        return found != m_clearances.end() ? found->second.distance : m_reach;
    }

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
    float m_reach;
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

/// Goes from point to point. No surface can be nearer to the next one than its distance from the last one less the way
/// between them, so most points need no look at the mesh.
class PointMeter
{
public:
    PointMeter(const cadcam::TriangleTree& mesh, const qdvListSurface& board)
        : m_mesh(mesh),
          m_depth(board.GetNailTolerance()),
          m_deepest(kSpacings * std::max(board.GetFirstAxis().spacing, board.GetSecondAxis().spacing))
    {
    }

    /// The distance from the mesh, if it is below the limit.
    std::optional<float> Measure(const cadcam::TriangleTree::ExactPoint& place, float limit)
    {
        const double way = Length(place - m_place);
        if (m_distance - way > std::max(m_deepest, limit))
            return std::nullopt;
        const double farthest = m_distance == kUnknown ? std::numeric_limits<double>::max() : m_distance + way;
        m_place = place;
        m_distance = m_mesh.FindNearest(place, farthest * kRounding + m_depth)->distance;
        if (m_distance > m_depth && m_distance <= m_deepest && m_mesh.IsInside(place, {0, 1, 2}))
            return Clearance::kOverlap;
        return m_distance < limit ? std::optional(static_cast<float>(m_distance)) : std::nullopt;
    }

    bool CanBeWithin(const cadcam::TriangleTree::ExactPoint& place, float limit) const
    {
        return m_distance - Length(place - m_place) <= limit;
    }

private:
    static constexpr double kUnknown = -1;
    static constexpr double kRounding = 1 + 1e-6;
    static constexpr float kSpacings = 3;

    const cadcam::TriangleTree& m_mesh;
    float m_depth; ///< that a point must lie inside the mesh, or it just touches

    /// Where a mesh cuts the stock, some points lie inside it near its surface. If all lie deeper, it is a cabin around
    /// the stock.
    float m_deepest;

    cadcam::TriangleTree::ExactPoint m_place;
    double m_distance = kUnknown;
};

/// How near the surface of the stock comes to the mesh.
class SurfaceMeter
{
public:
    SurfaceMeter(const qdvExtFieldWorkpiece& stock, const cadcam::TriangleTree& mesh,
        const MATH::Frame<float>& placement, Nearest& nearest)
        : m_edgeFinder(stock), m_mesh(mesh), m_toMesh(placement.Inverse()), m_nearest(nearest)
    {
    }

    void Measure(const qdvListSurface& board, const Box& region) const
    {
        misc::ParallelFor(qdOpenMPParams::GetThreadCount(), board.GetSecondAxis().count,
            [&](std::int32_t j)
            {
                if (IsBetween(region.min.y, board.GetSecondAxis().GetCoordinate(j), region.max.y))
                    MeasureRow(board, region, j);
            });
    }

private:
    static bool IsBetween(float low, float x, float high) { return low <= x && x <= high; }

    void MeasureRow(const qdvListSurface& board, const Box& region, std::int32_t j) const
    {
        const float v = board.GetSecondAxis().GetCoordinate(j);
        const float farthestEdge = std::hypot(board.GetFirstAxis().spacing, board.GetSecondAxis().spacing);
        std::vector<Point> edges;
        std::vector<PointMeter> meters; // one for each point of a nail, since its neighbors are nearer than the others
        std::int32_t chunkId = qdvVertexData::kNone;
        float limit = m_nearest.GetLimit(chunkId);
        for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
        {
            const float u = board.GetFirstAxis().GetCoordinate(i);
            if (!IsBetween(region.min.x, u, region.max.x))
                continue;
            const qdvNail& nail = board.GetNail(i, j);
            for (std::size_t k = 0; k < nail.size(); ++k)
            {
                if (!IsBetween(region.min.z, nail[k].height, region.max.z))
                    continue;
                if (nail[k].data.chunkId != chunkId)
                {
                    chunkId = nail[k].data.chunkId;
                    limit = m_nearest.GetLimit(chunkId);
                }
                if (limit == Clearance::kOverlap)
                    continue;
                while (meters.size() <= k)
                    meters.emplace_back(m_mesh, board);
                const Point place = util::FromNewZ(board.GetDirection(), Point{u, v, board.GetBase() + nail[k].height});
                const cadcam::TriangleTree::ExactPoint inMesh(m_toMesh.Transform(place));
                if (const auto distance = meters[k].Measure(inMesh, limit))
                {
                    limit = *distance;
                    m_nearest.Add({limit, place, chunkId});
                }
                if (limit > 0 && meters[k].CanBeWithin(inMesh, limit + farthestEdge))
                {
                    edges.clear();
                    m_edgeFinder.Find(board, i, j, k, edges);
                    MeasureEdges(edges, chunkId, limit);
                }
            }
        }
    }

    /// Edges are somewhat uncertain, so they tell distances, but not that the mesh and the material overlap.
    void MeasureEdges(const std::vector<Point>& edges, std::int32_t chunkId, float& limit) const
    {
        for (const Point& edge : edges)
            if (const auto nearest =
                    m_mesh.FindNearest(cadcam::TriangleTree::ExactPoint(m_toMesh.Transform(edge)), limit);
                nearest && nearest->distance < limit)
            {
                limit = static_cast<float>(nearest->distance);
                m_nearest.Add({limit, edge, chunkId});
            }
    }

    EdgeFinder m_edgeFinder;
    const cadcam::TriangleTree& m_mesh;
    MATH::Frame<float> m_toMesh;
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
        if (middle == from || middle == to) // too far away to be told apart
            return;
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
    const float width = reach + workpiece.GetPrecision(); // edges are a little further out than the nails
    const Point margin(width, width, width);
    region = {region.min - margin, region.max + margin};
    const Box materialBox{material.GetMinimum(), material.GetMaximum()};
    if (!region.Overlaps(materialBox))
        return {};

    Nearest nearest(reach);
    const SurfaceMeter meter(workpiece, mesh, placement, nearest);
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
