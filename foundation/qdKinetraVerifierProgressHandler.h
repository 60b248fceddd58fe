#pragma once

#include "foundation/qdstring.h"

#include <cstdint>

/// The part of a progress display that every long operation uses.
class QD_API qdIProgressHandlerBase
{
public:
    /// Whether the user wants the operation to stop. Asked from all worker threads at the same time; everything else
    /// comes from one thread at a time.
    virtual bool IsAborted() = 0;

    /// The engine takes the wish to stop back after it has stopped saving, loading or a mesh. After moves, lists,
    /// pictures and booleans the host does, or the next call stops, too.
    virtual void SetAborted(bool isAborted) {}

    virtual void SetCount(std::int32_t steps) = 0;
    virtual void SetPosition(std::int32_t step) = 0; ///< from the start of the operation; the end also after a stop

    /// Moves on from wherever the display stands. The result isn't used.
    virtual std::uint32_t Advance(std::uint32_t steps) { return 0; }

    virtual void Begin() {} ///< called only for saving and loading, as are `SetText` and `End`
    virtual ~qdIProgressHandlerBase() = default;
};

class QD_API qdIDisplayableProgressHandler : public qdIProgressHandlerBase
{
public:
    virtual void SetText(const misc::qdstring& text) {}

    // The engine doesn't call these; they keep the place of every operation.
    virtual void Reserved8() {}
    virtual void Reserved9() {}
};

class QD_API qdIProgressDialogHandler : public qdIDisplayableProgressHandler
{
public:
    virtual void End() {}

    virtual void Reserved11() {}
    virtual void Reserved12() {}
};

/// Shows the host's user how far a long operation of the engine is, and lets him stop it. The host owns it.
class QD_API qdKinetraVerifierProgressHandler : public qdIProgressDialogHandler
{
public:
    enum OperationKind : std::int32_t
    {
        StockOfMesh = 2, ///< also the repair of a stock
        Deviations = 5,
        Surface = 6,
        Moves = 9,
        OffsetMesh = 10,
        Saving = 11,
        Loading = 12
    };

    /// Tells the operation that begins; `kind` is an `OperationKind`.
    virtual void SetOperationKind(std::int32_t kind) = 0;
};
