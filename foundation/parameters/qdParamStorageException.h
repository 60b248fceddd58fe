#pragma once

#include "foundation/qdException.h"

namespace misc
{
enum class qdParamStorageFailure : std::uint32_t
{
    Open,
    Read,
    Write,
    Delete
};

class QD_API qdParamStorageException : public qdExceptionBase<qdParamStorageException>
{
public:
    qdParamStorageException(qdParamStorageFailure kind, const qdstring& detail);

    qdParamStorageFailure GetKind() const { return m_kind; }
    const qdstring& GetDetail() const { return m_detail; }

private:
    qdParamStorageFailure m_kind;
    qdstring m_detail;
};

/// The detail text of a failure: what happened to which name, and the system's reason.
QD_API qdstring DescribeParamFailure(const qdstring& what, const qdstring& name, const qdstring& reason);
} // namespace misc
