#include "qdVerifierCore/src/state/qdvMoveList.h"

#include "foundation/qdException.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
qdvMoveList::qdvMoveList() : qdvRestorableList("Verifier::qdvMoveList") {}

/// If the disk is full, the simulation continues with all further moves in memory.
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
