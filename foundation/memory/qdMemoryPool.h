#pragma once

#include <cstddef>
#include <memory_resource>
#include <mutex>

/// Serves nodes of one size from large blocks. A node that is given back stays unused: the memory returns all at
/// once, after whatever lived in it was destroyed.
class qdMemoryPool final : public std::pmr::memory_resource
{
public:
    /// `nodeSize` is the largest request that the pool serves. The first block has room for so many.
    qdMemoryPool(std::size_t nodeSize, std::size_t nodesPerBlock);

    void FreeAll();

private:
    void* do_allocate(std::size_t size, std::size_t alignment) override;
    void do_deallocate(void*, std::size_t, std::size_t) override {}
    bool do_is_equal(const memory_resource& other) const noexcept override { return this == &other; }

    const std::size_t m_nodeSize;
    std::mutex m_mutex; ///< guards the blocks
    std::pmr::monotonic_buffer_resource m_blocks;
};
