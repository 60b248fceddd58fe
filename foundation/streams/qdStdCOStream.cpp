/*
 * Runs block writes, flushes and the closing of an open C file under a guard for broken pipes.
 */
#include "foundation/streams/qdStdCOStream.h"

#include "platform/qdFileOutput.h"

namespace misc
{
qdStdCIStream::MemoryBuffer::~MemoryBuffer()
{
    if (!m_closesFile)
        return;
    // `fclose` writes out what the C library still holds, so it can hit a broken pipe too.
    const platform::qdBrokenPipeGuard guard;
    std::fclose(file());
}

std::streamsize qdStdCOStream::MemoryBuffer::xsputn(const char* data, std::streamsize count)
{
    const platform::qdBrokenPipeGuard guard;
    return stdio_sync_filebuf::xsputn(data, count);
}

int qdStdCOStream::MemoryBuffer::sync()
{
    const platform::qdBrokenPipeGuard guard;
    return stdio_sync_filebuf::sync();
}
} // namespace misc
