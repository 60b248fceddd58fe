/*
 * Widens bytes into the caller's wide stream one character at a time and turns a failing stream
 * into an exception. What was put before the failure stays written.
 */
#include "foundation/streams/qdStdOutputStream.h"

#include "foundation/qdException.h"
#include "foundation/qdmiscError.h"

#include <ostream>

namespace misc
{
void qdStdOutputStream::Write(const void* data, const std::size_t& size)
try
{
    // Unsigned, because plain `char` may be signed: byte 0xE9 must become character 233, not a
    // negative value.
    const auto* const bytes = static_cast<const unsigned char*>(data);
    for (std::size_t i = 0; i < size; ++i)
        if (!m_stream->put(static_cast<wchar_t>(bytes[i])))
            throw qdException(qdmiscError::CannotWrite, qdmiscException(qdmiscError::CannotWrite).GetMessage());
}
catch (const std::exception&) // a stream of the host may throw its own
{
    throw qdmiscException(qdmiscError::CannotWrite);
}

void qdStdOutputStream::Flush()
{
    if (!m_stream->flush())
        throw qdException(qdmiscError::CannotWrite, qdmiscException(qdmiscError::CannotWrite).GetMessage());
}

void* qdStdOutputStream::GetData()
{
    return m_stream->rdbuf();
}

std::size_t qdStdOutputStream::GetSize()
{
    // This moves the write position to the end as well. A buffer that can't seek answers -1,
    // reported as 0.
    const std::streamoff end = m_stream->rdbuf()->pubseekoff(0, std::ios::end, std::ios::out);
    return end < 0 ? 0 : static_cast<std::size_t>(end);
}
} // namespace misc
