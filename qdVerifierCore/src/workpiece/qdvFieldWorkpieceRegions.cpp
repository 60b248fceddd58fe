#include "foundation/qdNotBuiltYet.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"

namespace Verifier
{
float qdvFieldWorkpiece::GetMaterialVolume()
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::GetMaterialVolume");
}

std::uint64_t qdvFieldWorkpiece::GetRenderMemoryEstimate() const
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::GetRenderMemoryEstimate");
}

std::pair<float, float> qdvFieldWorkpiece::GetDeviationExtent() const
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::GetDeviationExtent");
}

void qdvFieldWorkpiece::PrepareForDivisionCount(std::int32_t)
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::PrepareForDivisionCount");
}

void qdvFieldWorkpiece::PrepareSlice(const qdvFieldInterleaving&)
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::PrepareSlice");
}

void qdvFieldWorkpiece::FinishMove()
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::FinishMove");
}

void qdvFieldWorkpiece::BeginMove()
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::BeginMove");
}

void qdvFieldWorkpiece::FlushChanges()
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::FlushChanges");
}

void qdvFieldWorkpiece::InvalidateRegion(const AlignedBox&, std::uint32_t)
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::InvalidateRegion");
}

void qdvFieldWorkpiece::ExtendCachedRegions(const AlignedBox&)
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::ExtendCachedRegions");
}

void qdvFieldWorkpiece::RebuildNailGroups()
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::RebuildNailGroups");
}

qdvWorkpiece::AlignedBox qdvFieldWorkpiece::ComputeBoundingBox(const qdvFieldInterleaving&)
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::ComputeBoundingBox");
}

qdvWorkpiece::AlignedBox qdvFieldWorkpiece::GetLastComputedBoundingBox(const qdvFieldInterleaving&)
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::GetLastComputedBoundingBox");
}

bool qdvFieldWorkpiece::IsFreeOfMaterial(const AlignedBox&, const qdvFieldInterleaving&)
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::IsFreeOfMaterial");
}

bool qdvFieldWorkpiece::IsFreeOfMaterial(const OrientedBox&, const qdvFieldInterleaving&)
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::IsFreeOfMaterial");
}

bool qdvFieldWorkpiece::IsFreeOfMaterial(const AlignedBox&, const OrientedBox&, const qdvFieldInterleaving&)
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::IsFreeOfMaterial");
}

qdvWorkpiece::AlignedBox qdvFieldWorkpiece::GetMaterialBoundingBox(const AlignedBox&, const qdvFieldInterleaving&)
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::GetMaterialBoundingBox");
}

qdvWorkpiece::AlignedBox qdvFieldWorkpiece::GetMaterialBoundingBox(const OrientedBox&, const qdvFieldInterleaving&)
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::GetMaterialBoundingBox");
}

qdvWorkpiece::AlignedBox qdvFieldWorkpiece::GetMaterialBoundingBox(
    const AlignedBox&, const OrientedBox&, const qdvFieldInterleaving&)
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::GetMaterialBoundingBox");
}

std::pair<qdvWorkpiece::AlignedBox, qdvWorkpiece::AlignedBox> qdvFieldWorkpiece::GetMaterialBoundingBoxes(
    const OrientedBox&, const qdvFieldInterleaving&)
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::GetMaterialBoundingBoxes");
}

std::pair<qdvWorkpiece::AlignedBox, qdvWorkpiece::AlignedBox> qdvFieldWorkpiece::GetMaterialBoundingBoxes(
    const AlignedBox&, const OrientedBox&, const qdvFieldInterleaving&)
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::GetMaterialBoundingBoxes");
}

qdvWorkpiece::MeshPointer qdvFieldWorkpiece::GetSubVolumeMesh(std::int32_t)
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::GetSubVolumeMesh");
}

qdvWorkpiece::MeshPointer qdvFieldWorkpiece::GetSubVolumeMeshAt(const Point&)
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::GetSubVolumeMeshAt");
}

void qdvFieldWorkpiece::TriangulateSubVolume(VerifierUtil::qdvAbstractRendererBase&, const Point&, std::int32_t)
{
    QD_NOT_BUILT_YET("qdvFieldWorkpiece::TriangulateSubVolume");
}

} // namespace Verifier
