#include "qdVerifierCore/src/collision/MeasureClearance.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdOpenMPParams.h"
#include "qdVerifierCore/src/collision/EdgeFinder.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <array>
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
    /// Distances within the tolerance of each other are one.
    Nearest(float reach, float tolerance) : m_reach(reach + tolerance), m_tolerance(tolerance) {}

    /// What a distance must fall below to count; 0 when the mesh touches the chunk.
    float GetLimit(std::int32_t chunkId)
    {
        const std::lock_guard lock(m_mutex);
        const auto found = m_clearances.find(chunkId);
        if (found == m_clearances.end())
            return m_reach;
        return found->second.distance <= m_tolerance ? 0 : found->second.distance;
    }

    /// Returns the new limit.
    float Add(const Clearance& clearance)
    {
        {
            const std::lock_guard lock(m_mutex);
            const auto [found, isNew] = m_clearances.emplace(clearance.chunkId, clearance);
            if (!isNew && clearance.distance < found->second.distance)
                found->second = clearance;
        }
        return GetLimit(clearance.chunkId);
    }

    std::vector<Clearance> GetAll() const
    {
        std::vector<Clearance> all;
        for (const auto& [chunkId, clearance] : m_clearances)
            all.push_back({std::max(0.0f, clearance.distance - m_tolerance), clearance.place, chunkId});
        return all;
    }

private:
    float m_reach;
    float m_tolerance;
    std::mutex m_mutex;
    std::map<std::int32_t, Clearance> m_clearances;
};

Box Grow(const Box& box, float width)
{
    const Point margin(width, width, width);
    return {box.min - margin, box.max + margin};
}

/// The start of threads takes longer than a little work.
std::int32_t GetThreadCount(std::size_t itemCount)
{
    constexpr std::size_t kItemsPerThread = 5000;
    return static_cast<std::int32_t>(
        std::clamp<std::size_t>(itemCount / kItemsPerThread, 1, qdOpenMPParams::GetThreadCount()));
}

/// How near the material of the nails comes to the mesh, and the edges that they don't show.
class NailMeter
{
public:
    NailMeter(const qdvExtFieldWorkpiece& stock, const cadcam::TriangleTree& mesh, const MATH::Frame<float>& placement,
        Nearest& nearest)
        : m_hasOtherNails(stock.Is3Ortho()),
          m_edgeFinder(stock),
          m_mesh(mesh),
          m_placement(placement),
          m_toMesh(placement.Inverse()),
          m_nearest(nearest)
    {
    }

    /// Only what lies in a region of the board counts.
    void Measure(const qdvListSurface& board, const Box& region) const
    {
        const auto findLines = [](const qdvListSurface::Scaling& axis, float low, float high) {
            return SI::FindLines(axis, 1 / axis.spacing, {low, high});
        };
        const auto columns = findLines(board.GetFirstAxis(), region.min.x, region.max.x);
        const auto rows = findLines(board.GetSecondAxis(), region.min.y, region.max.y);
        if (columns.first > columns.last || rows.first > rows.last)
            return;
        const std::int32_t rowCount = rows.last - rows.first + 1;
        misc::ParallelFor(GetThreadCount(static_cast<std::size_t>(columns.last - columns.first + 1) * rowCount),
            rowCount, [&](std::int32_t row) { MeasureRow(board, region, columns, rows.first + row); });
    }

private:
    void MeasureRow(
        const qdvListSurface& board, const Box& region, const SI::Range<std::int32_t>& columns, std::int32_t j) const
    {
        const float v = board.GetSecondAxis().GetCoordinate(j);
        const float farthestEdge = std::hypot(board.GetFirstAxis().spacing, board.GetSecondAxis().spacing);
        std::int32_t chunkId = qdvVertexData::kNone;
        float limit = m_nearest.GetLimit(chunkId);
        for (std::int32_t i = columns.first; i <= columns.last; ++i)
        {
            const float u = board.GetFirstAxis().GetCoordinate(i);
            const qdvNail& nail = board.GetNail(i, j);
            for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
            {
                const float low = std::max(nail[entry].height, region.min.z);
                const float high = std::min(nail[entry + 1].height, region.max.z);
                if (low > high)
                    continue;
                if (nail[entry].data.chunkId != chunkId)
                {
                    chunkId = nail[entry].data.chunkId;
                    limit = m_nearest.GetLimit(chunkId);
                }
                if (limit == 0)
                    continue;
                const auto toMesh = [&](float height)
                {
                    const Point place = util::FromNewZ(board.GetDirection(), Point{u, v, board.GetBase() + height});
                    return cadcam::TriangleTree::ExactPoint(m_toMesh.Transform(place));
                };
                const auto found = m_mesh.FindNearest(toMesh(low), toMesh(high), limit + farthestEdge);
                if (!found)
                    continue;
                if (found->distance < limit)
                    limit = m_nearest.Add(
                        {static_cast<float>(found->distance), m_placement.Transform(Point(found->point)), chunkId});
                if (limit > 0 && !m_hasOtherNails)
                    limit = MeasureToNeighbours(board, i, j, low, high, limit);
                if (limit > 0)
                    limit = MeasureEdges(board, i, j, entry, region, limit);
            }
        }
    }

