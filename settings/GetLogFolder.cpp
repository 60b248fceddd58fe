/*
 * Turns the setting into a folder path that file names can be appended to.
 */
#include "settings/GetLogFolder.h"

#include "foundation/files/qdPaths.h"
#include "settings/qdDebugSettings.h"

misc::qdstring GetLogFolder()
{
    std::wstring folder = qdDebugSettings::GetLogFilesLocation().ToWString();
    misc::NormalizeFolder(folder);
    return folder;
}
