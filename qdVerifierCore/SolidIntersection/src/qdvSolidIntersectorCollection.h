#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"

#include <vector>

namespace Verifier
{
/// Intersectors that act as one: a solid in several parts.
class qdvSolidIntersectorCollection : public qdvSolidIntersectorInterface
{
public:
    using qdvSolidIntersectorInterface::qdvSolidIntersectorInterface;

    /// An empty pointer is passed over; an intersector for other options throws.
    void AppendIntersector(misc::qdAutoPointer<qdvSolidIntersectorInterface> intersector);

    bool IsEmpty() const { return m_intersectors.empty(); }

    qdvSolidIntersectionResult IntersectChain(std::span<const qdvRevolvedLinearToolTrace> segments,
        const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context) override;
    bool Flush() override;
    void ForWaiting(std::int32_t column, std::int32_t row, const Take& take) const override;

private:
    std::vector<misc::qdAutoPointer<qdvSolidIntersectorInterface>> m_intersectors;
};
} // namespace Verifier
