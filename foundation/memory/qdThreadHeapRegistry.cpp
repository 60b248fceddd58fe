/*
 * Holds each thread's heap in a thread_local handle, which needs no lock; copies that callers keep
 * let the heap outlive the thread.
 */
#include "foundation/memory/qdThreadHeapRegistry.h"

namespace misc
{
namespace
{
thread_local qdAutoPointer<qdMemoryHeap> t_heap;
}

qdAutoPointer<qdMemoryHeap> qdThreadHeapRegistry::GetThreadHeap()
{
    if (!t_heap)
        t_heap = MakeAutoPointer<qdMemoryHeap>();
    return t_heap;
}

void qdThreadHeapRegistry::ReleaseCurrentThread()
{
    t_heap.Reset();
}
} // namespace misc
