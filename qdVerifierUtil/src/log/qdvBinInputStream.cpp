/*
 * Opens a log, compressed or plain, and hands out its bytes while m_left counts down to the end.
 * The constructor reads the header through the same Read, so its bytes count too: the marker, the
 * version, then the format flags, which depend on the version and so come after its check.
 */
#include "qdVerifierUtil/src/log/qdvBinInputStream.h"

#include "foundation/files/qdFileFunctions.h"
#include "foundation/qdException.h"
#include "foundation/streams/qdBOBoostArchive.h"
#include "foundation/streams/qdCompressedInputFileStream.h"
#include "foundation/streams/qdStdInputStream.h"

#include <algorithm>
#include <string_view>

namespace VerifierUtil
{
namespace
{
bool IsCompressed(const misc::qdstring& fileName)
{
    char start[5] = {};
    const misc::qdFileHandle file = misc::OpenFile(fileName, "rb");
    const std::string_view text(start, file ? std::fread(start, 1, sizeof start, file.get()) : 0);
    return text.starts_with("ZLIB") || text == "BZIP2";
}
} // namespace

std::unique_ptr<misc::qdBinInputStream> qdvBinInputStream::Open(const misc::qdstring& fileName, std::uint64_t& size)
{
    if (!IsCompressed(fileName))
        return std::make_unique<misc::qdStdInputStream>(fileName);
    auto file = std::make_unique<pack::qdCompressedInputFileStream>(fileName);
    if (file->GetSize() > 0)
        size = file->GetSize();
    return file;
}

// m_left is declared before m_file, so it already holds kUnknown when Open may put the size in; in
// the other order its initializer would overwrite that size.
qdvBinInputStream::qdvBinInputStream(const misc::qdstring& fileName)
    : m_file(Open(fileName, m_left)), m_stream(m_file.get())
{
    ReadHeader();
}

void qdvBinInputStream::Read(void* buffer, std::size_t& size)
{
    // With 10 bytes left, a request for 16 reads 10, and the next one gets size 0 without touching
    // the stream.
    size = std::min(size, m_left);
    if (size > 0)
        m_stream->Read(buffer, size);
    m_left -= size;
}

void qdvBinInputStream::ReadHeader()
{
    constexpr std::uint32_t kFirstWideVersion = 429; // these versions have wide characters and don't say so
    constexpr std::uint32_t kLastWideVersion = 436;
    misc::qdBIBasicTypes reader(*this, {});
    if (reader.Read<std::uint32_t>() != misc::qdBOBoostArchive::kMarker)
        misc::ThrowException("Binary marker not found while deserializing verifier binary file");
    reader.Read(m_version);
    CheckVersion();
    const bool isWide = m_version >= kFirstWideVersion && m_version <= kLastWideVersion;
    // Versions 429 to 436 hold no flag for this, and || skips the read; reading it anyway would
    // take the wideSizes flag in its place.
    m_format.wideCharacters = isWide || reader.Read<bool>();
    m_format.wideSizes = reader.Read<bool>();
}

void qdvBinInputStream::CheckVersion() const
{
    if (m_version >= kFirstVersion && m_version <= misc::qdBOBoostArchive::kVersion)
        return;
    throw misc::qdException(
        0, L"VerifierUtil::qdvBinInputStream::CheckVersion: QDZORVEX binary log file version doesn't match logger "
           L"supported versions.\nVersion read: " +
               misc::ToString(m_version) + L", version known: " + misc::ToString(kFirstVersion) + L" to " +
               misc::ToString(misc::qdBOBoostArchive::kVersion) + L". Cannot process this file.");
}
} // namespace VerifierUtil
