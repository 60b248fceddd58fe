#pragma once

#include "foundation/qdException.h"
#include "foundation/qdmiscError.h"

namespace Verifier
{
/// The host has stopped an operation; nothing is wrong. Its code is `qdmiscError::StoppedByUser`.
class QD_API qdAbortedOperationException : public misc::qdExceptionBase<qdAbortedOperationException, qdmiscException>
{
public:
    qdAbortedOperationException() : qdExceptionBase(qdmiscError::StoppedByUser) {}
};
} // namespace Verifier
