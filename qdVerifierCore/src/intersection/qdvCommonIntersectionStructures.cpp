#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"

namespace Verifier
{
void qdvCommonIntersectionStructures::PrepareForDivisionCount(std::int32_t count)
{
    sweptRegions.Clear();
    const std::vector<std::shared_ptr<qdvInterleavedCommonIntersectionStructures>> previous = GetActive();
    qdvIntersectionStructures::PrepareForDivisionCount(count);
    if (previous.empty() || previous == GetActive())
        return;
    for (const auto& structures : GetActive())
        *structures = *previous.front();
}

void PrepareStock(qdvWorkpiece& stock, std::int32_t sliceCount)
{
    if (!stock.GetMoveMemory())
        stock.SetMoveMemory(std::make_unique<qdvCommonIntersectionStructures>());
    stock.PrepareForDivisionCount(sliceCount);
}

qdvCommonIntersectionStructures* FindCommonStructures(const qdvWorkpiece& stock)
{
    return static_cast<qdvCommonIntersectionStructures*>(stock.GetMoveMemory());
}
} // namespace Verifier
