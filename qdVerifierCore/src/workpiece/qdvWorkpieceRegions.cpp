#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"

#include <algorithm>

namespace Verifier
{
using AlignedBox = qdvWorkpiece::AlignedBox;

void qdvWorkpiece::PrepareForDivisionCount(std::int32_t count)
{
    if (m_moveMemory)
        m_moveMemory->PrepareForDivisionCount(count);
    m_bounds.PrepareForDivisionCount(count);
    for (qdvBoard* const board : m_boards)
        board->PrepareForDivisionCount(count);
}

void qdvWorkpiece::PrepareForMarks()
{
    for (qdvBoard* const board : m_boards)
        board->PrepareForMarks();
}

bool qdvWorkpiece::PrepareSlice(const qdvFieldInterleaving& slice)
{
    bool changed = false;
    for (qdvBoard* const board : m_boards)
        changed |= board->GetScratch().Flush(slice);
    return changed;
}

void qdvWorkpiece::FinishMove()
{
    for (qdvBoard* const board : m_boards)
        board->GetScratch().Flush();
}

void qdvWorkpiece::ReleaseScratch()
{
    for (qdvBoard* const board : m_boards)
        board->GetScratch().Reset();
}

/// What is finished only now may have been measured since its move was marked.
void qdvWorkpiece::FlushChanges()
{
    FinishMove();
    if (m_cutSinceFlush.IsValid())
        ExtendCachedRegions(m_cutSinceFlush);
    m_cutSinceFlush = {};
}

void qdvWorkpiece::InvalidateRegion(const AlignedBox& box, std::uint32_t flags)
{
    m_bounds.ForEach(
        flags & InvalidateBounds, flags & InvalidateSliceBounds, [](Bounds& bounds) { bounds.box.reset(); });
    MarkNailsChanged(box, flags);
}

void qdvWorkpiece::InvalidateEverything(std::uint32_t flags)
{
    constexpr float kFar = 1e30f;
    InvalidateRegion({{-kFar, -kFar, -kFar}, {kFar, kFar, kFar}}, flags);
    m_pieceMemory.reset();
    m_changes.clear();
    CountChange({{-kFar, -kFar, -kFar}, {kFar, kFar, kFar}});
}

void qdvWorkpiece::ExtendCachedRegions(const AlignedBox& box)
{
    m_bounds.ForEach(true, true,
        [&box](Bounds& bounds)
        {
            if (bounds.box)
                bounds.box->Extend(box);
        });
    MarkNailsChanged(box, kInvalidateAll);
}

void qdvWorkpiece::MarkNailsChanged(const AlignedBox& box, std::uint32_t flags)
{
    for (qdvBoard* const board : m_boards)
        board->MarkChanged(board->ToBoard(box), flags & InvalidateGroups, flags & InvalidateSliceGroups);
}

void qdvWorkpiece::RebuildNailGroups()
{
    m_bounds.Rebuild();
    for (qdvBoard* const board : m_boards)
        board->RebuildNailGroups();
}

AlignedBox qdvWorkpiece::MeasureBounds(const qdvFieldInterleaving& slice)
{
    AlignedBox box;
    for (qdvBoard* const board : m_boards)
        box.Extend(board->ToStock(board->GetNailGroups(slice).GetBounds()));
    return box;
}

bool qdvWorkpiece::IsFreeOfMaterial(const qdvRegion& region, const qdvFieldInterleaving& slice)
{
    return std::ranges::all_of(m_boards,
        [&](qdvBoard* board) { return board->GetNailGroups(slice).IsBoxFree(board->ToBoard(region), slice); });
}

AlignedBox qdvWorkpiece::GetMaterialBoundingBox(const qdvRegion& region, const qdvFieldInterleaving& slice)
{
    AlignedBox box;
    for (qdvBoard* const board : m_boards)
        box.Extend(board->ToStock(board->GetNailGroups(slice).GetGroupMaterialBox(board->ToBoard(region), slice)));
    return box;
}

AlignedBox qdvWorkpiece::ComputeBoundingBox(const qdvFieldInterleaving& slice)
{
    Bounds& bounds = m_bounds.Get(slice, "ComputeBoundingBox");
    const AlignedBox box = MeasureBounds(slice);
    const std::lock_guard lock(bounds.mutex);
    bounds.slice = slice;
    bounds.box = box;
    return box;
}

AlignedBox qdvWorkpiece::GetLastComputedBoundingBox(const qdvFieldInterleaving& slice)
{
    Bounds& bounds = m_bounds.Get(slice, "GetLastComputedBoundingBox");
    {
        const std::lock_guard lock(bounds.mutex);
        if (bounds.box && bounds.slice == slice)
            return *bounds.box;
    }
    return ComputeBoundingBox(slice);
}

qdvWorkpiece::Box qdvWorkpiece::GetMaterialBox()
{
    FlushChanges();
    return GetReach(ComputeBoundingBox({}));
}

qdvWorkpiece::Box qdvWorkpiece::GetReach(AlignedBox nails) const
{
    if (!nails.IsValid())
        return {};
    if (!HasLevelNails()) // which would end in its sides
        for (int axis = 0; axis < 2; ++axis)
        {
            const auto findReach = [&](float place)
            { return m_nailVolumes.GetReach(axis, SI::FindNearestLine(m_axes[axis], place)); };
            nails.min[axis] = findReach(nails.min[axis]).first;
            nails.max[axis] = findReach(nails.max[axis]).second;
        }
    return nails;
}

void qdvWorkpiece::CountChange(const AlignedBox& box)
{
    constexpr std::size_t kMostKept = 128;
    constexpr std::size_t kExact = 64; // whoever asks after more changes asks seldom
    m_changes.push_back({box.Grown(GetMinNailDistance() / 10), ++m_changeCount}); // rounding counts
    if (m_changes.size() <= kMostKept)
        return;
    const auto getSizeWithNext = [](const Change& change)
    {
        AlignedBox both = change.space;
        both.Extend((&change + 1)->space);
        return both.GetSize().x + both.GetSize().y + both.GetSize().z;
    };
    const auto nearest = std::ranges::min_element(m_changes.begin(), m_changes.end() - kExact, {}, getSizeWithNext);
    nearest[1].space.Extend(nearest->space);
    m_changes.erase(nearest);
}

std::vector<AlignedBox> qdvWorkpiece::GetChangesSince(std::uint64_t changeCount) const
{
    std::vector<AlignedBox> changes;
    for (const Change& change : m_changes)
        if (change.number > changeCount)
            changes.push_back(change.space);
    return changes;
}

AlignedBox qdvWorkpiece::GetBoxChangedSince(std::uint64_t changeCount) const
{
    AlignedBox box;
    for (const AlignedBox& change : GetChangesSince(changeCount))
        box.Extend({{change.min.x, change.min.y, -AlignedBox::kFar}, {change.max.x, change.max.y, AlignedBox::kFar}});
    return box;
}

void qdvWorkpiece::MarkChangedInBox(const Box& box)
{
    AlignedBox space = box;
    space.Intersect(m_stockBox);
    if (!space.IsValid())
        return;
    ExtendCachedRegions(space);
    m_cutSinceFlush.Extend(space);
    CountChange(space);
}
} // namespace Verifier
