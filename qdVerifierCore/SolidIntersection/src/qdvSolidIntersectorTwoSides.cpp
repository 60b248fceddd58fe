/*
 * Applies the hits of one convex solid to a board whose nails can have gaps. Within a pass,
 * SetMaterial first tells the scan where material lies, and the hits it finds then go to the
 * writer through CutRows, or through CutChainRows for a chain of steps. Rows scanned together
 * share one outline of their material, so a hit may concern a nail that has nothing there.
 */
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorTwoSides.h"

#include <algorithm>
#include <utility>

namespace Verifier
{
qdvSolidIntersectorTwoSides::qdvSolidIntersectorTwoSides(
    qdvListSurface& board, const qdvSolidIntersectorStaticOptions& options, SI::qdvConvexSolid solid)
    : qdvSolidIntersectorBase(
          options, std::move(solid), board.GetFirstAxis(), board.GetSecondAxis(), {0, board.GetLength()}, Sides::Both),
      m_board(board),
      m_bottoms(board.GetFirstAxis().count),
      m_tops(board.GetFirstAxis().count)
{
}

void qdvSolidIntersectorTwoSides::BeginPass(
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
{
    m_writer.emplace(m_board, stamp, context);
}

void qdvSolidIntersectorTwoSides::SetMaterial(const SI::RowsOfSlice& rows, SI::qdvSolidSweep::Scan& scan)
{
    // Filling also concerns places without material, so the scan must not be limited to what
    // exists.
    if (m_writer->IsFilling())
        return;
    const auto [bottoms, tops] = m_board.GetRowExtents(rows.first);
    scan.bottoms = bottoms;
    scan.tops = tops;
    // The gaps of one row tell nothing about its neighbours, so they are left out when several
    // rows are scanned together.
    scan.taken = rows.isSingle && scan.alike.first < 0 ? m_board.GetGaps(rows.first) : nullptr;
    if (rows.isSingle)
        return;

    // Both buffers are indexed by board column, and just the columns of this scan are refreshed;
    // the others hold old values.
    const auto [first, last] = GetColumns().Find(scan.columns);
    std::copy(bottoms + first, bottoms + last + 1, m_bottoms.begin() + first);
    std::copy(tops + first, tops + last + 1, m_tops.begin() + first);
    // Widens the first row's extents by the other rows. Nails from 0 to 7 and from 2 to 10 give 0
    // to 10.
    for (std::int32_t row = rows.first + rows.step; row <= rows.last; row += rows.step)
    {
        const auto others = m_board.GetRowExtents(row);
        float* const lowest = m_bottoms.data();
        float* const highest = m_tops.data();
#pragma omp simd
        for (std::int32_t column = first; column <= last; ++column)
        {
            lowest[column] = std::min(lowest[column], others.bottoms[column]);
            highest[column] = std::max(highest[column], others.tops[column]);
        }
    }
    // The scan now points into the members, so its extents last until the next group of rows
    // overwrites them.
    scan.bottoms = m_bottoms.data();
    scan.tops = m_tops.data();
}

bool qdvSolidIntersectorTwoSides::CutRows(
    const SI::RowsOfSlice& rows, double y, Hits hits, const SI::qdvSolidSweep& step)
{
    for (const SI::qdvSolidSweep::Hit& hit : hits)
        // The nails' points are scattered over the memory.
        __builtin_prefetch(m_board.GetNail(hit.column, rows.first).begin());
    bool changed = false;
    // A hit also stands for its followers: column 12 with 3 followers passes on 12 and 15 as its
    // range. They share the normal at the hit's own column.
    for (const SI::qdvSolidSweep::Hit& hit : hits)
        changed |= m_writer->Change({{hit.column, hit.column + hit.followers}, rows, hit.above}, hit.lowest,
            hit.highest, [&](bool isUpper) { return step.GetSurfaceNormal(hit, GetColumn(hit.column), y, isUpper); });
    return changed;
}

bool qdvSolidIntersectorTwoSides::CutChainRows(const SI::RowsOfSlice& rows, double y, const SI::StepChain& chain)
{
    for (const SI::StepChain::Hit& hit : chain.GetHits())
        __builtin_prefetch(m_board.GetNail(hit.column, rows.first).begin());
    bool changed = false;
    // Here the chain supplies the normal, because the hit's two ends may stem from different
    // steps.
    for (const SI::StepChain::Hit& hit : chain.GetHits())
        changed |= m_writer->Change({{hit.column, hit.column + hit.followers}, rows}, hit.low, hit.high,
            [&](bool isUpper) { return chain.GetSurfaceNormal(hit, y, isUpper); });
    return changed;
}
} // namespace Verifier
