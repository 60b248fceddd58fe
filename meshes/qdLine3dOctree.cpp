#include "meshes/qdLine3dOctree.h"

#include "foundation/qdException.h"
#include "qdverifiermath/Range.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
using Point = qdTPoint3d<double>;
using Span = Verifier::Range<double>;

/// A segment in units of cells, and how far from it, on each axis, cells still belong to it.
struct WideSegment
{
    /// What lies on the border between two cells belongs to both, whatever rounding does.
    static constexpr double kSlack = 1e-6;

    WideSegment(const Point& start, const Point& end, const Point& distance)
        : start(start), way(end - start), width(distance + Point{kSlack, kSlack, kSlack})
    {
    }

    /// The cells of the axis that the part of the segment reaches.
    Span GetCells(Span part, int axis, double cellsPerAxis) const
    {
        const auto [low, high] = std::minmax({start[axis] + part.first * way[axis], start[axis] + part.last * way[axis]});
        const double from = std::floor(low - width[axis]);
        const double to = std::floor(high + width[axis]);
        if (!(from < cellsPerAxis && to >= 0))
            return {0, -1};
        return {std::max(from, 0.), std::min(to, cellsPerAxis - 1)};
    }

    /// The share of the part that reaches the cell of the axis.
    Span Clip(Span part, int axis, double cell) const
    {
        Verifier::Clip(part, start[axis], way[axis], {cell - width[axis], cell + 1 + width[axis]});
        return part;
    }

    Point start;
    Point way;
    Point width;
};
} // namespace

qdLine3dOctree::qdLine3dOctree(const qd3dBoundingBox<double>& box, int depth)
    : m_origin(box.GetMinimum()), m_cellsPerAxis(std::ldexp(1, depth))
{
    constexpr int kDeepest = 31;
    if (depth < 1 || depth > kDeepest)
        misc::ThrowException("Cannot create Octree with Deep = 0  or Deep > 31 !!!");
    const Point size = box.GetSize();
    for (int axis = 0; axis < 3; ++axis)
        m_cellsPerLength[axis] = size[axis] > 0 ? m_cellsPerAxis / size[axis] : 0;
}

void qdLine3dOctree::AddSegment(const Point& start, const Point& end, Element element, double distance)
{
    for (const Cell& cell : GetCellsOfSegment(start, end, distance))
        m_leaves[cell].push_back(element);
}

std::vector<qdLine3dOctree::Element> qdLine3dOctree::GetElementsOfSegment(
    const Point& start, const Point& end, double distance) const
{
    std::vector<Element> elements;
    for (const Cell& cell : GetCellsOfSegment(start, end, distance))
        if (const auto leaf = m_leaves.find(cell); leaf != m_leaves.end())
            elements.insert(elements.end(), leaf->second.begin(), leaf->second.end());
    std::ranges::sort(elements);
    const auto repeated = std::ranges::unique(elements);
    elements.erase(repeated.begin(), repeated.end());
    return elements;
}

/// Layer by layer along x, row by row along y: each time only the part of the segment that reaches there counts.
std::vector<qdLine3dOctree::Cell> qdLine3dOctree::GetCellsOfSegment(
    const Point& start, const Point& end, double distance) const
{
    const WideSegment segment(
        ToCellUnits(start - m_origin), ToCellUnits(end - m_origin), ToCellUnits({distance, distance, distance}));
    constexpr Span kWhole{0, 1};
    std::vector<Cell> cells;
    const Span layers = segment.GetCells(kWhole, 0, m_cellsPerAxis);
    for (double x = layers.first; x <= layers.last; ++x)
    {
        const Span inLayer = segment.Clip(kWhole, 0, x);
        const Span rows = segment.GetCells(inLayer, 1, m_cellsPerAxis);
        for (double y = rows.first; y <= rows.last; ++y)
        {
            const Span inRow = segment.Clip(inLayer, 1, y);
            const Span places = segment.GetCells(inRow, 2, m_cellsPerAxis);
            for (double z = places.first; z <= places.last; ++z)
                cells.push_back(
                    {static_cast<std::uint32_t>(x), static_cast<std::uint32_t>(y), static_cast<std::uint32_t>(z)});
        }
    }
    return cells;
}

Point qdLine3dOctree::ToCellUnits(const Point& vector) const
{
    return {vector.x * m_cellsPerLength.x, vector.y * m_cellsPerLength.y, vector.z * m_cellsPerLength.z};
}

std::size_t qdLine3dOctree::CellHash::operator()(const Cell& cell) const
{
    constexpr std::uint64_t kFactor = 0x9e3779b97f4a7c15;
    std::uint64_t hash = 0;
    for (const std::uint32_t index : cell)
        hash = (hash ^ index) * kFactor;
    return hash ^ hash >> 32;
}
} // namespace cadcam
