#pragma once

#include "foundation/streams/qdTextFileBuffer.h"

#include <istream>

namespace misc
{
/// Reads a text file in the encoding that its first bytes tell. In binary mode each byte is the character of the same
/// value.
class QD_API qdIFStream : public std::wistream
{
public:
    /// Throws when there is no such file, and `qdmiscError::Utf8NotSupported` for UTF-8 with a mark. In binary mode
    /// only the stream's state tells of a failure.
    explicit qdIFStream(const qdstring& name, std::ios::openmode mode = std::ios::in);

    bool is_open() const { return m_buffer.IsOpen(); }
    qdFileEncoding GetEncoding() const { return m_buffer.GetEncoding(); }
    void close();

private:
    qdTextFileBuffer m_buffer;
};
} // namespace misc
