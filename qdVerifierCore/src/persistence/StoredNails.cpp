#include "qdVerifierCore/src/persistence/StoredNails.h"

#include <array>
#include <cmath>
#include <cstring>

namespace Verifier
{
namespace
{
/// Takes values out of bytes, one after the other.
class ByteCursor
{
public:
    explicit ByteCursor(const char* bytes) : m_bytes(bytes) {}

    template <class T>
    void Take(T& value)
    {
        std::memcpy(&value, m_bytes, sizeof value);
        m_bytes += sizeof value;
    }

private:
    const char* m_bytes;
};

template <class T>
void Read(misc::qdBIBoostArchive& archive, T& value)
{
    archive.load_binary(&value, sizeof value);
}
} // namespace

void NailPointWriter::WritePoint(const qdvSurfaceElement& point)
{
    const qdvVertexData& data = point.data;
    Write(point.height);
    Write(data.normal.x);
    Write(data.normal.y);
    Write(data.normal.z);
    Write(data.moveWord);
    Write(qdvVertexData::kNone);
    Write(data.flags);
    Write(data.gougeExcess);
    if (data.flags & qdvVertexData::FlagExtraValue)
        Write(data.extraValue);
    Write(std::uint64_t{point.id.high} << 32 | point.id.low);
}

void NailPointWriter::Flush()
{
    m_archive.save_binary(m_bytes.data(), m_bytes.size());
    m_bytes.clear();
}

qdvSurfaceElement ReadNailPoint(misc::qdBIBoostArchive& archive)
{
    std::array<char, 32> head; // up to the extra value, which most points don't have
    archive.load_binary(head.data(), head.size());
    ByteCursor cursor(head.data());
    qdvSurfaceElement point;
    std::int32_t chunkId = 0;
    cursor.Take(point.height);
    cursor.Take(point.data.normal.x);
    cursor.Take(point.data.normal.y);
    cursor.Take(point.data.normal.z);
    cursor.Take(point.data.moveWord);
    cursor.Take(chunkId);
    cursor.Take(point.data.flags);
    cursor.Take(point.data.gougeExcess);
    if (!std::isfinite(point.height))
        ThrowUnknownFormat();
    if (point.data.flags & qdvVertexData::FlagExtraValue)
        Read(archive, point.data.extraValue);

    std::uint64_t id = 0;
    Read(archive, id);
    constexpr std::uint64_t kFirstUnusable = 1ull << 31;
    point.id.low = id < kFirstUnusable ? static_cast<std::uint32_t>(id) : 0;
    return point;
}
} // namespace Verifier
