/*
 * Packs data into self-contained blocks and unpacks them. A block starts with 8 bytes for the two
 * lengths, the compressed one first, and the zlib stream follows. The reader checks these lengths
 * against the limit, the bytes present and the result, so a damaged block ends in false.
 */
#include "foundation/streams/qdZlibBlock.h"

#include "foundation/qdException.h"

#include <zlib.h>

#include <algorithm>
#include <cstring>
#include <istream>
#include <limits>

namespace misc
{
namespace
{
struct Lengths
{
    std::uint32_t compressed;
    std::uint32_t uncompressed;
};
// The struct goes to and from the file as raw memory, so its field order and lack of padding are
// part of the format.
static_assert(sizeof(Lengths) == 8);

constexpr std::size_t kLongest = std::numeric_limits<std::uint32_t>::max();

/// No zlib stream unpacks to more than this many times its length.
constexpr std::uint64_t kHighestRatio = 1032;

/// Takes memory only as the bytes arrive.
bool ReadBytes(std::istream& stream, std::size_t count, std::string& bytes)
{
    // A damaged length of 4 GB in front of 10 bytes costs one portion of memory before the read
    // fails.
    constexpr std::size_t kPortion = 1 << 20;
    while (bytes.size() < count)
    {
        const std::size_t start = bytes.size();
        const std::size_t wanted = std::min(count - start, kPortion);
        bytes.resize(start + wanted);
        if (!stream.read(&bytes[start], static_cast<std::streamsize>(wanted)))
            return false;
    }
    return true;
}
} // namespace

std::string MakeZlibBlock(std::string_view data)
{
    constexpr int kFast = 1;
    std::string block(sizeof(Lengths) + compressBound(data.size()), '\0');
    // Goes in as the room available and comes back as the length used.
    uLongf compressed = block.size() - sizeof(Lengths);
    const auto* const source = reinterpret_cast<const Bytef*>(data.data());
    auto* const target = reinterpret_cast<Bytef*>(&block[sizeof(Lengths)]);
    if (data.size() > kLongest || compress2(target, &compressed, source, data.size(), kFast) != Z_OK ||
        compressed > kLongest)
        ThrowException("Failed to compress data");

    // Both casts keep the value, as the check above has refused anything beyond 32 bits.
    const Lengths lengths = {static_cast<std::uint32_t>(compressed), static_cast<std::uint32_t>(data.size())};
    std::memcpy(block.data(), &lengths, sizeof lengths);
    block.resize(sizeof lengths + compressed);
    return block;
}

bool ReadZlibBlock(std::istream& stream, std::string& data, std::size_t longest)
{
    Lengths lengths;
    std::string compressed;
    // The limit is checked before any data is read, the ratio before memory is taken for the
    // result: 10 compressed bytes may announce at most 10320. The product is computed in 64 bits
    // and can't overflow.
    if (!stream.read(reinterpret_cast<char*>(&lengths), sizeof lengths) || lengths.uncompressed > longest ||
        !ReadBytes(stream, lengths.compressed, compressed) || lengths.uncompressed > kHighestRatio * lengths.compressed)
        return false;

    data.resize(lengths.uncompressed);
    uLongf uncompressed = data.size();
    const auto* const source = reinterpret_cast<const Bytef*>(compressed.data());
    auto* const target = reinterpret_cast<Bytef*>(data.data());
    // zlib itself fails when the result is longer than announced; the comparison catches a shorter
    // one. `data` has been overwritten even when this returns false.
    return uncompress(target, &uncompressed, source, compressed.size()) == Z_OK && uncompressed == data.size();
}
} // namespace misc
