/*
 * Checks that a range cut from a list of float ranges leaves the right pieces, in order.
 */
#include "qdverifiermath/Range.h"

#include <gtest/gtest.h>

namespace
{
using Verifier::Range;

TEST(Range, LosesRanges)
{
    const std::vector<Range<float>> all{{0, 2}, {4, 6}, {8, 10}};
    // A cut inside one range makes the list longer: {4.5, 5} turns {4, 6} into {4, 4.5} and {5,
    // 6}.
    const struct
    {
        Range<float> range;
        std::vector<Range<float>> left;
    } cases[] = {
        {{2, 4}, all},
        {{5, 5}, all},
        {{6, 5}, all},
        {{4.5f, 5}, {{0, 2}, {4, 4.5f}, {5, 6}, {8, 10}}},
        {{1, 9}, {{0, 1}, {9, 10}}},
        {{3, 5}, {{0, 2}, {5, 6}, {8, 10}}},
        {{4, 6}, {{0, 2}, {8, 10}}},
        {{-1, 10}, {}},
        {{9, 20}, {{0, 2}, {4, 6}, {8, 9}}},
    };
    for (const auto& [range, left] : cases)
    {
        // The cut works in place, so the next case needs a fresh copy.
        std::vector<Range<float>> intervals = all;
        RemoveRangeFromIntervals(intervals, range.first, range.last);
        EXPECT_EQ(intervals, left) << range.first << " to " << range.last;
    }
}
} // namespace
