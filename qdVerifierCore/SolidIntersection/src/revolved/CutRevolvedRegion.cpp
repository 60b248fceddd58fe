/*
 * Takes the solid of a turned region out of a board's nails, or else everything around that solid.
 * Both functions walk the rows of the caller's slice, let a `qdvRevolvedNails` find each row's
 * intervals, and pass these on to a `ListSurfaceWriter`, which reports whether anything changed.
 * Cutting first narrows the search to where material is left, and may record afterwards how far
 * material still reaches. Keeping looks at every column and removes the gaps between the intervals
 * instead.
 */
#include "qdVerifierCore/SolidIntersection/src/revolved/CutRevolvedRegion.h"

#include "qdVerifierCore/SolidIntersection/src/GetCutNormal.h"
#include "qdVerifierCore/SolidIntersection/src/ListSurfaceWriter.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedNails.h"

#include <algorithm>
#include <vector>

namespace Verifier::SI
{
namespace
{
using Normal = qdvRevolvedNails::Normal;

constexpr float kBeyond = 3e38f; ///< no nail reaches this far

/// The normals point out of the removed material.
bool Change(ListSurfaceWriter& writer, std::int32_t i, std::int32_t j, float low, float high, const Normal& lowNormal,
    const Normal& highNormal)
{
    return writer.Change(i, j, low, high,
        [&](bool isUpper)
        { return GetCutNormal(cadcam::qdTPoint3d<double>(isUpper ? highNormal : lowNormal), isUpper); });
}
} // namespace

bool CutRevolvedRegion(const qdvRevolvedRegion& region, VerifierUtil::TurningRotaryAxis axis, qdvListSurface& board,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
{
    const qdvFieldInterleaving& slice = context.interleaving;
    qdvTurnedReach& reach = board.GetScratch().GetStructures(slice).turnedReach;
    qdvRevolvedNails nails(region, axis, board);
    nails.Restrict(reach, slice);
    ListSurfaceWriter writer(board, stamp, context);
    // `Sought::Cuts` leaves out the normals at ends beyond a nail's material, so it is chosen only
    // for a call that cuts and adds nothing.
    const auto sought = context.cuts && !context.adds ? qdvRevolvedNails::Sought::Cuts : qdvRevolvedNails::Sought::Met;
    qdvRevolvedNails::Row row;
    bool changed = false;
    const auto cutRow = [&](std::int32_t j, const Range<std::int32_t>& columns)
    {
        row.number = j;
        row.columns = columns;
        nails.Find(row, sought);
        for (const auto& [i, low, high, lowNormal, highNormal] : row.intervals)
            changed |= Change(writer, i, j, low, high, lowNormal, highNormal);
        // Comes last because it needs the ring numbers that `Find` left in `row`, and the nails as
        // they are after the cut.
        nails.NoticeMaterial(row);
    };
    ForRowsOfSlice(board.GetSecondAxis(), slice, nails.GetRows(),
        [&](std::int32_t j, float)
        {
            if (changed && context.stopsAtFirstHit)
                return;
            const Range<std::int32_t> columns = nails.GetColumns(j);
            const Range<std::int32_t> hollow = nails.GetHollowColumns(j);
            // With columns 10 to 90 and hollow columns 40 to 60, the two calls take 10 to 39 and
            // 61 to 90. If there is no hollow, {0, -1} makes the first range empty and leaves the
            // second one whole.
            cutRow(j, {columns.first, std::min(columns.last, hollow.first - 1)});
            cutRow(j, {std::max(columns.first, hollow.last + 1), columns.last});
        });
    if (context.cuts && !stamp.completes) // otherwise some nails weren't cut, and may still reach farther
        nails.LowerReach(reach);
    return changed;
}

bool KeepRevolvedRegion(const qdvRevolvedRegion& region, VerifierUtil::TurningRotaryAxis axis, qdvListSurface& board,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
{
    const qdvRevolvedNails nails(region, axis, board);
    ListSurfaceWriter writer(board, stamp, context);
    qdvRevolvedNails::Row row;
    bool changed = false;
    ForRowsOfSlice(board.GetSecondAxis(), context.interleaving, {0, board.GetSecondAxis().count - 1},
        [&](std::int32_t j, float)
        {
            row.number = j;
            row.columns = {0, board.GetFirstAxis().count - 1};
            nails.Find(row, qdvRevolvedNails::Sought::All);
            auto interval = row.intervals.cbegin();
            for (std::int32_t i = row.columns.first; i <= row.columns.last; ++i)
            {
                // Relies on intervals sorted by column and height. A nail with the intervals 2 to
                // 5 and 8 to 9 loses all below 2, 5 to 8, and all above 9; a nail without
                // intervals loses everything. The solid's normals are negated because here the
                // removed material lies on their outer side.
                float low = -kBeyond;
                Normal lowNormal{0, 0, -1};
                for (; interval != row.intervals.cend() && interval->column == i; ++interval)
                {
                    changed |= Change(writer, i, j, low, interval->low, lowNormal, -interval->lowNormal);
                    low = interval->high;
                    lowNormal = -interval->highNormal;
                }
                changed |= Change(writer, i, j, low, kBeyond, lowNormal, {0, 0, 1});
            }
        });
    return changed;
}
} // namespace Verifier::SI
