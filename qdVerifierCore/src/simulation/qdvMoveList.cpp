#include "qdVerifierCore/src/simulation/qdvMoveList.h"

#include "foundation/qdException.h"

namespace Verifier
{
qdvMoveList::qdvMoveList() : qdvRestorableList("Verifier::qdvMoveList") {}

qdvToolMove& qdvMoveList::AppendMove(const qdvToolTrace& trace, const qdvAdditionalMoveParameters& parameters)
{
    boost::intrusive_ptr<qdvToolMove> move(new qdvToolMove(trace, parameters));
    qdvToolMove& appended = *move;
    Append(std::move(move));
    return appended;
}

std::uint64_t qdvMoveList::ConvertToMoveIndex(std::int64_t moveNumber) const
{
    if (!HasMove(moveNumber))
        misc::ThrowException("Verifier::qdvMoveList::ConvertToMoveIndex: Cannot convert invalid move index!");
    return moveNumber;
}
} // namespace Verifier
