/*
 * Runs random sequences of additions, discards and restores on a RepeatedToolList and on a plain
 * vector with one move number per tool, and compares their counts after each step. Copies kept at
 * restore points then serve to grow a second list in steps up to the same items. A last test
 * checks that regular additions stay in one item.
 */
#include "qdVerifierCore/src/state/RepeatedToolList.h"

#include <gtest/gtest.h>

#include <map>
#include <random>

namespace Verifier
{
namespace
{
/// The same as one move for each tool, in the order in which they were set again.
using Moves = std::vector<std::uint64_t>;

// The count for a move includes tools set at that move, hence upper_bound. This needs sorted
// moves, which the test keeps by never letting move fall below the last entry.
void ExpectSame(const RepeatedToolList& list, const Moves& moves)
{
    ASSERT_EQ(list.CountTools(), moves.size());
    for (std::uint64_t move = 0; move < 40; ++move)
        ASSERT_EQ(list.CountTools(move), std::ranges::upper_bound(moves, move) - moves.begin()) << "move " << move;
}
} // namespace

TEST(RepeatedToolList, CountsLikeAPlainList)
{
    for (int seed = 0; seed < 300; ++seed)
    {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        const auto choose = [&](std::uint64_t count) { return random() % count; };
        RepeatedToolList list;
        Moves moves;
        std::map<std::int64_t, std::pair<Moves, RepeatedToolList>> points;
        std::uint64_t move = 0;
        // Three of four additions use this step, so that runs of equal distances arise but are
        // also broken.
        const std::uint64_t usualStep = choose(3);
        for (int i = 0; i < 60; ++i)
        {
            const std::uint64_t action = choose(20);
            if (action < 15)
            {
                move += choose(4) > 0 ? usualStep : choose(3);
                // Gives 2 tools in one case of eight, else 1.
                const std::uint64_t toolCount = 1 + choose(8) / 7;
                list.Add({5, toolCount, move});
                moves.insert(moves.end(), toolCount, move);
            }
            else if (action < 17)
            {
                // Later tools are not dropped but drawn back to this move: 2, 5, 9 discarded from
                // 4 become 2, 4, 4.
                move = choose(move + 1);
                list.DiscardFrom(move);
                std::ranges::replace_if(
                    moves, [move](std::uint64_t other) { return other > move; }, move);
            }
            else if (action < 19 || points.empty())
            {
                list.CreateRestorePoint(i);
                points[i] = {moves, list};
            }
            else
            {
                // The chosen point stays usable, while later ones are forgotten. The move goes
                // back too, so that further additions start from the restored end.
                const auto point = std::next(points.begin(), choose(points.size()));
                list.Restore(point->first);
                moves = point->second.first;
                move = moves.empty() ? 0 : moves.back();
                points.erase(std::next(point), points.end());
            }
            ExpectSame(list, moves);
        }

        RepeatedToolList grown;
        for (const auto& [time, point] : points)
        {
            const auto& [then, earlier] = point;
            // A discard or restore may have changed what an earlier copy held; such copies are no
            // beginning of the list and can't be steps of growth.
            if (!list.HasGrownFrom(earlier))
                continue;
            ASSERT_TRUE(std::ranges::equal(then, std::span(moves).first(then.size())));
            // The limit is a number of tools, not of items, so growth may have to stop within a
            // repeated item.
            grown.GrowTo(list.GetItems(), then.size());
            ExpectSame(grown, then);
            grown.CreateRestorePoint(time);
        }
        grown.GrowTo(list.GetItems(), RepeatedToolList::kAll);
        EXPECT_TRUE(std::ranges::equal(grown.GetItems(), list.GetItems()));
    }
}

TEST(RepeatedToolList, HasOneItemForEqualDistances)
{
    for (const std::uint64_t step : {0, 1, 10})
    {
        RepeatedToolList list;
        // A step of 0 puts 2000 tools at one move, which must be as compact as distances of 1 or
        // 10.
        for (std::uint64_t i = 0; i < 1000; ++i)
            list.Add({0, 2, i * step});
        EXPECT_EQ(list.GetItems().size(), 1);
        EXPECT_EQ(list.CountTools(), 2000);
    }
}
} // namespace Verifier