    /// A face of the mesh can run between two nails, through material that only nails across would show.
    float MeasureToNeighbours(
        const qdvListSurface& board, std::int32_t i, std::int32_t j, float low, float high, float limit) const
    {
        const auto toMesh = [&](std::int32_t column, std::int32_t row, float height)
        {
            const Point place{board.GetFirstAxis().GetCoordinate(column), board.GetSecondAxis().GetCoordinate(row),
                board.GetBase() + height};
            return cadcam::TriangleTree::ExactPoint(m_toMesh.Transform(util::FromNewZ(board.GetDirection(), place)));
        };
        for (const auto& [column, row] : {std::pair(i + 1, j), std::pair(i, j + 1)})
        {
            if (column >= board.GetFirstAxis().count || row >= board.GetSecondAxis().count)
                continue;
            const qdvNail& nail = board.GetNail(column, row);
            for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
            {
                const float from = std::max(low, nail[entry].height);
                const float to = std::min(high, nail[entry + 1].height);
                if (from >= to || limit == 0)
                    continue;
                const float height = (from + to) / 2;
                if (const auto found = m_mesh.FindNearest(toMesh(i, j, height), toMesh(column, row, height), limit))
                    limit = m_nearest.Add({static_cast<float>(found->distance),
                        m_placement.Transform(Point(found->point)), nail[entry].data.chunkId});
            }
        }
        return limit;
    }

    float MeasureEdges(const qdvListSurface& board, std::int32_t i, std::int32_t j, std::size_t entry,
        const Box& region, float limit) const
    {
        thread_local std::vector<Point> edges;
        edges.clear();
        m_edgeFinder.Find(board, i, j, entry, region.min.z, region.max.z, edges);
        for (const Point& edge : edges)
            if (const auto found =
                    m_mesh.FindNearest(cadcam::TriangleTree::ExactPoint(m_toMesh.Transform(edge)), limit))
                limit =
                    m_nearest.Add({static_cast<float>(found->distance), edge, board.GetNail(i, j)[entry].data.chunkId});
        return limit;
    }

    bool m_hasOtherNails; ///< across these
    EdgeFinder m_edgeFinder;
    const cadcam::TriangleTree& m_mesh;
    MATH::Frame<float> m_placement;
    MATH::Frame<float> m_toMesh;
    Nearest& m_nearest;
};

/// How near the edges of the mesh come to the material between four nails.
class CellMeter
{
public:
    CellMeter(qdvExtFieldWorkpiece& stock, const Box& material, float reach, Nearest& nearest)
        : m_stock(stock), m_space(Grow(material, reach)), m_spacing(stock.GetPrecision()), m_nearest(nearest)
    {
    }

