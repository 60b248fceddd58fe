/*
 * Checks containers that remember from which move on a value holds. ChangeMap shows how entries
 * are replaced and merged, the parameter list adds defaults and discards, and the tool behavior
 * map adds errors for undefined tools and restore points. Values are told apart by a single number
 * or letter.
 */
#include "qdVerifierCore/src/state/qdvTimeTrackedParameterList.h"
#include "qdVerifierCore/src/tooltraces/qdvTimeTrackedToolBehaviorMap.h"
#include "tests/GetError.h"

#include <gtest/gtest.h>

#include <limits>

namespace Verifier
{
namespace
{
// The largest index, so a lookup with it finds the latest value.
constexpr std::uint64_t kNow = std::numeric_limits<std::uint64_t>::max();

using Changes = ChangeMap<char>::Changes;

qdvTimeTrackedParameters WithTolerance(float tolerance)
{
    qdvTimeTrackedParameters parameters;
    parameters.cuttingTolerance = tolerance;
    return parameters;
}

VerifierUtil::qdvToolBehavior WithValue(std::uint32_t value)
{
    VerifierUtil::qdvToolBehavior behavior;
    behavior.BehaviorValue = value;
    return behavior;
}
} // namespace

TEST(ChangeMap, KeepsOneEntryForEachRealChange)
{
    // Starting from a at 5 and b at 8, a new value drops what began at its move or later and joins
    // an equal value before it. So a at 8 leaves just a from 5, and d at 6 removes b. Setting what
    // already holds changes nothing and returns false.
    const struct
    {
        std::uint64_t moveIndex;
        char value;
        bool isChange;
        Changes result;
    } cases[] = {
        {8, 'b', false, {{5, 'a'}, {8, 'b'}}},
        {9, 'b', false, {{5, 'a'}, {8, 'b'}}},
        {9, 'c', true, {{5, 'a'}, {8, 'b'}, {9, 'c'}}},
        {8, 'c', true, {{5, 'a'}, {8, 'c'}}},
        {8, 'a', true, {{5, 'a'}}},
        {6, 'd', true, {{5, 'a'}, {6, 'd'}}},
        {6, 'b', true, {{5, 'a'}, {6, 'b'}}},
        {3, 'a', true, {{3, 'a'}}},
    };
    for (const auto& [moveIndex, value, isChange, result] : cases)
    {
        SCOPED_TRACE(testing::Message() << value << " from move " << moveIndex << " on");
        ChangeMap<char> map("");
        EXPECT_TRUE(map.SetValue(0, 5, 'a'));
        EXPECT_TRUE(map.SetValue(0, 8, 'b'));
        EXPECT_EQ(map.SetValue(0, moveIndex, value), isChange);
        EXPECT_EQ(map.GetAll().front(), result);
    }
}

TEST(qdvTimeTrackedParameterList, FindsWhatHeldForAMove)
{
    qdvTimeTrackedParameterList list;
    EXPECT_EQ(list.GetParametersAt(0), qdvTimeTrackedParameters());
    EXPECT_EQ(list.GetParametersAt(kNow), qdvTimeTrackedParameters());
    // Setting the defaults on an empty list is no change, as they hold already.
    EXPECT_FALSE(list.SetParameters(3, {}));

    EXPECT_TRUE(list.SetParameters(5, WithTolerance(1)));
    EXPECT_TRUE(list.SetParameters(9, WithTolerance(2)));
    // A change counts from its own move on: move 4 still has the default 0, move 5 has 1.
    const std::pair<std::uint64_t, float> expected[] = {{0, 0}, {4, 0}, {5, 1}, {8, 1}, {9, 2}, {100, 2}, {kNow, 2}};
    for (const auto& [moveIndex, tolerance] : expected)
        EXPECT_EQ(list.GetParametersAt(moveIndex).cuttingTolerance, tolerance) << moveIndex;

    list.DiscardFrom(9);
    EXPECT_EQ(list.GetParametersAt(8).cuttingTolerance, 1);
    // The latest value is kept and drawn back: 2, set at move 9, now holds from move 7 on, while
    // move 6 keeps 1.
    list.DiscardFrom(7);
    EXPECT_EQ(list.GetParametersAt(6).cuttingTolerance, 1);
    EXPECT_EQ(list.GetParametersAt(7).cuttingTolerance, 2);
}

TEST(qdvTimeTrackedToolBehaviorMap, KnowsNoBehaviorBeforeTheFirst)
{
    qdvTimeTrackedToolBehaviorMap map;
    // Neither an earlier move of the same tool nor another tool gets a default; both lookups
    // throw.
    map.SetValue(1, 4, WithValue(7));
    EXPECT_EQ(map.Get(1, 4), WithValue(7));
    EXPECT_EQ(map.GetLast(1), WithValue(7));
    EXPECT_EQ(GetError([&] { map.GetLast(0); }),
        "Verifier::qdvTimeTrackedToolBehaviorMap::GetLast: Tool behavior is not defined yet.");
    EXPECT_EQ(GetError([&] { map.Get(1, 3); }),
        "Verifier::qdvTimeTrackedToolBehaviorMap::Get: Tool behavior is not defined yet.");
}

TEST(qdvTimeTrackedToolBehaviorMap, TakesToolsBackThatCameLater)
{
    qdvTimeTrackedToolBehaviorMap map;
    map.SetValue(0, 0, WithValue(1));
    map.CreateRestorePoint(0);
    map.SetValue(1, 2, WithValue(2));
    EXPECT_TRUE(map.HasChangesSinceRestorePoint());
    map.CreateRestorePoint(1);

    map.Restore(0);
    EXPECT_EQ(map.GetLast(0), WithValue(1));
    EXPECT_THROW(map.GetLast(1), misc::qdException);
    // Going back to point 0 doesn't delete point 1, so its later state can be brought back.
    map.Restore(1);
    EXPECT_EQ(map.GetLast(1), WithValue(2));

    map.Restore(0);
    // Takes the place of the earlier point 1 with a state that lacks tool 1. Restoring it
    // therefore drops the value 3 and doesn't bring back the value 2.
    map.CreateRestorePoint(1);
    map.SetValue(1, 3, WithValue(3));
    map.Restore(1);
    EXPECT_THROW(map.GetLast(1), misc::qdException);
}
} // namespace Verifier
