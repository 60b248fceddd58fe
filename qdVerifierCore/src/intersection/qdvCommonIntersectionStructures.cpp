/*
 * Keeps what later moves need to know about earlier ones. AddedMaterial tests whether a tool
 * element meets material that an earlier way has added, and joins that way with the next one for
 * the cutting. The other functions keep one set of structures per division and store them in the
 * stock as its move memory, which PrepareStock creates and FindCommonStructures returns.
 */
#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"

#include "qdVerifierCore/SolidIntersection/src/EarlierCuts.h"
#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdverifiermath/Range.h"

#include <algorithm>
#include <optional>

namespace Verifier
{
bool qdvToolMemory::AddedMaterial::Holds(
    const MATH::Frame<float>& place, const geom::TAlignedBox3<float>& element) const
{
    constexpr float kTouching = 1e-3f; // as a share of the element
    // Shrinks the element by a thousandth of its size on each side, 0.01 for a width of 10, so
    // that mere contact is no overlap.
    const auto body = element.Grown((element.min - element.max) * kTouching);
    const auto toTool = place.rotation.Conjugated();
    const auto overlaps = [&](const qdvGeneralLinearToolTrace& piece)
    {
        geom::TAlignedBox3<float> added; // as the tool sees it, around the tip that has added it
        for (const auto& frame : {piece.GetStartPosition(), piece.GetEndPosition()})
            added.Extend(qdSweepBBox::TransformBoxByFrame({{}, toTool * frame.rotation}, element));
        const auto start = toTool.Rotate(piece.GetStartPosition().position - place.position);
        const auto move = toTool.Rotate(piece.GetMoveVector());
        Range<float> times{0, 1};
        // Each axis narrows the part of the move in which the boxes overlap, and they meet only if
        // some time is left for all three. If both boxes span 0 to 10, a start of 20 and a move of
        // -40 leave 0.25 to 0.75, apart from the shrinking.
        for (int axis = 0; axis < 3; ++axis)
            Clip(times, start[axis], move[axis], {body.min[axis] - added.max[axis], body.max[axis] - added.min[axis]});
        return times.first <= times.last;
    };
    return std::ranges::any_of(way.segments, overlaps);
}

SI::EarlierCuts qdvToolMemory::AddedMaterial::LeaveOut(const qdvToolElement& element, float offset,
    const qdvMoveIntersection::LinearizedToolTrace& next, const qdvAdditionalToolData& toolData, float spacing,
    double contourTolerance) const
{
    // The earlier segments must come first, since their count, passed on below, marks where the
    // next move's begin.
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
    // Must be a copy, as the call below may replace the elements. Afterwards every division starts
    // from what the first one held.
    std::optional<qdvInterleavedCommonIntersectionStructures> previous;
    if (!GetActive().empty())
        previous = GetActive().front();
    qdvIntersectionStructures::PrepareForDivisionCount(count);
    if (previous)
        std::ranges::fill(GetActive(), *previous);
}

void PrepareStock(qdvWorkpiece& stock, std::int32_t sliceCount)
{
    // An existing memory is kept, so its contents survive from call to call. The stock owns it.
    if (!stock.GetMoveMemory())
    {
        auto memory = std::make_unique<qdvCommonIntersectionStructures>();
        memory->PrepareForDivisionCount(sliceCount);
        stock.SetMoveMemory(std::move(memory));
    }
    stock.PrepareForDivisionCount(sliceCount);
}

qdvCommonIntersectionStructures* FindCommonStructures(const qdvWorkpiece& stock)
{
    // Gives null before PrepareStock has run. The cast is unchecked and relies on the memory
    // having the type created there.
    return static_cast<qdvCommonIntersectionStructures*>(stock.GetMoveMemory());
}
} // namespace Verifier
