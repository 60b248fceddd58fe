#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorTwoSides.h"

#include <utility>

namespace Verifier
{
qdvSolidIntersectorTwoSides::qdvSolidIntersectorTwoSides(
    qdvListSurface& board, const qdvSolidIntersectorStaticOptions& options, SI::qdvConvexSolid solid)
    : qdvSolidIntersectorBase(
          options, std::move(solid), board.GetFirstAxis(), board.GetSecondAxis(), {0, board.GetLength()}, Sides::Both),
      m_board(board)
{
}

void qdvSolidIntersectorTwoSides::BeginPass(
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
{
    m_writer.emplace(m_board, m_options.m_clipBox, stamp, context);
}

void qdvSolidIntersectorTwoSides::SetMaterial(const SI::RowsOfSlice& rows, SI::qdvSolidSweep::Scan& scan) const
{
    scan.bottoms = scan.tops = nullptr;
    if (m_writer->IsFilling() || !rows.IsSingle())
        return;
    const auto [bottoms, tops] = m_board.GetRowExtents(rows.first);
    scan.bottoms = bottoms;
    scan.tops = tops;
}

bool qdvSolidIntersectorTwoSides::CutRows(const SI::RowsOfSlice& rows, double y, Hits hits,
    const SI::qdvSolidSweep& sweep, const SI::qdvSolidSweep* next)
{
    bool changed = false;
    for (const SI::qdvSolidSweep::Hit& hit : hits)
    {
        if (!sweep.IsMeasured())
            if (const qdvNail& nail = m_board.GetNail(hit.column, rows.first);
                !m_writer->CanChangeAbove(nail, hit.spared) || !m_writer->CanChange(nail, hit.lowest, hit.highest))
                continue;
        const double x = GetColumn(hit.column);
        const SI::qdvNailInterval lost = sweep.Measure(hit, x, y, next);
        if (!lost.IsEmpty())
            changed |= m_writer->Change({hit.column, hit.column + hit.followers}, rows, static_cast<float>(lost.low),
                static_cast<float>(lost.high),
                [&](bool isUpper) { return sweep.GetSurfaceNormal(hit, lost, x, y, isUpper); });
    }
    return changed;
}

bool qdvSolidIntersectorTwoSides::CutNails(const SI::RowsOfSlice& rows, double y, const JoinedHit& joined)
{
    const SI::qdvNailInterval lost{joined.low, joined.high};
    const std::int32_t column = joined.lowHit.column;
    const double x = GetColumn(column);
    return m_writer->Change({column, column + joined.lowHit.followers}, rows, joined.low, joined.high,
        [&](bool isUpper)
        {
            return isUpper ? joined.highSweep->GetSurfaceNormal(joined.highHit, lost, x, y, true)
                           : joined.lowSweep->GetSurfaceNormal(joined.lowHit, lost, x, y, false);
        });
}
} // namespace Verifier
