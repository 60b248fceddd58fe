/*
 * Builds texts and typed values on the raw bytes that a storage reads and writes. A text takes two
 * entries, its UTF-16 units and their number, and ReadString accepts it only when the two agree.
 */
#include "foundation/parameters/qdParamStorage.h"

#include "foundation/qdmiscError.h"
#include "platform/qdTextEncoding.h"

#include <algorithm>
#include <limits>

namespace misc
{
namespace
{
constexpr const wchar_t* kLengthSuffix = L"wrps_string_length";

// Being a qdParamStorageException, a mismatch also makes the reads with a default return that
// default.
[[noreturn]] void ThrowMismatch(const wchar_t* what, const qdstring& name)
{
    // The system had nothing against it.
    throw qdParamStorageException(qdParamStorageFailure::Read, DescribeParamFailure(what, name, L"Success"));
}
} // namespace

void qdParamStorage::WriteString(const qdstring& name, const qdstring& text)
{
    const std::u16string units = platform::Utf16FromWide(text.ToWString());
    if (units.size() > std::numeric_limits<std::uint32_t>::max())
        throw qdmiscException(qdmiscError::TextTooLong);
    const auto length = static_cast<std::uint32_t>(units.size());
    // For "abc" this stores the number 3 in four bytes, then six bytes of text. A reader that
    // comes between the two writes fails if the old text has another length.
    WriteBytes(name + kLengthSuffix, std::as_bytes(std::span(&length, 1)), kText);
    WriteBytes(name, std::as_bytes(std::span(units)), kText);
}

qdstring qdParamStorage::ReadString(const qdstring& name)
{
    const std::vector<std::byte> text = ReadBytes(name, kText);
    // A missing length reads as the largest number, which then fails the comparison below like a
    // wrong one.
    const auto length = Read(name + kLengthSuffix, std::numeric_limits<std::uint32_t>::max());
    if (text.size() != std::size_t{length} * sizeof(char16_t))
        ThrowMismatch(L"Couldn't read string parameter", name);

    std::u16string units(length, u'\0');
    std::ranges::copy(text, std::as_writable_bytes(std::span(units)).begin());
    return platform::WideFromUtf16(units.c_str());
}

qdstring qdParamStorage::ReadString(const qdstring& name, const qdstring& defaultText)
try
{
    return ReadString(name);
}
catch (const qdParamStorageException&)
{
    return defaultText;
}

void qdParamStorage::ReadValue(const qdstring& name, std::span<std::byte> value)
{
    const std::vector<std::byte> data = ReadBytes(name, kValue);
    // Only the width is compared: a double of 8 bytes can't be read as a float of 4.
    if (data.size() != value.size())
        ThrowMismatch(L"Parameter type/length mismatch", name);
    std::ranges::copy(data, value.begin());
}
} // namespace misc
