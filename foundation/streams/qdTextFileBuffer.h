#pragma once

#include "foundation/qdstring.h"

#include <cstdint>
#include <fstream>
#include <streambuf>

namespace misc
{
/// How text files store their characters. Lines end with a carriage return and a line feed in both.
enum class qdFileEncoding : std::int32_t
{
    OneByte, ///< the characters up to 255
    Utf16,   ///< little-endian, behind a mark
};

/// Wide characters in a file. In binary mode each is one byte of the same value.
class qdTextFileBuffer : public std::wstreambuf
{
public:
    bool Open(const qdstring& name, std::ios::openmode mode, qdFileEncoding encoding);
    bool IsOpen() const { return m_file.is_open(); }

    /// Whether all that was written is in the file.
    bool Close();

protected:
    int_type underflow() override;
    int_type overflow(int_type c) override;
    int sync() override;
    pos_type seekoff(off_type offset, std::ios::seekdir direction, std::ios::openmode which) override;
    pos_type seekpos(pos_type position, std::ios::openmode which) override;

private:
    int_type ReadCharacter();
    int_type ReadUnit();
    bool WriteCharacter(wchar_t c);
    bool WriteUnit(char16_t unit);

    std::filebuf m_file; ///< always binary: the system has no text mode
    bool m_isText = false;
    qdFileEncoding m_encoding = qdFileEncoding::OneByte;
    wchar_t m_character = 0; ///< the one that is offered to the reader
    off_type m_length = 0;   ///< its bytes in the file
};
} // namespace misc
