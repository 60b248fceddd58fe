#include "foundation/streams/qdBOBasicTypes.h"

#include "foundation/streams/qdStoredType.h"
#include "platform/qdTextEncoding.h"

#include <algorithm>
#include <bit>

namespace misc
{
static_assert(std::endian::native == std::endian::little, "values are stored as they lie in memory");

namespace
{
/// Well below what a block of a compressed file takes at once.
constexpr std::size_t kUnitsPerWrite = 4096;

template <class Stored>
void Put(qdBinOutputStream& stream, Stored value)
{
    stream.Write(&value, sizeof value);
}
} // namespace

template <class T>
qdBinOutputStream& qdBOBasicTypes::Write(T value)
{
    if (m_compact)
        Put(*m_stream, static_cast<typename qdStoredType<T>::Compact>(value));
    else
        Put(*m_stream, static_cast<typename qdStoredType<T>::Full>(value));
    return *m_stream;
}

qdBinOutputStream& qdBOBasicTypes::Write(const std::wstring& text)
{
    const std::u16string units = platform::Utf16FromWide(text);
    Put(*m_stream, std::uint64_t{units.size()});
    for (std::size_t i = 0; i < units.size(); i += kUnitsPerWrite)
        m_stream->Write(&units[i], std::min(units.size() - i, kUnitsPerWrite) * sizeof units[i]);
    return *m_stream;
}

template qdBinOutputStream& qdBOBasicTypes::Write(bool);
template qdBinOutputStream& qdBOBasicTypes::Write(char);
template qdBinOutputStream& qdBOBasicTypes::Write(signed char);
template qdBinOutputStream& qdBOBasicTypes::Write(unsigned char);
template qdBinOutputStream& qdBOBasicTypes::Write(wchar_t);
template qdBinOutputStream& qdBOBasicTypes::Write(std::int16_t);
template qdBinOutputStream& qdBOBasicTypes::Write(std::uint16_t);
template qdBinOutputStream& qdBOBasicTypes::Write(std::int32_t);
template qdBinOutputStream& qdBOBasicTypes::Write(std::uint32_t);
template qdBinOutputStream& qdBOBasicTypes::Write(std::int64_t);
template qdBinOutputStream& qdBOBasicTypes::Write(std::uint64_t);
template qdBinOutputStream& qdBOBasicTypes::Write(float);
template qdBinOutputStream& qdBOBasicTypes::Write(double);
} // namespace misc
