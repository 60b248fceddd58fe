#pragma once

#include "foundation/qdstring.h"

#include <fstream>
#include <optional>
#include <streambuf>

namespace misc
{
/// How text files store their characters. Lines end with a carriage return and a line feed in both.
enum class qdFileEncoding : std::int32_t
{
    OneByte, ///< for characters up to 255
    Utf16,   ///< little-endian, behind a mark
};

/// Wide characters in a file. In binary mode each is one byte of the same value.
class QD_API qdTextFileBuffer : public std::wstreambuf
{
public:
    ~qdTextFileBuffer() override { Close(); }

    bool Open(const qdstring& name, std::ios::openmode mode, qdFileEncoding encoding);
    bool IsOpen() const { return m_file.is_open(); }
    qdFileEncoding GetEncoding() const { return m_encoding; }

    /// Whether all that was written has reached the file.
    bool Close();

protected:
    int_type underflow() override;
    int_type overflow(int_type c) override;
    int sync() override { return m_file.pubsync(); }

    /// Positions count the bytes of the file.
    pos_type seekoff(off_type offset, std::ios::seekdir direction, std::ios::openmode which) override;
    pos_type seekpos(pos_type position, std::ios::openmode which) override;

private:
    /// A pipe that nobody reads any more fails like a full disk.
    struct File : std::filebuf
    {
        int_type overflow(int_type c) override;
    };

    // A unit is one byte or two, as the encoding says. Reading gives nothing at the end of the file.
    std::optional<char16_t> ReadUnit();
    std::optional<wchar_t> ReadCharacter();
    bool WriteUnit(char16_t unit);
    bool WriteCharacter(wchar_t c);

    File m_file; ///< always binary: the system has no text mode
    bool m_isText = false;
    qdFileEncoding m_encoding = qdFileEncoding::OneByte;
    wchar_t m_character = 0;  ///< what is offered to the reader
    off_type m_bytesRead = 0; ///< from the file for that
};
} // namespace misc
