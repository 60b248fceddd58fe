#include "qdVerifierCore/src/state/qdvMoveList.h"

#include "foundation/qdException.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
qdvMoveList::qdvMoveList() : qdvRestorableList("Verifier::qdvMoveList") {}

qdvToolMove& qdvMoveList::AppendMove(const qdvToolTrace& trace, const qdvAdditionalMoveParameters& parameters)
{
    if (IsEmpty())
        m_isCached = qdDebugSettings::GetMoveCache();
    boost::intrusive_ptr<qdvToolMove> move = MakeMove(trace, parameters);
    qdvToolMove& appended = *move;
    Append(std::move(move));
    return appended;
}

/// A disk without room is no reason to end a long simulation.
boost::intrusive_ptr<qdvToolMove> qdvMoveList::MakeMove(
    const qdvToolTrace& trace, const qdvAdditionalMoveParameters& parameters)
{
    if (m_isCached)
        try
        {
            return m_cache.MakeMove(trace, parameters);
        }
        catch (const misc::qdException& exception)
        {
            m_isCached = false;
            LogLine() << "Moves stay in memory from now on. " << exception.GetFullMessage();
        }
    return new qdvToolMove(trace, parameters);
}
} // namespace Verifier
