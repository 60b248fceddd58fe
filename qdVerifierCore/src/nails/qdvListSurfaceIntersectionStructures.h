#pragma once

#include "qdVerifierCore/src/nails/qdvIntersectionStructures.h"
#include "qdVerifierCore/src/nails/qdvIntersectorCache.h"
#include "qdVerifierCore/src/nails/qdvTurnedReach.h"

namespace Verifier
{
/// What one slice of one nail board of the extended model carries from move to move.
class qdvInterleavedListSurfaceIntersectionStructures : public qdvIntersectorCache
{
public:
    SI::qdvTurnedReach turnedReach;
};

class qdvListSurfaceIntersectionStructures
    : public qdvIntersectionStructures<qdvInterleavedListSurfaceIntersectionStructures>
{
public:
    qdvListSurfaceIntersectionStructures()
        : qdvIntersectionStructures("qdvInterleavedListSurfaceIntersectionStructures")
    {
    }

private:
    std::shared_ptr<qdvInterleavedListSurfaceIntersectionStructures> Create(const qdvFieldInterleaving&) override
    {
        return std::make_shared<qdvInterleavedListSurfaceIntersectionStructures>();
    }
};
} // namespace Verifier
