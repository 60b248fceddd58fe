#include "qdVerifierCore/src/deviation/GrowRegions.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

namespace
{
using namespace Verifier::ge;

/// Points of a kept list come in another order than those of a new one.
TEST(GrowRegions, FindsTheSameInAnyOrder)
{
    const std::vector<Cell> neighbors{{-1, 0, 0}, {1, 0, 0}};
    std::vector<DeviatingPoint> points{
        {{0, 0, 0}, -1, {0, 0, 0}, 1, 1}, {{0, 0, 0}, -1, {0, 0, 1}, 2, 2}, {{1, 0, 0}, -1, {1, 0, 0}, 2, 2}};
    const GrowthRules rules{neighbors, true, true, -1};
    const std::size_t count = GrowRegions(points, rules).size();
    std::ranges::reverse(points);
    EXPECT_EQ(GrowRegions(points, rules).size(), count);
}
} // namespace
