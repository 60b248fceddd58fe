#include "foundation/parameters/qdParamStorageException.h"

namespace misc
{
namespace
{
const wchar_t* GetPrefix(qdParamStorageFailure kind)
{
    switch (kind)
    {
    case qdParamStorageFailure::Open:
        return L"Couldn't open parameter storage: (";
    case qdParamStorageFailure::Read:
        return L"Couldn't read parameter value: (";
    case qdParamStorageFailure::Write:
        return L"Couldn't write parameter value: (";
    case qdParamStorageFailure::Delete:
        return L"Couldn't delete parameter/section from the parameter storage: (";
    }
    return L"Unhandled parameter storage exception: (";
}
} // namespace

qdParamStorageException::qdParamStorageException(qdParamStorageFailure kind, const qdstring& detail)
    : qdExceptionBase(0, GetPrefix(kind) + detail + L")"), m_kind(kind), m_detail(detail)
{
}

qdstring DescribeParamFailure(const qdstring& what, const qdstring& name, const qdstring& reason)
{
    return what + L":" + name + L" [" + reason + L"].";
}
} // namespace misc
