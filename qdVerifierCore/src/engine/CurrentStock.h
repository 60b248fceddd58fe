#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <atomic>
#include <cstdint>
#include <functional>

namespace Verifier
{
class CallLock;

/// The stock that an engine works on. It is used like a pointer, and may be null.
///
/// The end of the last movement may not be cut yet, since the next move removes nearly the same material. Only code
/// that simulates moves sees this, through `GetForMoves`. All others get a stock where everything is cut: the functions
/// that return it do that first.
///
/// The host can zoom to a part of the stock, which is then simulated again with a finer grid, until the host zooms out
/// or changes something. Pictures, picks and meshes show this part; all other questions are about the whole stock.
class CurrentStock
{
public:
    using Workpiece = misc::qdAutoPointer<qdvWorkpiece>;

    enum class Event
    {
        MaterialRemoved, ///< material was removed, and none was added
        Changed,
        ChunksRenumbered, ///< the chunk numbers on its nails have changed
        CutEarly,         ///< delayed cuts were done before their tool had left (see `DelayedCuts`)
        OtherShown        ///< another stock or another part is shown, or the whole stock again
    };
    using Listener = std::function<void(Event)>;

    /// `lock` is the engine's: only the thread that holds it may ask for the stock.
    CurrentStock(const CallLock& lock, Listener listener) : m_lock(lock), m_listener(std::move(listener)) {}

    explicit operator bool() const { return !m_whole.IsNull(); }

    /// For what moves don't change, like the stock's box and its grid. For questions about material, use the functions
    /// below.
    const qdvWorkpiece* operator->() const { return &*m_whole; }
    const qdvWorkpiece* GetDefinition() const { return m_whole.Get(); } ///< the same as a pointer; null without a stock

    /// Only for simulating moves: the end of the last movement may not be cut yet.
    qdvWorkpiece& GetForMoves() const;

    /// Cuts the end of the last movement. Needed by itself only before asking something else than the stock, like the
    /// volumes that moves have removed.
    void Settle() const;

    qdvWorkpiece& operator*() const { return *GetWhole(); }
    qdvWorkpiece* Get() const { return GetWhole().Get(); }
    const Workpiece& GetWhole() const
    {
        Settle();
        return m_whole;
    }
    const Workpiece& GetPart() const { return m_part; } ///< null while the whole stock is shown
    const Workpiece& GetShown() const { return m_part ? m_part : GetWhole(); }

    /// Keeps work that needs the stock as it is now, until somebody wants its result or is about to change the
    /// material. Both call `CatchUp` first. It is never done if another stock comes before.
    void Postpone(std::function<void()> work) { m_postponedWork = std::move(work); }
    void CatchUp() const;
    bool HasPostponedWork() const { return static_cast<bool>(m_postponedWork); }

    /// The whole stock. Throws if the host hasn't set any.
    qdvWorkpiece& Require() const;

    /// Does all delayed cuts. Must be called before events that are repeated with the moves, as a repetition does them
    /// there, too.
    void FinishCuts();

    /// For changes without a tool. It leaves the zoom, and does all delayed cuts first, as they would later remove new
    /// material.
    qdvWorkpiece& GetToChange();

    /// For work that needs nails with several intervals of material; null for height fields.
    qdvExtFieldWorkpiece* FindExtended() const;

    /// Sets the stock, or null. The caller must call `OnChanged` as soon as all other objects are prepared for the new
    /// stock.
    void Set(const Workpiece& stock);

    void ShowPart(const Workpiece& part); ///< null for the whole stock
    void LeaveZoom();                     ///< must be called before the stock changes or is saved
    void LeaveZoomForCut();               ///< does nothing if a setting keeps the zoom

    /// Must be called after each change of the whole stock.
    void OnChanged(bool onlyRemoved = false);
    void OnChunksRenumbered() const { m_listener(Event::ChunksRenumbered); }

    /// A number that changes with the stock and with each step into or out of a zoom. Any thread may ask.
    std::uint64_t GetVersion() const { return m_version; }

    bool CanTurn() const; ///< false without a stock, and for height fields

    /// Copies the spindle state to a stock that replaces the current one or is a part of it.
    void PassSpindleOn(qdvWorkpiece& other) const;

    /// Sets the host's handler for all work that takes long.
    void SetProgressHandler(qdKinetraVerifierProgressHandler* handler);
    qdKinetraVerifierProgressHandler* GetProgressHandler() const { return m_progressHandler; }

private:
    const CallLock& m_lock;
    const Listener m_listener;
    Workpiece m_whole;
    Workpiece m_part;
    mutable std::function<void()> m_postponedWork;
    std::atomic<std::uint64_t> m_version = 0;
    qdKinetraVerifierProgressHandler* m_progressHandler = nullptr;
};
} // namespace Verifier
