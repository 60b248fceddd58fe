#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdException.h"

namespace VerifierUtil
{
/// Hears how the refinement of the stock goes on; implemented by the host. It is called on the engine's own thread, and
/// maybe once more after the refinement was stopped, or by a call like `Refine`. It may call the engine, but not while
/// the host does: a lock that both take must be recursive, and free while `FreeVerifier` waits for the last call's end.
class RefineNotifier
{
public:
    virtual ~RefineNotifier() = default;

    /// There is something finer to draw. This thread has no OpenGL context: post a repaint.
    virtual void OnRedrawNeeded() = 0;

    /// For boxes that the host has ordered, or else for those that are kept refined.
    virtual void OnStarted(bool isOrdered) = 0;
    virtual void OnFinished() = 0;

    /// Without an exception the run was only interrupted and will start again.
    virtual void OnFailed(misc::qdAutoPointer<misc::qdException> exception) = 0;

    virtual void Reserved5() {}

    /// Shares from 0 to 1 that are done: of everything, of the boxes that the host named, and of the rest of the stock,
    /// for which a last box asks that holds all of it, with a factor up to 0 and a higher tag than others.
    virtual void OnProgress(float all, float wanted, float rest) = 0;
};
} // namespace VerifierUtil
