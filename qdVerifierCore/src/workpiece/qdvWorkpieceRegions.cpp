#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"

#include <algorithm>
#include <cmath>
#include <utility>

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

void qdvWorkpiece::PrepareSlice(const qdvFieldInterleaving& slice)
{
    for (qdvBoard* const board : m_boards)
        board->GetScratch().Flush(slice);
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
    InvalidateRegion(kEverywhere, flags);
    m_pieceMemory.reset();
    CountChange(kEverywhere);
    for (qdvChangeBlock& block : m_changeBlocks)
        block.lastChange = m_changeCount;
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
    constexpr std::size_t kMostKept = 64; // whoever asks after more changes asks seldom
    ++m_changeCount;
    if (m_latestChanges.size() == kMostKept)
        m_latestChanges.pop_front();
    m_latestChanges.push_back(box.Grown(GetMinNailDistance() / 10)); // rounding counts
}

std::vector<AlignedBox> qdvWorkpiece::GetChangesSince(std::uint64_t changeCount) const
{
    if (const std::uint64_t count = m_changeCount - changeCount; count <= m_latestChanges.size())
        return {m_latestChanges.end() - static_cast<std::ptrdiff_t>(count), m_latestChanges.end()};
    std::vector<AlignedBox> changes;
    for (const qdvChangeBlock& block : m_changeBlocks)
        if (block.lastChange > changeCount)
            changes.push_back({{m_axes[0].GetLine(block.x0), m_axes[1].GetLine(block.y0), -AlignedBox::kFar},
                {m_axes[0].GetLine(block.x1), m_axes[1].GetLine(block.y1), AlignedBox::kFar}});
    return changes;
}

AlignedBox qdvWorkpiece::GetBoxChangedSince(std::uint64_t changeCount) const
{
    AlignedBox box;
    for (const AlignedBox& change : GetChangesSince(changeCount))
        box.Extend({{change.min.x, change.min.y, -AlignedBox::kFar}, {change.max.x, change.max.y, AlignedBox::kFar}});
    return box;
}

void qdvWorkpiece::DivideIntoChangeBlocks(
    std::int32_t size, std::int32_t firstNail, std::int32_t countX, std::int32_t countY)
{
    m_changeBlockSize = size;
    m_changeBlocksAlongX = countX;
    m_changeBlocksAlongY = countY;
    m_changeBlocks.clear();
    for (std::int32_t b = 0; b < countY; ++b)
        for (std::int32_t a = 0; a < countX; ++a)
        {
            const std::int32_t x = firstNail + a * size;
            const std::int32_t y = firstNail + b * size;
            m_changeBlocks.push_back({x, y, x + size, y + size});
        }
}

AlignedBox qdvWorkpiece::TakeChangedSpace()
{
    FlushChanges();
    return std::exchange(m_changedSpace, {});
}

void qdvWorkpiece::MarkChangedInBox(const Box& box)
{
    AlignedBox space = box;
    space.Intersect(m_stockBox);
    if (!space.IsValid())
        return;
    ExtendCachedRegions(space);
    m_cutSinceFlush.Extend(space);
    m_changedSpace.Extend(space);
    CountChange(space);

    // The triangles of a block reach from its first nails to those after its last ones.
    const auto findRange = [this](
                               const Scaling& axis, std::int32_t firstNail, float low, float high, std::int32_t count)
    {
        const float size = axis.spacing * static_cast<float>(m_changeBlockSize);
        const float start = axis.GetLine(firstNail);
        const float last = static_cast<float>(count - 1);
        const float first = std::clamp(std::ceil((low - start) / size) - 1, 0.0f, last);
        const float end = std::clamp(std::floor((high - start) / size), 0.0f, last);
        return std::pair(static_cast<std::int32_t>(first), static_cast<std::int32_t>(end));
    };
    const qdvChangeBlock& corner = m_changeBlocks.front();
    const auto [x0, x1] = findRange(m_axes[0], corner.x0, space.min.x, space.max.x, m_changeBlocksAlongX);
    const auto [y0, y1] = findRange(m_axes[1], corner.y0, space.min.y, space.max.y, m_changeBlocksAlongY);
    for (std::int32_t y = y0; y <= y1; ++y)
        for (std::int32_t x = x0; x <= x1; ++x)
        {
            m_changeBlocks[y * m_changeBlocksAlongX + x].lastChange = m_changeCount;
        }
}
} // namespace Verifier
