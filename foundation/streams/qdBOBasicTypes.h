#pragma once

#include "foundation/streams/qdBinOutputStream.h"
#include "foundation/streams/qdStoredType.h"

#include <string>
#include <type_traits>

namespace misc
{
/// Gives every stored value its width: as wide as its type, `wchar_t` as 2 bytes, little-endian, nothing in between.
class qdBOBasicTypes
{
public:
    /// Compact writers store 32-bit integers in 16 bits and doubles as floats.
    explicit qdBOBasicTypes(qdBinOutputStream& stream, bool compact = false) : m_compact(compact), m_stream(&stream) {}

    /// Any number, character or flag.
    template <class T>
    qdBinOutputStream& Write(T value)
    {
        static_assert(std::is_arithmetic_v<T>);
        if (m_compact)
            WriteStored(static_cast<typename qdStoredType<T>::Compact>(value));
        else
            WriteStored(static_cast<typename qdStoredType<T>::Full>(value));
        return *m_stream;
    }

    /// The number of UTF-16 units in 8 bytes, then the units.
    qdBinOutputStream& Write(const std::wstring& text);

    /// Keeps a text literal from being written as the flag that it converts to.
    qdBinOutputStream& Write(const wchar_t* text) { return Write(std::wstring(text)); }

private:
    template <class Stored>
    void WriteStored(Stored value)
    {
        m_stream->Write(&value, sizeof value);
    }

    bool m_compact;
    qdBinOutputStream* m_stream;
};
} // namespace misc
