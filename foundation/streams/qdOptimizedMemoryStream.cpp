#include "foundation/streams/qdOptimizedMemoryStream.h"

#include <algorithm>

namespace misc
{
qdOptimizedMemoryStream::Block::Block(std::size_t blockSize)
    : data(std::make_unique_for_overwrite<std::byte[]>(blockSize)), size(blockSize)
{
}

qdOptimizedMemoryStream::qdOptimizedMemoryStream(std::size_t firstBlockSize, std::size_t defaultBlockSize)
    : m_defaultBlockSize(defaultBlockSize)
{
    m_blocks.emplace_back(firstBlockSize);
}

void qdOptimizedMemoryStream::Write(const void* data, std::size_t size)
{
    const auto* const source = static_cast<const std::byte*>(data);
    const std::size_t fitting = std::min(size, GetFree());
    Append(source, fitting);
    if (GetFree() > 0)
        return;
    const std::size_t rest = size - fitting;
    ProvideNextBlock(std::max(rest, m_defaultBlockSize));
    ++m_writeBlock;
    m_writeOffset = 0;
    Append(source + fitting, rest);
}

void qdOptimizedMemoryStream::Read(void* buffer, std::size_t& size)
{
    auto* target = static_cast<std::byte*>(buffer);
    std::size_t missing = size;
    while (missing > 0)
    {
        const Block& block = m_blocks[m_readBlock];
        const std::size_t end = m_readBlock == m_writeBlock ? m_writeOffset : block.size;
        const std::size_t portion = std::min(missing, end - m_readOffset);
        target = std::copy_n(&block.data[m_readOffset], portion, target);
        m_readOffset += portion;
        missing -= portion;
        if (missing == 0 || m_readBlock == m_writeBlock)
            break;
        ++m_readBlock;
        m_readOffset = 0;
    }
    size -= missing;
}

void qdOptimizedMemoryStream::Reserve(std::size_t size)
{
    if (size > GetFree())
        ProvideNextBlock(size - GetFree());
}

void qdOptimizedMemoryStream::Append(const std::byte* data, std::size_t size)
{
    std::copy_n(data, size, &m_blocks[m_writeBlock].data[m_writeOffset]);
    m_writeOffset += size;
}

void qdOptimizedMemoryStream::ProvideNextBlock(std::size_t size)
{
    const std::size_t next = m_writeBlock + 1;
    if (next == m_blocks.size())
        m_blocks.emplace_back(size);
    else if (m_blocks[next].size < size)
        m_blocks[next] = Block(size);
}
} // namespace misc
