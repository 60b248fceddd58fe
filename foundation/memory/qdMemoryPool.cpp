#include "foundation/memory/qdMemoryPool.h"

#include "foundation/qdException.h"

#include <algorithm>
#include <new>

namespace
{
constexpr std::size_t kAlignment = alignof(std::max_align_t);

std::size_t RoundUpToAlignment(std::size_t size)
{
    return (size + kAlignment - 1) / kAlignment * kAlignment;
}

std::unique_ptr<std::byte[]> AllocateBlock(std::size_t size)
try
{
    return std::make_unique_for_overwrite<std::byte[]>(size);
}
catch (const std::bad_alloc&)
{
    misc::ThrowException("Failed to allocate memory");
}
} // namespace

qdMemoryPool::qdMemoryPool(std::size_t nodeSize, std::size_t nodesPerBlock)
    : m_nodeSize(nodeSize), m_nodesPerBlock(std::max<std::size_t>(nodesPerBlock, 1))
{
}

void qdMemoryPool::FreeAll()
{
    const std::lock_guard lock(m_mutex);
    m_blocks.clear();
}

std::size_t qdMemoryPool::GetBlockCount() const
{
    const std::lock_guard lock(m_mutex);
    return m_blocks.size();
}

void* qdMemoryPool::do_allocate(std::size_t size, std::size_t alignment)
{
    if (size > m_nodeSize || alignment > kAlignment)
        misc::ThrowException("Allocation request size too big");

    const std::size_t stride = RoundUpToAlignment(m_nodeSize);
    const std::lock_guard lock(m_mutex);
    if (m_blocks.empty() || m_usedInLastBlock == m_nodesPerBlock)
    {
        m_blocks.push_back(AllocateBlock(stride * m_nodesPerBlock));
        m_usedInLastBlock = 0;
    }
    return m_blocks.back().get() + stride * m_usedInLastBlock++;
}
