/*
 * Copies a trace as the kind it really is, which `VisitToolTrace` finds out, so that no data of
 * the derived class get lost. A plain helix trace ends in an exception.
 */
#include "qdVerifierCore/src/tooltraces/qdvToolTraceCloner.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/tooltraces/VisitToolTrace.h"

namespace Verifier
{
qdvToolTrace& qdvToolTraceCloner::CloneAsMember(const qdvToolTrace& trace)
{
    using Member = qdvToolTrace*;
    // The place is found by type, which needs the tuple to hold exactly one element of that kind.
    return *VisitToolTrace(
        trace, [this]<class Trace>(const Trace& own) -> Member { return &(std::get<Trace>(m_copies) = own); },
        [](const qdvHelixToolTrace&) -> Member {
            misc::ThrowException(
                "Verifier::qdvToolTraceCloner::CloneAsMember::Dispatcher::Visit: Unknown qdvToolTrace!");
        });
}

std::unique_ptr<qdvToolTrace> qdvToolTraceCloner::CloneUnsafe(const qdvToolTrace& trace)
{
    using Copy = std::unique_ptr<qdvToolTrace>;
    return VisitToolTrace(
        trace, []<class Trace>(const Trace& own) -> Copy { return std::make_unique<Trace>(own); },
        [](const qdvHelixToolTrace&) -> Copy {
            misc::ThrowException("Verifier::qdvToolTraceCloner::CloneUnsafe::Dispatcher::Visit: Unknown qdvToolTrace!");
        });
}

misc::qdAutoPointer<qdvToolTrace> qdvToolTraceCloner::Clone(const qdvToolTrace& trace)
{
    std::unique_ptr<qdvToolTrace> copy = CloneUnsafe(trace);
    misc::qdAutoPointer<qdvToolTrace> shared(copy.get());
    // Comes last, so that the copy has an owner until the shared pointer stands.
    copy.release();
    return shared;
}
} // namespace Verifier
