/*
 * Takes nodes from a buffer that only grows until FreeAll empties it. The buffer has no lock of
 * its own, so both go through m_mutex.
 */
#include "foundation/memory/qdMemoryPool.h"

#include "foundation/Require.h"

#include <algorithm>
#include <new>

// The buffer's first size must not be 0, even if one of the factors is.
qdMemoryPool::qdMemoryPool(std::size_t nodeSize, std::size_t nodesPerBlock)
    : m_nodeSize(nodeSize), m_blocks(std::max<std::size_t>(nodeSize * nodesPerBlock, 1))
{
}

void qdMemoryPool::FreeAll()
{
    const std::lock_guard lock(m_mutex);
    m_blocks.release();
}

void* qdMemoryPool::do_allocate(std::size_t size, std::size_t alignment)
try
{
    misc::Require(size <= m_nodeSize, "Allocation request size too big");
    const std::lock_guard lock(m_mutex);
    return m_blocks.allocate(size, alignment);
}
catch (const std::bad_alloc&)
{
    misc::ThrowException("Failed to allocate memory");
}
