#pragma once

#include "foundation/streams/qdBinInputStream.h"
#include "foundation/streams/qdStoredType.h"

#include <string>
#include <type_traits>

namespace misc
{
/// How a source stores its values; older ones are narrower.
struct qdBasicTypesFormat
{
    bool compact = false;        ///< 32-bit integers in 16 bits, doubles as floats
    bool wideCharacters = false; ///< 2 bytes a character where a text may have either width, else 1
    bool wideSizes = false;      ///< 8 bytes a size, else 4
};

/// Reads what `qdBOBasicTypes` writes. A source that ends early throws `qdmiscError::ValueCutShort`.
class qdBIBasicTypes
{
public:
    qdBIBasicTypes(qdBinInputStream& stream, const qdBasicTypesFormat& format) : m_stream(&stream), m_format(format) {}

    /// Any number, character or flag.
    template <class T>
    qdBinInputStream& Read(T& value)
    {
        static_assert(std::is_arithmetic_v<T>);
        if (!m_format.compact)
            value = static_cast<T>(ReadStored<typename qdStoredType<T>::Full>());
        else if constexpr (std::is_same_v<typename qdStoredType<T>::Full, double>)
            value = RoundToSixDecimals(ReadStored<float>());
        else
            value = static_cast<T>(ReadStored<typename qdStoredType<T>::Compact>());
        return *m_stream;
    }

    template <class T>
    T Read()
    {
        T value;
        Read(value);
        return value;
    }

    std::size_t ReadSize() { return m_format.wideSizes ? Read<std::uint64_t>() : Read<std::uint32_t>(); }

    /// Text whose characters always take 2 bytes.
    qdBinInputStream& Read(std::wstring& text) { return ReadText<char16_t>(text); }

    /// Text whose characters are as wide as the format says.
    qdBinInputStream& ReadNarrowOrWide(std::wstring& text);

    /// Fills the buffer to the last byte.
    qdBinInputStream& ReadBytes(void* buffer, std::size_t size);

private:
    template <class Stored>
    Stored ReadStored()
    {
        Stored value;
        ReadBytes(&value, sizeof value);
        return value;
    }

    /// Takes away the digits that the detour over a float has added.
    static double RoundToSixDecimals(double x);

    template <class Character>
    qdBinInputStream& ReadText(std::wstring& text);

    qdBinInputStream* m_stream;
    qdBasicTypesFormat m_format;
};
} // namespace misc
