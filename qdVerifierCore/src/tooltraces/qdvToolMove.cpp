/*
 * Gives each move a trace of its own, and destroys moves whose memory may belong to a file instead
 * of the heap.
 */
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/tooltraces/qdvToolTraceCloner.h"

namespace Verifier
{
qdvToolMove::qdvToolMove(
    const qdvToolTrace& trace, const qdvAdditionalMoveParameters& parameters, std::uint32_t state, double removedVolume)
    : m_trace(qdvToolTraceCloner::CloneUnsafe(trace)),
      m_parameters(parameters),
      m_state(state),
      m_removedVolume(removedVolume)
{
}

const qdvToolTrace& qdvToolMove::GetTrace() const
{
    if (!m_trace)
        misc::ThrowNullAccess();
    return *m_trace;
}

void qdvToolMove::operator delete(qdvToolMove* move, std::destroying_delete_t)
{
    // The reference is taken out first, so that the file outlives the move that lies in it.
    const boost::intrusive_ptr<lang::RefCounter> file = std::move(move->m_file);
    // A trace in a file is only destroyed, and releasing it keeps the unique_ptr from freeing its
    // memory.
    if (file && move->m_trace)
        std::destroy_at(move->m_trace.release());
    std::destroy_at(move);
    if (!file)
        ::operator delete(move);
}
} // namespace Verifier
