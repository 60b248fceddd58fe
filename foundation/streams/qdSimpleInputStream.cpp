#include "foundation/streams/qdSimpleInputStream.h"

#include "foundation/qdException.h"

#include <cstring>

namespace misc
{
void qdSimpleInputStream::Read(void* buffer, std::size_t& size)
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
