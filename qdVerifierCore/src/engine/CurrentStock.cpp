/*
 * Manages which stock callers get and in which state. Callers that ask through `Require` or
 * `GetToChange` have the last movement's end flushed first, while `GetForMoves` skips that.
 * `GetToChange` also leaves the zoom and runs postponed work before the delayed cuts, since both
 * depend on the stock as it was. Replacing the stock, switching the part and reporting a change
 * each raise the version before they tell the listener, so a listener that asks for the version
 * sees the new one.
 */
#include "qdVerifierCore/src/engine/CurrentStock.h"

#include "foundation/Require.h"
#include "platform/qdMemoryStatus.h"
#include "qdVerifierCore/src/engine/CallLock.h"
#include "qdVerifierCore/src/simulation/qdvMoveSimulation.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "settings/qdDebugSettings.h"

#include <cassert>

namespace Verifier
{
void CurrentStock::Settle() const
{
    // The temporary lock is released again within this expression, and with `NDEBUG` the whole
    // test vanishes.
    assert(std::unique_lock(m_lock.GetMutex(), std::try_to_lock) && "Another thread works with the stock");
    if (m_whole)
        m_whole->FlushChanges();
}

void CurrentStock::CatchUp() const
{
    if (!m_postponedWork)
        return;
    // The function is still set while it runs, so work that calls `CatchUp` itself would start
    // again without end.
    m_postponedWork(); // if memory runs out, it is still to be done
    m_postponedWork = nullptr;
}

qdvWorkpiece& CurrentStock::GetForMoves() const
{
    misc::Require(m_whole, "Zorvex: Active workpiece is not initialized!");
    return *m_whole;
}

qdvWorkpiece& CurrentStock::Require() const
{
    Settle();
    return GetForMoves();
}

void CurrentStock::FinishCuts()
{
    CatchUp();
    if (qdvMoveSimulation::FlushPendingPostProcessing(Require()))
    {
        // Comes before `OnChanged`, so the listener hears of the early cuts first and then gets a
        // plain `Changed`, not `MaterialRemoved`.
        m_listener(Event::CutEarly);
        OnChanged();
    }
}

qdvWorkpiece& CurrentStock::GetToChange()
{
    LeaveZoom();
    FinishCuts();
    return **this;
}

qdvExtFieldWorkpiece* CurrentStock::FindExtended() const
{
    return m_whole ? GetWhole()->FindExtended() : nullptr;
}

void CurrentStock::Set(const Workpiece& stock)
{
    m_whole = stock;
    // Dropped without being run, as it was meant for the stock that has just been replaced.
    m_postponedWork = nullptr;
    m_part.Reset();
    ++m_version; // at once, so that the refinement doesn't use the old stock any more
    m_listener(Event::OtherShown);
}

void CurrentStock::ShowPart(const Workpiece& part)
{
    m_part = part;
    if (qdDebugSettings::GetShowZoomBox())
    {
        qdvDebugDrawGroup& group = qdvDebugDrawGroup::Get("ZoomBox");
        group.Clear();
        if (part)
            group.AddBox(part->GetStockBox(), qdvDebugDrawGroup::kRed);
    }
    ++m_version; // the refinement would work for a stock that isn't shown
    m_listener(Event::OtherShown);
}

void CurrentStock::LeaveZoom()
{
    if (!m_part)
        return;
    ShowPart({});
    platform::ReturnFreeMemory(); // the part had as many nails as the whole stock, and their picture
}

void CurrentStock::LeaveZoomForCut()
{
    if (!qdDebugSettings::GetSuppressUnzoomByCutting())
        LeaveZoom();
}

void CurrentStock::OnChanged(bool onlyRemoved)
{
    ++m_version;
    m_listener(onlyRemoved ? Event::MaterialRemoved : Event::Changed);
}

bool CurrentStock::CanTurn() const
{
    return m_whole && m_whole->GetSpindleState().CanTurn();
}

void CurrentStock::PassSpindleOn(qdvWorkpiece& other) const
{
    // The null test can't be left out: without a stock `CanTurn` is false, which would match a
    // height field, and the next line would then dereference null.
    if (m_whole && CanTurn() == other.GetSpindleState().CanTurn())
        other.GetSpindleState() = m_whole->GetSpindleState();
}

void CurrentStock::SetProgressHandler(qdKinetraVerifierProgressHandler* handler)
{
    m_progressHandler = handler;
    for (const Workpiece& stock : {m_whole, m_part})
        if (stock)
            stock->SetProgressHandler(handler);
}
} // namespace Verifier
