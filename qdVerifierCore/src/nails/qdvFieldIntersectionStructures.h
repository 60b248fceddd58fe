#pragma once

#include "qdVerifierCore/src/nails/qdvIntersectionStructures.h"
#include "qdVerifierCore/src/nails/qdvIntersectorCache.h"

namespace Verifier
{
/// What one slice of the three-axis field carries from move to move.
class qdvInterleavedFieldIntersectionStructures : public qdvIntersectorCache
{
};

class qdvFieldIntersectionStructures : public qdvIntersectionStructures<qdvInterleavedFieldIntersectionStructures>
{
public:
    qdvFieldIntersectionStructures() : qdvIntersectionStructures("qdvInterleavedFieldIntersectionStructures") {}

private:
    std::shared_ptr<qdvInterleavedFieldIntersectionStructures> Create(const qdvFieldInterleaving&) override
    {
        return std::make_shared<qdvInterleavedFieldIntersectionStructures>();
    }
};
} // namespace Verifier
