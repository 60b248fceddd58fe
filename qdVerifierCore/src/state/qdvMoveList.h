#pragma once

#include "qdVerifierCore/src/history/qdvRestorableList.h"
#include "qdVerifierCore/src/tooltraces/MoveCache.h"

#include <boost/smart_ptr/intrusive_ptr.hpp>

namespace Verifier
{
/// All moves that the engine accepted, in their order. Nails name their moves by the index in this list.
class qdvMoveList : public qdvRestorableList<boost::intrusive_ptr<qdvToolMove>>
{
public:
    qdvMoveList();

    std::uint64_t GetCount() const { return GetItems().size(); }
    bool IsEmpty() const { return GetItems().empty(); }

    /// Or a copy in the move cache, if a setting wants that when the first one comes, as long as the disk has room.
    void AppendMove(boost::intrusive_ptr<qdvToolMove> move);

    /// Keeps the first moves.
    void DiscardMoves(std::uint64_t count) { Truncate(count); }

    /// The index isn't checked; `FindMove` does that for numbers that come from elsewhere.
    qdvToolMove& GetMoveUnsafe(std::uint64_t index) const { return *GetItems()[index]; }

    /// None for a number that isn't the index of a move; nail points can have such numbers.
    const qdvToolMove* FindMove(std::int64_t number) const
    {
        return HasMove(number) ? &GetMoveUnsafe(number) : nullptr;
    }

private:
    bool HasMove(std::int64_t number) const { return number >= 0 && static_cast<std::uint64_t>(number) < GetCount(); }

    MoveCache m_cache;
    bool m_isCached = false;
};
} // namespace Verifier
