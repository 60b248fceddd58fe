#pragma once

#include <cstddef>
#include <memory>
#include <memory_resource>
#include <mutex>
#include <vector>

/// Serves nodes of one size from large blocks. A node that is given back stays unused: the memory returns all at
/// once, after whatever lived in it was destroyed.
class qdMemoryPool final : public std::pmr::memory_resource
{
public:
    /// `nodeSize` is the largest request that the pool serves.
    qdMemoryPool(std::size_t nodeSize, std::size_t nodesPerBlock);

    void FreeAll();

    std::size_t GetBlockCount() const;

private:
    void* do_allocate(std::size_t size, std::size_t alignment) override;
    void do_deallocate(void*, std::size_t, std::size_t) override {}
    bool do_is_equal(const memory_resource& other) const noexcept override { return this == &other; }

    const std::size_t m_nodeSize;
    const std::size_t m_nodesPerBlock;

    mutable std::mutex m_mutex; ///< guards all below
    std::vector<std::unique_ptr<std::byte[]>> m_blocks;
    std::size_t m_usedInLastBlock = 0; ///< all blocks before it are full
};
