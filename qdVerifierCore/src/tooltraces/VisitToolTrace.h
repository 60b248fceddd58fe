/*
 * Hands a trace to the function that fits its kind, and brings along the trace types that callers
 * name in their functions.
 */
#pragma once

#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvOldThreadToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvSweepHelixToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvTwoPointHelixToolTrace.h"

namespace Verifier
{
/// `misc::Visit` for traces.
template <class... Functions>
auto VisitToolTrace(const qdvToolTrace& trace, const Functions&... functions)
{
    // The trace reports its own kind through Accept.
    return misc::Visit(trace, &qdvToolTrace::Accept, functions...);
}
} // namespace Verifier
