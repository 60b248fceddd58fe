#pragma once

#include "foundation/qdException.h"

#include <filesystem>
#include <iosfwd>

namespace misc
{
/// A file name as the system takes it: both separators are read.
std::filesystem::path ToPath(const qdstring& name);

/// An open file, or an empty handle with the reason in `errno`.
qdAutoPointer<std::istream> OpenInputFile(const qdstring& name);

/// Tells of a file that didn't open, with the system's reason, and with the line about a name that is too long when it
/// is. The place comes in front.
[[noreturn]] void ThrowFileNotOpened(const qdstring& name, const qdstring& details = {}, const qdstring& place = {});

/// The system's reason for the last failure (`errno`) as an exception, to be wrapped by what it broke.
qdException GetSystemFailure();
} // namespace misc
