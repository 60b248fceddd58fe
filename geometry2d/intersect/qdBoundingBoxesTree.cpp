/*
 * Builds a binary tree of boxes in one array, where each inner node covers its two children, and
 * searches it from node 1 downwards, dropping a whole subtree as soon as its box misses the one
 * sought. The pair search runs one such query per box on the same tree.
 */
#include "geometry2d/intersect/qdBoundingBoxesTree.h"

#include "geometry2d/intersect/qd2dBoxRelations.h"

#include <algorithm>
#include <bit>

namespace cadcam
{
// Five boxes give 16 nodes: leaves 8 to 12 hold them, 13 to 15 stay default-constructed, and node
// 0 goes unused.
qdBoundingBoxesTree::qdBoundingBoxesTree(const std::vector<Box>& boxes)
    : m_nodes(2 * std::bit_ceil(std::max<std::size_t>(1, boxes.size())))
{
    const std::size_t firstLeaf = m_nodes.size() / 2;
    std::ranges::copy(boxes, m_nodes.begin() + firstLeaf);
    // Counts down so that both children are finished before their parent reads them.
    for (std::size_t node = firstLeaf - 1; node > 0; --node)
    {
        m_nodes[node] = m_nodes[2 * node];
        m_nodes[node].Extend(m_nodes[2 * node + 1]);
    }
}

void qdBoundingBoxesTree::FindOverlapping(const Box& box, const std::function<void(std::size_t)>& visit) const
{
    Traverse(1, box, visit);
}

void qdBoundingBoxesTree::Traverse(
    std::size_t node, const Box& box, const std::function<void(std::size_t)>& visit) const
{
    if (!m_nodes[node].IsInitialized() || !AreBoxesOverlapping(box, m_nodes[node], 0))
        return;
    const std::size_t firstLeaf = m_nodes.size() / 2;
    if (node >= firstLeaf)
        return visit(node - firstLeaf);
    Traverse(2 * node, box, visit);
    Traverse(2 * node + 1, box, visit);
}

void VisitOverlappingPairs(const std::vector<qdBoundingBoxesTree::Box>& boxes, double tolerance,
    const std::function<void(std::size_t, std::size_t)>& visit)
{
    const qdBoundingBoxesTree tree(boxes);
    for (std::size_t i = 0; i < boxes.size(); ++i)
    {
        qdBoundingBoxesTree::Box box = boxes[i];
        // Only one box of a pair grows, so the tolerance counts once.
        box.Inflate(tolerance, tolerance);
        tree.FindOverlapping(box,
            [&](std::size_t j)
            {
                if (j > i)
                    visit(i, j);
            });
    }
}
} // namespace cadcam
