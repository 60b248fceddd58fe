/*
 * Checks how profiles are gathered into a composite and how two that overlap become one outline.
 */
#include "tools/profiles/qdRevolvedProfileComposition.h"

#include "tests/tools/profiles/ProfileTesting.h"

namespace
{
using namespace qdRevolvedProfileComposition;

TEST(AddToCompositeProfile, TakesTheFirstProfileAsItIs)
{
    const Points kFalling{{5, 10}, {5, 0}};
    Contour composite;
    EXPECT_TRUE(AddToCompositeProfile(composite, MakeProfile(kFalling), kTolerance));
    EXPECT_TRUE(AddToCompositeProfile(composite, {}, kTolerance));
    // A lone profile keeps its direction, and adding an empty one changes nothing. Only the next
    // real profile makes the composite run upwards and reach the axis at both ends.
    EXPECT_EQ(GetPoints(composite), kFalling);
    EXPECT_TRUE(AddToCompositeProfile(composite, MakeProfile({{3, 10}, {3, 20}}), kTolerance));
    ExpectPoints(composite, {{0, 0}, {5, 0}, {5, 10}, {3, 10}, {3, 20}, {0, 20}}, "composite");
}

TEST(CombineOverlappingProfiles, OutlinesBoth)
{
    const Contour shaft = MakeProfile({{0, 0}, {5, 0}, {5, 10}, {0, 10}});
    Contour combined;
    EXPECT_TRUE(CombineOverlappingProfiles(shaft, MakeProfile({{8, 4}, {8, 20}}), combined, kTolerance));
    // The shaft's top at 10 lies inside the wider part, so the outline steps out at 4 and never
    // returns to it.
    ExpectPoints(combined, {{0, 0}, {5, 0}, {5, 4}, {8, 4}, {8, 20}, {0, 20}}, "both");
    EXPECT_EQ(shaft.GetElements().size(), 3);
}
} // namespace
