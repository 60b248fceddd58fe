/*
 * Checks the predicates that judge the outline of a revolved part: its winding, nested or
 * point-like geometry, and how it lies against the axis at x = 0. Contours are built from point
 * lists or put together by hand, and each predicate's answer is compared with a fixed expectation.
 */
#include "tools/profiles/qdRevolvedProfileValidation.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dPoint.h"
#include "tests/tools/profiles/ProfileTesting.h"

namespace
{
using namespace qdRevolvedProfileValidation;

// Two points enclose no area, so single lines follow a convention: straight up at x = 5 counts as
// clockwise, rising away from the axis does not, and falling away from it does. With four points
// the winding decides, so (0,0), (5,0), (5,10), (0,10) is counterclockwise.
TEST(IsClockwise, JudgesSingleLinesByTheirDirection)
{
    const struct
    {
        Points points;
        bool isClockwise;
    } cases[] = {
        {{}, false},
        {{{5, 0}, {5, 10}}, true},
        {{{0, 0}, {5, 10}}, false},
        {{{0, 10}, {5, 0}}, true},
        {{{0, 0}, {5, 0}, {5, 10}, {0, 10}}, false},
        {{{0, 10}, {5, 10}, {5, 0}, {0, 0}}, true},
    };
    for (const auto& c : cases)
        EXPECT_EQ(IsClockwise(MakeProfile(c.points)), c.isClockwise) << testing::PrintToString(c.points);
}

TEST(ContainsNestedGeometry, LooksIntoNestedContours)
{
    Contour inner;
    inner.AddGeometry(misc::MakeAutoPointer<qd2dArc<double>>(qdTPoint2d<double>{0, 0}, 1, 0, 90));
    inner.AddGeometry(misc::MakeAutoPointer<qd2dPoint<double>>(qdTPoint2d<double>{0, 1}));
    Contour outer = MakeProfile({{3, 0}, {1, 0}});
    EXPECT_FALSE(ContainsPoint(outer) || ContainsNestedGeometry(outer) || HasDegeneratedSegments(outer, kTolerance));
    outer.AddGeometry(misc::MakeAutoPointer<Contour>(inner));
    // The point sits one level down and must still be found. It counts as degenerate even at a
    // tolerance of 0.
    EXPECT_TRUE(ContainsPoint(outer) && ContainsNestedGeometry(outer) && HasDegeneratedSegments(outer, 0));
}

TEST(HasLineOnAxis, TellsWhereProfilesLie)
{
    const struct
    {
        const char* name;
        Points points;
        // isWhole is false for the last row alone: its end lies 5e-6 above its start, too short a
        // gap, while the exactly closed first row passes.
        bool hasLineOnAxis, hasNegativeX, isDescending, isWhole;
    } cases[] = {
        {"along the axis", {{0, 0}, {5, 0}, {5, 10}, {0, 10}, {0, 0}}, true, false, false, true},
        {"falling", {{5, 10}, {5, 0}, {0, 0}}, false, false, true, true},
        {"across the axis", {{-1, 10}, {5, 0}}, false, true, false, true},
        {"nearly closed", {{1, 0}, {5, 0}, {5, 10}, {1, 5e-6}}, false, false, false, false},
    };
    for (const auto& c : cases)
    {
        const Contour profile = MakeProfile(c.points);
        EXPECT_EQ(HasLineOnAxis(profile, kTolerance), c.hasLineOnAxis) << c.name;
        EXPECT_EQ(HasNegativeX(profile, kTolerance), c.hasNegativeX) << c.name;
        EXPECT_EQ(IsDescendingInPositiveX(profile), c.isDescending) << c.name;
        EXPECT_EQ(IsNotDegenerated(profile, kTolerance), c.isWhole) << c.name;
    }
}
} // namespace
