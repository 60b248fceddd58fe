#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/tooltraces/qdvToolTraceCloner.h"

namespace Verifier
{
qdvToolMove::qdvToolMove(const qdvToolTrace& trace, const qdvAdditionalMoveParameters& parameters, std::uint32_t state)
    : m_trace(qdvToolTraceCloner::CloneUnsafe(trace)), m_parameters(parameters), m_state(state)
{
}

const qdvToolTrace& qdvToolMove::GetTrace() const
{
    if (!m_trace)
        misc::ThrowNullAccess();
    return *m_trace;
}
} // namespace Verifier
