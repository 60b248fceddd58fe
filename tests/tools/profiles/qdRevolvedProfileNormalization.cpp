#include "tools/profiles/qdRevolvedProfileNormalization.h"

#include "tests/tools/profiles/ProfileTesting.h"

namespace
{
TEST(ToNormedProfile, RunsFromTheAxisUpToTheAxisOrRound)
{
    const Points kBlock{{0, 0}, {5, 0}, {5, 10}, {0, 10}};
    const struct
    {
        const char* name;
        Points given, normed;
    } cases[] = {
        {"empty", {}, {}},
        {"closed along the axis", {{0, 0}, {5, 0}, {5, 10}, {0, 10}, {0, 0}}, kBlock},
        {"clockwise", {{0, 10}, {5, 10}, {5, 0}, {0, 0}}, kBlock},
        {"not up to the axis", {{3, 0}, {5, 0}, {5, 10}, {3, 10}}, kBlock},
        {"one line", {{5, 0}, {5, 10}}, kBlock},
        {"one falling line", {{5, 10}, {5, 0}}, kBlock},
        {"nearly at the axis", {{4e-6, 0}, {5, 4e-6}, {5, 10}, {-4e-6, 10}}, {{0, 0}, {5, 4e-6}, {5, 10}, {0, 10}}},
        {"ends at one height", {{3, 0}, {5, 0}, {5, 10}, {2, 10}, {2, 0}},
            {{2, 0}, {3, 0}, {5, 0}, {5, 10}, {2, 10}, {2, 0}}},
        {"across the axis", {{-2, 0}, {5, 0}, {5, 10}, {-2, 10}, {-2, 0}}, kBlock},
        {"a ring", {{3, 10}, {5, 10}, {5, 0}, {3, 0}, {3, 10}}, {{3, 0}, {5, 0}, {5, 10}, {3, 10}, {3, 0}}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(
            GetPoints(qdRevolvedProfileNormalization::ToNormedProfile(MakeProfile(c.given), kTolerance)), c.normed)
            << c.name;
}
} // namespace
