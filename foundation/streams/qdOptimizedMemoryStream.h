#pragma once

#include <cstddef>
#include <vector>

namespace misc
{
/// A list of memory blocks that is written at its end and read from its start. Data once written never moves.
class qdOptimizedMemoryStream
{
public:
    qdOptimizedMemoryStream(std::size_t firstBlockSize, std::size_t defaultBlockSize);

    /// One write spans at most two blocks.
    void Write(const void* data, std::size_t size);

    /// Delivers fewer bytes when it reaches the end of what was written.
    void Read(void* buffer, std::size_t& size);

    /// Prepares room for a large write, so that what doesn't fit into the current block lands in one piece.
    void Reserve(std::size_t size) { m_nextBlockSize = std::max(m_nextBlockSize, size - std::min(size, GetFree())); }

private:
    std::size_t GetFree() const { return m_blocks.back().capacity() - m_blocks.back().size(); }

    std::vector<std::vector<std::byte>> m_blocks; ///< none grows beyond the capacity that it got at first
    std::size_t m_defaultBlockSize;
    std::size_t m_nextBlockSize;
    std::size_t m_readBlock = 0;
    std::size_t m_readOffset = 0;
};
} // namespace misc
