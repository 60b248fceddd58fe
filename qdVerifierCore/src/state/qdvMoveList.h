#pragma once

#include "qdVerifierCore/src/history/qdvRestorableList.h"
#include "qdVerifierCore/src/tooltraces/MoveCache.h"

#include <boost/smart_ptr/intrusive_ptr.hpp>

namespace Verifier
{
/// The moves of a simulation, in their order. Nails store the index of the move that has cut them.
class qdvMoveList : public qdvRestorableList<boost::intrusive_ptr<qdvToolMove>>
{
public:
    qdvMoveList();

    std::uint64_t GetCount() const { return GetItems().size(); }
    bool IsEmpty() const { return GetItems().empty(); }

    /// Appends the move. If the setting `MoveCache` was on at the first move, a copy in a temporary file is used
    /// instead, as long as there is room on the disk.
    void AppendMove(boost::intrusive_ptr<qdvToolMove> move);

    /// Deletes all moves except the first `count` ones.
    void DiscardMoves(std::uint64_t count) { Truncate(count); }

    /// The index isn't checked. For numbers from nails or files, use `FindMove`.
    qdvToolMove& GetMoveUnsafe(std::uint64_t index) const { return *GetItems()[index]; }

    /// Null if there is no move with this index.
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
