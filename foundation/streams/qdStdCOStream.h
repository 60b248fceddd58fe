#pragma once

#include <cstdio>
#include <ext/stdio_sync_filebuf.h>
#include <ostream>

namespace misc
{
class qdStdCIStream
{
public:
    /// A standard stream buffer straight over an open file, without a buffer of its own.
    class MemoryBuffer : public __gnu_cxx::stdio_sync_filebuf<char>
    {
    public:
        MemoryBuffer(std::FILE* file, bool closesFile) : stdio_sync_filebuf(file), m_closesFile(closesFile) {}
        ~MemoryBuffer() override;

    protected:
        std::streamsize showmanyc() override { return std::feof(file()) ? -1 : 0; }
        int_type overflow(int_type) override { return traits_type::eof(); }
        pos_type seekoff(off_type offset, std::ios::seekdir origin, std::ios::openmode mode) override
        {
            return origin <= std::ios::end ? stdio_sync_filebuf::seekoff(offset, origin, mode) : pos_type(-1);
        }

    private:
        bool m_closesFile;
    };
};

/// A standard stream that writes to an open file.
class qdStdCOStream : public std::ostream
{
public:
    class MemoryBuffer : public qdStdCIStream::MemoryBuffer
    {
    public:
        using qdStdCIStream::MemoryBuffer::MemoryBuffer;

    protected:
        /// Only blocks reach the file; a single character fails.
        std::streamsize xsputn(const char* data, std::streamsize count) override;
        int sync() override;
    };

    qdStdCOStream(std::FILE* file, bool closesFile) : std::ostream(nullptr), m_buffer(file, closesFile)
    {
        rdbuf(&m_buffer);
    }

private:
    MemoryBuffer m_buffer;
};
} // namespace misc
