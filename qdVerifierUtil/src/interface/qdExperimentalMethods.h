#pragma once

#include "foundation/qdstring.h"

namespace VerifierUtil
{
/// Operations beside the stable interface. They belong to the engine.
class qdExperimentalMethods
{
public:
    // QD_NOT_BUILT_YET: the operations on nails, chunks, tools and drawn groups

    /// Remembers the present state of stock, tools and moves, and returns its identifier: the last one when nothing has
    /// changed since. Buffered moves that weren't simulated are discarded. Throws for a height field.
    virtual misc::qdstring CreateRestorePoint() = 0;

    /// Goes back to a restore point, or forward again to one that came later; those end when a new point is made or any
    /// is removed.
    virtual void Restore(const misc::qdstring& identifier) = 0;
    virtual void RemoveRestorePoint(const misc::qdstring& identifier) = 0;
    virtual void RemoveAllRestorePoints() = 0;

protected:
    ~qdExperimentalMethods() = default;
};
} // namespace VerifierUtil
