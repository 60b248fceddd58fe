#include "qdVerifierCore/src/turning/IntersectRevolved.h"

#include "foundation/qdException.h"
#include "foundation/qdOpenMPExceptionCollector.h"
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorInterface.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/CutRevolvedRegion.h"
#include "qdVerifierCore/src/turning/CreateRevolvedRegion.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <omp.h>

namespace Verifier
{
namespace
{
bool IntersectBoard(const SI::qdvRevolvedRegion& region, VerifierUtil::TurningRotaryAxis axis, qdvListSurface& board,
    const qdvMoveConstantVertexData& stamp)
{
    const int sliceCount = board.PaysForThreads() ? omp_get_max_threads() : 1;
    bool changed = false;
    misc::qdOpenMPExceptionCollector exceptions;
#pragma omp parallel for num_threads(sliceCount) schedule(static, 1) reduction(|| : changed)
    for (int i = 0; i < sliceCount; ++i)
        try
        {
            qdvSolidIntersectorStaticOptions options;
            options.m_interleaving = {sliceCount, i};
            const IntersectorCallContext context{
                .options = options, .caller = {{}, board.GetNailDirection()}, .renderProxy = {}};
            changed = SI::KeepRevolvedRegion(region, axis, board, stamp, context) || changed;
        }
        catch (...)
        {
            exceptions.Add();
        }
    exceptions.RethrowIfAny();
    return changed;
}
} // namespace

bool IntersectRevolved(qdvWorkpiece& workpiece, const cadcam::qd2dContour<float>& profile,
    VerifierUtil::TurningRotaryAxis axis, const qdvMoveConstantVertexData& stamp)
{
    auto* const stock = dynamic_cast<qdvExtFieldWorkpiece*>(&workpiece);
    if (!stock)
        misc::ThrowException("Verifier::qdvRevolvedBoolean::Intersect::Dispatcher::Visit: Boolean Intersect Revolved "
                             "not implemented for 3axis field!");
    return IntersectRevolved(*stock, CreateRevolvedRegion(profile), axis, stamp);
}

bool IntersectRevolved(qdvExtFieldWorkpiece& stock, const SI::qdvRevolvedRegion& region,
    VerifierUtil::TurningRotaryAxis axis, const qdvMoveConstantVertexData& stamp)
{
    stock.FlushChanges();
    bool changed = false;
    for (qdvListSurface& board : stock.GetSurfaces())
        changed |= IntersectBoard(region, axis, board, stamp);
    if (changed)
    {
        stock.MarkChangedInBox(stock.GetStockBox());
        stock.FlushChanges();
        stock.GetSpindleState().UpdateIsRotational(stock);
    }
    return changed;
}
} // namespace Verifier
