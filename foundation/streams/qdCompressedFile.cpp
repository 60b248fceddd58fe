/*
 * Compresses or decompresses a bzip2 stream piece by piece through a fixed buffer, with a byte
 * count in front of it. The constructor picks the direction; Read then pulls its bytes through
 * Decompress, while Write pushes them through Compress and adds up the count. As the count is
 * known only at the end, writing starts with a 0 in its place and FinishWriting goes back to
 * replace it, so the output must be able to seek. Flush closes the object in either direction, and
 * the destructor calls it too.
 */
#include "foundation/streams/qdCompressedFile.h"

#include "foundation/qdFinishing.h"
#include "foundation/streams/qdFileAccess.h"
#include "foundation/streams/qdStreamFunctions.h"

#include <algorithm>
#include <cerrno>
#include <istream>
#include <ostream>

namespace pack
{
namespace
{
constexpr std::size_t kBufferSize = 1 << 16;

/// The library counts in 32 bits.
constexpr std::size_t kMostPerCall = 1 << 30;

// The library's codes run downwards from -1 and pick the texts in order: -5 gives index 4,
// "Unknown file format!". A positive code or one below -9 has no text. An I/O error carries the
// system's own reason along.
[[noreturn]] void ThrowBzip2Failure(int code)
{
    constexpr const wchar_t* kTexts[] = {L"Sequence error!", L"Parameter error!", L"Memory error!", L"Data error!",
        L"Unknown file format!", L"IO error!", L"Unexpected EOF!", L"Output buffer overflow!", L"Configuration error!"};
    const bool isKnown = code < 0 && -code <= static_cast<int>(std::size(kTexts));
    const wchar_t* const text = isKnown ? kTexts[-code - 1] : L"Unknown exception!";
    if (code != BZ_IO_ERROR)
        throw misc::qdException(0, text);
    const misc::qdException reason = misc::GetSystemFailure();
    throw misc::qdException(0, text, &reason);
}

[[noreturn]] void ThrowOpenFailure(const misc::qdstring& text)
{
    throw misc::qdException(0, L"pack::qdCompressedFile::Open: " + text);
}

template <class Action>
void PassOnOpenFailures(Action action)
try
{
    action();
}
catch (const std::exception& e)
{
    ThrowOpenFailure(L"std::exception caught with the message:" + misc::qdstring(e.what()));
}
} // namespace

qdCompressedFile::qdCompressedFile(const misc::qdAutoPointer<std::istream>& input) : m_input(input)
{
    PassOnOpenFailures([this] { StartReading(); });
}

qdCompressedFile::qdCompressedFile(const misc::qdAutoPointer<std::ostream>& output) : m_output(output)
{
    PassOnOpenFailures([this] { StartWriting(); });
}

qdCompressedFile::~qdCompressedFile()
{
    misc::FinishOrReport([this] { Flush(); });
}

void qdCompressedFile::StartReading()
{
    if (misc::StreamRead(&m_count, sizeof m_count, 1, *m_input) != 1)
        ThrowOpenFailure(L"Couldn't read from the given handle!");
    m_buffer.resize(kBufferSize);
    // Comes after the other steps that can fail: when a constructor throws, the destructor doesn't
    // run, and nothing would free the library's state.
    if (const int result = BZ2_bzDecompressInit(&m_bzip2, 0, 0); result != BZ_OK)
        ThrowBzip2Failure(result);
    m_mode = Mode::Reading;
}

void qdCompressedFile::StartWriting()
{
    // An older error number would otherwise pass for the reason of a failure here.
    errno = 0;
    // The count need not lie at the start of the stream: behind a marker of 5 bytes it takes bytes
    // 5 to 12, and the compressed data begins at 13.
    m_startPosition = misc::StreamTellOutput(*m_output);
    if (misc::StreamError(*m_output))
        ThrowOpenFailure(errno == 0 ? L"Unknown error has occurred while trying to access output stream"
                                    : misc::GetSystemFailure().GetMessage());
    if (misc::StreamWrite(&m_count, sizeof m_count, 1, *m_output) != 1)
        ThrowOpenFailure(L"Couldn't write to the output stream");

    constexpr int kBlocksOf900k = 9;
    m_buffer.resize(kBufferSize);
    if (const int result = BZ2_bzCompressInit(&m_bzip2, kBlocksOf900k, 0, 0); result != BZ_OK)
        ThrowBzip2Failure(result);
    m_mode = Mode::Writing;
}

void qdCompressedFile::Read(void* buffer, std::size_t& size)
{
    std::size_t delivered = 0;
    int result = BZ_OK;
    while (delivered < size && result != BZ_STREAM_END)
    {
        // The library's avail_out has 32 bits, so 2.5 GiB are read as 1, 1 and 0.5 GiB. The end of
        // the data stops the loop early, and size then tells how much came.
        const std::size_t portion = std::min(size - delivered, kMostPerCall);
        m_bzip2.next_out = static_cast<char*>(buffer) + delivered;
        m_bzip2.avail_out = static_cast<unsigned>(portion);
        result = Decompress();
        delivered += portion - m_bzip2.avail_out;
    }
    size = delivered;
}

/// Fills the library's output or reaches the end of the data.
int qdCompressedFile::Decompress()
{
    if (m_mode != Mode::Reading)
        ThrowBzip2Failure(BZ_SEQUENCE_ERROR);
    int result = BZ_OK;
    while (result == BZ_OK && m_bzip2.avail_out > 0)
    {
        // Input left over from the previous call stays in the buffer and is used first; refilling
        // sooner would lose it.
        if (m_bzip2.avail_in == 0)
        {
            m_bzip2.next_in = m_buffer.data();
            m_bzip2.avail_in = static_cast<unsigned>(misc::StreamRead(m_buffer.data(), 1, m_buffer.size(), *m_input));
            if (misc::StreamError(*m_input))
                ThrowBzip2Failure(BZ_IO_ERROR);
        }
        result = BZ2_bzDecompress(&m_bzip2);
        // Output is still wanted, but the input is used up and the stream has no more. The library
        // would go on returning BZ_OK, and the loop would never end.
        if (result == BZ_OK && m_bzip2.avail_in == 0 && m_bzip2.avail_out > 0 &&
            m_input->peek() == std::istream::traits_type::eof())
            result = BZ_UNEXPECTED_EOF;
    }
    if (result != BZ_OK && result != BZ_STREAM_END)
        ThrowBzip2Failure(result);
    return result;
}

void qdCompressedFile::Write(const void* data, const std::size_t& size)
{
    if (m_mode != Mode::Writing)
        ThrowBzip2Failure(BZ_SEQUENCE_ERROR);
    for (std::size_t written = 0; written < size;)
    {
        const std::size_t portion = std::min(size - written, kMostPerCall);
        m_bzip2.next_in = const_cast<char*>(static_cast<const char*>(data)) + written; // read only
        m_bzip2.avail_in = static_cast<unsigned>(portion);
        Compress(BZ_RUN);
        written += portion;
        m_count += portion;
    }
}

/// Runs until the input is used up, or until all is out when the data ends here.
void qdCompressedFile::Compress(int action)
{
    int result = BZ_OK;
    do
    {
        m_bzip2.next_out = m_buffer.data();
        m_bzip2.avail_out = static_cast<unsigned>(m_buffer.size());
        result = BZ2_bzCompress(&m_bzip2, action);
        // Success has several positive codes, such as BZ_RUN_OK and BZ_FINISH_OK, so a comparison
        // with BZ_OK would be wrong here.
        if (result < 0)
            ThrowBzip2Failure(result);
        const std::size_t obtained = m_buffer.size() - m_bzip2.avail_out;
        if (misc::StreamWrite(m_buffer.data(), 1, obtained, *m_output) != obtained)
            ThrowBzip2Failure(BZ_IO_ERROR);
    } while (action == BZ_FINISH ? result != BZ_STREAM_END : m_bzip2.avail_in > 0);
}

void qdCompressedFile::FinishWriting()
{
    // Has to come before the seek, or the last compressed bytes would land on the count and the
    // data behind it.
    Compress(BZ_FINISH);
    if (misc::StreamSeekOutput(*m_output, m_startPosition, 0) != 0 ||
        misc::StreamWrite(&m_count, sizeof m_count, 1, *m_output) != 1 || misc::StreamFlush(*m_output) != 0)
        ThrowBzip2Failure(BZ_IO_ERROR);
}

// Release sets the mode to Closed after success as after a qdException, so a second call or the
// destructor finds nothing to finish, and a failed ending isn't tried again.
void qdCompressedFile::Flush()
try
{
    if (m_mode == Mode::Writing)
        FinishWriting();
    Release();
}
catch (const misc::qdException& reason)
{
    Release();
    throw misc::qdException(0, L"pack::qdCompressedFile::Close: Unknown exception", &reason);
}

void qdCompressedFile::Release()
{
    if (m_mode == Mode::Writing)
        BZ2_bzCompressEnd(&m_bzip2);
    if (m_mode == Mode::Reading)
        BZ2_bzDecompressEnd(&m_bzip2);
    m_mode = Mode::Closed;
    m_output.Reset();
}
} // namespace pack