    void Measure(const Triangle& triangle) const
    {
        const auto& [a, b, c] = triangle.corners;
        for (const auto& [from, to] : {std::pair(a, b), std::pair(b, c), std::pair(c, a)})
            MeasureEdge(from, to);
    }

private:
    struct Column
    {
        float u;
        float v;
        float low;
        float high;
        std::int32_t chunkId;

        Point GetBottom() const { return {u, v, low}; }
        Point GetTop() const { return {u, v, high}; }
    };

    /// Looks at places as dense as the nails.
    void MeasureEdge(const Point& from, const Point& to) const
    {
        Box box;
        box.Extend(from);
        box.Extend(to);
        if (!box.Overlaps(m_space))
            return;
        const Point middle = (from + to) * 0.5f;
        if (Length(to - from) <= m_spacing || middle == from || middle == to)
        {
            for (const qdvListSurface& board : m_stock.GetSurfaces())
                MeasurePlace(board, from);
            return;
        }
        MeasureEdge(from, middle);
        MeasureEdge(middle, to);
    }

    void MeasurePlace(const qdvListSurface& board, const Point& inStock) const
    {
        Point place = util::ToNewZ(board.GetDirection(), inStock);
        place.z -= board.GetBase();
        const auto findCell = [](const qdvListSurface::Scaling& axis, float coordinate)
        {
            constexpr float kRounding = 1e-3f;
            const float line = (coordinate - axis.start) / axis.spacing;
            const bool isOnBoard = -kRounding <= line && line <= static_cast<float>(axis.count - 1) + kRounding;
            return isOnBoard ? std::clamp(static_cast<std::int32_t>(line), 0, axis.count - 2) : -1;
        };
        const std::int32_t i = findCell(board.GetFirstAxis(), place.x);
        const std::int32_t j = findCell(board.GetSecondAxis(), place.y);
        if (i < 0 || j < 0)
            return;
        const std::array columns{FindColumn(board, i, j, place.z), FindColumn(board, i + 1, j, place.z),
            FindColumn(board, i + 1, j + 1, place.z), FindColumn(board, i, j + 1, place.z)};
        for (std::size_t k = 0; k < columns.size(); ++k)
            if (const auto& first = columns[k], &second = columns[(k + 1) % columns.size()]; first && second)
                MeasureWall({*first, *second}, place, board);
        if (std::ranges::all_of(columns, [](const auto& column) { return column.has_value(); }))
            MeasureBlock({*columns[0], *columns[1], *columns[2], *columns[3]}, place, board);
    }

    /// The material of a nail that is nearest to a height.
    static std::optional<Column> FindColumn(const qdvListSurface& board, std::int32_t i, std::int32_t j, float height)
    {
        const qdvNail& nail = board.GetNail(i, j);
        std::optional<Column> nearest;
        float smallestGap = std::numeric_limits<float>::max();
        for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
        {
            const float gap = std::max({0.0f, nail[entry].height - height, height - nail[entry + 1].height});
            if (gap >= smallestGap)
                continue;
            smallestGap = gap;
            nearest = Column{board.GetFirstAxis().GetCoordinate(i), board.GetSecondAxis().GetCoordinate(j),
                nail[entry].height, nail[entry + 1].height, nail[entry].data.chunkId};
        }
        return nearest;
    }

    /// Leaves what surely is material between nails: ends that lie too far apart belong to different surfaces. Returns
    /// whether there is any.
    template <std::size_t N>
    static bool Connect(std::array<Column, N>& columns, float farthest)
    {
        const auto [lowestTop, highestTop] = std::ranges::minmax(columns, {}, &Column::high);
        const auto [lowestBottom, highestBottom] = std::ranges::minmax(columns, {}, &Column::low);
        if (highestBottom.low > lowestTop.high)
            return false;
        for (Column& column : columns)
        {
            if (highestTop.high - lowestTop.high > farthest)
                column.high = lowestTop.high;
            if (highestBottom.low - lowestBottom.low > farthest)
                column.low = highestBottom.low;
        }
        return true;
    }

