/*
 * Lets several intersectors work as one, by passing each call to them in the order in which they
 * were appended and uniting what they return. They must have options compatible with the
 * collection's own, which is checked once, when they are appended.
 */
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorCollection.h"

#include "foundation/float_mask_scope.h"
#include "foundation/qdException.h"

#include <utility>

namespace Verifier
{
void qdvSolidIntersectorCollection::AppendIntersector(misc::qdAutoPointer<qdvSolidIntersectorInterface> intersector)
{
    if (!intersector)
        return;
    // Checked before the pointer is stored, so a refused intersector leaves the collection as it
    // was.
    if (!AreOptionsCompatible(intersector->GetOptions(), m_options))
        misc::ThrowException(
            "IntersectorCollection cannot handle new intersector in qdvSolidIntersectorCollection::AppendIntersector!");
    m_intersectors.push_back(std::move(intersector));
}

qdvSolidIntersectionResult qdvSolidIntersectorCollection::IntersectChain(
    std::span<const qdvRevolvedLinearToolTrace> segments, const qdvMoveConstantVertexData& stamp,
    const IntersectorCallContext& context)
{
    const misc::float_mask_scope infinitiesAreMeant;
    qdvSolidIntersectionResult result;
    // With `|=` the later intersectors still run after one has changed something; a
    // short-circuiting `||` would skip them.
    for (const auto& intersector : m_intersectors)
        result |= intersector->IntersectChain(segments, stamp, context);
    return result;
}

bool qdvSolidIntersectorCollection::Flush()
{
    const misc::float_mask_scope infinitiesAreMeant;
    bool changed = false;
    for (const auto& intersector : m_intersectors)
        changed |= intersector->Flush();
    return changed;
}

void qdvSolidIntersectorCollection::ForWaiting(std::int32_t column, std::int32_t row, const Take& take) const
{
    for (const auto& intersector : m_intersectors)
        intersector->ForWaiting(column, row, take);
}
} // namespace Verifier
