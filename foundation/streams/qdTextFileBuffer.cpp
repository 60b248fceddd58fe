/*
 * Converts between wide characters and the bytes of a file, handling line ends and UTF-16 itself.
 * Reading goes from `underflow` through `ReadCharacter` to `ReadUnit` and offers one character at
 * a time; writing goes from `overflow` through `WriteCharacter` to `WriteUnit`. `m_bytesRead`
 * records how many bytes the offered character took, which `seekoff` needs to find the reader's
 * true place.
 */
#include "foundation/streams/qdTextFileBuffer.h"

#include "foundation/streams/qdFileAccess.h"
#include "platform/qdFileOutput.h"
#include "platform/qdTextEncoding.h"

#include <algorithm>

namespace misc
{
bool qdTextFileBuffer::Open(const qdstring& name, std::ios::openmode mode, qdFileEncoding encoding)
{
    if (IsOpen())
        return false;
    m_isText = !(mode & std::ios::binary);
    // Binary mode overrides the encoding that was asked for.
    m_encoding = m_isText ? encoding : qdFileEncoding::OneByte;
    return m_file.open(ToPath(name), mode | std::ios::binary);
}

bool qdTextFileBuffer::Close()
{
    // Otherwise a character offered before closing could still be read afterwards.
    setg(nullptr, nullptr, nullptr);
    return m_file.close();
}

qdTextFileBuffer::int_type qdTextFileBuffer::underflow()
{
    m_bytesRead = 0;
    const std::optional<wchar_t> c = ReadCharacter();
    if (!c)
        return traits_type::eof();
    m_character = *c;
    // The area holds a single character, so the next one is fetched only when this one has been
    // taken.
    setg(&m_character, &m_character, &m_character + 1);
    return traits_type::to_int_type(*c);
}

qdTextFileBuffer::int_type qdTextFileBuffer::overflow(int_type c)
{
    // The end-of-file value means there is nothing to write, which must not look like a failure.
    if (traits_type::eq_int_type(c, traits_type::eof()))
        return traits_type::not_eof(c);
    return WriteCharacter(traits_type::to_char_type(c)) ? c : traits_type::eof();
}

qdTextFileBuffer::pos_type qdTextFileBuffer::seekoff(
    off_type offset, std::ios::seekdir direction, std::ios::openmode which)
{
    // The file already stands behind the offered character. After a peek at a first character of
    // two bytes it is at 2, so asking for the current position seeks by -2 and correctly gives 0.
    if (direction == std::ios::cur && gptr() != egptr())
        offset -= m_bytesRead; // the reader hasn't taken this character yet
    setg(nullptr, nullptr, nullptr);
    return m_file.pubseekoff(offset, direction, which);
}

qdTextFileBuffer::pos_type qdTextFileBuffer::seekpos(pos_type position, std::ios::openmode which)
{
    return seekoff(position, std::ios::beg, which);
}

qdTextFileBuffer::File::int_type qdTextFileBuffer::File::overflow(int_type c)
{
    const platform::qdBrokenPipeGuard guard;
    return std::filebuf::overflow(c);
}

std::optional<char16_t> qdTextFileBuffer::ReadUnit()
{
    char16_t unit = 0;
    const int size = m_encoding == qdFileEncoding::Utf16 ? 2 : 1;
    for (int i = 0; i < size; ++i)
    {
        // The low byte comes first: AC 20 gives 0x20AC. A file that ends inside a unit counts as
        // ended.
        const int byte = m_file.sbumpc();
        if (byte == File::traits_type::eof())
            return std::nullopt;
        unit |= byte << 8 * i;
    }
    m_bytesRead += size;
    return unit;
}

std::optional<wchar_t> qdTextFileBuffer::ReadCharacter()
{
    std::optional<char16_t> unit = ReadUnit();
    // One-byte text skips a carriage return only before a line feed; UTF-16 text skips it without
    // looking ahead. Both units count in `m_bytesRead`, so a seek lands before the pair.
    if (m_isText && unit == u'\r' && (m_encoding == qdFileEncoding::Utf16 || m_file.sgetc() == '\n'))
        unit = ReadUnit();
    const bool isHighSurrogate = unit && (*unit & 0xFC00) == 0xD800;
    if (!isHighSurrogate)
        return unit;

    const std::optional<char16_t> next = ReadUnit();
    if (!next)
        return unit;
    const char16_t pair[] = {*unit, *next};
    const std::wstring text = platform::WideFromUtf16({pair, 2});
    // D83D DE00 becomes one character of 4 bytes. D83D 0041 yields D83D alone, and the file goes
    // back 2 bytes so that 0041 comes next. One-byte units never get here, being below 0xD800.
    if (text.size() == 2) // no pair after all: the second one is read again
    {
        m_file.pubseekoff(-2, std::ios::cur, std::ios::in);
        m_bytesRead -= 2;
    }
    return text[0];
}

bool qdTextFileBuffer::WriteUnit(char16_t unit)
{
    constexpr char16_t kEndOfText = 0x1A; // readers of this format stop there
    const auto write = [this](char16_t byte)
    { return m_file.sputc(static_cast<char>(byte)) != File::traits_type::eof(); };
    // A character above 255 fails instead of losing its high byte.
    if (m_encoding == qdFileEncoding::OneByte)
        return unit <= 0xFF && write(unit);
    return unit != kEndOfText && write(unit & 0xFF) && write(unit >> 8);
}

bool qdTextFileBuffer::WriteCharacter(wchar_t c)
{
    if (m_isText && c == L'\n' && !WriteUnit(u'\r'))
        return false;
    // Lone surrogates pass here unchanged, as `ReadCharacter` delivers them. Only larger values
    // need splitting, such as U+1F600 into D83D DE00.
    if (static_cast<char32_t>(c) <= 0xFFFF)
        return WriteUnit(static_cast<char16_t>(c));
    const std::u16string units = platform::Utf16FromWide({&c, 1});
    return std::ranges::all_of(units, [this](char16_t unit) { return WriteUnit(unit); });
}
} // namespace misc
