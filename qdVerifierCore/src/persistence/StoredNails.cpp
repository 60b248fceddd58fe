/*
 * Writes nail points in the present byte layout and reads both that and the older ones.
 * NailPointWriter gathers values in memory and hands them to the archive in pieces; WritePoint
 * fixes the order of fields that ReadNailPoint follows. Versions before 12 branch off to
 * ReadOldNailPoint, which shares ReadOldMove and ReadOldMarks with ReadOldVertexData. Fields
 * without further use are still read, as everything behind them would otherwise shift.
 */
#include "qdVerifierCore/src/persistence/StoredNails.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

namespace Verifier
{
namespace
{
template <class T>
T Read(misc::qdBIBoostArchive& archive)
{
    T value;
    archive.load_binary(&value, sizeof value);
    return value;
}

bool ReadFlag(misc::qdBIBoostArchive& archive)
{
    return Read<std::uint8_t>(archive) != 0;
}

void ReadOldMove(misc::qdBIBoostArchive& archive, unsigned int version, qdvVertexData& data)
{
    constexpr float kMostMoves = 1e9f;
    if (version < 4)
    {
        const auto move = Read<float>(archive);
        // Must come before the conversion, which has no defined result for a float beyond the
        // range of the integer. NaN fails the comparison too.
        CheckStored(std::abs(move) < kMostMoves);
        data.SetMove(static_cast<std::int32_t>(move));
        return;
    }
    // Only version 4 has 64 bits for the move, of which the lower half is kept.
    data.moveWord =
        version == 4 ? static_cast<std::uint32_t>(Read<std::uint64_t>(archive)) : Read<std::uint32_t>(archive);
    Read<std::int32_t>(archive); // the chunk
}

/// The deviation had different sizes.
template <class Deviation>
void ReadOldMarks(misc::qdBIBoostArchive& archive, unsigned int version, qdvVertexData& data)
{
    constexpr std::uint32_t kInternalFlag = 1;
    if (version == 9 || version == 11)
    {
        data.flags = Read<std::uint32_t>(archive);
        if (data.flags & qdvVertexData::FlagExtraValue) // which stood for the deviation then
            data.gougeExcess = static_cast<std::int32_t>(Read<Deviation>(archive));
        // The bit now announces an extra value, which these points don't have. Left set, it would
        // make WritePoint add one.
        data.SetFlags(qdvVertexData::FlagExtraValue, false);
        return;
    }
    data.SetFlags(qdvVertexData::FlagMarked, ReadFlag(archive));
    data.SetFlags(qdvVertexData::FlagInitial, ReadFlag(archive));
    // Before version 8 the deviation is there without a flag that announces it. Version 7 thus
    // takes two flag bytes, four bytes of deviation, another flag byte and four dropped bytes, 11
    // in all.
    if (version < 8 || ReadFlag(archive))
        data.gougeExcess = Read<std::int32_t>(archive);
    data.SetFlags(kInternalFlag, version < 6 || ReadFlag(archive));
    if (version == 6 || version == 7)
        Read<std::int32_t>(archive);
}

qdvSurfaceElement ReadOldNailPoint(misc::qdBIBoostArchive& archive, unsigned int version)
{
    qdvSurfaceElement point;
    point.height = Read<float>(archive);
    CheckStored(std::isfinite(point.height));
    for (float* value : {&point.data.normal.x, &point.data.normal.y, &point.data.normal.z})
        *value = Read<float>(archive);
    ReadOldMove(archive, version, point.data);
    ReadOldMarks<std::int32_t>(archive, version, point.data);
    Read<std::uint64_t>(archive); // which point it is for the triangulation
    return point;
}
} // namespace

void ReadOldVertexData(misc::qdBIBoostArchive& archive, unsigned int version, qdvVertexData& data)
{
    constexpr unsigned int kWithWideMove = 4;
    // A surface by itself has the 64-bit move in versions 5 to 11 as well, so the version is
    // capped at 4; with the real one ReadOldMove would take 32 bits.
    ReadOldMove(archive, std::min(version, kWithWideMove), data);
    ReadOldMarks<std::uint64_t>(archive, version, data);
}

// A point takes 40 bytes: eight fields of four bytes and eight bytes at the end. The extra value
// makes it 44.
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
    Write(std::uint64_t{0}); // names no point for the triangulation
}

// The writer has no destructor that does this, so values still in the buffer would be missing from
// the file.
void NailPointWriter::Flush()
{
    m_archive.save_binary(m_bytes.data(), m_bytes.size());
    m_bytes.clear();
}

qdvSurfaceElement ReadNailPoint(misc::qdBIBoostArchive& archive, unsigned int version)
{
    constexpr unsigned int kFirstOfThisForm = 12;
    if (version < kFirstOfThisForm)
        return ReadOldNailPoint(archive, version);
    std::array<char, 32> head; // up to the extra value, which most points don't have
    archive.load_binary(head.data(), head.size());
    const char* next = head.data();
    const auto take = [&next](auto& value)
    {
        std::memcpy(&value, next, sizeof value);
        next += sizeof value;
    };
    qdvSurfaceElement point;
    std::int32_t chunkId = 0;
    take(point.height);
    take(point.data.normal.x);
    take(point.data.normal.y);
    take(point.data.normal.z);
    take(point.data.moveWord);
    take(chunkId);
    take(point.data.flags);
    take(point.data.gougeExcess);
    CheckStored(std::isfinite(point.height));
    // Read apart from the head, because without the flag the next bytes already belong to the
    // closing number.
    if (point.data.flags & qdvVertexData::FlagExtraValue)
        point.data.extraValue = Read<std::uint32_t>(archive);
    Read<std::uint64_t>(archive); // which point it is for the triangulation
    return point;
}
} // namespace Verifier
