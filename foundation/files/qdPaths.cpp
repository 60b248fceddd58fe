/*
 * Finds folders and makes names for new files, with "/" as the separator in what it builds itself.
 * MakeUniqueFileName only looks whether a name is free, so CreateUniqueFile claims it by creating
 * the file and starts over when another was faster.
 */
#include "foundation/files/qdPaths.h"

#include "foundation/ParallelFor.h"
#include "foundation/streams/qdFileAccess.h"
#include "platform/qdFileOutput.h"
#include "platform/qdModulePath.h"
#include "platform/qdProcess.h"

#include <boost/date_time/posix_time/posix_time.hpp>

#include <algorithm>
#include <cerrno>

namespace misc
{
namespace
{
qdstring MakeFolder(const std::filesystem::path& path)
{
    std::wstring folder = qdstring(path.string()).ToWString();
    NormalizeFolder(folder);
    return folder;
}

std::int64_t GetLocalMilliseconds()
{
    using namespace boost::posix_time;
    // The earliest date that Boost's calendar takes. Local time can repeat when clocks are set
    // back; the search for a free name covers that.
    const ptime beginning(boost::gregorian::date(1400, 1, 1));
    return (microsec_clock::local_time() - beginning).total_milliseconds();
}
} // namespace

void NormalizePath(std::wstring& path)
{
    std::ranges::replace(path, L'\\', L'/');
}

void NormalizeFolder(std::wstring& path)
{
    // Comes first, so that a backslash at the end counts as the separator and gets no second one.
    // An empty path stays empty, as "/" would mean the root.
    NormalizePath(path);
    if (!path.empty() && !path.ends_with(L'/'))
        path += L'/';
}

qdstring GetTempFolder()
{
    std::error_code error;
    const std::filesystem::path folder = std::filesystem::temp_directory_path(error);
    if (error)
        ThrowException("Cannot get temp folder");
    return MakeFolder(folder);
}

qdstring GetExecutablePath()
{
    return platform::GetExecutablePath();
}

qdstring GetCurrentFolder()
{
    return MakeFolder(std::filesystem::current_path());
}

qdstring MakeUniqueFileName(const qdstring& folder, const qdstring& extension, const qdstring& baseName)
{
    std::wstring stem = folder.ToWString();
    NormalizeFolder(stem);
    stem += baseName.ToWString() + std::to_wstring(GetLocalMilliseconds());
    // The helper number is 0 for threads that are no helpers.
    for (const int id : {platform::GetProcessId(), platform::GetThreadId(), GetHelperNumber()})
        stem += L"_" + std::to_wstring(id);

    const bool needsDot = !extension.empty() && extension[0] != L'.';
    const qdstring ending = needsDot ? L"." + extension : extension;
    qdstring name = stem + ending;
    std::error_code ignored;
    // The counter follows the helper number directly: a stem ending in "_0" is tried next as
    // "_00", then "_01". If the system can't tell, exists returns false and the name is taken as
    // free.
    for (int counter = 0; std::filesystem::exists(ToPath(name), ignored); ++counter)
        name = stem + std::to_wstring(counter) + ending;
    return name;
}

qdstring CreateUniqueFile(const qdstring& folder, const qdstring& extension, const qdstring& baseName)
{
    for (;;)
    {
        const qdstring name = MakeUniqueFileName(folder, extension, baseName);
        if (platform::CreatePrivateFile(ToPath(name).c_str()))
            return name;
        // Must directly follow the failed creation, as other calls may change errno. A new round
        // reads the clock again.
        if (errno != EEXIST) // or else somebody was faster
            ThrowFileNotOpened(name);
    }
}
} // namespace misc
