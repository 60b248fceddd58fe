/*
 * Stores the moves of a simulation in order, and creates them either through a cache or directly.
 */
#include "qdVerifierCore/src/simulation/qdvMoveList.h"

#include "foundation/qdException.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
qdvMoveList::qdvMoveList() : qdvRestorableList("Verifier::qdvMoveList") {}

qdvToolMove& qdvMoveList::AppendMove(const qdvToolTrace& trace, const qdvAdditionalMoveParameters& parameters)
{
    // The setting is read only while the list is empty, so a change takes effect no earlier than
    // the next start from an empty list.
    if (IsEmpty())
        m_isCached = qdDebugSettings::GetMoveCache();
    boost::intrusive_ptr<qdvToolMove> move =
        m_isCached ? m_cache.MakeMove(trace, parameters) : new qdvToolMove(trace, parameters);
    // Taken before the pointer is moved into the list, which leaves it null.
    qdvToolMove& appended = *move;
    Append(std::move(move));
    return appended;
}

std::uint64_t qdvMoveList::ConvertToMoveIndex(std::int64_t moveNumber) const
{
    // Must come before the conversion to unsigned, which would turn -1 into a huge index.
    if (!HasMove(moveNumber))
        misc::ThrowException("Verifier::qdvMoveList::ConvertToMoveIndex: Cannot convert invalid move index!");
    return moveNumber;
}
} // namespace Verifier
