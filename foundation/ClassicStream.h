#pragma once

#include <locale>

namespace misc
{
/// A stream for texts that are the same whatever the host's language: a decimal point and no separators of thousands.
template <class Stream>
Stream ClassicStream()
{
    Stream stream;
    stream.imbue(std::locale::classic());
    return stream;
}
} // namespace misc
