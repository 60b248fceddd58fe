/*
 * Turns the program's file names into paths, opens files for reading and makes exceptions of
 * system failures. The reason travels in `errno`: `OpenInputFile` leaves it there and
 * `GetSystemFailure` picks it up, so no other system call should come in between.
 */
#include "foundation/streams/qdFileAccess.h"

#include <algorithm>
#include <cerrno>
#include <fstream>
#include <system_error>

namespace misc
{
std::filesystem::path ToPath(const qdstring& name)
{
    std::string path = name.ToUtf8();
    std::ranges::replace(path, '\\', '/');
    return path;
}

qdAutoPointer<std::istream> OpenInputFile(const qdstring& name)
{
    const std::filesystem::path path = ToPath(name);
    std::error_code ignored;
    if (std::filesystem::is_directory(path, ignored)) // would open, but has no bytes
    {
        // No call has failed here, so the reason that callers look for is set by hand.
        errno = EISDIR;
        return {};
    }
    const auto file = MakeAutoPointer<std::ifstream>(path, std::ios::binary);
    return *file ? qdAutoPointer<std::istream>(file) : qdAutoPointer<std::istream>();
}

void ThrowFileNotOpened(const qdstring& name, const qdstring& details, const qdstring& place)
{
    constexpr std::size_t kLongestName = 260;
    // Comes before the text is put together, since allocating memory may change `errno`.
    const qdException reason = GetSystemFailure();
    qdstring text = place + L"File open failed.\n" + details;
    if (name.size() > kLongestName)
        text += L"File: '" + name + L"'\nFile path exceeds the maximum path length allowed by OS";
    throw qdException(0, text, &reason);
}

qdException GetSystemFailure()
{
    const int reason = errno;
    return qdException(static_cast<std::uint32_t>(reason), std::generic_category().message(reason));
}
} // namespace misc
