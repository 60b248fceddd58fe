#pragma once

#include "foundation/qdException.h"

namespace Verifier
{
/// The host has stopped an operation; nothing is wrong. Its code is 6000.
class QD_API qdAbortedOperationException : public misc::qdExceptionBase<qdAbortedOperationException, qdmiscException>
{
public:
    qdAbortedOperationException() : qdExceptionBase(6000) {}
};
} // namespace Verifier
