/*
 * Packs bytes with the chosen method and hands the result to a standard stream. `Open` picks a
 * writer, `Write` passes each piece on to it, and `Close` flushes it. The zlib writer holds all
 * data in memory until that flush, as its block is made in one piece behind the letters `ZLIB`.
 */
#include "foundation/streams/qdCompressedOutputFileStream.h"

#include "foundation/qdFinishing.h"
#include "foundation/qdmiscError.h"
#include "foundation/streams/qdCompressedFile.h"
#include "foundation/streams/qdFileAccess.h"
#include "foundation/streams/qdMemoryIOStream.h"
#include "foundation/streams/qdStdCOStream.h"
#include "foundation/streams/qdZlibBlock.h"

namespace pack
{
namespace
{
/// Collects everything and compresses it in one piece.
class ZLIBWriter : public misc::qdMemoryIOStream
{
public:
    explicit ZLIBWriter(const misc::qdAutoPointer<std::ostream>& stream) : m_stream(stream) {}

    void Flush() override
    {
        const std::string block = "ZLIB" + misc::MakeZlibBlock({static_cast<const char*>(GetData()), GetSize()});
        if (m_stream->write(block.data(), static_cast<std::streamsize>(block.size())).flush())
            return;
        // Taken right after the failed write, before another call can change `errno`.
        const misc::qdException reason = misc::GetSystemFailure();
        throw qdmiscException(qdmiscError::CannotWrite, &reason);
    }

private:
    misc::qdAutoPointer<std::ostream> m_stream;
};
} // namespace

qdCompressedOutputFileStream::qdCompressedOutputFileStream(std::FILE* file, qdPackMethod method, bool closesFile)
{
    Open(misc::qdAutoPointer<std::ostream>(new misc::qdStdCOStream(file, closesFile)), method);
}

qdCompressedOutputFileStream::~qdCompressedOutputFileStream()
{
    misc::FinishOrReport([this] { Close(); });
}

void qdCompressedOutputFileStream::Open(const misc::qdAutoPointer<std::ostream>& stream, qdPackMethod method)
{
    // When finishing the old data throws, the new stream isn't opened and the writer stays empty.
    Close();
    switch (method)
    {
    case qdPackMethod::BZip2:
        m_writer = misc::MakeAutoPointer<qdCompressedFile>(stream);
        return;
    case qdPackMethod::Zlib:
        m_writer = misc::MakeAutoPointer<ZLIBWriter>(stream);
        return;
    }
    misc::ThrowException("pack::qdCompressedOutputFileStream::Open: pack::qdCompressedOutputFileStream::Open "
                         "Unknown pack method. Please revisit code.");
}

void qdCompressedOutputFileStream::Close()
{
    // Emptying the member before the flush makes a second `Close` do nothing, so the destructor
    // doesn't repeat a flush that threw.
    if (const auto writer = std::exchange(m_writer, nullptr))
        writer->Flush();
}
} // namespace pack
