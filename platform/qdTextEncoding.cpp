/*
 * Converts between UTF-8, UTF-16 and wide text. Decode and Encode handle one UTF-8 character each;
 * the public functions loop over the text and join or split surrogate pairs. Bad input never stops
 * a conversion, but the directions differ: a lone surrogate in wide text survives the way to
 * UTF-16, while UTF-8 has no form for it and gets a question mark.
 */
#include "platform/qdTextEncoding.h"

namespace platform
{
namespace
{
constexpr char32_t kLastCharacter = 0x10FFFF;

bool IsHighSurrogate(char32_t c)
{
    return c >= 0xD800 && c <= 0xDBFF;
}
bool IsLowSurrogate(char32_t c)
{
    return c >= 0xDC00 && c <= 0xDFFF;
}
// Each half carries ten bits: 0xD83D and 0xDE00 give 0x10000 + 0xF400 + 0x200 = 0x1F600.
char32_t JoinSurrogates(char32_t high, char32_t low)
{
    return 0x10000 + ((high - 0xD800) << 10) + (low - 0xDC00);
}

/// The character that a text starts with and its length in bytes, which is 0 when the sequence is not valid.
struct DecodedCharacter
{
    char32_t value;
    std::size_t length;
};

// The text must not be empty, as its first byte is read unchecked.
DecodedCharacter Decode(std::string_view text)
{
    const auto lead = static_cast<unsigned char>(text[0]);
    if (lead < 0x80)
        return {lead, 1};

    const std::size_t length = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : 2;
    // 0x80 to 0xBF only continue a sequence, 0xC0 and 0xC1 could only start overlong forms, and
    // from 0xF5 on the value would pass the last character.
    if (lead < 0xC2 || lead > 0xF4 || text.size() < length)
        return {0, 0};

    // The mask keeps the lead's payload: five bits for two bytes, four for three, three for four.
    // E2 82 AC starts with 2, grows to 0x82 and ends as 0x20AC.
    char32_t value = lead & (0x7F >> length);
    for (std::size_t i = 1; i < length; ++i)
    {
        const auto next = static_cast<unsigned char>(text[i]);
        if ((next & 0xC0) != 0x80)
            return {0, 0};
        value = value << 6 | (next & 0x3F);
    }

    // Indexed by length: a smaller value would have fitted into fewer bytes, as E0 80 80 does, and
    // is refused.
    constexpr char32_t kSmallest[] = {0, 0, 0x80, 0x800, 0x10000};
    const bool isValid =
        value >= kSmallest[length] && value <= kLastCharacter && !IsHighSurrogate(value) && !IsLowSurrogate(value);
    return {value, isValid ? length : 0};
}

void Encode(char32_t c, std::string& out)
{
    if (c < 0x80)
    {
        out += static_cast<char>(c);
        return;
    }
    const int following = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
    // Indexed by the number of following bytes. 0x20AC has two, so its lead is 0xE0 | 2 = 0xE2,
    // then come 0x82 and 0xAC.
    constexpr unsigned char kLead[] = {0, 0xC0, 0xE0, 0xF0};
    out += static_cast<char>(kLead[following] | c >> (6 * following));
    for (int i = following - 1; i >= 0; --i)
        out += static_cast<char>(0x80 | (c >> (6 * i) & 0x3F));
}
} // namespace

std::wstring WideFromNarrow(std::string_view text)
{
    std::wstring wide;
    wide.reserve(text.size());
    while (!text.empty())
    {
        const DecodedCharacter c = Decode(text);
        // Without the step through unsigned char, a byte such as 0xE9 could turn negative where
        // char is signed.
        wide += c.length ? static_cast<wchar_t>(c.value) : static_cast<wchar_t>(static_cast<unsigned char>(text[0]));
        // After a bad byte only that one is skipped, so a valid character right behind it is still
        // found.
        text.remove_prefix(c.length ? c.length : 1);
    }
    return wide;
}

std::string NarrowFromWide(std::wstring_view text)
{
    std::string narrow;
    narrow.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i)
    {
        char32_t c = static_cast<char32_t>(text[i]);
        if (IsHighSurrogate(c) && i + 1 < text.size() && IsLowSurrogate(static_cast<char32_t>(text[i + 1])))
            c = JoinSurrogates(c, static_cast<char32_t>(text[++i]));
        const bool isKnown = c <= kLastCharacter && !IsHighSurrogate(c) && !IsLowSurrogate(c);
        Encode(isKnown ? c : U'?', narrow);
    }
    return narrow;
}

std::u16string Utf16FromWide(std::wstring_view text)
{
    std::u16string units;
    units.reserve(text.size());
    for (const wchar_t character : text)
    {
        const auto c = static_cast<char32_t>(character);
        if (c < 0x10000)
            units += static_cast<char16_t>(c);
        else if (c <= kLastCharacter)
        {
            // 0x1F600 gives 0xD800 + 0x3D and 0xDC00 + 0x200. The low half needs no subtraction,
            // since 0x10000 has none of the lowest ten bits.
            units += static_cast<char16_t>(0xD800 + ((c - 0x10000) >> 10));
            units += static_cast<char16_t>(0xDC00 + (c & 0x3FF));
        }
        else
            units += u'?';
    }
    return units;
}

std::wstring WideFromUtf16(std::u16string_view units)
{
    std::wstring text;
    text.reserve(units.size());
    for (std::size_t i = 0; i < units.size(); ++i)
    {
        char32_t c = units[i];
        if (IsHighSurrogate(c) && i + 1 < units.size() && IsLowSurrogate(units[i + 1]))
            c = JoinSurrogates(c, units[++i]);
        text += static_cast<wchar_t>(c);
    }
    return text;
}
} // namespace platform
