/*
 * Copies a trace as its actual type, which `VisitToolTrace` supplies, since the base class alone
 * wouldn't tell what to construct. The handler for `qdvHelixToolTrace` throws.
 */
#include "qdVerifierCore/src/tooltraces/CloneToolTrace.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/tooltraces/VisitToolTrace.h"

namespace Verifier
{
std::unique_ptr<qdvToolTrace> CloneToolTrace(const qdvToolTrace& trace)
{
    using Copy = std::unique_ptr<qdvToolTrace>;
    return VisitToolTrace(
        trace, []<class Trace>(const Trace& own) -> Copy { return std::make_unique<Trace>(own); },
        [](const qdvHelixToolTrace&) -> Copy { misc::ThrowException("CloneToolTrace: Unknown qdvToolTrace!"); });
}
} // namespace Verifier
