#include "foundation/streams/BufferedBinInputStream.h"

#include <algorithm>

namespace Verifier
{
BufferedBinInputStream::BufferedBinInputStream(misc::qdBinInputStream& source, std::size_t bufferSize)
    : m_source(&source), m_buffer(bufferSize)
{
}

void BufferedBinInputStream::Read(void* buffer, std::size_t& size)
{
    const std::size_t fromBuffer = TakeBuffered(buffer, size);
    std::size_t rest = size - fromBuffer;
    if (rest > 0)
    {
        std::byte* const target = static_cast<std::byte*>(buffer) + fromBuffer;
        if (rest >= m_buffer.size() * 2 / 3)
            m_source->Read(target, rest);
        else
        {
            m_position = 0;
            std::size_t obtained = m_buffer.size();
            m_source->Read(m_buffer.data(), obtained);
            m_available = obtained;
            rest = TakeBuffered(target, rest);
        }
    }
    size = fromBuffer + rest;
}

std::size_t BufferedBinInputStream::TakeBuffered(void* buffer, std::size_t size)
{
    const std::size_t count = std::min(size, m_available);
    std::copy_n(m_buffer.data() + m_position, count, static_cast<std::byte*>(buffer));
    m_position += count;
    m_available -= count;
    return count;
}
} // namespace Verifier
