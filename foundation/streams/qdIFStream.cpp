/*
 * Reads a file as wide text through its own buffer. In text mode the file is opened twice: first
 * to find the encoding from its start, then by the buffer that delivers the characters.
 */
#include "foundation/streams/qdIFStream.h"

#include "foundation/qdmiscError.h"
#include "foundation/streams/qdFileAccess.h"

#include <locale>
#include <string_view>

namespace misc
{
namespace
{
qdFileEncoding DetectEncoding(const qdstring& name)
{
    const qdAutoPointer<std::istream> file = OpenInputFile(name);
    if (!file)
        throw qdException(0, L"File: " + name + L" couldn't be opened." + GetSystemFailure().GetMessage());

    char bytes[3] = {};
    file->read(bytes, sizeof(bytes));
    // Only the bytes that were really read are compared, so an empty file counts as `OneByte`.
    const std::string_view start(bytes, file->gcount());
    if (start == "\xEF\xBB\xBF")
        throw qdmiscException(qdmiscError::Utf8NotSupported);
    return start.starts_with("\xFF\xFE") ? qdFileEncoding::Utf16 : qdFileEncoding::OneByte;
}
} // namespace

qdIFStream::qdIFStream(const qdstring& name, std::ios::openmode mode) : std::wistream(nullptr)
{
    // The base is built before the buffer member, so it starts without one; setting it here also
    // clears the error state that this left.
    rdbuf(&m_buffer);
    imbue(std::locale::classic());

    const bool isText = !(mode & std::ios::binary);
    const qdFileEncoding encoding = isText ? DetectEncoding(name) : qdFileEncoding::OneByte;
    if (!m_buffer.Open(name, mode | std::ios::in, encoding))
        setstate(std::ios::failbit);
    else if (encoding == qdFileEncoding::Utf16)
        get(); // the mark
}

void qdIFStream::close()
{
    if (!m_buffer.Close())
        setstate(std::ios::failbit);
}
} // namespace misc
