#include "foundation/parameters/qdWinRegParamStorage.h"

#include "foundation/streams/qdFileAccess.h"
#include "foundation/streams/qdOutputFile.h"
#include "platform/qdConfigFolder.h"

#include <boost/algorithm/string/replace.hpp>

#include <algorithm>
#include <istream>
#include <ranges>

namespace misc
{
namespace fs = std::filesystem;

namespace
{
constexpr std::string_view kValueEnding = ".value"; // sections have no dot in their names

/// A name may hold anything, but these characters have a meaning in a path.
constexpr std::pair<const char*, const char*> kEscapes[] = {{"%", "%25"}, {".", "%2E"}, {"/", "%2F"}, {"\\", "%5C"}};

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

qdstring FromFileName(std::string fileName)
{
    for (const auto& [character, escape] : std::views::reverse(kEscapes))
        boost::replace_all(fileName, escape, character);
    return fileName;
}

/// A backslash in the name of a section leads to one below another one.
fs::path ToFolder(const qdstring& section)
{
    std::string folder = ToFolderName(section);
    boost::replace_all(folder, "%5C", "/");
    return fs::path(folder).relative_path();
}

/// Returns the folder of a section. Earlier versions kept one that lies below another one beside that: it is moved.
fs::path FindSection(const fs::path& above, const qdstring& name)
{
    const fs::path section = above / ToFolder(name);
    const fs::path former = above / ToFolderName(name);
    std::error_code error;
    if (former == section || !fs::is_directory(former, error))
        return section;
    fs::create_directories(section, error);
    fs::copy(former, section, fs::copy_options::recursive | fs::copy_options::skip_existing, error);
    if (!error)
        fs::remove_all(former, error);
    return section;
}

/// The names of the folders, or of the values, in a folder; as far as the system tells them.
std::vector<qdstring> ListNames(const fs::path& folder, bool isFolder)
{
    std::vector<qdstring> names;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
    {
        const std::string name = entry->path().filename().string();
        if (isFolder && entry->is_directory(error))
            names.push_back(FromFileName(name));
        else if (!isFolder && name.ends_with(kValueEnding))
            names.push_back(FromFileName(name.substr(0, name.size() - kValueEnding.size())));
    }
    std::ranges::sort(names);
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
    OpenFolder();
}

void qdWinRegParamStorage::WriteBytes(const qdstring& name, std::span<const std::byte> data, const wchar_t* kind)
{
    const fs::path file = OpenFolder() / ToFileName(name);
    try
    {
        qdOutputFile output(file.string());
        output.Write(data.data(), data.size());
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
    if (!input || input->bad())
        throw qdParamStorageException(qdParamStorageFailure::Read,
            DescribeParamFailure(L"Couldn't read " + qdstring(kind), name, GetSystemFailure().GetMessage()));
    return data;
}

std::vector<qdstring> qdWinRegParamStorage::GetSectionNames()
{
    return ListNames(OpenFolder(), true);
}

std::vector<qdstring> qdWinRegParamStorage::GetParameterNames()
{
    return ListNames(OpenFolder(), false);
}

void qdWinRegParamStorage::DeleteSection(const qdstring& name)
{
    const fs::path section = FindSection(OpenFolder(), name);
    std::error_code error;
    if (ToFolder(name).empty() ||
        !fs::is_directory(section, error)) // also for a name that starts with a zero character
        error = std::make_error_code(std::errc::no_such_file_or_directory);
    else if (!ListNames(section, true).empty())
        error = std::make_error_code(std::errc::directory_not_empty);
    else
        fs::remove_all(section, error);
    ThrowIfNotDeleted(error);
}

void qdWinRegParamStorage::DeleteParameter(const qdstring& name)
{
    std::error_code error;
    if (!fs::remove(OpenFolder() / ToFileName(name), error) && !error)
        error = std::make_error_code(std::errc::no_such_file_or_directory);
    ThrowIfNotDeleted(error);
}

fs::path qdWinRegParamStorage::OpenFolder() const
{
    fs::path folder = platform::GetConfigFolder();
    std::error_code error;
    if (folder.empty() || ToFolder(GetCompany()).empty()) // without a company, everybody's settings would be parameters
        error = std::make_error_code(std::errc::no_such_file_or_directory);
    else
    {
        folder = FindSection(FindSection(FindSection(folder, GetCompany()), GetProduct()), GetSection());
        fs::create_directories(folder, error);
    }
    if (!error)
        return folder;

    const qdstring key = GetCompany() + L"\\" + GetProduct() + L"\\" + GetSection();
    throw qdParamStorageException(
        qdParamStorageFailure::Open, DescribeParamFailure(L"Couldn't open registry for the key",
                                         L" HKEY_CURRENT_USER\\Software\\" + key, error.message()));
}
} // namespace misc
