/*
 * Answers questions about the material of a height field and passes on news of its changes. The
 * nail groups count heights from the field's base, so regions are lowered by it on the way in and
 * boxes raised on the way out. RebuildNailGroups must have run before changes are marked or
 * regions are asked about, since it creates the groups that those calls use.
 */
#include "qdVerifierCore/src/nails/DeviationExtent.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierGeom/ToAlignedBox.h"

namespace Verifier
{
namespace
{
using AlignedBox = qdvWorkpiece::AlignedBox;

AlignedBox MoveUp(AlignedBox box, float distance)
{
    // An invalid box stands for no material and goes back as it is.
    if (box.IsValid())
    {
        box.min.z += distance;
        box.max.z += distance;
    }
    return box;
}
} // namespace

float qdvFieldWorkpiece::GetMaterialVolume()
{
    FlushChanges();
    const double volume = m_volume.GetVolume(
        [this](std::int32_t i, std::int32_t j)
        {
            // Each nail counts as a column of its area times its height. A height below 0 means no
            // material and adds 0, rather than taking volume from its neighbours.
            const float height = m_heightField.GetHeight(m_heightField.GetIndex(i, j));
            return GetNailVolumes().GetArea(2, i, j) * std::max(height, 0.0f);
        });
    return static_cast<float>(volume);
}

std::uint64_t qdvFieldWorkpiece::GetRenderMemoryEstimate() const
{
    constexpr std::uint64_t kPatchSize = 32; // cells a side
    constexpr std::uint64_t kBytesPerPatch = 127 * 1728;
    // Rounds the cells, one fewer than the nails, up to whole patches: 33 nails have 32 cells and
    // give 31 / 32 + 1 = 1, while 34 nails give 32 / 32 + 1 = 2. Holds from 2 nails on.
    const auto countPatches = [](std::int32_t nails) { return (nails - 2) / kPatchSize + 1; };
    return countPatches(GetNailCountX()) * countPatches(GetNailCountY()) * kBytesPerPatch;
}

std::pair<float, float> qdvFieldWorkpiece::GetDeviationExtent() const
{
    DeviationExtent extent;
    for (std::size_t i = 0; i < m_heightField.GetNailCount(); ++i)
        extent.Add(m_heightField.GetVertexData(i), GetSize().z);
    return extent.Get();
}

void qdvFieldWorkpiece::PrepareForDivisionCount(std::int32_t count)
{
    qdvWorkpiece::PrepareForDivisionCount(count);
    m_intersectionStructures.PrepareForDivisionCount(count);
}

bool qdvFieldWorkpiece::PrepareSlice(const qdvFieldInterleaving& slice)
{
    return m_intersectionStructures.GetStructures(slice).Flush();
}

void qdvFieldWorkpiece::FinishMove()
{
    m_intersectionStructures.Flush();
}

void qdvFieldWorkpiece::ReleaseScratch()
{
    m_intersectionStructures.Reset();
}

void qdvFieldWorkpiece::MarkNailsChanged(const AlignedBox& box, std::uint32_t flags)
{
    // The volume is outdated by any change, whatever the flags; the groups are marked if either
    // flag is set.
    m_volume.Invalidate(box);
    if (flags & (InvalidateGroups | InvalidateSliceGroups))
        m_nailGroups->MarkChanged(box);
}

void qdvFieldWorkpiece::RebuildNailGroups()
{
    qdvWorkpiece::RebuildNailGroups();
    // One set of groups with the default interleaving serves all slices, so the queries below pass
    // their slice along. Groups and volume both take the field's axes and have to be rebuilt when
    // the grid changes.
    m_nailGroups.emplace(m_heightField, m_heightField.GetAxisX(), m_heightField.GetAxisY(), qdvFieldInterleaving());
    m_volume = {m_heightField.GetAxisX(), m_heightField.GetAxisY()};
}

AlignedBox qdvFieldWorkpiece::MeasureBounds(const qdvFieldInterleaving&)
{
    return MoveUp(m_nailGroups->GetBounds(), m_heightField.GetBase());
}

qdvRegion qdvFieldWorkpiece::ToHeightField(qdvRegion region) const
{
    // Clipping comes first because the stock box is in the stock's coordinates. With a base of -10
    // and a stock from -10 to 40, a region from -20 to 5 is clipped to -10 to 5 and then becomes 0
    // to 15.
    region.ClipTo(geom::ToAlignedBox(GetStockBox()));
    region.MoveUp(-m_heightField.GetBase());
    return region;
}

bool qdvFieldWorkpiece::IsFreeOfMaterial(const qdvRegion& region, const qdvFieldInterleaving& slice)
{
    return m_nailGroups->IsBoxFree(ToHeightField(region), slice);
}

AlignedBox qdvFieldWorkpiece::GetMaterialBoundingBox(const qdvRegion& region, const qdvFieldInterleaving& slice)
{
    return MoveUp(m_nailGroups->GetGroupMaterialBox(ToHeightField(region), slice), m_heightField.GetBase());
}

std::pair<AlignedBox, AlignedBox> qdvFieldWorkpiece::GetMaterialBoundingBoxes(
    const qdvRegion& region, const qdvFieldInterleaving& slice)
{
    const auto [bounds, boundsInFrame] = m_nailGroups->GetGroupMaterialBoxes(ToHeightField(region), slice);
    // Only the first box is raised: the second is told in the region's own frame, which was
    // lowered together with the region.
    return {MoveUp(bounds, m_heightField.GetBase()), boundsInFrame};
}
} // namespace Verifier
