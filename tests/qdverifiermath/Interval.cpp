/*
 * Checks how cutting a range out of a sorted list of intervals trims, splits or drops them in
 * place.
 */
#include "qdverifiermath/Interval.h"

#include <gtest/gtest.h>

namespace
{
using Verifier::Interval;

TEST(Interval, LosesRanges)
{
    const std::vector<Interval> all{{0, 2}, {4, 6}, {8, 10}};
    // Ranges that only touch ends, are empty or run backwards change nothing. {4, 6} removes its
    // interval whole, with no zero-length rest.
    const struct
    {
        Interval range;
        std::vector<Interval> left;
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
        std::vector<Interval> intervals = all;
        RemoveRangeFromIntervals(intervals, range.start, range.end);
        EXPECT_EQ(intervals, left) << range.start << " to " << range.end;
    }
}
} // namespace
