/*
 * Stores bytes in a list of blocks whose capacity is reserved before they are filled. `Write`
 * works on the last block, while `Read` keeps its own block and offset, so the two can alternate.
 */
#include "foundation/streams/qdOptimizedMemoryStream.h"

#include <algorithm>

namespace misc
{
qdOptimizedMemoryStream::qdOptimizedMemoryStream(std::size_t firstBlockSize, std::size_t defaultBlockSize)
    : m_blocks(1), m_defaultBlockSize(defaultBlockSize), m_nextBlockSize(defaultBlockSize)
{
    m_blocks.front().reserve(firstBlockSize);
}

void qdOptimizedMemoryStream::Write(const void* data, std::size_t size)
{
    const auto* const start = static_cast<const std::byte*>(data);
    const std::size_t fitting = std::min(size, GetFree());
    m_blocks.back().insert(m_blocks.back().end(), start, start + fitting);
    if (fitting == size)
        return;
    // With 10 bytes free, a write of 50 puts 10 into the old block and 40 into this one.
    m_blocks.emplace_back().reserve(std::max(size - fitting, m_nextBlockSize));
    m_blocks.back().assign(start + fitting, start + size);
    // A size from `Reserve` counts for one new block only.
    m_nextBlockSize = m_defaultBlockSize;
}

void qdOptimizedMemoryStream::Read(void* buffer, std::size_t& size)
{
    auto* target = static_cast<std::byte*>(buffer);
    std::size_t missing = size;
    while (true)
    {
        const std::vector<std::byte>& block = m_blocks[m_readBlock];
        const std::size_t portion = std::min(missing, block.size() - m_readOffset);
        target = std::copy_n(block.begin() + static_cast<std::ptrdiff_t>(m_readOffset), portion, target);
        m_readOffset += portion;
        missing -= portion;
        // Stays on the last block even when it is read up, since later writes may still add to it.
        if (missing == 0 || &block == &m_blocks.back())
            break;
        ++m_readBlock;
        m_readOffset = 0;
    }
    size -= missing;
}
} // namespace misc
