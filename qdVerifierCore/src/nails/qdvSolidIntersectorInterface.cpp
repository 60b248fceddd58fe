#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"

#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"

namespace Verifier
{
qdvSolidIntersectionResult qdvSolidIntersectorInterface::IntersectChain(
    std::span<const qdvRevolvedLinearToolTrace> segments, const qdvMoveConstantVertexData& stamp,
    const IntersectorCallContext& context)
{
    qdvSolidIntersectionResult result;
    for (const qdvRevolvedLinearToolTrace& segment : segments)
        result |= Intersect(segment, stamp, context);
    return result;
}
} // namespace Verifier
