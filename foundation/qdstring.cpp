#include "foundation/qdstring.h"

#include "foundation/qdException.h"
#include "foundation/qdmiscError.h"
#include "platform/qdDebugOutput.h"
#include "platform/qdTextEncoding.h"

#include <array>
#include <charconv>
#include <cstring>
#include <cwchar>
#include <ostream>

namespace misc
{
namespace
{
template <class Integer>
qdstring IntegerToString(Integer value)
{
    std::array<char, 24> digits;
    const auto end = std::to_chars(digits.data(), digits.data() + digits.size(), value).ptr;
    return std::wstring(digits.data(), end);
}

/// A stream of the host that can't write one letter writes nothing any more, and only plain ones are safe everywhere.
std::wstring SpellInPlainLetters(const std::wstring& text)
{
    std::wstring spelled;
    for (const wchar_t letter : text)
    {
        constexpr wchar_t kFirstSpecial = 0x80;
        constexpr wchar_t kFirstLong = 0x10000;
        wchar_t code[] = L"\\U00000000";
        if (letter >= kFirstSpecial)
            std::swprintf(code, std::size(code), letter < kFirstLong ? L"\\u%04x" : L"\\U%08x", letter);
        spelled += letter < kFirstSpecial ? std::wstring(1, letter) : code;
    }
    return spelled;
}

template <class Number>
void ReadNumber(const qdstring& text, Number& value)
{
    const std::string narrow = text.WideToAnsi();
    const char* begin = narrow.c_str() + std::strspn(narrow.c_str(), " \t\n\v\f\r");
    if (*begin == '+' && begin[1] != '-')
        ++begin;
    const char* const end = narrow.c_str() + narrow.size();
    if (std::from_chars(begin, end, value).ec != std::errc())
        throw qdmiscException(qdmiscError::TextToValueFailed);
}
} // namespace

std::wstring qdstring::AnsiToWide(const char* text, std::size_t length)
{
    if (!text)
        return {};
    return platform::WideFromNarrow(length == kUpToZero ? std::string_view(text) : std::string_view(text, length));
}

std::string qdstring::WideToAnsi() const
{
    return platform::NarrowFromWide(m_wide);
}

std::string qdstring::ToUtf8() const
{
    return platform::NarrowFromWide(m_wide.c_str());
}

qdstring& qdstring::operator+=(const qdstring& other)
{
    m_wide += other.m_wide;
    return *this;
}

std::wostream& operator<<(std::wostream& stream, const qdstring& text)
{
    return stream << text.ToWString();
}

qdstring ToString(std::int32_t value)
{
    return IntegerToString(value);
}

qdstring ToString(std::uint32_t value)
{
    return IntegerToString(value);
}

qdstring ToString(std::int64_t value)
{
    return IntegerToString(value);
}

qdstring ToString(std::uint64_t value)
{
    return IntegerToString(value);
}

qdstring ToString(double value, std::uint16_t precision)
{
    std::array<char, 1023> digits;
    constexpr int kDefaultDecimals = 6;
    const auto result = std::to_chars(digits.data(), digits.data() + digits.size(), value, std::chars_format::fixed,
        precision ? precision : kDefaultDecimals);
    if (result.ec != std::errc())
        throw qdmiscException(qdmiscError::ValueToTextFailed);
    return std::wstring(digits.data(), result.ptr);
}

qdstring ToString(float value, std::uint16_t precision)
{
    return ToString(static_cast<double>(value), precision);
}

void FromString(const qdstring& text, std::int32_t& value)
{
    ReadNumber(text, value);
}

void FromString(const qdstring& text, float& value)
{
    long double number = 0; // what is too small or too large for a float still has a value: zero or infinity
    ReadNumber(text, number);
    value = static_cast<float>(number);
}

qdstring FormatNumber(double value, std::uint16_t precision, bool trim)
{
    qdstring text;
    try
    {
        text = ToString(value, precision);
    }
    catch (const qdException&)
    {
        text = L"0.0";
    }
    if (trim)
        TrimTrailingZeros(text);
    return text;
}

void TrimTrailingZeros(qdstring& text)
{
    std::wstring trimmed = text.ToWString();
    if (trimmed.find(L'.') == std::wstring::npos)
        return;
    trimmed.erase(trimmed.find_last_not_of(L'0') + 1);
    if (trimmed.ends_with(L'.'))
        trimmed.erase(trimmed.find_last_not_of(L'.') + 1);
    text = std::move(trimmed);
}

void WriteDebugLine(std::wostream* stream, const qdstring& text)
{
    if (stream)
        *stream << SpellInPlainLetters(text.ToWString()) << std::endl;
    else
        platform::WriteDebugOutput(text.ToWString() + L'\n');
}
} // namespace misc
