/*
 * Keeps track of where the stock has material and where it has changed. Cuts gather as boxes in
 * the scratch of each board, one per slice, and are taken from there during or at the end of a
 * move. MarkChanged clips a change to the stock, widens the cached bounds, marks the nail groups
 * and records the change for GetBoxChangedSince. Queries join the answers of the boards that
 * belong to a slice, and bounding boxes are cached per slice in m_bounds.
 */
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace Verifier
{
using Box = qdvWorkpiece::Box;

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

namespace
{
Box TakeCutBoxOf(const qdvWorkpiece& stock, qdvBoard& board, const qdvFieldInterleaving& slice)
{
    Box box;
    // Taking the box also empties it, so a cut is reported once. Both corners go through Extend,
    // which keeps the result ordered even if a board's axes run differently from those of the
    // stock.
    const Box cut = std::exchange(board.GetScratch().GetStructures(slice).cutBox, {});
    if (cut.IsValid())
        for (const Box::Vector& end : {cut.min, cut.max})
            box.Extend(board.ToStock(static_cast<std::int32_t>(end.x), static_cast<std::int32_t>(end.y), end.z));
    return box.Grown(stock.GetMinNailDistance() / 10); // a margin for rounding errors
}
} // namespace

Box qdvWorkpiece::TakeCutBox(const qdvFieldInterleaving& slice)
{
    Box box;
    for (qdvBoard* const board : m_boards)
        box.Extend(TakeCutBoxOf(*this, *board, slice));
    return box;
}

void qdvWorkpiece::FinishMove()
{
    Box box;
    for (qdvBoard* const board : m_boards)
    {
        // What is still pending has to be cut first, or its boxes would be missing from those
        // collected below.
        board->GetScratch().Flush();
        const std::int32_t sliceCount = board->GetScratch().GetDivisionCount(); // differs if memory has run out
        for (std::int32_t i = 0; i < sliceCount; ++i)
            box.Extend(TakeCutBoxOf(*this, *board, {sliceCount, i}));
    }
    MarkChangedInBox(box);
}

void qdvWorkpiece::ReleaseScratch()
{
    for (qdvBoard* const board : m_boards)
        board->GetScratch().Reset();
}

/// Cuts what was left at the end of movements. Regions may have been measured after their moves were marked as changed,
/// so they are marked again.
void qdvWorkpiece::FlushChanges()
{
    FinishMove();
    // This step widens cached bounds and marks nail groups, but counts no further change.
    if (m_cutSinceFlush.IsValid())
        ExtendCachedRegions(m_cutSinceFlush);
    m_cutSinceFlush = {};
}

void qdvWorkpiece::InvalidateRegion(const Box& box)
{
    m_bounds.ForEach([](Bounds& bounds) { bounds.box.reset(); });
    MarkNailsChanged(box);
}

void qdvWorkpiece::InvalidateEverything()
{
    InvalidateRegion(kEverywhere);
    m_pieceMemory.reset();
    m_changes.ForgetPlaces();
    CountChange({kEverywhere});
}

void qdvWorkpiece::ExtendCachedRegions(const Box& box)
{
    m_bounds.ForEach(
        [&box](Bounds& bounds)
        {
            // A dropped box stays dropped. Extending it would leave a box around the change alone,
            // which would then pass for the bounds of the whole slice.
            if (bounds.box)
                bounds.box->Extend(box);
        });
    MarkNailsChanged(box);
}

void qdvWorkpiece::MarkNailsChanged(const Box& box)
{
    for (qdvBoard* const board : m_boards)
        board->MarkChanged(board->ToBoard(box));
}

void qdvWorkpiece::RebuildNailGroups()
{
    m_bounds.Rebuild();
    for (qdvBoard* const board : m_boards)
        board->RebuildNailGroups();
}

Box qdvWorkpiece::MeasureBounds(const qdvFieldInterleaving& slice)
{
    Box box;
    for (qdvBoard* const board : m_boards)
        if (slice.HasBoard(board->GetDirection()))
            box.Extend(board->ToStock(board->GetNailGroups().GetBounds(slice)));
    return box;
}

// Boards outside the slice count as free, so true speaks for this slice's share only. A region is
// empty when all slices of a division agree.
bool qdvWorkpiece::IsFreeOfMaterial(const qdvRegion& region, const qdvFieldInterleaving& slice)
{
    return std::ranges::all_of(m_boards,
        [&](qdvBoard* board) {
            return !slice.HasBoard(board->GetDirection()) ||
                   board->GetNailGroups().IsBoxFree(board->ToBoard(region), slice);
        });
}

Box qdvWorkpiece::GetMaterialBoundingBox(const qdvRegion& region, const qdvFieldInterleaving& slice)
{
    Box box;
    for (qdvBoard* const board : m_boards)
        if (slice.HasBoard(board->GetDirection()))
            box.Extend(board->ToStock(board->GetNailGroups().GetGroupMaterialBox(board->ToBoard(region), slice)));
    return box;
}

Box qdvWorkpiece::ComputeBoundingBox(const qdvFieldInterleaving& slice)
{
    Bounds& bounds = m_bounds.Get(slice, "ComputeBoundingBox");
    const Box box = MeasureBounds(slice);
    // Measuring is done before locking, so the mutex is held just to store the result.
    const std::lock_guard lock(bounds.mutex);
    bounds.slice = slice;
    bounds.box = box;
    return box;
}

Box qdvWorkpiece::GetLastComputedBoundingBox(const qdvFieldInterleaving& slice)
{
    Bounds& bounds = m_bounds.Get(slice, "GetLastComputedBoundingBox");
    {
        const std::lock_guard lock(bounds.mutex);
        // A box measured for another division doesn't count: slice 1 of 2 is no answer for slice 1
        // of 4.
        if (bounds.box && bounds.slice == slice)
            return *bounds.box;
    }
    // The lock has ended with the block above, because ComputeBoundingBox takes the same mutex.
    return ComputeBoundingBox(slice);
}

Box qdvWorkpiece::GetMaterialBox()
{
    return GetReach(ComputeBoundingBox({}));
}

Box qdvWorkpiece::GetReach(Box nails) const
{
    if (!nails.IsValid())
        return {};
    if (!HasLevelNails()) // nails along X and Y would end in its sides
        for (int axis = 0; axis < 2; ++axis)
        {
            // The box so far ends at the lines of the outermost nails. If those lie at 0 and 10
            // and each reaches 0.5 to both sides, the result spans -0.5 to 10.5. Z stays as it is.
            const auto findReach = [&](float place)
            { return m_nailVolumes.GetReach(axis, SI::FindNearestLine(m_axes[axis], place)); };
            nails.min[axis] = findReach(nails.min[axis]).first;
            nails.max[axis] = findReach(nails.max[axis]).second;
        }
    return nails;
}

/// A change also affects the surface up to the next nails. The surface of a height field looks farther by itself.
void qdvWorkpiece::CountChange(ChangedSpace space)
{
    const float reach = IsExtendedModel() ? GetPrecision() : GetMinNailDistance() / 10;
    // The box grows and the core shrinks by the same reach: with 0.2, a coreRadius of 5 becomes
    // 4.8.
    space.box = space.box.Grown(reach);
    space.coreRadius -= reach;
    m_changes.Add(space);
}

Box qdvWorkpiece::GetBoxChangedSince(std::uint64_t changeCount) const
{
    Box box = GetSpaceChangedSince(changeCount).box;
    // In a height field, a change counts for the full height above and below its place. An invalid
    // box means no change and stays invalid.
    if (box.IsValid() && !IsExtendedModel())
        std::tie(box.min.z, box.max.z) = std::pair(-Box::kFar, Box::kFar);
    return box;
}

void qdvWorkpiece::MarkChanged(ChangedSpace space)
{
    // A change wholly outside the stock ends here and isn't counted.
    space.box.Intersect(m_stockBox);
    if (!space.box.IsValid())
        return;
    ExtendCachedRegions(space.box);
    m_cutSinceFlush.Extend(space.box);
    CountChange(space);
}
} // namespace Verifier
