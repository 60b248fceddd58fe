/*
 * Gathers written bytes in memory and sends them to the file as compressed blocks behind the
 * marker `ZLIB`. `Flush` must come last, as it packs the remainder and completes the file; the
 * destructor calls it too.
 */
#include "foundation/streams/qdvBinOutputZLIB.h"

#include "foundation/Require.h"
#include "foundation/qdFinishing.h"
#include "foundation/streams/qdZlibBlock.h"

#include <exception>

namespace Verifier
{
namespace
{
constexpr std::size_t kBlockSize = 1 << 20;
}

qdvBinOutputZLIB::qdvBinOutputZLIB(const misc::qdstring& fileName)
    : m_file(fileName), m_exceptionsBefore(std::uncaught_exceptions())
{
    m_block.reserve(kBlockSize);
    m_file.Write("ZLIB", 4);
}

qdvBinOutputZLIB::~qdvBinOutputZLIB()
{
    // Comparing counts lets an object made during unwinding still finish: 1 before, 1 now.
    if (!m_file.HasFailed() && std::uncaught_exceptions() <= m_exceptionsBefore)
        misc::FinishOrReport([this] { Flush(); });
}

void qdvBinOutputZLIB::Write(const void* data, const std::size_t& size)
{
    misc::Require(size <= kBlockSize, "Verifier::qdvBinOutputZLIB::Write does not support writing more than 1mb");
    // With 900,000 bytes held and 200,000 coming, the sum exceeds 1,048,576, so the 900,000 go out
    // first.
    if (m_block.size() + size > kBlockSize)
        WriteBlock();
    m_block.append(static_cast<const char*>(data), size);
}

void qdvBinOutputZLIB::Flush()
{
    WriteBlock();
    m_file.Flush();
}

void qdvBinOutputZLIB::WriteBlock()
{
    // Thus a repeated `Flush` adds no empty block.
    if (m_block.empty())
        return;
    const std::string compressed = misc::MakeZlibBlock(m_block);
    m_file.Write(compressed.data(), compressed.size());
    m_block.clear();
}
} // namespace Verifier
