#include "foundation/streams/qdBIBasicTypes.h"

#include "foundation/qdException.h"
#include "foundation/qdmiscError.h"
#include "platform/qdTextEncoding.h"

#include <algorithm>
#include <cmath>

namespace misc
{
namespace
{
/// Adds characters as they arrive, since the count may be damaged; returns whether all of them came.
template <class Character>
bool AppendCharacters(qdBinInputStream& stream, std::size_t count, std::u16string& units)
{
    Character portion[4096];
    while (count > 0)
    {
        const std::size_t wanted = std::min(count, std::size(portion));
        std::size_t size = wanted * sizeof(Character);
        stream.Read(portion, size);
        const std::size_t delivered = size / sizeof(Character);
        units.append(portion, portion + delivered);
        if (delivered < wanted)
            return false;
        count -= delivered;
    }
    return true;
}
} // namespace

double qdBIBasicTypes::RoundToSixDecimals(double x)
{
    const double shifted = x * 1e7;
    return std::trunc((x < 0 ? shifted - 5 : shifted + 5) / 10) / 1e6;
}

qdBinInputStream& qdBIBasicTypes::ReadNarrowOrWide(std::wstring& text)
{
    return m_format.wideCharacters ? ReadText<char16_t>(text) : ReadText<unsigned char>(text);
}

template <class Character>
qdBinInputStream& qdBIBasicTypes::ReadText(std::wstring& text)
{
    std::u16string units;
    const bool isWhole = AppendCharacters<Character>(*m_stream, ReadSize(), units);
    text = platform::WideFromUtf16(units);
    if (!isWhole)
        throw qdmiscException(qdmiscError::ValueCutShort);
    return *m_stream;
}

qdBinInputStream& qdBIBasicTypes::ReadBytes(void* buffer, std::size_t size)
{
    std::size_t delivered = size;
    m_stream->Read(buffer, delivered);
    if (delivered != size)
        throw qdmiscException(qdmiscError::ValueCutShort);
    return *m_stream;
}
} // namespace misc
