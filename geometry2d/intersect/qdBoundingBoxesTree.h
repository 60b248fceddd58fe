#pragma once

#include "qdVerifierGeom/qd2dBoundingBox.h"

#include <cstddef>
#include <functional>
#include <vector>

namespace cadcam
{
/// Finds those of many boxes that meet another one, without looking at all of them.
class qdBoundingBoxesTree
{
public:
    using Box = qd2dBoundingBox<double>;

    explicit qdBoundingBoxesTree(const std::vector<Box>& boxes);

    /// Visits the indices of the boxes that meet the given one, in ascending order. Boxes that only touch meet, empty
    /// ones never do.
    void FindOverlapping(const Box& box, const std::function<void(std::size_t)>& visit) const;

private:
    void Traverse(std::size_t node, const Box& box, const std::function<void(std::size_t)>& visit) const;

    std::vector<Box> m_nodes; ///< a heap: node k has the children 2k and 2k + 1; the second half are the boxes
};

/// Visits every two boxes that come as close as the tolerance: (0, 3), (0, 7), (1, 2) and so on.
void VisitOverlappingPairs(const std::vector<qdBoundingBoxesTree::Box>& boxes, double tolerance,
    const std::function<void(std::size_t, std::size_t)>& visit);

/// The boxes of curves, held by pointers.
template <class Geometries>
std::vector<qdBoundingBoxesTree::Box> GetBoundingBoxes(const Geometries& geometries)
{
    std::vector<qdBoundingBoxesTree::Box> boxes;
    boxes.reserve(std::size(geometries));
    for (const auto& geometry : geometries)
    {
        const auto box = geometry->GetBoundingBox();
        boxes.emplace_back(qdTPoint2d<double>(box.GetMinimum()), qdTPoint2d<double>(box.GetMaximum()));
    }
    return boxes;
}
} // namespace cadcam
