#include "foundation/streams/qdSimpleInputStream.h"

#include "foundation/qdException.h"

#include <cstring>
#include <utility>

namespace misc
{
qdSimpleInputStream& qdSimpleInputStream::operator=(std::string bytes)
{
    m_bytes = std::move(bytes);
    m_position = 0;
    return *this;
}

void qdSimpleInputStream::Read(void* buffer, std::size_t size)
{
    if (m_bytes.empty())
        ThrowException("misc::qdSimpleInputStream::Read: Empty stream");
    if (size == 0)
        return;
    if (m_bytes.size() - m_position < size)
        ThrowException("misc::qdSimpleInputStream::Read: Not enough data in stream left");
    std::memcpy(buffer, m_bytes.data() + m_position, size);
    m_position += size;
}
} // namespace misc
