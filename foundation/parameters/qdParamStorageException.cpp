/*
 * Puts together the texts of parameter failures: a prefix for the kind, then the detail in
 * brackets. The prefix opens the bracket and the constructor closes it.
 */
#include "foundation/parameters/qdParamStorageException.h"

namespace misc
{
namespace
{
const wchar_t* GetPrefix(qdParamStorageFailure kind)
{
    // In the order of qdParamStorageFailure, whose value is the index.
    constexpr const wchar_t* kPrefixes[] = {L"Couldn't open parameter storage: (", L"Couldn't read parameter value: (",
        L"Couldn't write parameter value: (", L"Couldn't delete parameter/section from the parameter storage: ("};
    const auto index = static_cast<std::size_t>(kind);
    return index < std::size(kPrefixes) ? kPrefixes[index] : L"Unhandled parameter storage exception: (";
}
} // namespace

qdParamStorageException::qdParamStorageException(qdParamStorageFailure kind, const qdstring& detail)
    : qdExceptionBase(0, GetPrefix(kind) + detail + L")"), m_kind(kind), m_detail(detail)
{
}

qdstring DescribeParamFailure(const qdstring& what, const qdstring& name, const qdstring& reason)
{
    // For example "Couldn't read string parameter:Size [Success]."
    return what + L":" + name + L" [" + reason + L"].";
}
} // namespace misc
