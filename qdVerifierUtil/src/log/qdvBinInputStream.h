#pragma once

#include "foundation/qdstring.h"
#include "foundation/streams/qdBIBasicTypes.h"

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
    explicit qdvBinInputStream(misc::qdBinInputStream& stream);

    using misc::qdBinInputStream::Read;
    void Read(void* buffer, std::size_t& size) override { m_stream->Read(buffer, size); }

    std::uint32_t GetVersion() const { return m_version; }
    const misc::qdBasicTypesFormat& GetFormat() const { return m_format; }

private:
    void ReadHeader();
    void CheckVersion() const;

    std::unique_ptr<misc::qdBinInputStream> m_file; ///< empty over a host's stream
    misc::qdBinInputStream* m_stream;
    std::uint32_t m_version = 0;
    misc::qdBasicTypesFormat m_format;
};
} // namespace VerifierUtil
