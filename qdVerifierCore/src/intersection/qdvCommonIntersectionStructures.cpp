#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"

#include <algorithm>
#include <optional>

namespace Verifier
{
void qdvCommonIntersectionStructures::PrepareForDivisionCount(std::int32_t count)
{
    sweptRegions.Clear();
    if (count == GetDivisionCount())
        return;
    std::optional<qdvInterleavedCommonIntersectionStructures> previous;
    if (!GetActive().empty())
        previous = GetActive().front();
    qdvIntersectionStructures::PrepareForDivisionCount(count);
    if (previous)
        std::ranges::fill(GetActive(), *previous);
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
