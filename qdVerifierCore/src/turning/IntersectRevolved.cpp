/*
 * Cuts a stock down to a revolved solid. The overload for profiles demands an extended field and
 * converts the profile to a region; the other one applies this region to each surface of the stock
 * in parallel slices. The stock is marked and its roundness updated only if some slice reports a
 * change.
 */
#include "qdVerifierCore/src/turning/IntersectRevolved.h"

#include "foundation/ParallelFor.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/CutRevolvedRegion.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"
#include "qdVerifierCore/src/workpiece/CreateRevolvedRegion.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockGeometry.h"

#include <algorithm>
#include <atomic>

namespace Verifier
{
namespace
{
bool IntersectBoard(const SI::qdvRevolvedRegion& region, VerifierUtil::TurningRotaryAxis axis, qdvListSurface& board,
    const qdvMoveConstantVertexData& stamp)
{
    constexpr std::int32_t kSlices = 32;
    // Slices run at the same time and share this flag. They only ever set it to true, so their
    // order doesn't matter.
    std::atomic<bool> changed = false;
    misc::ParallelFor(kSlices,
        [&](std::int32_t slice)
        {
            const IntersectorCallContext context{
                .interleaving = {kSlices, slice}, .caller = {{}, board.GetNailDirection()}};
            if (SI::KeepRevolvedRegion(region, axis, board, stamp, context))
                changed = true;
        });
    return changed;
}

/// How far from the origin a profile has to be exact; the same for the stock and its finer parts.
double FindReach(const qdvWorkpiece& stock)
{
    constexpr double kMargin = 10; // leaves profiles alone that just go round the stock
    qdvWorkpiece::Box box = stock.GetStockBox();
    if (stock.HasInitialGeometry())
        box.Extend(stock.GetInitialGeometry().GetBoundingBox());
    // The larger distance from the origin on each axis: a box from -20 to 5 counts as 20, and if
    // that is the farthest, the reach is 200.
    const auto farthest = Maximum(-box.min, box.max);
    return kMargin * std::max({farthest.x, farthest.y, farthest.z});
}
} // namespace

bool IntersectRevolved(qdvWorkpiece& workpiece, const cadcam::qd2dContour<float>& profile,
    VerifierUtil::TurningRotaryAxis axis, const qdvMoveConstantVertexData& stamp)
{
    qdvExtFieldWorkpiece& stock =
        RequireExtended(workpiece, "Verifier::qdvRevolvedBoolean::Intersect::Dispatcher::Visit: Boolean Intersect "
                                   "Revolved not implemented for 3axis field!");
    return IntersectRevolved(stock, CreateRevolvedRegion(profile, FindReach(stock)), axis, stamp);
}

bool IntersectRevolved(qdvExtFieldWorkpiece& stock, const SI::qdvRevolvedRegion& region,
    VerifierUtil::TurningRotaryAxis axis, const qdvMoveConstantVertexData& stamp)
{
    bool changed = false;
    // `|=` still calls the function when `changed` is already true; a short-circuiting `||` would
    // leave the remaining boards uncut.
    for (qdvListSurface& board : stock.GetSurfaces())
        changed |= IntersectBoard(region, axis, board, stamp);
    if (changed)
    {
        stock.MarkChangedInBox(stock.GetStockBox());
        stock.GetSpindleState().UpdateIsRotational(stock);
    }
    return changed;
}
} // namespace Verifier
