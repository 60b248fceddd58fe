#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/streams/qdTxtOutputStream.h"

#include <iosfwd>
#include <type_traits>

namespace misc
{
using qdTxtOutput = qdAutoPointer<qdTxtOutputStream>;

/// Each value reaches the stream in one write; throws when there is no stream.
QD_API const qdTxtOutput& operator<<(const qdTxtOutput& output, const qdstring& text);

template <class T>
requires std::is_arithmetic_v<T>
const qdTxtOutput& operator<<(const qdTxtOutput& output, T value)
{
    if constexpr (std::is_same_v<T, bool>)
        return output << qdstring(value ? L"true" : L"false");
    else if constexpr (std::is_floating_point_v<T>)
        return output << ToString(value, 0);
    else
        return output << ToString(value);
}

/// Ends a line: `output << L"Tool " << number << TxtLineEnd`.
inline constexpr const wchar_t* TxtLineEnd = L"\n";

/// Text into a standard stream, which stays the caller's and must outlive the result.
QD_API qdTxtOutput MakeTxtOutputStream(std::wostream* stream);
} // namespace misc
