#include "foundation/qdException.h"
#include "foundation/qdNotBuiltYet.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <limits>

namespace Verifier
{
namespace
{
using AlignedBox = qdvWorkpiece::AlignedBox;
using OrientedBox = qdvWorkpiece::OrientedBox;

AlignedBox GetBounds(const OrientedBox& box)
{
    std::array<OrientedBox::Vector, 8> corners;
    box.GetCorners(corners, geom::CornerOrder{});
    AlignedBox bounds;
    for (const auto& corner : corners)
        bounds.Extend(corner);
    return bounds;
}

AlignedBox Intersect(AlignedBox a, const AlignedBox& b)
{
    a.Intersect(b);
    return a;
}
} // namespace

float qdvFieldWorkpiece::GetMaterialVolume()
{
    FlushChanges();
    return m_volume.GetVolume(m_heightField);
}

std::uint64_t qdvFieldWorkpiece::GetRenderMemoryEstimate() const
{
    QD_NOT_BUILT_YET("the memory that drawing a height field takes");
}

std::pair<float, float> qdvFieldWorkpiece::GetDeviationExtent() const
{
    QD_NOT_BUILT_YET("deviations on the height field");
}

void qdvFieldWorkpiece::PrepareForDivisionCount(std::int32_t count)
{
    qdvWorkpiece::PrepareForDivisionCount(count);
    m_intersectionStructures.PrepareForDivisionCount(count);
    if (count == 1 || static_cast<std::int32_t>(m_slices.size()) == count)
        return;
    m_slices.clear();
    for (std::int32_t i = 0; i < count; ++i)
        m_slices.push_back({qdvNailGroups(m_heightField, {count, i}), std::nullopt});
}

void qdvFieldWorkpiece::PrepareSlice(const qdvFieldInterleaving& slice)
{
    m_intersectionStructures.GetStructures(slice).Flush();
}

void qdvFieldWorkpiece::FinishMove()
{
    m_intersectionStructures.Flush();
}

void qdvFieldWorkpiece::BeginMove()
{
    m_intersectionStructures.Reset();
}

void qdvFieldWorkpiece::FlushChanges()
{
    if (m_intersectionStructures.Flush())
        InvalidateEverything();
}

qdvFieldWorkpiece::Slice& qdvFieldWorkpiece::GetSlice(const qdvFieldInterleaving& slice)
{
    if (slice.GetDivisionCount() == 1)
        return *m_wholeGrid;
    if (slice.GetDivisionCount() != static_cast<std::int32_t>(m_slices.size()))
        misc::ThrowException("Verifier::qdvFieldWorkpiece::GetNailGroups: Interleaving division-count mismatch.");
    return m_slices[slice.GetDivisionNumber()];
}

void qdvFieldWorkpiece::InvalidateRegion(const AlignedBox& box, std::uint32_t flags)
{
    m_volume.Invalidate(box);
    if (flags & (InvalidateBounds | InvalidateGroups))
    {
        if (flags & InvalidateBounds)
            m_wholeGrid->bounds.reset();
        if (flags & InvalidateGroups)
            m_wholeGrid->groups.MarkChanged(box);
    }
    for (Slice& slice : m_slices)
    {
        if (flags & InvalidateSliceBounds)
            slice.bounds.reset();
        if (flags & InvalidateSliceGroups)
            slice.groups.MarkChanged(box);
    }
}

void qdvFieldWorkpiece::MarkChangedInBox(const Box& box)
{
    InvalidateRegion({box.GetMinimum(), box.GetMaximum()}, kInvalidateAll);

    // The triangles of a sub-volume reach from its first nails to those after its last ones.
    const auto findRange = [this](const Scaling& axis, float low, float high, std::int32_t count)
    {
        const float size = axis.spacing * static_cast<float>(m_subVolumeSize);
        const float last = static_cast<float>(count - 1);
        const float first = std::clamp(std::ceil((low - axis.start) / size) - 1, 0.0f, last);
        const float end = std::clamp(std::floor((high - axis.start) / size), 0.0f, last);
        return std::pair(static_cast<std::int32_t>(first), static_cast<std::int32_t>(end));
    };
    const auto [x0, x1] = findRange(
        m_heightField.GetAxisX(), box.GetMinimum().x, box.GetMaximum().x, m_subVolumesAlongX);
    const auto [y0, y1] = findRange(
        m_heightField.GetAxisY(), box.GetMinimum().y, box.GetMaximum().y, m_subVolumesAlongY);
    for (std::int32_t y = y0; y <= y1; ++y)
        for (std::int32_t x = x0; x <= x1; ++x)
        {
            qdvSubVolume& subVolume = m_subVolumes[y * m_subVolumesAlongX + x];
            subVolume.isChanged = true;
            subVolume.isRefilled = false;
        }
}

void qdvFieldWorkpiece::ExtendCachedRegions(const AlignedBox& box)
{
    const auto extend = [&box](Slice& slice)
    {
        if (slice.bounds)
            slice.bounds->Extend(box);
        slice.groups.MarkChanged(box);
    };
    extend(*m_wholeGrid);
    std::ranges::for_each(m_slices, extend);
    m_volume.Invalidate(box);
}

void qdvFieldWorkpiece::RebuildNailGroups()
{
    m_wholeGrid = std::make_unique<Slice>(Slice{qdvNailGroups(m_heightField, {}), std::nullopt});
    const std::int32_t count = static_cast<std::int32_t>(m_slices.size());
    for (std::int32_t i = 0; i < count; ++i)
        m_slices[i] = {qdvNailGroups(m_heightField, {count, i}), std::nullopt};
    m_volume.Initialize(m_heightField);
}

AlignedBox qdvFieldWorkpiece::ComputeBoundingBox(const qdvFieldInterleaving& slice)
{
    constexpr float kFar = std::numeric_limits<float>::max();
    AlignedBox box = GetSlice(slice).groups.GetMaterialBox({{-kFar, -kFar, -kFar}, {kFar, kFar, kFar}});
    box.min.z += m_heightField.GetBase();
    box.max.z += m_heightField.GetBase();
    GetSlice(slice).bounds = box;
    return box;
}

AlignedBox qdvFieldWorkpiece::GetLastComputedBoundingBox(const qdvFieldInterleaving& slice)
{
    const std::optional<AlignedBox>& bounds = GetSlice(slice).bounds;
    return bounds ? *bounds : ComputeBoundingBox(slice);
}

bool qdvFieldWorkpiece::IsFreeOfMaterial(const AlignedBox& box, const qdvFieldInterleaving& slice)
{
    const AlignedBox world{GetStockBox().GetMinimum(), GetStockBox().GetMaximum()};
    if (!box.Overlaps(world))
        return true;
    if (!qdDebugSettings::GetGroupsEnabled())
        return false;
    return GetSlice(slice).groups.GetHighest(box) <= std::max(box.min.z - m_heightField.GetBase(), 0.0f);
}

bool qdvFieldWorkpiece::IsFreeOfMaterial(const OrientedBox& box, const qdvFieldInterleaving& slice)
{
    return IsFreeOfMaterial(GetBounds(box), slice);
}

bool qdvFieldWorkpiece::IsFreeOfMaterial(
    const AlignedBox& box, const OrientedBox& orientedBox, const qdvFieldInterleaving& slice)
{
    const AlignedBox common = Intersect(box, GetBounds(orientedBox));
    return !common.IsValid() || IsFreeOfMaterial(common, slice);
}

AlignedBox qdvFieldWorkpiece::GetMaterialBoundingBox(const AlignedBox& box, const qdvFieldInterleaving& slice)
{
    AlignedBox local = box;
    local.min.z -= m_heightField.GetBase();
    local.max.z -= m_heightField.GetBase();
    AlignedBox material = GetSlice(slice).groups.GetMaterialBox(local);
    if (!material.IsValid())
        return {};
    material.min.z += m_heightField.GetBase();
    material.max.z += m_heightField.GetBase();
    return material;
}

AlignedBox qdvFieldWorkpiece::GetMaterialBoundingBox(const OrientedBox& box, const qdvFieldInterleaving& slice)
{
    return GetMaterialBoundingBox(GetBounds(box), slice);
}

AlignedBox qdvFieldWorkpiece::GetMaterialBoundingBox(
    const AlignedBox& box, const OrientedBox& orientedBox, const qdvFieldInterleaving& slice)
{
    const AlignedBox common = Intersect(box, GetBounds(orientedBox));
    return common.IsValid() ? GetMaterialBoundingBox(common, slice) : AlignedBox();
}

std::pair<AlignedBox, AlignedBox> qdvFieldWorkpiece::GetMaterialBoundingBoxes(
    const OrientedBox&, const qdvFieldInterleaving&)
{
    QD_NOT_BUILT_YET("the material's box in the frame of an oriented box");
}

std::pair<AlignedBox, AlignedBox> qdvFieldWorkpiece::GetMaterialBoundingBoxes(
    const AlignedBox&, const OrientedBox&, const qdvFieldInterleaving&)
{
    QD_NOT_BUILT_YET("the material's box in the frame of an oriented box");
}

qdvWorkpiece::MeshPointer qdvFieldWorkpiece::GetSubVolumeMesh(std::int32_t)
{
    QD_NOT_BUILT_YET("meshes of height fields");
}

qdvWorkpiece::MeshPointer qdvFieldWorkpiece::GetSubVolumeMeshAt(const Point&)
{
    QD_NOT_BUILT_YET("meshes of height fields");
}

void qdvFieldWorkpiece::TriangulateSubVolume(VerifierUtil::qdvAbstractRendererBase&, const Point&, std::int32_t)
{
    QD_NOT_BUILT_YET("drawing height fields");
}
} // namespace Verifier
