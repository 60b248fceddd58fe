/*
 * Presents a file made of the marker `ZLIB` and a row of compressed blocks as one run of bytes.
 * Both constructors check the marker and load the first block; `Read` then copies from the current
 * block and lets `LoadBlock` fetch the next when it is used up.
 */
#include "foundation/streams/qdvBinInputZLIB.h"

#include "foundation/Require.h"
#include "foundation/streams/qdFileAccess.h"
#include "foundation/streams/qdZlibBlock.h"

#include <algorithm>
#include <cstring>
#include <istream>

namespace Verifier
{
namespace
{
misc::qdAutoPointer<std::istream> Open(const misc::qdstring& fileName)
{
    auto stream = misc::OpenInputFile(fileName);
    if (!stream)
        misc::ThrowFileNotOpened(fileName);
    return stream;
}
} // namespace

qdvBinInputZLIB::qdvBinInputZLIB(const misc::qdstring& fileName) : m_stream(Open(fileName)), m_fileName(fileName)
{
    Start();
}

qdvBinInputZLIB::qdvBinInputZLIB(const misc::qdAutoPointer<std::istream>& stream) : m_stream(stream)
{
    Start();
}

void qdvBinInputZLIB::Start()
{
    char marker[4] = {};
    misc::Require(
        m_stream->read(marker, sizeof marker) && std::memcmp(marker, "ZLIB", sizeof marker) == 0, "Wrong archive.");
    // The result may be ignored: a file with nothing behind the marker opens, and the first read
    // that wants bytes throws.
    LoadBlock();
}

void qdvBinInputZLIB::Read(void* buffer, std::size_t& size)
{
    misc::Require(size == 0 || !m_block.empty(), "Empty stream");
    auto* target = static_cast<char*>(buffer);
    // With 3 bytes left in the block and 8 wanted, this copies 3, loads the next block and copies
    // 5. If the file ends midway it throws, with the first part already copied and consumed.
    for (std::size_t missing = size; missing > 0;)
    {
        misc::Require(m_position != m_block.size() || LoadBlock(), "Not enough data in stream left");
        const std::size_t portion = std::min(missing, m_block.size() - m_position);
        target = std::copy_n(&m_block[m_position], portion, target);
        m_position += portion;
        missing -= portion;
    }
}

/// Returns false at the end of the file.
bool qdvBinInputZLIB::LoadBlock()
{
    // Only an end exactly between two blocks is a regular one; an end inside a block makes
    // `ReadZlibBlock` fail and throws below.
    if (m_stream->peek() == std::istream::traits_type::eof())
        return false;
    constexpr std::size_t kLongest = 64 << 20; // ours have 1 MB, and those of packed files all that was in the file
    std::string block;
    if (!misc::ReadZlibBlock(*m_stream, block, kLongest))
    {
        const misc::qdException file(0, L"File: '" + m_fileName + L"'");
        throw misc::qdException(0, L"Failed to decompress data", m_fileName.empty() ? nullptr : &file);
    }
    // Replaced only after unpacking has succeeded, so a damaged block leaves the current one and
    // its position intact.
    m_block = std::move(block);
    m_position = 0;
    return true;
}
} // namespace Verifier
