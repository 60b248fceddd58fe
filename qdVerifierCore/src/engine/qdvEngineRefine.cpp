/*
 * Passes the host's wishes for refining to the schedule, which refines directly, after a start
 * with a delay, or automatically. The calls that begin refining leave the zoom first, while a mere
 * change of the layout doesn't. Only layouts for automatic refining go through MakeLayout.
 */
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "qdVerifierCore/src/engine/RequireNumber.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"

/// Refining the stock in the background.
namespace Verifier
{
namespace
{
/// Creates a layout from the host's boxes. Without any, it is the default layout, which refines nothing: a layout
/// without boxes would refine the whole stock.
StockRefine::Boxes MakeLayout(const char* operation, StockRefine::Boxes boxes)
{
    if (boxes.empty())
        return StockRefine::Orders().layout;
    // `boxes` is a copy, so the checked values can be written back without touching the host's
    // boxes. Each box has six: three coordinates of either corner.
    for (VerifierUtil::RefineBox& box : boxes)
        for (float(*corner)[3] : {&box.minimum, &box.maximum})
            for (float& coordinate : *corner)
                coordinate = RequireBoxCoordinate(operation, coordinate);
    return boxes;
}
} // namespace

void qdvEngine::LeaveZoomToRefine(const char* operation)
{
    Change(
        [&]
        {
            m_simulation.RequireCutHistory(operation);
            // Without a zoom nothing changes on the screen, so no redraw is requested.
            if (!m_stock.GetPart())
                return;
            m_stock.LeaveZoom();
            if (const auto notifier = m_refinement.GetSchedule().GetNotifier())
                notifier->OnRedrawNeeded();
        });
}

void qdvEngine::Refine(const std::vector<VerifierUtil::RefineBox>& boxes)
{
    LeaveZoomToRefine("Refine");
    // The callback tells whether to go on: without a progress handler nothing can abort, and it
    // stays true.
    m_refinement.GetSchedule().Refine(
        boxes, [progress = m_stock.GetProgressHandler()] { return !progress || !progress->IsAborted(); });
}

void qdvEngine::StartRefine(const std::vector<VerifierUtil::RefineBox>& boxes, int delay)
{
    LeaveZoomToRefine("StartRefine");
    m_refinement.GetSchedule().Start(boxes, delay);
}

void qdvEngine::StartAutoRefine(int delay, const std::vector<VerifierUtil::RefineBox>& boxes)
{
    LeaveZoomToRefine("StartAutoRefine");
    m_refinement.GetSchedule().SetLayout(MakeLayout("StartAutoRefine", boxes));
    m_refinement.GetSchedule().StartAutomatic(delay);
}

void qdvEngine::UpdateAutoRefineLayout(const std::vector<VerifierUtil::RefineBox>& boxes)
{
    m_refinement.GetSchedule().SetLayout(MakeLayout("UpdateAutoRefineLayout", boxes));
}
} // namespace Verifier
