#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierGeom/qd2dBoundingBox.h"

#include <cstddef>
#include <vector>

namespace cadcam
{
/// Finds the elements whose boxes meet a box without looking at all of them. `G` is `qd2dGeometry<double>` or
/// `qd2dGeometryWithIndex<double>`.
template <class G>
class qdBoundingBoxesTree
{
public:
    using Element = misc::qdAutoPointer<G>;

    /// What a search looks for and does with what it finds.
    class qdBoundingBoxTreeTraverserFunctor
    {
    public:
        virtual ~qdBoundingBoxTreeTraverserFunctor() = default;

        virtual void Visit(const G& element) = 0;
        virtual qd2dBoundingBox<double> GetBoundingBox() const = 0;

        /// True ends the search.
        virtual bool IsFinished() const { return false; }
    };

    explicit qdBoundingBoxesTree(std::vector<Element> elements);

    /// Visits the elements in their order. Boxes that only touch meet.
    void Traverse(qdBoundingBoxTreeTraverserFunctor& functor) const { Traverse(1, functor); }

private:
    void Traverse(std::size_t node, qdBoundingBoxTreeTraverserFunctor& functor) const;

    std::vector<qd2dBoundingBox<double>> m_boxes; ///< a heap: node k has the children 2k and 2k + 1
    std::vector<Element> m_elements;
};
} // namespace cadcam
