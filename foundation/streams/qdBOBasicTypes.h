#pragma once

#include "foundation/streams/qdBinOutputStream.h"

#include <string>

namespace misc
{
/// Gives every stored value its width: as wide as its type, `wchar_t` as 2 bytes, little-endian, nothing in between.
class qdBOBasicTypes
{
public:
    /// Compact writers store 32-bit integers in 16 bits and doubles as floats.
    explicit qdBOBasicTypes(qdBinOutputStream& stream, bool compact = false) : m_compact(compact), m_stream(&stream) {}

    /// `T` is any number, character or flag.
    template <class T>
    qdBinOutputStream& Write(T value);

    /// The number of UTF-16 units in 8 bytes, then the units.
    qdBinOutputStream& Write(const std::wstring& text);

    /// Keeps a text literal from being written as the flag that it converts to.
    qdBinOutputStream& Write(const wchar_t* text) { return Write(std::wstring(text)); }

private:
    bool m_compact;
    qdBinOutputStream* m_stream;
};
} // namespace misc
