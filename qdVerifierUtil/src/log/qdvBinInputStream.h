#pragma once

#include "foundation/qdstring.h"
#include "foundation/streams/qdBIBasicTypes.h"

#include <limits>
#include <memory>

namespace VerifierUtil
{
/// The records of a log, whose header it has read and checked.
class qdvBinInputStream : public misc::qdBinInputStream
{
public:
    static constexpr std::uint32_t kFirstVersion = 222;

    /// A file, compressed or not.
    explicit qdvBinInputStream(const misc::qdstring& fileName);

    /// The host's stream must outlive the log.
    explicit qdvBinInputStream(misc::qdBinInputStream& stream) : m_stream(&stream) { ReadHeader(); }

    using misc::qdBinInputStream::Read;

    /// Delivers fewer bytes at the end of the log, and none behind it.
    void Read(void* buffer, std::size_t& size) override;

    bool IsSizeKnown() const { return m_left < kUnknown / 2; } // far more than anybody reads

    std::uint32_t GetVersion() const { return m_version; }
    const misc::qdBasicTypesFormat& GetFormat() const { return m_format; }

private:
    void ReadHeader();
    void CheckVersion() const;

    static constexpr std::uint64_t kUnknown = std::numeric_limits<std::uint64_t>::max();

    static std::unique_ptr<misc::qdBinInputStream> Open(const misc::qdstring& fileName, std::uint64_t& size);

    std::uint64_t m_left = kUnknown; ///< to read, if a compressed file tells; going on from its very end is an error
    std::unique_ptr<misc::qdBinInputStream> m_file; ///< empty over a host's stream
    misc::qdBinInputStream* m_stream;
    std::uint32_t m_version = 0;
    misc::qdBasicTypesFormat m_format;
};
} // namespace VerifierUtil
