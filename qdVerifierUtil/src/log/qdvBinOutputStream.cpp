#include "qdVerifierUtil/src/log/qdvBinOutputStream.h"

#include "foundation/Require.h"
#include "foundation/files/qdFileFunctions.h"
#include "foundation/qdFinishing.h"
#include "foundation/qdmiscError.h"
#include "foundation/streams/qdBOBasicTypes.h"
#include "foundation/streams/qdBOBoostArchive.h"
#include "foundation/streams/qdCompressedOutputFileStream.h"
#include "foundation/streams/qdFileAccess.h"

#include <chrono>
#include <fstream>
#include <future>
#include <string>
#include <string_view>
#include <vector>

namespace VerifierUtil
{
namespace
{
[[noreturn]] void ThrowCannotWrite()
{
    throw qdmiscException(qdmiscError::CannotWrite);
}

std::FILE* CreateCompressedFile(const misc::qdstring& name)
{
    constexpr std::string_view kMark = "BZIP2";
    misc::qdFileHandle file = misc::OpenFile(name, "wb+");
    misc::Require(file, "Can't open file!");
    std::setvbuf(file.get(), nullptr, _IONBF, 0); // a process that is forked meanwhile would write it, too, at its exit
    if (std::fwrite(kMark.data(), 1, kMark.size(), file.get()) != kMark.size() || std::fflush(file.get()) != 0)
        ThrowCannotWrite();
    return file.release();
}
} // namespace

class qdvBinOutputStream::PlainFile : public misc::qdBinOutputStream
{
public:
    /// Can also read, as a pipe that nobody else reads would end the process.
    explicit PlainFile(const misc::qdstring& name)
        : m_file(misc::ToPath(name), std::ios::in | std::ios::trunc | std::ios::binary)
    {
        misc::Require(m_file.is_open(), "Can't open file!");
    }

    void Write(const void* data, const std::size_t& size) override
    {
        if (!m_file.write(static_cast<const char*>(data), static_cast<std::streamsize>(size)))
            ThrowCannotWrite();
    }

    void Flush() override
    {
        if (!m_file.flush())
            ThrowCannotWrite();
    }

private:
    std::ofstream m_file; // a process that is forked meanwhile would write what a `std::FILE` keeps, too, at its exit
};

/// Compresses on a thread of its own, if there is one: that takes longer than many a cut, and seconds for a large
/// stock. What comes meanwhile waits, as much as that may be.
class qdvBinOutputStream::CompressedFile : public misc::qdBinOutputStream
{
public:
    explicit CompressedFile(const misc::qdstring& name)
        : m_file(std::make_unique<pack::qdCompressedOutputFileStream>(
              CreateCompressedFile(name), pack::qdPackMethod::BZip2, true))
    {
    }
    ~CompressedFile() override
    {
        misc::FinishOrReport([this] { Close(); });
    }

    void Write(const void* data, const std::size_t& size) override
    {
        constexpr std::size_t kBlockSize = 1 << 18;
        constexpr std::size_t kMostBlocks = 1 << 10;
        m_blocks.back().append(static_cast<const char*>(data), size);
        if (m_blocks.back().size() < kBlockSize)
            return;
        m_blocks.emplace_back();
        if (m_blocks.size() > kMostBlocks || !IsCompressing())
            CompressBlocks();
    }

    void Close()
    {
        if (!m_file)
            return;
        CompressBlocks();
        WaitForBlocks();
        std::exchange(m_file, nullptr)->Close();
    }

private:
    using Blocks = std::vector<std::string>;

    void CompressBlocks()
    {
        constexpr auto kAsThreadsAllow = std::launch::async | std::launch::deferred;
        WaitForBlocks();
        m_compressed = std::exchange(m_blocks, Blocks(1));
        m_compression = std::async(kAsThreadsAllow,
            [this]
            {
                for (const std::string& block : m_compressed)
                    m_file->Write(block.data(), block.size());
            });
    }
    bool IsCompressing() const
    {
        return m_compression.valid() && m_compression.wait_for(std::chrono::seconds(0)) == std::future_status::timeout;
    }
    void WaitForBlocks()
    {
        if (m_compression.valid())
            m_compression.get();
    }

    std::unique_ptr<pack::qdCompressedOutputFileStream> m_file; ///< empty when closed
    Blocks m_blocks{1};                                         ///< that come next
    Blocks m_compressed;                                        ///< now, or last
    std::future<void> m_compression;
};

qdvBinOutputStream::qdvBinOutputStream(const misc::qdstring& fileName, bool compress)
{
    if (compress)
        m_file = std::make_unique<CompressedFile>(fileName);
    else
        m_file = std::make_unique<PlainFile>(fileName);
    m_stream = m_file.get();
    WriteHeader();
}

void qdvBinOutputStream::WriteHeader()
{
    constexpr bool kWideCharacters = true;
    constexpr bool kWideSizes = true;
    misc::qdBOBasicTypes writer(*m_stream);
    writer.Write(misc::qdBOBoostArchive::kMarker);
    writer.Write(misc::qdBOBoostArchive::kVersion);
    writer.Write(kWideCharacters);
    writer.Write(kWideSizes);
}

void qdvBinOutputStream::Close()
{
    m_stream->Flush();
    if (auto* const compressed = dynamic_cast<CompressedFile*>(m_file.get()))
        compressed->Close();
}
} // namespace VerifierUtil
