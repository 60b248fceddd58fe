#pragma once

#include "qdVerifierCore/src/simulation/qdvFieldIntersectionStructures.h"
#include "qdVerifierCore/src/workpiece/qdvHeightField2d.h"
#include "qdVerifierCore/src/workpiece/qdvTNailGroupField2d.h"
#include "qdVerifierCore/src/workpiece/qdvVolumeComputation.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <deque>
#include <memory>
#include <mutex>
#include <optional>

namespace VerifierUtil
{
class qdvInitStockCylinder;
}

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

    /// To be called after every move that has cut, with a box that holds all it has done and will still do when it is
    /// flushed.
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
    bool IsFreeOfMaterial(const qdvRegion& region, const qdvFieldInterleaving& slice) override;
    AlignedBox GetMaterialBoundingBox(const qdvRegion& region, const qdvFieldInterleaving& slice) override;
    std::pair<AlignedBox, AlignedBox> GetMaterialBoundingBoxes(
        const qdvRegion& region, const qdvFieldInterleaving& slice) override;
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
        Slice(const qdvHeightField2d& field, const qdvFieldInterleaving& slice)
            : groups(field, field.GetAxisX(), field.GetAxisY(), slice)
        {
        }

        qdvHeightFieldNailGroups groups;
        std::mutex boundsMutex;
        std::optional<AlignedBox> bounds; ///< of the material
    };

    void DivideIntoSubVolumes();
    void FillBox(const Box& box);
    void FillCylinder(const VerifierUtil::qdvInitStockCylinder& cylinder);
    void DivideIntoSlices(std::int32_t count);

    /// Throws when the stock is divided otherwise. The error names the operation.
    Slice& GetSlice(const qdvFieldInterleaving& slice, const char* operation);

    /// The part of a region where there can be material, with heights from the base.
    qdvRegion ToHeightField(qdvRegion region) const;

    qdvHeightField2d m_heightField;
    qdvFieldIntersectionStructures m_intersectionStructures;
    qdvVolumeComputation m_volume;
    std::unique_ptr<Slice> m_wholeGrid;
    std::deque<Slice> m_slices;       ///< of the last division into several
    AlignedBox m_cutSinceFlush;       ///< what waits in the intersection structures lies here
    std::int32_t m_subVolumeSize = 0; ///< nails a side
    std::int32_t m_subVolumesAlongX = 0;
    std::int32_t m_subVolumesAlongY = 0;
    bool m_isInitialized = false;
};
} // namespace Verifier
