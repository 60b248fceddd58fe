/*
 * Stores parameters as files in the folder of their section. Each operation gets that folder from
 * OpenFolder, which builds it from the current names, so a changed name takes effect at once and a
 * deleted folder comes back. Names are escaped on the way to the disk and restored when they are
 * listed. A section "View\Colours" is a single folder beside "View", not inside it, which is why
 * listing and deleting sections look in two places.
 */
#include "foundation/parameters/qdWinRegParamStorage.h"

#include "foundation/streams/qdFileAccess.h"
#include "foundation/streams/qdOutputFile.h"
#include "platform/qdConfigFolder.h"

#include <boost/algorithm/string/replace.hpp>

#include <algorithm>
#include <istream>
#include <ranges>
#include <set>

namespace misc
{
namespace fs = std::filesystem;

namespace
{
constexpr std::string_view kValueEnding = ".value"; // sections have no dot in their names
constexpr const char* kSeparator = "%5C";           ///< the backslash in "View\\Colours", a section below "View"

/// A name may hold anything, but these characters have a meaning in a path.
constexpr std::pair<const char*, const char*> kEscapes[] = {{"%", "%25"}, {".", "%2E"}, {"/", "%2F"}, {"\\", "%5C"}};

// The percent sign must be replaced first, because the other escapes contain one: "a.b%" becomes
// "a.b%25", then "a%2Eb%25". With its dots escaped, a name can't mean the parent folder or end
// like a value file.
std::string ToFolderName(const qdstring& name)
{
    std::string fileName = name.ToUtf8();
    for (const auto& [character, escape] : kEscapes)
        boost::replace_all(fileName, character, escape);
    return fileName;
}

std::string ToFileName(const qdstring& name)
{
    return ToFolderName(name).append(kValueEnding);
}

// Undoes the escapes in reverse, the percent sign last. The name "%2E" is stored as "%252E"; with
// the percent sign first it would come back as a dot.
qdstring FromFileName(std::string fileName)
{
    for (const auto& [character, escape] : std::views::reverse(kEscapes))
        boost::replace_all(fileName, escape, character);
    return fileName;
}

/// Adds the sections whose folders are in `folder` and begin with `start`, up to the next separator.
void AddSections(std::set<qdstring>& names, const fs::path& folder, const std::string& start)
{
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
    {
        // With the start "View%5C", the folder "View%5CColours%5CDark" yields "Colours". Without a
        // further separator the count is too large and substr stops at the end. The search begins
        // one character later, so that a name is never empty. The set merges the duplicates that
        // several folders with the same beginning give.
        const std::string name = entry->path().filename().string();
        if (name.size() > start.size() && name.starts_with(start) && entry->is_directory(error))
            names.insert(
                FromFileName(name.substr(start.size(), name.find(kSeparator, start.size() + 1) - start.size())));
    }
}

/// The names of the sections right below another one, as far as the system tells them. Their folders lie in that of a
/// company or product, but beside that of a section.
std::set<qdstring> FindSections(const fs::path& above)
{
    std::set<qdstring> names;
    AddSections(names, above, "");
    // An empty section name leaves a path that ends in a separator and has no file name; its
    // sections are only inside. For a section "View" the folders beside it that begin with
    // "View%5C" count too.
    if (above.has_filename())
        AddSections(names, above.parent_path(), above.filename().string() + kSeparator);
    return names;
}

void ThrowIfNotDeleted(const std::error_code& error)
{
    if (error)
        throw qdParamStorageException(qdParamStorageFailure::Delete, error.message());
}
} // namespace

qdWinRegParamStorage::qdWinRegParamStorage(const qdstring& company, const qdstring& product, const qdstring& section)
    : qdParamStorage(company, product, section)
{
    // Called for its effect: it creates the folder, or throws if that fails.
    OpenFolder();
}

void qdWinRegParamStorage::WriteBytes(const qdstring& name, std::span<const std::byte> data, const wchar_t* kind)
{
    const fs::path file = OpenFolder() / ToFileName(name);
    try
    {
        qdOutputFile output(file.string());
        output.Write(data.data(), data.size());
        // Inside the try block, so that a qdException from flushing is also reported as a failure
        // to write this parameter.
        output.Flush();
    }
    catch (const qdException& e)
    {
        const qdstring reason =
            e.GetNestedExceptions().empty() ? e.GetMessage() : e.GetNestedExceptions().back().second;
        throw qdParamStorageException(
            qdParamStorageFailure::Write, DescribeParamFailure(L"Couldn't write " + qdstring(kind), name, reason));
    }
}

std::vector<std::byte> qdWinRegParamStorage::ReadBytes(const qdstring& name, const wchar_t* kind)
{
    const fs::path file = OpenFolder() / ToFileName(name);
    const qdAutoPointer<std::istream> input = OpenInputFile(file.string());
    std::vector<std::byte> data;
    for (char c; input && input->get(c);)
        data.push_back(static_cast<std::byte>(c));
    // Reaching the end of the file sets the fail bit but not the bad bit, so an empty file is a
    // valid value of no bytes. An empty handle counts as a failure.
    if (!input || input->bad())
        throw qdParamStorageException(qdParamStorageFailure::Read,
            DescribeParamFailure(L"Couldn't read " + qdstring(kind), name, GetSystemFailure().GetMessage()));
    return data;
}

std::vector<qdstring> qdWinRegParamStorage::GetSectionNames()
{
    const std::set<qdstring> names = FindSections(OpenFolder());
    return {names.begin(), names.end()};
}

std::vector<qdstring> qdWinRegParamStorage::GetParameterNames()
{
    std::vector<qdstring> names;
    std::error_code error;
    // An error ends the listing without an exception; the names found so far are returned.
    for (fs::directory_iterator entry(OpenFolder(), error), end; !error && entry != end; entry.increment(error))
    {
        const std::string name = entry->path().filename().string();
        if (name.ends_with(kValueEnding))
            names.push_back(FromFileName(name.substr(0, name.size() - kValueEnding.size())));
    }
    // The order of a directory listing is unspecified.
    std::ranges::sort(names);
    return names;
}

void qdWinRegParamStorage::DeleteSection(const qdstring& name)
{
    const fs::path above = OpenFolder();
    const std::string folderName = ToFolderName(name); // also empty for a name that starts with a zero character
    // With an empty name this is the current section itself, so the checks below must refuse it
    // before remove_all.
    fs::path section = above / folderName;
    std::error_code error;
    // Deleting "Colours" below "View" finds no such folder inside "View" and turns to
    // "View%5CColours" beside it.
    if (above.has_filename() && !fs::is_directory(section, error))
        section = fs::path(above) += kSeparator + folderName;
    // Comes before the check for existence: "View" may have no folder of its own while
    // "View%5CColours" exists, and is then reported as not empty rather than missing.
    if (!folderName.empty() && !FindSections(section).empty())
        error = std::make_error_code(std::errc::directory_not_empty);
    else if (folderName.empty() || !fs::is_directory(section, error))
        error = std::make_error_code(std::errc::no_such_file_or_directory);
    else
        fs::remove_all(section, error);
    ThrowIfNotDeleted(error);
}

void qdWinRegParamStorage::DeleteParameter(const qdstring& name)
{
    std::error_code error;
    // remove returns false without an error when there is no such file; that is made a failure
    // here.
    if (!fs::remove(OpenFolder() / ToFileName(name), error) && !error)
        error = std::make_error_code(std::errc::no_such_file_or_directory);
    ThrowIfNotDeleted(error);
}

fs::path qdWinRegParamStorage::OpenFolder() const
{
    const fs::path settings = platform::GetConfigFolder();
    // An empty product or section adds no folder, only a separator at the end, by which
    // FindSections and DeleteSection recognize that they are not in a section.
    const fs::path folder =
        settings / ToFolderName(GetCompany()) / ToFolderName(GetProduct()) / ToFolderName(GetSection());
    std::error_code error;
    if (settings.empty() || GetCompany().empty()) // without a company, everybody's settings would be parameters
        error = std::make_error_code(std::errc::no_such_file_or_directory);
    else
        fs::create_directories(folder, error);
    // The error decides, not the result of create_directories, which is also false when the folder
    // exists already.
    if (!error)
        return folder;

    const qdstring key = GetCompany() + L"\\" + GetProduct() + L"\\" + GetSection();
    throw qdParamStorageException(
        qdParamStorageFailure::Open, DescribeParamFailure(L"Couldn't open registry for the key",
                                         L" HKEY_CURRENT_USER\\Software\\" + key, error.message()));
}
} // namespace misc
