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

bool qdvSolidIntersectorTwoSides::CutRows(
    const SI::RowsOfSlice& rows, double y, Hits hits, const SI::qdvSolidSweep& sweep)
{
    bool changed = false;
    for (const SI::qdvSolidSweep::Hit& hit : hits)
        changed |= m_writer->Change({hit.column, hit.column + hit.followers}, rows, hit.lowest, hit.highest,
            [&](bool isUpper) { return sweep.GetSurfaceNormal(hit, GetColumn(hit.column), y, isUpper); });
    return changed;
}

bool qdvSolidIntersectorTwoSides::CutNails(const SI::RowsOfSlice& rows, double y, const JoinedHit& joined)
{
    const std::int32_t column = joined.lowHit.column;
    const double x = GetColumn(column);
    return m_writer->Change({column, column + joined.lowHit.followers}, rows, joined.low, joined.high,
        [&](bool isUpper)
        {
            return isUpper ? joined.highSweep->GetSurfaceNormal(joined.highHit, x, y, true)
                           : joined.lowSweep->GetSurfaceNormal(joined.lowHit, x, y, false);
        });
}
} // namespace Verifier
