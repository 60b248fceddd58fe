#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorTwoSides.h"

#include <utility>

namespace Verifier
{
qdvSolidIntersectorTwoSides::qdvSolidIntersectorTwoSides(
    qdvListSurface& board, const qdvSolidIntersectorStaticOptions& options, SI::qdvConvexSolid solid)
    : qdvSolidIntersectorBase(options, std::move(solid), board.GetFirstAxis(), board.GetSecondAxis(), Sides::Both),
      m_board(board)
{
}

void qdvSolidIntersectorTwoSides::BeginPass(
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
{
    m_writer.emplace(m_board, m_options.m_clipBox, stamp, context);
}

bool qdvSolidIntersectorTwoSides::CutRow(
    std::int32_t row, double y, Hits hits, const SI::qdvSolidSweep& sweep, const SI::qdvSolidSweep* next)
{
    bool changed = false;
    for (SI::qdvSolidSweep::Hit& hit : hits)
    {
        const qdvNail& nail = m_board.GetNail(hit.column, row);
        if (!m_writer->CanChangeAbove(nail, hit.spared) || !m_writer->CanChange(nail, hit.low, hit.high) ||
            !sweep.Measure(hit, GetColumn(hit.column), y, next) || !m_writer->CanChange(nail, hit.low, hit.high))
            continue;
        changed |= m_writer->Change(
            hit.column, row, hit.low, hit.high, [&](bool isUpper) { return GetSurfaceNormal(sweep, hit, y, isUpper); });
    }
    return changed;
}
} // namespace Verifier
