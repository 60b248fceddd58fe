#pragma once

#include "foundation/qdstring.h"

namespace misc
{
/// A path in three parts, to make the names of files that belong together.
class QD_API qdFileName
{
public:
    qdFileName(const qdstring& path);

    void SetExtension(const qdstring& extension); ///< with or without its dot
    void AppendToName(const qdstring& text);

    qdstring GetFileNameWithExtension() const { return m_extension.empty() ? m_name : m_name + L"." + m_extension; }
    qdstring GetFullPath() const { return m_directory + GetFileNameWithExtension(); }
    qdstring GetPathName() const { return GetFullPath(); }

private:
    qdstring m_directory; ///< ends with its separator
    qdstring m_name;
    qdstring m_extension; ///< without its dot
};
} // namespace misc
