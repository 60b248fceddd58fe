#pragma once

#include "qdVerifierCore/src/simulation/qdvFieldIntersectionStructures.h"
#include "qdVerifierCore/src/workpiece/qdvHeightField2d.h"
#include "qdVerifierCore/src/workpiece/qdvNailGroups.h"
#include "qdVerifierCore/src/workpiece/qdvVolumeComputation.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <memory>
#include <optional>
#include <vector>

namespace Verifier
{
/// The stock for three-axis milling: a height field. Small and fast, but material can't overhang, and there are no
/// restore points.
class qdvFieldWorkpiece : public qdvWorkpiece
{
public:
    qdvFieldWorkpiece();
    ~qdvFieldWorkpiece() override;

    qdvHeightField2d& GetHeightField() { return m_heightField; }
    const qdvHeightField2d& GetHeightField() const { return m_heightField; }

    /// The scratch data of the cut in progress.
    qdvFieldIntersectionStructures& GetIntersectionStructures() { return m_intersectionStructures; }

    void FillToFullHeight();

    /// After moves have cut inside the box.
    void MarkChangedInBox(const Box& box);

    void Accept(qdvWorkpieceVisitor& visitor) override;
    void Accept(qdvWorkpieceConstVisitor& visitor) const override;
    bool IsExtendedModel() const override { return false; }
    void InitializeSaveWorld(const Box& world, float precision, bool snapToBorder) override;
    void AddVolume(const VerifierUtil::qdvInitStockGeometry& geometry, float tolerance) override;
    std::array<Scaling, 3> GetScaling() const override;
    float GetMinNailDistance() const override;
    float GetMaterialVolume() override;
    Box GetMaterialBox() override;
    std::uint64_t GetMemoryEstimate(float precision, const Box& box) const override;
    std::uint64_t GetRenderMemoryEstimate() const override;
    std::pair<float, float> GetDeviationExtent() const override;
    void ResetNailData() override;
    void ClearExtraValues() override;
    void ResetGougeExcess() override;
    void ClearFlag2() override;
    void PrepareForDivisionCount(std::int32_t count) override;
    void PrepareSlice(const qdvFieldInterleaving& slice) override;
    void FinishMove() override;
    void BeginMove() override;
    void FlushChanges() override;
    void InvalidateRegion(const AlignedBox& box, std::uint32_t flags) override;
    void ExtendCachedRegions(const AlignedBox& box) override;
    void RebuildNailGroups() override;
    AlignedBox ComputeBoundingBox(const qdvFieldInterleaving& slice) override;
    AlignedBox GetLastComputedBoundingBox(const qdvFieldInterleaving& slice) override;
    bool IsFreeOfMaterial(const AlignedBox& box, const qdvFieldInterleaving& slice) override;
    bool IsFreeOfMaterial(const OrientedBox& box, const qdvFieldInterleaving& slice) override;
    bool IsFreeOfMaterial(
        const AlignedBox& box, const OrientedBox& orientedBox, const qdvFieldInterleaving& slice) override;
    AlignedBox GetMaterialBoundingBox(const AlignedBox& box, const qdvFieldInterleaving& slice) override;
    AlignedBox GetMaterialBoundingBox(const OrientedBox& box, const qdvFieldInterleaving& slice) override;
    AlignedBox GetMaterialBoundingBox(
        const AlignedBox& box, const OrientedBox& orientedBox, const qdvFieldInterleaving& slice) override;
    std::pair<AlignedBox, AlignedBox> GetMaterialBoundingBoxes(
        const OrientedBox& box, const qdvFieldInterleaving& slice) override;
    std::pair<AlignedBox, AlignedBox> GetMaterialBoundingBoxes(
        const AlignedBox& box, const OrientedBox& orientedBox, const qdvFieldInterleaving& slice) override;
    MeshPointer GetSubVolumeMesh(std::int32_t index) override;
    MeshPointer GetSubVolumeMeshAt(const Point& point) override;
    void TriangulateSubVolume(
        VerifierUtil::qdvAbstractRendererBase& renderer, const Point& origin, std::int32_t index) override;
    void CreateRestorePoint(std::int32_t time) override;

private:
    class GeoDispatcher;

    /// What is known of the nails of one slice.
    struct Slice
    {
        qdvNailGroups groups;
        std::optional<AlignedBox> bounds; ///< of the material
    };

    void DivideIntoSubVolumes();

    /// Throws when the stock is divided otherwise.
    Slice& GetSlice(const qdvFieldInterleaving& slice);

    qdvHeightField2d m_heightField;
    qdvFieldIntersectionStructures m_intersectionStructures;
    qdvVolumeComputation m_volume;
    std::unique_ptr<Slice> m_wholeGrid;
    std::vector<Slice> m_slices;      ///< of the last division into several
    std::int32_t m_subVolumeSize = 0; ///< nails a side
    std::int32_t m_subVolumesAlongX = 0;
    std::int32_t m_subVolumesAlongY = 0;
    bool m_isInitialized = false;
};
} // namespace Verifier
