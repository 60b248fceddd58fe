/*
 * Checks the two steps that tidy a profile: removing needless corners and choosing the element at
 * which a closed one starts. Both change the contour they are given.
 */
#include "tools/profiles/qdRevolvedProfileCleaning.h"

#include "tests/tools/profiles/ProfileTesting.h"
#include "tools/profiles/qdRevolvedProfileValidation.h"

namespace
{
using namespace qdRevolvedProfileNormalization;

TEST(CleanUpProfile, LeavesOnlyRealCorners)
{
    // The line of 5e-6 is below the tolerance of 1e-5 and vanishes, after which its neighbours
    // merge. In "spike on a line" the detour to (4, 3) goes first, and only then do the two halves
    // become one line from 0 to 9.
    const struct
    {
        const char* name;
        Points given, cleaned;
        bool removesSpikes;
    } cases[] = {
        {"collinear", {{0, 0}, {1, 0}, {2, 0}}, {{0, 0}, {2, 0}}, false},
        {"short line between", {{0, 0}, {1, 0}, {1 + 5e-6, 0}, {2, 0}, {2, 3}}, {{0, 0}, {2, 0}, {2, 3}}, false},
        {"spike", {{0, 0}, {5, 0}, {2, 0}, {2, 3}}, {{0, 0}, {5, 0}, {2, 0}, {2, 3}}, false},
        {"no spike", {{0, 0}, {5, 0}, {2, 0}, {2, 3}}, {{0, 0}, {2, 0}, {2, 3}}, true},
        {"spike on a line", {{0, 0}, {0, 3}, {4, 3}, {0, 3}, {0, 9}}, {{0, 0}, {0, 9}}, true},
        {"empty", {}, {}, true},
    };
    for (const auto& c : cases)
    {
        Contour profile = MakeProfile(c.given);
        CleanUpProfile(profile, kTolerance, c.removesSpikes);
        ExpectPoints(profile, c.cleaned, c.name);
        EXPECT_FALSE(qdRevolvedProfileValidation::HasDegeneratedSegments(profile, kTolerance)) << c.name;
    }
}

TEST(RotateToStartElement, FindsTheCornerNearestToTheAxis)
{
    Contour square = MakeProfile({{1, 1}, {0, 1}, {0, 0}, {1, 0}, {1, 1}});
    // Two corners lie on the axis. This call picks the lower one and the next call the upper one.
    EXPECT_TRUE(RotateToStartElement(square, kTolerance));
    EXPECT_EQ(square.GetStartPoint(), (qdTPoint2d<double>{0, 0}));
    EXPECT_TRUE(RotateToUpperStartElement(square, kTolerance));
    EXPECT_EQ(square.GetStartPoint(), (qdTPoint2d<double>{0, 1}));

    Contour open = MakeProfile({{1, 1}, {0, 0}, {1, 0}});
    // An open profile has fixed ends, so it is refused and left unchanged.
    EXPECT_FALSE(RotateToStartElement(open, kTolerance));
    EXPECT_EQ(open.GetStartPoint(), (qdTPoint2d<double>{1, 1}));
}
} // namespace
