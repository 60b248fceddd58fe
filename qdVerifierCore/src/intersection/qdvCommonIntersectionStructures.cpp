#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"

#include "qdVerifierCore/SolidIntersection/src/EarlierCuts.h"

#include <algorithm>
#include <optional>

namespace Verifier
{
SI::EarlierCuts qdvToolMemory::AddedMaterial::LeaveOut(const qdvToolElement& element, float offset,
    const qdvMoveIntersection::LinearizedToolTrace& next, const qdvAdditionalToolData& toolData, float spacing,
    double contourTolerance) const
{
    qdvMoveIntersection::LinearizedToolTrace whole = way;
    whole.segments.insert(whole.segments.end(), next.segments.begin(), next.segments.end());
    return {element, offset, {{&element}, false}, std::move(whole), way.segments.size(), toolData, spacing,
        contourTolerance};
}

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
