#pragma once

#include "foundation/qdExport.h"

#include <compare>
#include <cstdint>
#include <iosfwd>
#include <string>
#include <utility>

namespace misc
{
/// The text of every interface and message. It holds wide characters; narrow text is UTF-8 and made on demand.
class QD_API qdstring
{
public:
    qdstring() = default;
    qdstring(const wchar_t* text) : m_wide(text ? text : L"") {}
    qdstring(const char* text) : m_wide(AnsiToWide(text)) {}
    qdstring(const std::string& text) : m_wide(AnsiToWide(text.c_str())) {}
    qdstring(std::wstring text) : m_wide(std::move(text)) {}

    static constexpr std::size_t kUpToZero = static_cast<std::size_t>(-1);

    /// A null pointer gives an empty text.
    static std::wstring AnsiToWide(const char* text, std::size_t length = kUpToZero);
    std::string WideToAnsi() const;
    std::string ToUtf8() const; ///< up to the first zero character
    const std::wstring& ToWString() const { return m_wide; }

    const wchar_t* c_str() const { return m_wide.c_str(); }
    std::size_t size() const { return m_wide.size(); }
    bool empty() const { return m_wide.empty(); }
    wchar_t operator[](std::size_t i) const { return m_wide[i]; }

    qdstring& operator+=(const qdstring& other);

    friend qdstring operator+(const qdstring& a, const qdstring& b) { return a.m_wide + b.m_wide; }
    friend qdstring operator+(const qdstring& a, const wchar_t* b) { return a.m_wide + b; }
    friend qdstring operator+(const wchar_t* a, const qdstring& b) { return a + b.m_wide; }
    friend bool operator==(const qdstring& a, const qdstring& b) = default;
    friend auto operator<=>(const qdstring& a, const qdstring& b) = default;

private:
    std::wstring m_wide;
};

QD_API std::wostream& operator<<(std::wostream& stream, const qdstring& text);

/// Throws `std::out_of_range` when the position lies behind the end.
inline qdstring Substring(const qdstring& text, std::size_t position, std::size_t count)
{
    return text.ToWString().substr(position, count);
}

inline qdstring ToString(const wchar_t* text)
{
    return text;
}
inline qdstring ToString(const char* text)
{
    return text;
}
inline qdstring ToString(const std::string& text)
{
    return text;
}

QD_API qdstring ToString(std::int32_t value);
QD_API qdstring ToString(std::uint32_t value);
QD_API qdstring ToString(std::int64_t value);
QD_API qdstring ToString(std::uint64_t value);

/// Fixed notation with `precision` decimals, where 0 stands for six of them. Throws
/// `qdmiscError::ValueToTextFailed` when the text would be longer than 1023 characters.
QD_API qdstring ToString(double value, std::uint16_t precision);
QD_API qdstring ToString(float value, std::uint16_t precision);

/// Reads the number that the text starts with; throws `qdmiscError::TextToValueFailed` when there is none.
QD_API void FromString(const qdstring& text, std::int32_t& value);
QD_API void FromString(const qdstring& text, float& value);

/// `ToString` for display: "0.0" instead of a failure, and without trailing zeros if wanted.
QD_API qdstring FormatNumber(double value, std::uint16_t precision, bool trim);

/// Removes the zeros behind a decimal point that end the text, and the point if nothing is left behind it.
QD_API void TrimTrailingZeros(qdstring& text);

/// Writes a line to the stream, or to the debugger output when there is none.
QD_API void WriteDebugLine(std::wostream* stream, const qdstring& text);
} // namespace misc