    void MeasureWall(std::array<Column, 2> columns, const Point& place, const qdvListSurface& board) const
    {
        if (!Connect(columns, m_spacing))
            return;
        const auto& [a, b] = columns;
        MeasureFace({a.GetBottom(), b.GetBottom(), b.GetTop(), a.GetTop()}, place, board, a.chunkId);
    }

    void MeasureBlock(std::array<Column, 4> columns, const Point& place, const qdvListSurface& board) const
    {
        if (!Connect(columns, 2 * m_spacing))
            return;
        const auto& [a, b, c, d] = columns;
        const float x = std::clamp((place.x - a.u) / (b.u - a.u), 0.0f, 1.0f);
        const float y = std::clamp((place.y - a.v) / (d.v - a.v), 0.0f, 1.0f);
        const auto getHeight = [&](float Column::*end)
        { return std::lerp(std::lerp(a.*end, b.*end, x), std::lerp(d.*end, c.*end, x), y); };
        if (getHeight(&Column::low) <= place.z && place.z <= getHeight(&Column::high))
            return Add(0, place, board, a.chunkId);
        MeasureFace({a.GetBottom(), b.GetBottom(), c.GetBottom(), d.GetBottom()}, place, board, a.chunkId);
        MeasureFace({a.GetTop(), b.GetTop(), c.GetTop(), d.GetTop()}, place, board, a.chunkId);
    }

    void MeasureFace(const std::array<Point, 4>& corners, const Point& place, const qdvListSurface& board,
        std::int32_t chunkId) const
    {
        const cadcam::TriangleTree::ExactPoint from(place);
        const auto& [a, b, c, d] = corners;
        for (const Triangle& half : {Triangle{{a, b, c}, 0}, Triangle{{a, c, d}, 0}})
        {
            const auto point = half.GetNearestPoint(from);
            Add(static_cast<float>(Length(point - from)), Point(point), board, chunkId);
        }
    }

    void Add(float distance, Point place, const qdvListSurface& board, std::int32_t chunkId) const
    {
        if (distance >= m_nearest.GetLimit(chunkId))
            return;
        place.z += board.GetBase();
        m_nearest.Add({distance, util::FromNewZ(board.GetDirection(), place), chunkId});
    }

    qdvExtFieldWorkpiece& m_stock;
    Box m_space; ///< in which the material is within reach
    float m_spacing;
    Nearest& m_nearest;
};
} // namespace

std::vector<Clearance> MeasureClearance(
    qdvExtFieldWorkpiece& workpiece, const cadcam::TriangleTree& mesh, const MATH::Frame<float>& placement, float reach)
{
    workpiece.FlushChanges();
    const Box material = workpiece.GetLastComputedBoundingBox({}); // or more
    if (!material.IsValid())
        return {};
    const float tolerance = workpiece.GetNailTolerance();
    const float width = reach + workpiece.GetPrecision(); // edges are a little further out than the nails

    Box region; // the part of the material that anything of the mesh can reach
    std::vector<Triangle> near;
    for (Triangle triangle : mesh.GetTriangles())
    {
        Box box;
        for (Point& corner : triangle.corners)
            box.Extend(corner = placement.Transform(corner));
        box = Grow(box, width);
        if (!box.Overlaps(material))
            continue;
        box.Intersect(material);
        region.Extend(box);
        near.push_back(triangle);
    }
    if (near.empty())
        return {};

    Nearest nearest(reach, tolerance);
    const NailMeter nailMeter(workpiece, mesh, placement, nearest);
    for (const qdvListSurface& board : workpiece.GetSurfaces())
        nailMeter.Measure(board, board.ToBoard(Grow(region, tolerance)));
    const CellMeter cellMeter(workpiece, material, width, nearest);
    misc::ParallelFor(GetThreadCount(near.size()), static_cast<std::int32_t>(near.size()),
        [&](std::int32_t i) { cellMeter.Measure(near[i]); });
    return nearest.GetAll();
}
} // namespace Verifier
