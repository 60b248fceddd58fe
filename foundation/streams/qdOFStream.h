#pragma once

#include "foundation/streams/qdTextFileBuffer.h"

#include <ostream>

namespace misc
{
/// Writes a text file; numbers don't depend on the host's language. The stream's state tells of failures, that of the
/// last bytes after `close`.
class QD_API qdOFStream : public std::wostream
{
public:
    qdOFStream();

    /// Appending to a file that has content adds no second mark.
    void open(const qdstring& name, std::ios::openmode mode, qdFileEncoding encoding = qdFileEncoding::OneByte);
    bool is_open() const { return m_buffer.IsOpen(); }
    void close();

private:
    qdTextFileBuffer m_buffer;
};
} // namespace misc
