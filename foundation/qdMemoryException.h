#pragma once

#include "foundation/qdException.h"

namespace misc
{
/// An allocation that failed.
class QD_API qdMemoryException : public qdExceptionBase<qdMemoryException>
{
public:
    explicit qdMemoryException(std::uint64_t requestedSize)
        : qdExceptionBase(0, L"Allocation of " + ToString(requestedSize) + L" bytes failed."),
          m_requestedSize(requestedSize)
    {
    }

    std::uint64_t GetRequestedSize() const { return m_requestedSize; } ///< in bytes

private:
    std::uint64_t m_requestedSize;
};
} // namespace misc
