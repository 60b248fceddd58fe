/*
 * Writes wide text through its own file buffer, attached once the base and the buffer exist.
 * `open` also decides whether the file starts with a mark.
 */
#include "foundation/streams/qdOFStream.h"

#include <locale>

namespace misc
{
qdOFStream::qdOFStream() : std::wostream(nullptr)
{
    rdbuf(&m_buffer);
    imbue(std::locale::classic());
}

void qdOFStream::open(const qdstring& name, std::ios::openmode mode, qdFileEncoding encoding)
{
    constexpr wchar_t kMark = 0xFEFF;

    if (!m_buffer.Open(name, mode | std::ios::out, encoding))
    {
        setstate(std::ios::failbit);
        return;
    }
    // Drops the errors of an earlier file, so the stream can be used again.
    clear();
    const bool hasMark = encoding == qdFileEncoding::Utf16 && !(mode & std::ios::binary);
    const bool continuesFile = mode & std::ios::app && m_buffer.pubseekoff(0, std::ios::end) > 0;
    if (hasMark && !continuesFile)
        put(kMark);
}

void qdOFStream::close()
{
    if (!m_buffer.Close())
        setstate(std::ios::failbit);
}
} // namespace misc
