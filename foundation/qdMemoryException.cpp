#include "foundation/qdMemoryException.h"

namespace misc
{
qdMemoryException::qdMemoryException(std::uint64_t requestedSize)
    : qdExceptionBase(0, L"Allocation of " + ToString(requestedSize) + L" bytes failed."),
      m_requestedSize(requestedSize)
{
}
} // namespace misc
