/*
 * Finds out by a leading marker how a file is compressed and sets up the reader for it. Behind
 * "ZLIB" the block is unpacked into memory at once, and the reader works on that copy; otherwise a
 * qdCompressedFile takes the stream and decompresses as it is read.
 */
#include "foundation/streams/qdCompressedInputFileStream.h"

#include "foundation/streams/qdCompressedFile.h"
#include "foundation/streams/qdFileAccess.h"
#include "foundation/streams/qdSimpleInputStream.h"
#include "foundation/streams/qdStreamFunctions.h"
#include "foundation/streams/qdZlibBlock.h"

#include <istream>

namespace pack
{
namespace
{
/// Reads on behind the marker if the stream has it here, else stays in front of it.
bool SkipMarker(std::istream& stream, std::string_view marker)
{
    const std::int64_t position = misc::StreamTellInput(stream);
    std::string found(marker.size(), '\0');
    if (misc::StreamRead(found.data(), 1, found.size(), stream) == found.size() && found == marker)
        return true;
    // A file shorter than the marker leaves the fail bit set, with which the seek back would do
    // nothing.
    stream.clear(); // the end of a short file
    misc::StreamSeekInput(stream, position, 0);
    return false;
}

misc::qdAutoPointer<std::istream> Open(const misc::qdstring& fileName)
{
    auto stream = misc::OpenInputFile(fileName);
    if (stream)
        return stream;
    std::error_code ignored;
    const bool isMissing = !std::filesystem::exists(misc::ToPath(fileName), ignored);
    misc::ThrowFileNotOpened(fileName, isMissing ? L"File: '" + fileName + L"' doesn't exist\n" : misc::qdstring(),
        L"pack::qdCompressedInputFileStream::qdCompressedInputFileStream: ");
}
} // namespace

qdCompressedInputFileStream::qdCompressedInputFileStream(const misc::qdstring& fileName)
{
    SetStream(Open(fileName));
}

void qdCompressedInputFileStream::SetStream(const misc::qdAutoPointer<std::istream>& stream)
{
    if (SkipMarker(*stream, "ZLIB"))
    {
        std::string data;
        if (!misc::ReadZlibBlock(*stream, data))
            misc::ThrowException(
                "pack::qdCompressedInputFileStream::ZLIBReader::ZLIBReader: Failed to decompress data");
        m_reader = misc::MakeAutoPointer<misc::qdSimpleInputStream>(std::move(data));
        return;
    }
    // The result doesn't matter: in a stream that starts at 0 the byte count is read from offset 5
    // behind the marker and from offset 0 without it.
    SkipMarker(*stream, "BZIP2");
    m_reader = misc::MakeAutoPointer<qdCompressedFile>(stream);
}
} // namespace pack
