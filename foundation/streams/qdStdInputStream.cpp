/*
 * Reads bytes from a standard input stream, opened here by name or handed in by the caller, and
 * reports failures as `qdmiscException`. A read cut short by the end of the file still succeeds
 * and hands back the smaller count.
 */
#include "foundation/streams/qdStdInputStream.h"

#include "foundation/qdmiscError.h"
#include "foundation/streams/qdFileAccess.h"

#include <istream>

namespace misc
{
qdStdInputStream::qdStdInputStream(const qdstring& fileName) : m_stream(OpenInputFile(fileName))
{
    if (m_stream)
        return;
    qdException reason = GetSystemFailure();
    reason.SetMessage(fileName + L": " + reason.GetMessage());
    throw qdmiscException(qdmiscError::CannotOpenFile, &reason);
}

qdStdInputStream::qdStdInputStream(const qdAutoPointer<std::istream>& stream) : m_stream(stream)
{
    if (!m_stream->good())
        throw qdmiscException(qdmiscError::CannotOpenFile);
}

void qdStdInputStream::Read(void* buffer, std::size_t& size)
try
{
    if (m_stream->read(static_cast<char*>(buffer), static_cast<std::streamsize>(size)))
        return;
    // With 10 bytes wanted and 4 left, `read` fails but `gcount` gives 4, which becomes `size`.
    // The next call gets 0 and throws.
    size = static_cast<std::size_t>(m_stream->gcount());
    if (size == 0)
        throw qdmiscException(qdmiscError::EndOfStream);
}
catch (const std::exception&) // a stream of the host may throw its own
{
    throw qdmiscException(qdmiscError::EndOfStream);
}

void* qdStdInputStream::GetData()
{
    return m_stream->rdbuf();
}

std::size_t qdStdInputStream::GetSize()
{
    // Asks the buffer directly, so the state flags of the stream neither matter nor change. A
    // buffer that can't seek answers -1, reported as 0.
    const std::streamoff end = m_stream->rdbuf()->pubseekoff(0, std::ios::end, std::ios::in);
    return end < 0 ? 0 : static_cast<std::size_t>(end);
}
} // namespace misc
