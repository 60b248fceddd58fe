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

void qdvSolidIntersectorTwoSides::SetMaterial(std::int32_t row, SI::qdvSolidSweep::Scan& scan) const
{
    if (m_writer->IsFilling())
        return;
    const auto [bottoms, tops] = m_board.GetRowExtents(row);
    scan.bottoms = bottoms;
    scan.tops = tops;
}

bool qdvSolidIntersectorTwoSides::CutRow(std::int32_t row, double y, Hits hits, const SI::qdvSolidSweep& sweep)
{
    bool changed = false;
    for (const SI::qdvSolidSweep::Hit& hit : hits)
        changed |= m_writer->Change(hit.column, row, hit.lowest, hit.highest,
            [&](bool isUpper) { return sweep.GetSurfaceNormal(hit, GetColumn(hit.column), y, isUpper); });
    return changed;
}

bool qdvSolidIntersectorTwoSides::CutNail(std::int32_t row, double y, const JoinedHit& joined)
{
    const double x = GetColumn(joined.lowHit.column);
    return m_writer->Change(joined.lowHit.column, row, joined.low, joined.high,
        [&](bool isUpper)
        {
            return isUpper ? joined.highSweep->GetSurfaceNormal(joined.highHit, x, y, true)
                           : joined.lowSweep->GetSurfaceNormal(joined.lowHit, x, y, false);
        });
}
} // namespace Verifier
