#pragma once

#include <cstdio>
#include <ostream>
#include <streambuf>

namespace misc
{
class qdStdCIStream
{
public:
    /// A standard stream buffer straight over an open file, without a buffer of its own.
    class MemoryBuffer : public std::streambuf
    {
    public:
        MemoryBuffer(std::FILE* file, bool closesFile) : m_file(file), m_closesFile(closesFile) {}
        ~MemoryBuffer() override;

    protected:
        int_type pbackfail(int_type c) override { return std::ungetc(c, m_file); }
        std::streamsize showmanyc() override { return std::feof(m_file) ? -1 : 0; }
        int_type underflow() override;
        int_type uflow() override { return std::getc(m_file); }
        std::streamsize xsgetn(char* buffer, std::streamsize count) override;
        pos_type seekoff(off_type offset, std::ios_base::seekdir direction, std::ios_base::openmode) override;
        pos_type seekpos(pos_type position, std::ios_base::openmode) override;

        std::FILE* m_file;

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
