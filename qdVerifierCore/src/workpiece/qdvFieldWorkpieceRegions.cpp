#include "foundation/qdException.h"
#include "foundation/qdNotBuiltYet.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdverifiermath/PackFloat25.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Verifier
{
namespace
{
using AlignedBox = qdvWorkpiece::AlignedBox;

AlignedBox MoveUp(AlignedBox box, float distance)
{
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
    return m_volume.GetVolume(m_heightField);
}

std::uint64_t qdvFieldWorkpiece::GetRenderMemoryEstimate() const
{
    QD_NOT_BUILT_YET("the memory that drawing a height field takes");
}

std::pair<float, float> qdvFieldWorkpiece::GetDeviationExtent() const
{
    constexpr std::int32_t kNeutral = std::numeric_limits<std::int32_t>::max();
    constexpr int kTargetBits = 7;
    Interval extent{std::numeric_limits<float>::max(), std::numeric_limits<float>::lowest()};
    for (std::size_t i = 0; i < m_heightField.GetNailCount(); ++i)
    {
        const std::int32_t word = m_heightField.GetVertexData(i).gougeExcess;
        if (word == qdvVertexData::kNone || word == kNeutral)
            continue;
        const float deviation = UnpackFloat25(static_cast<std::uint32_t>(word) >> kTargetBits);
        if (deviation < GetSize().z)
            extent = {std::min(extent.start, deviation), std::max(extent.end, deviation)};
    }
    return extent.IsEmpty() ? std::pair(0.0f, 0.0f) : std::pair(extent.start, extent.end);
}

void qdvFieldWorkpiece::PrepareForDivisionCount(std::int32_t count)
{
    qdvWorkpiece::PrepareForDivisionCount(count);
    m_intersectionStructures.PrepareForDivisionCount(count);
    if (count == 1 || static_cast<std::int32_t>(m_slices.size()) == count)
        return;
    DivideIntoSlices(count);
}

void qdvFieldWorkpiece::DivideIntoSlices(std::int32_t count)
{
    m_slices.clear();
    for (std::int32_t i = 0; i < count; ++i)
        m_slices.emplace_back(m_heightField, qdvFieldInterleaving(count, i));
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

/// What is finished only now may have been measured since its move was marked.
void qdvFieldWorkpiece::FlushChanges()
{
    m_intersectionStructures.Flush();
    if (m_cutSinceFlush.IsValid())
        ExtendCachedRegions(m_cutSinceFlush);
    m_cutSinceFlush = {};
}

qdvFieldWorkpiece::Slice& qdvFieldWorkpiece::GetSlice(const qdvFieldInterleaving& slice, const char* operation)
{
    if (slice.GetDivisionCount() == 1)
        return *m_wholeGrid;
    if (slice.GetDivisionCount() != static_cast<std::int32_t>(m_slices.size()))
        misc::ThrowException(
            (std::string("Verifier::qdvFieldWorkpiece::") + operation + ": Interleaving division-count mismatch.")
                .c_str());
    return m_slices[slice.GetDivisionNumber()];
}

void qdvFieldWorkpiece::InvalidateRegion(const AlignedBox& box, std::uint32_t flags)
{
    m_volume.Invalidate(box);
    if (flags & InvalidateBounds)
        m_wholeGrid->bounds.reset();
    if (flags & InvalidateGroups)
        m_wholeGrid->groups.MarkChanged(box);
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
    AlignedBox space{box.GetMinimum(), box.GetMaximum()};
    space.Intersect({GetStockBox().GetMinimum(), GetStockBox().GetMaximum()});
    if (!space.IsValid())
        return;
    ExtendCachedRegions(space);
    m_cutSinceFlush.Extend(space);

    // The triangles of a sub-volume reach from its first nails to those after its last ones.
    const auto findRange = [this](const Scaling& axis, float low, float high, std::int32_t count)
    {
        const float size = axis.spacing * static_cast<float>(m_subVolumeSize);
        const float last = static_cast<float>(count - 1);
        const float first = std::clamp(std::ceil((low - axis.start) / size) - 1, 0.0f, last);
        const float end = std::clamp(std::floor((high - axis.start) / size), 0.0f, last);
        return std::pair(static_cast<std::int32_t>(first), static_cast<std::int32_t>(end));
    };
    const auto [x0, x1] = findRange(m_heightField.GetAxisX(), space.min.x, space.max.x, m_subVolumesAlongX);
    const auto [y0, y1] = findRange(m_heightField.GetAxisY(), space.min.y, space.max.y, m_subVolumesAlongY);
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
    m_wholeGrid = std::make_unique<Slice>(m_heightField, qdvFieldInterleaving());
    DivideIntoSlices(static_cast<std::int32_t>(m_slices.size()));
    m_volume = {m_heightField.GetAxisX(), m_heightField.GetAxisY()};
}

AlignedBox qdvFieldWorkpiece::ComputeBoundingBox(const qdvFieldInterleaving& slice)
{
    Slice& record = GetSlice(slice, "ComputeBoundingBox");
    const Scaling& axisX = m_heightField.GetAxisX();
    const auto isFilled = [](float height) { return height > 0; };

    AlignedBox box;
    for (std::int32_t row = 0; row < slice.GetRowCount(GetNailCountY()); ++row)
    {
        const std::int32_t j = slice.GetGridRow(row);
        const auto heights =
            std::as_const(m_heightField).GetHeights().subspan(m_heightField.GetIndex(0, j), GetNailCountX());
        const auto first = std::ranges::find_if(heights, isFilled);
        if (first == heights.end())
            continue;
        const auto last = std::find_if(heights.rbegin(), heights.rend(), isFilled).base() - 1;
        const auto getX = [&](auto height)
        { return axisX.GetCoordinate(static_cast<std::int32_t>(height - heights.begin())); };
        const float y = m_heightField.GetAxisY().GetCoordinate(j);
        const float base = m_heightField.GetBase();
        box.Extend(AlignedBox{{getX(first), y, base}, {getX(last), y, base + *std::max_element(first, last + 1)}});
    }

    const std::lock_guard lock(record.boundsMutex);
    record.bounds = box;
    return box;
}

AlignedBox qdvFieldWorkpiece::GetLastComputedBoundingBox(const qdvFieldInterleaving& slice)
{
    Slice& record = GetSlice(slice, "GetLastComputedBoundingBox");
    {
        const std::lock_guard lock(record.boundsMutex);
        if (record.bounds)
            return *record.bounds;
    }
    return ComputeBoundingBox(slice);
}

qdvRegion qdvFieldWorkpiece::ToHeightField(qdvRegion region) const
{
    region.ClipTo({GetStockBox().GetMinimum(), GetStockBox().GetMaximum()});
    region.MoveUp(-m_heightField.GetBase());
    return region;
}

bool qdvFieldWorkpiece::IsFreeOfMaterial(const qdvRegion& region, const qdvFieldInterleaving& slice)
{
    return GetSlice(slice, "GetNailGroups").groups.IsBoxFree(ToHeightField(region));
}

AlignedBox qdvFieldWorkpiece::GetMaterialBoundingBox(const qdvRegion& region, const qdvFieldInterleaving& slice)
{
    return MoveUp(
        GetSlice(slice, "GetNailGroups").groups.GetGroupMaterialBox(ToHeightField(region)), m_heightField.GetBase());
}

std::pair<AlignedBox, AlignedBox> qdvFieldWorkpiece::GetMaterialBoundingBoxes(
    const qdvRegion& region, const qdvFieldInterleaving& slice)
{
    const auto [bounds, boundsInFrame] =
        GetSlice(slice, "GetNailGroups").groups.GetGroupMaterialBoxes(ToHeightField(region));
    return {MoveUp(bounds, m_heightField.GetBase()), boundsInFrame};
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
