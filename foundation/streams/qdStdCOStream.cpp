#include "foundation/streams/qdStdCOStream.h"

#include "platform/qdFileOutput.h"

namespace misc
{
qdStdCIStream::MemoryBuffer::~MemoryBuffer()
{
    if (!m_closesFile)
        return;
    const platform::qdBrokenPipeGuard guard;
    std::fclose(m_file);
}

std::streambuf::int_type qdStdCIStream::MemoryBuffer::underflow()
{
    return std::ungetc(std::getc(m_file), m_file); // putting the end back is the end
}

std::streamsize qdStdCIStream::MemoryBuffer::xsgetn(char* buffer, std::streamsize count)
{
    return static_cast<std::streamsize>(std::fread(buffer, 1, static_cast<std::size_t>(count), m_file));
}

std::streambuf::pos_type qdStdCIStream::MemoryBuffer::seekoff(
    off_type offset, std::ios_base::seekdir direction, std::ios_base::openmode)
{
    int origin = SEEK_SET;
    if (direction == std::ios_base::cur)
        origin = SEEK_CUR;
    else if (direction == std::ios_base::end)
        origin = SEEK_END;
    else if (direction != std::ios_base::beg)
        return -1;
    return std::fseek(m_file, offset, origin) == 0 ? std::ftell(m_file) : -1;
}

std::streambuf::pos_type qdStdCIStream::MemoryBuffer::seekpos(pos_type position, std::ios_base::openmode mode)
{
    return seekoff(position, std::ios_base::beg, mode);
}

std::streamsize qdStdCOStream::MemoryBuffer::xsputn(const char* data, std::streamsize count)
{
    const platform::qdBrokenPipeGuard guard;
    return static_cast<std::streamsize>(std::fwrite(data, 1, static_cast<std::size_t>(count), m_file));
}

int qdStdCOStream::MemoryBuffer::sync()
{
    const platform::qdBrokenPipeGuard guard;
    return std::fflush(m_file);
}
} // namespace misc
