#include "qdVerifierCore/src/state/qdvMoveList.h"

#include "foundation/qdException.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
qdvMoveList::qdvMoveList() : qdvRestorableList("Verifier::qdvMoveList") {}

/// A disk without room is no reason to end a long simulation.
void qdvMoveList::AppendMove(boost::intrusive_ptr<qdvToolMove> move)
{
    if (IsEmpty())
        m_isCached = qdDebugSettings::GetMoveCache();
    if (m_isCached)
        try
        {
            move = m_cache.Add(move);
        }
        catch (const misc::qdException& exception)
        {
            m_isCached = false;
            LogLine() << "Moves stay in memory from now on. " << exception.GetFullMessage();
        }
    Append(std::move(move));
}
} // namespace Verifier
