#pragma once

#include "qdVerifierCore/src/history/qdvRestorableList.h"

#include <cstdint>
#include <limits>

namespace Verifier
{
/// The host has set the tools again that were active, before `firstMove` and then always after the same number of
/// moves.
struct RepeatedTools
{
    bool operator==(const RepeatedTools&) const = default;

    std::uint64_t CountUpTo(std::uint64_t move) const; ///< how many times before this move, or an earlier one

    std::uint64_t firstTool = 0; ///< in the tool list
    std::uint64_t toolCount = 0;
    std::uint64_t firstMove = 0;
    std::uint64_t step = 0; ///< from one time to the next; 0 if no move is between them
    std::uint64_t times = 1;
    std::uint64_t earlierTools = 0; ///< that were set again before
};

/// Tools that are set again are stored once, but each counts as another one from then on. Many hosts set theirs before
/// each move or operation, so what comes at equal distances is one item.
class RepeatedToolList : public qdvRestorableList<RepeatedTools>
{
public:
    static constexpr std::uint64_t kAll = std::numeric_limits<std::uint64_t>::max();

    RepeatedToolList();

    /// `next` is at one move, which isn't before the last one of the list. Its `earlierTools` are unused.
    void Add(RepeatedTools next);

    /// The number of tools that were set again before this move, or an earlier one.
    std::uint64_t CountTools(std::uint64_t move = kAll) const;

    /// Whether this list has come from the earlier one, of the same simulation, without going back.
    bool HasGrownFrom(const RepeatedToolList& earlier) const;

    /// Goes on to the state of the list `all` in which it had so many tools. This list is an earlier state of it.
    void GrowTo(std::span<const RepeatedTools> all, std::uint64_t toolCount);

    /// What was set again after the move counts from it on.
    void DiscardFrom(std::uint64_t move);
};
} // namespace Verifier
