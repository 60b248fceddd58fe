/*
 * Asks procfs for the program and the dynamic linker for a module; errors become empty paths.
 */
#include "platform/qdModulePath.h"

#include <dlfcn.h>

#include <filesystem>

namespace platform
{
std::string GetExecutablePath()
{
    std::error_code error;
    return std::filesystem::read_symlink("/proc/self/exe", error).string();
}

std::string GetModulePath(const void* address)
{
    Dl_info info{};
    if (!dladdr(address, &info) || !info.dli_fname)
        return {};
    std::error_code error;
    // A relative name is resolved against the working directory at the time of this call.
    return std::filesystem::absolute(info.dli_fname, error).string();
}
} // namespace platform
