#pragma once

#include "qdVerifierCore/SolidIntersection/src/HeightFieldWriter.h"
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorBase.h"

#include <optional>

namespace Verifier
{
/// Cuts a height field, where only the underside of a tool counts, or adds material to it. What is added reaches down
/// to the base, since a height field has nothing hollow.
class qdvSolidIntersectorOneSide final : public qdvSolidIntersectorBase
{
public:
    qdvSolidIntersectorOneSide(
        qdvHeightField2d& board, const qdvSolidIntersectorStaticOptions& options, SI::qdvConvexSolid solid);
    /// Logs how many nails it has met and lowered, if `PrintSolidNailCuts` is set.
    ~qdvSolidIntersectorOneSide() override;

private:
    void SetMaterial(const SI::RowsOfSlice& rows, SI::qdvSolidSweep::Scan& scan) override
    {
        scan.tops = m_writer->NeedsUpperSide() ? nullptr : m_writer->GetRow(rows.first);
    }
    void BeginPass(const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context) override;
    void EndPass() override { m_writer.reset(); }
    bool CutRows(const SI::RowsOfSlice& rows, double y, Hits hits, const SI::qdvSolidSweep& step) override;

    double MeasureRow(const SI::qdvSolidSweep& step, std::int32_t row, const SI::Range<double>& stretch,
        const NailVolumes& volumes) const override;

    qdvHeightField2d& m_board;
    std::optional<SI::HeightFieldWriter> m_writer;
    std::size_t m_metNails = 0;
    std::size_t m_loweredNails = 0;
};
} // namespace Verifier
