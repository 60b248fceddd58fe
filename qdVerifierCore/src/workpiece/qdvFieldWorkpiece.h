#pragma once

#include "qdVerifierCore/src/nails/qdvHeightField2d.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier
{
/// The stock for three-axis milling: a height field. Small and fast, but material can't overhang, and there are no
/// restore points.
class qdvFieldWorkpiece : public qdvWorkpiece
{
public:
    qdvFieldWorkpiece();

    qdvHeightField2d& GetHeightField() { return m_field; }
    const qdvHeightField2d& GetHeightField() const { return m_field; }

    /// Creates an empty grid with these axes X and Y.
    void InitializeWorldFromScaling(
        const Scaling& x, const Scaling& y, const Box& world, const Box& workspace, float precision);

    void SetInitialGeometryPointer(GeometryPointer geometry) override;
    void InitializeSaveWorld(const Box& world, float precision, bool snapToBorder, const Box& stock) override;
    std::uint64_t GetMemoryEstimate(float precision, const Box& box) const override;
    void CreateRestorePoint(std::int64_t time) override;
    void FindUncut(const std::function<void(qdvWorkpiece& uncut)>& combine) override;

protected:
    void NoteUncut() override;
    void FillRevolved(const VerifierUtil::qdvInitStockRevolved& stock) override;
    void FillOffsetMesh(const cadcam::qdTFractedMesh<float>& mesh) override;

private:
    qdvHeightField2d m_field;
};
} // namespace Verifier
