#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdstring.h"

#include <cstdint>
#include <cstdio>
#include <ios>
#include <memory>

namespace misc
{
/// In bytes; -1 for a directory and when there is no such file.
std::int64_t GetFileSize(const qdstring& path);

bool FileExists(const qdstring& path); ///< and is no directory
bool IsDirectory(const qdstring& path);

/// Returns whether a file has gone.
bool DeleteFile(const qdstring& path);

struct qdFileCloser
{
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using qdFileHandle = std::unique_ptr<std::FILE, qdFileCloser>;

/// The modes are those of `std::fopen`; empty when the file didn't open.
qdFileHandle OpenFile(const qdstring& path, const char* mode);

/// The stream's state tells whether the file is open.
qdAutoPointer<std::fstream> OpenFileStream(const qdstring& path, std::ios::openmode mode);
} // namespace misc
