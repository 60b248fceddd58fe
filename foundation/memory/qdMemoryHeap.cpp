/*
 * Passes requests on to a synchronized pool resource and reports a lack of memory through
 * ThrowException instead of std::bad_alloc.
 */
#include "foundation/memory/qdMemoryHeap.h"

#include "foundation/qdException.h"

namespace misc
{
void* qdMemoryHeap::do_allocate(std::size_t size, std::size_t alignment)
try
{
    return m_pools.allocate(size, alignment);
}
catch (const std::bad_alloc&)
{
    ThrowException("Failed to allocate memory");
}

void qdMemoryHeap::do_deallocate(void* block, std::size_t size, std::size_t alignment)
{
    // Size and alignment must be those of the allocation.
    m_pools.deallocate(block, size, alignment);
}
} // namespace misc
