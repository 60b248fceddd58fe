/*
 * Answers questions about files and opens or deletes them, each time turning the qdstring into a
 * file system path first.
 */
#include "foundation/files/qdFileFunctions.h"

#include "foundation/streams/qdFileAccess.h"

#include <fstream>

namespace misc
{
namespace fs = std::filesystem;

std::int64_t GetFileSize(const qdstring& path)
{
    if (!FileExists(path))
        return -1;
    std::error_code error;
    const std::uintmax_t size = fs::file_size(ToPath(path), error);
    // The file can also vanish after the check above; that gives 0 as well, not -1.
    return error ? 0 : static_cast<std::int64_t>(size); // pipes and devices have none
}

bool FileExists(const qdstring& path)
{
    std::error_code ignored;
    const fs::file_status status = fs::status(ToPath(path), ignored);
    return fs::exists(status) && !fs::is_directory(status);
}

bool IsDirectory(const qdstring& path)
{
    return fs::is_directory(ToPath(path));
}

bool DeleteFile(const qdstring& path)
{
    std::error_code error;
    // symlink_status looks at a link itself, so a link to a directory is removed, while a real
    // directory is refused even when empty.
    return !fs::is_directory(fs::symlink_status(ToPath(path), error)) && fs::remove(ToPath(path), error);
}

qdFileHandle OpenFile(const qdstring& path, const char* mode)
{
    // A null result needs no check, since unique_ptr doesn't call its deleter for null.
    return qdFileHandle(std::fopen(ToPath(path).c_str(), mode));
}

qdAutoPointer<std::fstream> OpenFileStream(const qdstring& path, std::ios::openmode mode)
{
    return MakeAutoPointer<std::fstream>(ToPath(path), mode);
}
} // namespace misc
