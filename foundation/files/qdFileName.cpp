/*
 * Splits a path into folder, name and extension, so that the last two can change before the parts
 * are joined again.
 */
#include "foundation/files/qdFileName.h"

#include "foundation/files/qdPaths.h"

namespace misc
{
namespace
{
std::wstring Normalized(std::wstring path)
{
    NormalizePath(path);
    return path;
}

bool IsDrive(const std::wstring& path)
{
    return path.size() == 2 && path[1] == L':';
}
} // namespace

qdFileName::qdFileName(const qdstring& path)
{
    // "C:" becomes "C:/" and thus a folder with an empty name; without the slash it would be taken
    // for a name.
    std::wstring text = Normalized(path.ToWString());
    if (IsDrive(text))
        text += L'/';
    const std::size_t nameStart = text.rfind(L'/') + 1; // 0 without a separator
    m_directory = text.substr(0, nameStart);

    const std::wstring name = text.substr(nameStart);
    const std::size_t dot = name.rfind(L'.');
    // "a.tar.gz" gives "a.tar" and "gz". Without a dot, rfind returns npos, which is less than
    // nothing, even where size() - 1 wraps around for an empty name.
    const bool hasExtension = dot < name.size() - 1; // a dot at the end belongs to the name
    m_name = name.substr(0, hasExtension ? dot : name.size());
    m_extension = hasExtension ? name.substr(dot + 1) : L"";
}

void qdFileName::SetExtension(const qdstring& extension)
{
    const std::wstring text = Normalized(extension.ToWString());
    m_extension = text.substr(text.starts_with(L'.') ? 1 : 0);
}

void qdFileName::AppendToName(const qdstring& text)
{
    m_name += Normalized(text.ToWString());
}
} // namespace misc
