/*
 * Plays random sequences of changes, restore points, restores and removals on qdvRestorableList
 * and ChangeMap, and compares the contents after each step with CopiedStates, a plain model that
 * keeps full copies. Both sides get the same times, so the model has to follow the same rule on
 * which restore points still exist. A last test pins down which times are refused and with what
 * text.
 */
#include "qdVerifierCore/src/history/qdvRestorableList.h"

#include "qdVerifierCore/src/history/ChangeMap.h"
#include "tests/GetError.h"

#include <gtest/gtest.h>

#include <map>
#include <random>

namespace Verifier
{
namespace
{
using Items = std::vector<int>;

struct List : qdvRestorableList<int>
{
    using qdvRestorableList::Append;
    using qdvRestorableList::qdvRestorableList;
    using qdvRestorableList::Truncate;
};

Items GetItems(const List& list)
{
    return {list.GetItems().begin(), list.GetItems().end()};
}

/// The same, kept as a whole copy for every restore point.
template <class Items>
struct CopiedStates
{
    // Restoring leaves later states in place, so one can still go forward again until a new point
    // ends them. With points 3 and 5, Restore(3) keeps 5, and Create(4) then drops it.
    void Create(std::int64_t time)
    {
        EndLater();
        states[time] = items;
        lastTime = time;
    }
    void Restore(std::int64_t time)
    {
        items = states.at(time);
        lastTime = time;
    }
    // Later states end here too. lastTime stays as it is while other states remain, and goes back
    // to -1 with the last one gone, which allows time 0 again.
    void Remove(std::int64_t time)
    {
        EndLater();
        states.erase(time);
        if (states.empty())
            lastTime = -1;
    }
    void EndLater() { states.erase(states.upper_bound(lastTime), states.end()); }

    Items items;
    std::map<std::int64_t, Items> states;
    std::int64_t lastTime = -1;
};
} // namespace

TEST(qdvRestorableList, RestoresEveryStateInAnyOrder)
{
    for (unsigned seed = 0; seed < 300; ++seed)
    {
        SCOPED_TRACE(seed);
        // minstd_rand turns a seed of 0 into 1, so without the + 1 the first two rounds would be
        // the same.
        std::minstd_rand random(seed + 1);
        const auto below = [&](int end) { return static_cast<int>(random() % end); };
        List list("list");
        CopiedStates<Items> copies;
        for (int step = 0; step < 200; ++step)
        {
            const auto anyTime = [&] { return std::next(copies.states.begin(), below(copies.states.size()))->first; };
            const int action = below(10);
            if (action < 4)
            {
                list.Append(step);
                copies.items.push_back(step);
            }
            else if (action < 6)
            {
                const std::size_t count = below(copies.items.size() + 1);
                list.Truncate(count);
                copies.items.resize(count);
            }
            else if (action < 8)
            {
                // Steps of 1 or 2 leave gaps between the times, yet each is later than lastTime,
                // as a new point must be.
                const std::int64_t time = copies.lastTime + 1 + below(2);
                list.CreateRestorePoint(time);
                copies.Create(time);
                EXPECT_FALSE(list.HasChangesSinceRestorePoint());
            }
            else if (!copies.states.empty())
            {
                const std::int64_t time = anyTime();
                if (action == 8)
                {
                    list.Restore(time);
                    copies.Restore(time);
                    EXPECT_FALSE(list.HasChangesSinceRestorePoint());
                }
                else
                {
                    list.RemoveRestorePoint(time);
                    copies.Remove(time);
                }
            }
            ASSERT_EQ(GetItems(list), copies.items);

            // Finds the newest state at or before lastTime, from which changes count. The check
            // goes one way only: the list may report changes when an append and a truncation
            // cancel out, but must not miss a real difference.
            const auto current = copies.states.upper_bound(copies.lastTime);
            const bool hasChanges = current != copies.states.begin() && std::prev(current)->second != copies.items;
            ASSERT_TRUE(list.HasChangesSinceRestorePoint() || !hasChanges);
        }
    }
}

TEST(ChangeMap, RestoresEveryStateInAnyOrder)
{
    for (unsigned seed = 0; seed < 300; ++seed)
    {
        SCOPED_TRACE(seed);
        std::minstd_rand random(seed + 1);
        const auto below = [&](int end) { return static_cast<int>(random() % end); };
        constexpr int kThings = 4;
        ChangeMap<int> map("map");
        CopiedStates<std::vector<ChangeMap<int>::Changes>> copies;
        const auto getAll = [&]
        {
            auto all = map.GetAll();
            all.resize(kThings);
            return all;
        };
        copies.items = getAll();
        std::uint64_t move = 0;
        for (int step = 0; step < 200; ++step)
        {
            // The expected items are read back from the map, so this tests restoring and not
            // SetValue itself. Moves advance by 0 or 1 and go back by up to 3, where std::min
            // keeps the unsigned number from wrapping below 0.
            const int action = below(10);
            if (action < 5)
                map.SetValue(below(kThings), move += below(2), below(3));
            else if (action == 5)
                map.DiscardFrom(move -= std::min<std::uint64_t>(move, below(4)));
            if (action < 6)
                copies.items = getAll();
            else if (action < 8)
            {
                // The map goes first, because Create moves lastTime on.
                map.CreateRestorePoint(copies.lastTime + 1);
                copies.Create(copies.lastTime + 1);
                EXPECT_FALSE(map.HasChangesSinceRestorePoint());
            }
            else if (!copies.states.empty())
            {
                const std::int64_t time = std::next(copies.states.begin(), below(copies.states.size()))->first;
                if (action == 8)
                {
                    map.Restore(time);
                    copies.Restore(time);
                    // A restored state can hold moves beyond the current one, for instance if it
                    // was saved before a DiscardFrom. Raising move keeps the next SetValue from
                    // going back behind them.
                    for (const auto& changes : copies.items)
                        move = std::max(move, changes.empty() ? 0 : changes.back().first);
                }
                else
                {
                    map.RemoveRestorePoint(time);
                    copies.Remove(time);
                }
            }
            ASSERT_EQ(getAll(), copies.items);
            for (const auto& changes : copies.items)
                ASSERT_TRUE(changes.empty() || changes.back().first <= move);
        }
    }
}

TEST(qdvRestorableList, RefusesTimesWithoutChange)
{
    List list("A::List");
    EXPECT_EQ(GetError([&] { list.Restore(0); }), "A::List::Restore: There are no restore-points were created.");
    // Removing a point that doesn't exist passes in silence, unlike restoring it.
    list.RemoveRestorePoint(0);
    EXPECT_FALSE(list.HasChangesSinceRestorePoint());

    list.CreateRestorePoint(5);
    list.Append(1);
    EXPECT_EQ(GetError([&] { list.CreateRestorePoint(5); }),
        "A::List::CreateRestorePoint: Invalid time specified for the new restore-point.");
    EXPECT_EQ(GetError([&] { list.Restore(4); }),
        "A::List::Restore: No restore-point for the specified time has been found.");
    EXPECT_EQ(GetItems(list), Items{1});
    list.Restore(5);
    EXPECT_EQ(GetItems(list), Items{});

    // With its only point gone the list takes time 0, although 5 was used before.
    list.RemoveRestorePoint(5);
    list.CreateRestorePoint(0);
}
} // namespace Verifier
