#pragma once

#include "foundation/memory/qdMemoryHeap.h"
#include "foundation/qdAutoPointer.h"

namespace misc
{
/// Gives every thread a heap of its own. It lives until the thread has ended and nobody holds it any more.
class qdThreadHeapRegistry
{
public:
    /// The calling thread's heap, made on the first call.
    static qdAutoPointer<qdMemoryHeap> GetThreadHeap();

    /// Lets go of the calling thread's heap; the next call of `GetThreadHeap` makes another.
    static void ReleaseCurrentThread();
};
} // namespace misc
