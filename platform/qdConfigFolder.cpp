/*
 * Looks for the settings folder in `XDG_CONFIG_HOME` first, and then takes `.config` below `HOME`.
 */
#include "platform/qdConfigFolder.h"

#include <cstdlib>

namespace platform
{
namespace
{
/// Relative ones don't count.
std::filesystem::path GetFolderFromEnvironment(const char* name)
{
    const char* const value = std::getenv(name);
    // An unset variable becomes an empty path, which isn't absolute either.
    const std::filesystem::path folder = value ? value : "";
    return folder.is_absolute() ? folder : std::filesystem::path();
}
} // namespace

std::filesystem::path GetConfigFolder()
{
    const std::filesystem::path folder = GetFolderFromEnvironment("XDG_CONFIG_HOME");
    if (!folder.empty())
        return folder;
    const std::filesystem::path home = GetFolderFromEnvironment("HOME");
    // An empty home is returned as it is, since appending to it would give the relative path
    // `.config`.
    return home.empty() ? home : home / ".config";
}
} // namespace platform
