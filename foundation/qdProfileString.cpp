#include "foundation/qdProfileString.h"

#include "foundation/streams/qdFileAccess.h"

#include <boost/algorithm/string/predicate.hpp>
#include <boost/algorithm/string/trim.hpp>

#include <istream>
#include <locale>
#include <optional>

namespace misc
{
namespace
{
std::wstring Trim(const std::wstring& text)
{
    return boost::trim_copy(text, std::locale::classic());
}

bool IsSameName(const std::wstring& a, const qdstring& b)
{
    return boost::iequals(Trim(a), Trim(b.ToWString()), std::locale::classic());
}

std::wstring RemoveQuotes(const std::wstring& value)
{
    const bool isQuoted =
        value.size() >= 2 && (value.front() == L'"' || value.front() == L'\'') && value.front() == value.back();
    return isQuoted ? value.substr(1, value.size() - 2) : value;
}

std::optional<std::wstring> FindValue(std::istream& file, const qdstring& section, const qdstring& key)
{
    bool isInSection = false;
    for (std::string narrow; std::getline(file, narrow);)
    {
        const std::wstring line = Trim(qdstring(narrow).ToWString());
        if (line.starts_with(L'['))
        {
            if (isInSection)
                break; // a second section of the same name doesn't count
            isInSection = IsSameName(line.substr(1, line.find(L']') - 1), section);
            continue;
        }
        const std::size_t sign = line.find(L'=');
        if (isInSection && sign != std::wstring::npos && !line.starts_with(L';') &&
            IsSameName(line.substr(0, sign), key))
            return RemoveQuotes(Trim(line.substr(sign + 1)));
    }
    return std::nullopt;
}
} // namespace

qdstring ReadProfileString(const qdstring& section, const qdstring& key, const qdstring& defaultValue,
    const qdstring& fileName, std::size_t maximumLength)
{
    const qdAutoPointer<std::istream> file = OpenInputFile(fileName);
    const std::optional<std::wstring> value = file ? FindValue(*file, section, key) : std::nullopt;
    return value.value_or(defaultValue.ToWString()).substr(0, maximumLength);
}
} // namespace misc
