#pragma once

#include "qdVerifierGeom/qd3dBoundingBox.h"

#include <array>
#include <cstdint>
#include <unordered_map>
#include <vector>

namespace cadcam
{
/// Finds what was stored near a segment. The leaves of this octree are the cells of a regular grid over a box; they are
/// reached by their place in it, without the nodes above them, and only those that hold something exist.
///
/// It knows nothing of what it stores but numbers: the results are candidates. Searching is safe on many threads.
class qdLine3dOctree
{
public:
    using Point = qdTPoint3d<double>;
    using Element = std::uint64_t;

    /// With 2^depth cells an axis, for a depth from 1 to 31; any other throws. The box may be flat.
    qdLine3dOctree(const qd3dBoundingBox<double>& box, int depth);

    /// Stores the element in all cells of the box that the segment comes as close to as the distance, along each axis.
    /// A segment may be a point.
    void AddSegment(const Point& start, const Point& end, Element element, double distance = 0);

    /// The elements of all cells that the segment comes as close to, each once, in ascending order.
    std::vector<Element> GetElementsOfSegment(const Point& start, const Point& end, double distance = 0) const;

private:
    using Cell = std::array<std::uint32_t, 3>;
    struct CellHash
    {
        std::size_t operator()(const Cell& cell) const;
    };

    std::vector<Cell> GetCellsOfSegment(const Point& start, const Point& end, double distance) const;
    Point ToCellUnits(const Point& vector) const;

    Point m_origin;
    Point m_cellsPerLength; ///< 0 where the box is flat
    double m_cellsPerAxis;
    std::unordered_map<Cell, std::vector<Element>, CellHash> m_leaves;
};
} // namespace cadcam
