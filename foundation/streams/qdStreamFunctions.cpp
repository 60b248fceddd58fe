/*
 * Lets standard streams be used through functions that answer with counts and return codes, as
 * those of the C library do. Each call works directly on the stream passed in; nothing is kept
 * between calls.
 */
#include "foundation/streams/qdStreamFunctions.h"

#include <istream>
#include <ostream>

namespace misc
{
namespace
{
// Indexed by the origin number, so the order is fixed; `IsOrigin` has to come before each access.
constexpr std::ios::seekdir kOrigins[] = {std::ios::beg, std::ios::cur, std::ios::end};

bool IsOrigin(int origin)
{
    return origin >= 0 && origin <= 2;
}
} // namespace

std::size_t StreamRead(void* buffer, std::size_t itemSize, std::size_t itemCount, std::istream& stream)
{
    // Avoids the division by zero below.
    if (itemSize == 0)
        return 0;
    stream.read(static_cast<char*>(buffer), static_cast<std::streamsize>(itemSize * itemCount));
    // The division drops an incomplete last item: 10 bytes in items of 4 give 2, though all 10
    // have left the stream.
    return static_cast<std::size_t>(stream.gcount()) / itemSize;
}

std::size_t StreamWrite(const void* data, std::size_t itemSize, std::size_t itemCount, std::ostream& stream)
{
    const auto size = static_cast<std::streamsize>(itemSize * itemCount);
    // All or nothing: a failure gives 0 even if some items got out.
    return stream.write(static_cast<const char*>(data), size) ? itemCount : 0;
}

int StreamGetChar(std::istream& stream)
{
    return stream.get();
}

int StreamUngetChar(int character, std::istream& stream)
{
    return stream.putback(static_cast<char>(character)) ? character : -1;
}

int StreamFlush(std::ostream& stream)
{
    return stream.flush() ? 0 : -1;
}

int StreamSeekInput(std::istream& stream, std::int64_t offset, int origin)
{
    // An unknown origin returns 0, the same as success.
    return IsOrigin(origin) && !stream.seekg(offset, kOrigins[origin]);
}

int StreamSeekOutput(std::ostream& stream, std::int64_t offset, int origin)
{
    return IsOrigin(origin) && !stream.seekp(offset, kOrigins[origin]);
}

std::int64_t StreamTellInput(std::istream& stream)
{
    return stream.tellg();
}

std::int64_t StreamTellOutput(std::ostream& stream)
{
    return stream.tellp();
}

int StreamError(const std::ios& stream)
{
    // Running into the end sets other state bits than this one, so it doesn't count as an error.
    return stream.bad();
}
} // namespace misc
