#pragma once

#include "qdVerifierCore/src/nails/qdvFieldIntersectionStructures.h"
#include "qdVerifierCore/src/nails/qdvHeightField2d.h"
#include "qdVerifierCore/src/nails/qdvTNailGroupField2d.h"
#include "qdVerifierCore/src/nails/qdvVolumeComputation.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <optional>

namespace VerifierUtil
{
class qdvInitStockCylinder;
class qdvInitStockMesh;
} // namespace VerifierUtil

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

    qdvHeightFieldNailGroups& GetNailGroups() { return *m_nailGroups; }

    void FillToFullHeight();

    /// Builds an empty grid with these axes X and Y.
    void InitializeWorldFromScaling(
        const Scaling& x, const Scaling& y, const Box& world, const Box& workspace, float precision);

    void Accept(qdvWorkpieceVisitor& visitor) override;
    void Accept(qdvWorkpieceConstVisitor& visitor) const override;
    bool IsExtendedModel() const override { return false; }
    void InitializeSaveWorld(const Box& world, float precision, bool snapToBorder) override;
    float GetMaterialVolume() override;
    std::uint64_t GetMemoryEstimate(float precision, const Box& box) const override;
    std::uint64_t GetRenderMemoryEstimate() const override;
    std::pair<float, float> GetDeviationExtent() const override;
    void PrepareForDivisionCount(std::int32_t count) override;
    void PrepareForMarks() override { m_heightField.PrepareForMarks(); }
    bool PrepareSlice(const qdvFieldInterleaving& slice) override;
    void FinishMove() override;
    void ReleaseScratch() override;
    void RebuildNailGroups() override;
    bool IsFreeOfMaterial(const qdvRegion& region, const qdvFieldInterleaving& slice) override;
    AlignedBox GetMaterialBoundingBox(const qdvRegion& region, const qdvFieldInterleaving& slice) override;
    std::pair<AlignedBox, AlignedBox> GetMaterialBoundingBoxes(
        const qdvRegion& region, const qdvFieldInterleaving& slice) override;
    void CreateRestorePoint(std::int64_t time) override;

protected:
    void Fill(const VerifierUtil::qdvInitStockGeometry& geometry) override;
    AlignedBox MeasureBounds(const qdvFieldInterleaving& slice) override;
    void MarkNailsChanged(const AlignedBox& box, std::uint32_t flags) override;
    void ChangeAllPoints(const std::function<void(qdvVertexData&)>& change) override;

private:
    class GeoDispatcher;

    void FillBox(const Box& box);
    void FillCylinder(const VerifierUtil::qdvInitStockCylinder& cylinder);
    void FillMeshes(const VerifierUtil::qdvInitStockMesh& stock);

    /// The part of a region where there can be material, with heights from the base.
    qdvRegion ToHeightField(qdvRegion region) const;

    qdvHeightField2d m_heightField;
    qdvFieldIntersectionStructures m_intersectionStructures;
    qdvVolumeComputation m_volume;
    std::optional<qdvHeightFieldNailGroups> m_nailGroups;
};
} // namespace Verifier
