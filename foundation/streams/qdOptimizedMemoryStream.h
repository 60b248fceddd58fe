#pragma once

#include <cstddef>
#include <memory>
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
    void Reserve(std::size_t size);

private:
    struct Block
    {
        explicit Block(std::size_t blockSize);

        std::unique_ptr<std::byte[]> data;
        std::size_t size;
    };

    std::size_t GetFree() const { return m_blocks[m_writeBlock].size - m_writeOffset; }
    void Append(const std::byte* data, std::size_t size);
    void ProvideNextBlock(std::size_t size);

    std::vector<Block> m_blocks;
    std::size_t m_defaultBlockSize;
    std::size_t m_writeBlock = 0;
    std::size_t m_writeOffset = 0;
    std::size_t m_readBlock = 0;
    std::size_t m_readOffset = 0;
};
} // namespace misc
