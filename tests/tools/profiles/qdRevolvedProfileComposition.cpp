#include "tools/profiles/qdRevolvedProfileComposition.h"

#include "tests/tools/profiles/ProfileTesting.h"

namespace
{
using namespace qdRevolvedProfileComposition;

const Points kShaft{{0, 0}, {5, 0}, {5, 10}, {0, 10}};

TEST(AddProfile, OutlinesTheUnion)
{
    const struct
    {
        const char* name;
        Points first, second;
        Points outline;
    } cases[] = {
        {"above", kShaft, {{0, 12}, {3, 12}, {3, 20}, {0, 20}},
            {{0, 0}, {5, 0}, {5, 10}, {0, 10}, {0, 12}, {3, 12}, {3, 20}, {0, 20}}},
        {"below", {{0, 12}, {3, 12}, {3, 20}, {0, 20}}, kShaft,
            {{0, 0}, {5, 0}, {5, 10}, {0, 10}, {0, 12}, {3, 12}, {3, 20}, {0, 20}}},
        {"standing on it", kShaft, {{0, 10}, {3, 10}, {3, 20}, {0, 20}},
            {{0, 0}, {5, 0}, {5, 10}, {3, 10}, {3, 20}, {0, 20}}},
        {"overlapping", kShaft, {{0, 5}, {8, 5}, {8, 20}, {0, 20}}, {{0, 0}, {5, 0}, {5, 5}, {8, 5}, {8, 20}, {0, 20}}},
        {"within it", kShaft, {{0, 5}, {3, 5}, {3, 8}, {0, 8}}, kShaft},
        {"a ring round it", kShaft, {{4, 2}, {7, 2}, {7, 4}, {4, 4}, {4, 2}},
            {{0, 0}, {5, 0}, {5, 2}, {7, 2}, {7, 4}, {5, 4}, {5, 10}, {0, 10}}},
        {"a ring standing on it", kShaft, {{3, 10}, {5, 10}, {5, 12}, {3, 12}, {3, 10}},
            {{0, 0}, {5, 0}, {5, 12}, {3, 12}, {3, 10}, {0, 10}}},
        {"a ring on a ring", {{2, 0}, {4, 0}, {4, 1}, {2, 1}, {2, 0}}, {{2, 1}, {3, 1}, {3, 2}, {2, 2}, {2, 1}},
            {{2, 0}, {4, 0}, {4, 1}, {3, 1}, {3, 2}, {2, 2}, {2, 0}}},
    };
    for (const auto& c : cases)
    {
        Contour composite;
        EXPECT_TRUE(AddProfile(composite, MakeProfile(c.first), kTolerance));
        EXPECT_TRUE(AddProfile(composite, MakeProfile(c.second), kTolerance)) << c.name;
        ExpectPoints(composite, c.outline, c.name);
    }
}
} // namespace
