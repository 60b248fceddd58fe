#pragma once

#include "foundation/qdstring.h"

namespace misc
{
// Paths are read with both separators and made with "/". Their letters stay as they are: case matters to the system.

void NormalizePath(std::wstring& path);
void NormalizeFolder(std::wstring& path); ///< and ends it with a separator, unless it is empty

// Folders end with their separator.

qdstring GetTempFolder();
qdstring GetExecutablePath(); ///< of the host; empty when the system doesn't tell
qdstring GetCurrentFolder();

/// A path in the folder that nobody uses: the base name, the time, the process and the thread, and the extension with
/// or without its dot.
qdstring MakeUniqueFileName(const qdstring& folder, const qdstring& extension, const qdstring& baseName);

/// The same, and takes the name with an empty file that only this user can read. Throws when the folder takes none.
qdstring CreateUniqueFile(const qdstring& folder, const qdstring& extension, const qdstring& baseName);
} // namespace misc
