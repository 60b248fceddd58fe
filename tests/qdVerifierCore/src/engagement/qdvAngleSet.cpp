/*
 * Adds angles to a set as middle and width and checks the ranges that come out: ascending, joined
 * where they overlap, and kept between 0 and a full turn.
 */
#include "qdVerifierCore/src/engagement/qdvAngleSet.h"

#include <gtest/gtest.h>

namespace
{
using Verifier::qdvAngleSet;

constexpr float kFullTurn = qdvAngleSet::kFullTurn;

TEST(qdvAngleSet, GoesRoundTheAxis)
{
    // A range across 0 is split: middle 0 and width 1 give -0.5 to 0.5, hence a piece at each end
    // of the turn. In "joined", 2.25 to 3.75 bridges the gap between 1.5 to 2.5 and 3.5 to 4.5.
    const struct
    {
        const char* name;
        std::vector<std::pair<float, float>> added; ///< middle and width
        std::vector<std::pair<float, float>> ranges;
    } cases[] = {
        {"nothing", {}, {}},
        {"across 0", {{0, 1}}, {{0, 0.5f}, {kFullTurn - 0.5f, kFullTurn}}},
        {"below 0", {{-1, 1}}, {{kFullTurn - 1.5f, kFullTurn - 0.5f}}},
        {"after some turns", {{3 * kFullTurn + 2, 1}}, {{1.5f, 2.5f}}},
        {"joined", {{2, 1}, {4, 1}, {3, 1.5f}}, {{1.5f, 4.5f}}},
        {"all at once", {{2, 100}}, {{0, kFullTurn}}},
        {"all in parts", {{0, 4}, {3, 4}}, {{0, kFullTurn}}},
    };
    for (const auto& c : cases)
    {
        qdvAngleSet angles;
        for (const auto& [middle, width] : c.added)
            angles.Add(middle, width);
        const auto& ranges = angles.GetRanges();
        // Ends the test on a mismatch, since the loop below uses one index for both lists.
        ASSERT_EQ(ranges.size(), c.ranges.size()) << c.name;
        float total = 0;
        for (std::size_t i = 0; i < ranges.size(); ++i)
        {
            EXPECT_NEAR(ranges[i].lower, c.ranges[i].first, 1e-5) << c.name;
            EXPECT_NEAR(ranges[i].upper, c.ranges[i].second, 1e-5) << c.name;
            total += static_cast<float>(ranges[i].upper - ranges[i].lower);
        }
        EXPECT_NEAR(angles.GetShare(), total / kFullTurn, 1e-6) << c.name;
    }
}
} // namespace
