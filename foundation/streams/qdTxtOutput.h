#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/streams/qdTxtOutputStream.h"

#include <cstdint>
#include <iosfwd>

namespace misc
{
using qdTxtOutput = qdAutoPointer<qdTxtOutputStream>;

/// Each value reaches the stream in one write; throws when there is no stream.
QD_API const qdTxtOutput& operator<<(const qdTxtOutput& output, const qdstring& text);

inline const qdTxtOutput& operator<<(const qdTxtOutput& output, const wchar_t* text)
{
    return output << qdstring(text);
}
inline const qdTxtOutput& operator<<(const qdTxtOutput& output, const char* text)
{
    return output << qdstring(text);
}
inline const qdTxtOutput& operator<<(const qdTxtOutput& output, bool value)
{
    return output << (value ? L"true" : L"false");
}
inline const qdTxtOutput& operator<<(const qdTxtOutput& output, std::int32_t value)
{
    return output << ToString(value);
}
inline const qdTxtOutput& operator<<(const qdTxtOutput& output, std::uint64_t value)
{
    return output << ToString(value);
}
inline const qdTxtOutput& operator<<(const qdTxtOutput& output, float value)
{
    return output << ToString(value, 0);
}
inline const qdTxtOutput& operator<<(const qdTxtOutput& output, double value)
{
    return output << ToString(value, 0);
}

/// Ends a line: `output << L"Tool " << number << TxtLineEnd`.
inline constexpr const wchar_t* TxtLineEnd = L"\n";

/// Text into a standard stream, which stays the caller's and must outlive the result.
QD_API qdTxtOutput MakeTxtOutputStream(std::wostream* stream);
} // namespace misc
