#pragma once

#include <memory_resource>

namespace misc
{
/// A heap apart from the general one, for many small blocks of one thread. Other threads may use it too. Blocks that
/// were not given back go with it.
class qdMemoryHeap final : public std::pmr::memory_resource
{
private:
    void* do_allocate(std::size_t size, std::size_t alignment) override;
    void do_deallocate(void* block, std::size_t size, std::size_t alignment) override;
    bool do_is_equal(const memory_resource& other) const noexcept override { return this == &other; }

    std::pmr::synchronized_pool_resource m_pools;
};
} // namespace misc
