#pragma once

#include "foundation/ParallelFor.h"
#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"

namespace Verifier
{
/// Asks the host, which may be null, whether its user has stopped the work. All threads that share it may ask.
inline void ThrowIfStopped(qdKinetraVerifierProgressHandler* progressHandler)
{
    if (!progressHandler)
        return;
    const misc::HelperRest rest; // the host may look at the work meanwhile
    if (progressHandler->IsAborted())
        throw qdAbortedOperationException();
}
} // namespace Verifier
