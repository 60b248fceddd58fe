#pragma once

#include <string>

namespace platform
{
/// The full path of the program that this process runs; empty when the system doesn't tell.
std::string GetExecutablePath();

/// The full path of the library or program that holds the address; empty when none does.
std::string GetModulePath(const void* address);
} // namespace platform
