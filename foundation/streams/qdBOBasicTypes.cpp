#include "foundation/streams/qdBOBasicTypes.h"

#include "platform/qdTextEncoding.h"

#include <algorithm>
#include <bit>

namespace misc
{
static_assert(std::endian::native == std::endian::little, "values are stored as they lie in memory");

qdBinOutputStream& qdBOBasicTypes::Write(const std::wstring& text)
{
    constexpr std::size_t kUnitsPerWrite = 4096; // well below what a block of a compressed file takes at once
    const std::u16string units = platform::Utf16FromWide(text);
    WriteStored(std::uint64_t{units.size()});
    for (std::size_t i = 0; i < units.size(); i += kUnitsPerWrite)
        m_stream->Write(&units[i], std::min(units.size() - i, kUnitsPerWrite) * sizeof units[i]);
    return *m_stream;
}
} // namespace misc
