/*
 * Copies bytes out of the string the stream owns and moves a position forward over them; a request
 * beyond the rest throws and moves nothing.
 */
#include "foundation/streams/qdSimpleInputStream.h"

#include "foundation/Require.h"

#include <cstring>

namespace misc
{
void qdSimpleInputStream::Read(void* buffer, std::size_t& size)
{
    Require(!m_bytes.empty(), "misc::qdSimpleInputStream::Read: Empty stream");
    if (size == 0)
        return;
    // The position never passes the length, so this subtraction can't wrap; `m_position + size`
    // could.
    Require(m_bytes.size() - m_position >= size, "misc::qdSimpleInputStream::Read: Not enough data in stream left");
    std::memcpy(buffer, m_bytes.data() + m_position, size);
    m_position += size;
}
} // namespace misc
