/*
 * Passes each question about a region, a slice or a change to the boards that have nails and
 * merges their answers. Regions and boxes arrive in the stock's coordinates, while a board works
 * in its own frame, so ToBoard translates on the way in and ToStock on the way out. A cut's
 * working data in the intersection structures is flushed for one slice by PrepareSlice, for all of
 * them by FinishMove, and reset by ReleaseScratch.
 */
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>

namespace Verifier
{
using AlignedBox = qdvWorkpiece::AlignedBox;

void qdvExtFieldWorkpiece::PrepareForDivisionCount(std::int32_t count)
{
    qdvWorkpiece::PrepareForDivisionCount(count);
    for (qdvListSurface& surface : GetSurfaces())
        surface.PrepareForDivisionCount(count);
}

bool qdvExtFieldWorkpiece::PrepareSlice(const qdvFieldInterleaving& slice)
{
    bool changed = false;
    // The |= keeps calling Flush on the later boards after one has reported a change; a
    // short-circuiting || would leave them unflushed.
    for (qdvListSurface& surface : GetSurfaces())
        changed |= surface.GetIntersectionStructures().GetStructures(slice).Flush();
    return changed;
}

void qdvExtFieldWorkpiece::FinishMove()
{
    for (qdvListSurface& surface : GetSurfaces())
        surface.GetIntersectionStructures().Flush();
}

void qdvExtFieldWorkpiece::ReleaseScratch()
{
    for (qdvListSurface& surface : GetSurfaces())
        surface.GetIntersectionStructures().Reset();
}

void qdvExtFieldWorkpiece::RebuildNailGroups()
{
    qdvWorkpiece::RebuildNailGroups();
    for (qdvListSurface& surface : GetSurfaces())
        surface.RebuildNailGroups();
}

void qdvExtFieldWorkpiece::MarkNailsChanged(const AlignedBox& box, std::uint32_t flags)
{
    for (qdvListSurface& surface : GetSurfaces())
        surface.MarkChanged(surface.ToBoard(box), flags & InvalidateGroups, flags & InvalidateSliceGroups);
}

AlignedBox qdvExtFieldWorkpiece::MeasureBounds(const qdvFieldInterleaving& slice)
{
    AlignedBox box;
    // Each box is turned to the stock's frame before it is merged, as the axes of two boards don't
    // mean the same directions.
    for (qdvListSurface& surface : GetSurfaces())
        box.Extend(surface.ToStock(surface.MeasureBounds(slice)));
    return box;
}

bool qdvExtFieldWorkpiece::IsFreeOfMaterial(const qdvRegion& region, const qdvFieldInterleaving& slice)
{
    // Stops at the first board that finds material; the region is free only when no board finds
    // any.
    return std::ranges::all_of(GetSurfaces(),
        [&](qdvListSurface& surface) { return surface.GetNailGroups(slice).IsBoxFree(surface.ToBoard(region)); });
}

AlignedBox qdvExtFieldWorkpiece::GetMaterialBoundingBox(const qdvRegion& region, const qdvFieldInterleaving& slice)
{
    AlignedBox box;
    for (qdvListSurface& surface : GetSurfaces())
        box.Extend(surface.ToStock(surface.GetNailGroups(slice).GetGroupMaterialBox(surface.ToBoard(region))));
    return box;
}

std::pair<AlignedBox, AlignedBox> qdvExtFieldWorkpiece::GetMaterialBoundingBoxes(
    const qdvRegion& region, const qdvFieldInterleaving& slice)
{
    std::pair<AlignedBox, AlignedBox> boxes;
    for (qdvListSurface& surface : GetSurfaces())
    {
        const auto [bounds, boundsInFrame] =
            surface.GetNailGroups(slice).GetGroupMaterialBoxes(surface.ToBoard(region));
        boxes.first.Extend(surface.ToStock(bounds));
        boxes.second.Extend(boundsInFrame); // the frame turned with the stock
    }
    return boxes;
}
} // namespace Verifier
