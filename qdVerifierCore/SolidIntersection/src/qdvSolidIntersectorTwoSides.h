#pragma once

#include "qdVerifierCore/SolidIntersection/src/ListSurfaceWriter.h"
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorBase.h"

#include <optional>
#include <vector>

namespace Verifier
{
/// Cuts a board of the extended model, whose nails can lose something in their middle, or adds material to it.
class qdvSolidIntersectorTwoSides final : public qdvSolidIntersectorBase
{
public:
    qdvSolidIntersectorTwoSides(
        qdvListSurface& board, const qdvSolidIntersectorStaticOptions& options, SI::qdvConvexSolid solid);

private:
    void SetMaterial(const SI::RowsOfSlice& rows, SI::qdvSolidSweep::Scan& scan) override;
    void BeginPass(const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context) override;
    void EndPass() override { m_writer.reset(); }
    bool CutRows(const SI::RowsOfSlice& rows, double y, Hits hits, const SI::qdvSolidSweep& step) override;
    bool CutChainRows(const SI::RowsOfSlice& rows, double y, const SI::StepChain& chain) override;

    qdvListSurface& m_board;
    std::optional<SI::ListSurfaceWriter> m_writer;

    // For rows that are cut together: the lowest and the highest material of any of them, by column.
    std::vector<float> m_bottoms;
    std::vector<float> m_tops;
};
} // namespace Verifier
