#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <atomic>
#include <cstdint>
#include <functional>

namespace Verifier
{
/// The stock that an engine works on. Used like a pointer, it is the whole one; there may be none.
///
/// The host may look closer at a part of it, simulated again with a finer grid, until it zooms out or changes
/// something. Pictures, picks and meshes show the part; all other questions are about the whole stock.
class CurrentStock
{
public:
    using Workpiece = misc::qdAutoPointer<qdvWorkpiece>;

    enum class Event
    {
        MaterialRemoved, ///< and none was added
        Changed,
        ChunksRenumbered, ///< on its nails
        CutEarly,         ///< what waited for its tool to leave
        OtherShown        ///< another stock, another part, or the whole one again
    };
    using Listener = std::function<void(Event)>;

    explicit CurrentStock(Listener listener) : m_listener(std::move(listener)) {}

    explicit operator bool() const { return !m_whole.IsNull(); }

    /// What moves don't change, like its box and its grid. Whoever asks for its material needs the stock itself.
    const qdvWorkpiece* operator->() const { return &*m_whole; }
    const qdvWorkpiece* GetDefinition() const { return m_whole.Get(); } ///< the same; null without a stock

    /// Only for who simulates moves: the end of the last way may still wait for the next one. All others get it cut.
    qdvWorkpiece& GetForMoves() const;

    /// Cuts that. Others than the stock know more then, too: volumes that moves have removed.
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

    /// The whole stock; tells hosts when they have set none.
    qdvWorkpiece& Require() const;

    /// For whoever changes it without a tool: after all that waits, which would cut new material, and without a zoom.
    qdvWorkpiece& GetToChange();

    /// For work that needs nails with several stretches of material; null for height fields, which have none.
    qdvExtFieldWorkpiece* FindExtended() const;

    /// Null takes the stock away. Whoever sets it tells of the change when all others know the new one.
    void Set(const Workpiece& stock);

    void ShowPart(const Workpiece& part); ///< null for the whole stock
    void LeaveZoom();                     ///< to be called before the stock changes or is stored
    void LeaveZoomForCut();               ///< unless the user has it stay

    /// To be called after each change of the whole stock.
    void OnChanged(bool onlyRemoved = false);
    void OnChunksRenumbered() const { m_listener(Event::ChunksRenumbered); }

    /// Another one after each change and after each step in or out of a zoom. Any thread may ask.
    std::uint64_t GetVersion() const { return m_version; }

    bool CanTurn() const; ///< false without a stock, and for height fields

    /// To a stock that takes the place of the current one, or is a part of it.
    void PassSpindleOn(qdvWorkpiece& other) const;

    /// The host's, for all work that takes time.
    void SetProgressHandler(qdKinetraVerifierProgressHandler* handler);
    qdKinetraVerifierProgressHandler* GetProgressHandler() const { return m_progressHandler; }

private:
    const Listener m_listener;
    Workpiece m_whole;
    Workpiece m_part;
    std::atomic<std::uint64_t> m_version = 0;
    qdKinetraVerifierProgressHandler* m_progressHandler = nullptr;
};
} // namespace Verifier
