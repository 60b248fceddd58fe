#pragma once

#include "qdVerifierCore/SolidIntersection/src/ListSurfaceWriter.h"
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorBase.h"

#include <optional>

namespace Verifier
{
/// Cuts a board of the extended model, whose nails can lose something in their middle, or adds material to it.
class qdvSolidIntersectorTwoSides final : public qdvSolidIntersectorBase
{
public:
    qdvSolidIntersectorTwoSides(
        qdvListSurface& board, const qdvSolidIntersectorStaticOptions& options, SI::qdvConvexSolid solid);

private:
    void SetMaterial(std::int32_t row, SI::qdvSolidSweep::Scan& scan) const override;
    void BeginPass(const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context) override;
    bool CutRow(std::int32_t row, double y, Hits hits, const SI::qdvSolidSweep& sweep) override;
    bool CutNail(std::int32_t row, double y, const JoinedHit& joined) override;

    qdvListSurface& m_board;
    std::optional<SI::ListSurfaceWriter> m_writer;
};
} // namespace Verifier
