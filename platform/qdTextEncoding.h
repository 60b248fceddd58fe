#pragma once

#include <string>
#include <string_view>

namespace platform
{
/// Narrow text is UTF-8. A byte that is no part of a valid sequence becomes the character of the same value,
/// so text in another encoding is never lost.
std::wstring WideFromNarrow(std::string_view text);

/// Surrogate pairs become one character; what Unicode doesn't know becomes "?".
std::string NarrowFromWide(std::wstring_view text);

/// Stored wide text is UTF-16: a character beyond its 16 bits takes two units. Surrogates without their partner pass
/// unchanged in both directions.
std::u16string Utf16FromWide(std::wstring_view text);
std::wstring WideFromUtf16(std::u16string_view units);
} // namespace platform
