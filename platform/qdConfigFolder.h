#pragma once

#include <filesystem>

namespace platform
{
/// Where the user's settings of all programs lie; empty when he has no home.
std::filesystem::path GetConfigFolder();
} // namespace platform
