#include "tools/profiles/qdRevolvedProfileValidation.h"

#include "foundation/qdException.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dPoint.h"
#include "tests/tools/profiles/ProfileTesting.h"
#include "tools/profiles/qdProfileElements.h"

namespace
{
using namespace qdRevolvedProfileValidation;

TEST(IsNormalized, AsksForEveryRule)
{
    const struct
    {
        const char* name;
        Points points;
        bool isNormalized;
    } cases[] = {
        {"empty", {}, true},
        {"from axis to axis", {{0, 0}, {5, 0}, {5, 10}, {0, 10}}, true},
        {"ring", {{2, 0}, {5, 0}, {5, 10}, {2, 10}, {2, 0}}, true},
        {"ring from another corner", {{5, 0}, {5, 10}, {2, 10}, {2, 0}, {5, 0}}, false},
        {"clockwise", {{0, 10}, {5, 10}, {5, 0}, {0, 0}}, false},
        {"off the axis", {{1, 0}, {5, 0}, {5, 10}, {0, 10}}, false},
        {"left of the axis", {{0, 0}, {5, 0}, {5, 10}, {-1, 5}, {0, 10}}, false},
        {"collinear lines", {{0, 0}, {2, 0}, {5, 0}, {5, 10}, {0, 10}}, false},
        {"short line", {{0, 0}, {5, 0}, {5 + 3e-6, 3e-6}, {5, 10}, {0, 10}}, false},
        {"crossing itself", {{0, 0}, {5, 8}, {5, 2}, {0, 10}}, false},
        {"along the axis", {{0, 0}, {5, 0}, {5, 10}, {0, 10}, {0, 0}}, false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(IsNormalized(MakeProfile(c.points), kTolerance), c.isNormalized) << c.name;
}

TEST(IsClockwise, JudgesSingleLinesByTheirDirection)
{
    const struct
    {
        Points points;
        bool isClockwise;
        bool isCounterClockwise;
    } cases[] = {
        {{}, false, false},
        {{{5, 0}, {5, 10}}, true, false},
        {{{0, 0}, {5, 10}}, false, true},
        {{{5, 10}, {0, 0}}, false, true},
        {{{0, 10}, {5, 0}}, true, false},
        {{{0, 0}, {5, 0}, {5, 10}, {0, 10}}, false, true},
    };
    for (const auto& c : cases)
    {
        EXPECT_EQ(IsClockwise(MakeProfile(c.points)), c.isClockwise) << testing::PrintToString(c.points);
        EXPECT_EQ(IsCounterClockwise(MakeProfile(c.points)), c.isCounterClockwise) << testing::PrintToString(c.points);
    }
}

TEST(IsSelfIntersecting, OverlooksSpikesAndProfilesWithoutArea)
{
    EXPECT_FALSE(IsSelfIntersecting(MakeProfile({{0, 0}, {0, 10}, {0, 3}})));
    EXPECT_FALSE(IsSelfIntersecting(MakeProfile({{0, 0}, {5, 0}, {5, 5}, {9, 5}, {5, 5}, {5, 10}, {0, 10}})));
    EXPECT_TRUE(IsSelfIntersecting(MakeProfile({{0, 0}, {5, 8}, {5, 2}, {0, 10}})));
}

TEST(ContainsNestedGeometry, LooksIntoNestedContours)
{
    Contour inner;
    inner.AddGeometry(misc::MakeAutoPointer<qd2dArc<double>>(qdTPoint2d<double>{0, 0}, 1, 0, 90));
    inner.AddGeometry(misc::MakeAutoPointer<qd2dPoint<double>>(qdTPoint2d<double>{0, 1}));
    Contour outer = MakeProfile({{3, 0}, {1, 0}});
    EXPECT_FALSE(ContainsArc(outer) || ContainsPoint(outer) || ContainsNestedGeometry(outer));
    EXPECT_FALSE(HasDegeneratedSegments(outer, kTolerance));
    outer.AddGeometry(misc::MakeAutoPointer<Contour>(inner));
    EXPECT_TRUE(ContainsArc(outer) && ContainsPoint(outer) && ContainsNestedGeometry(outer));
    EXPECT_TRUE(HasDegeneratedSegments(outer, 0));
}

TEST(GetFanArea, AddsUpWhateverTheDirection)
{
    EXPECT_EQ(GetFanArea(qd2dPolyLine<double>({{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}})), 1);
    EXPECT_EQ(GetFanArea(qd2dPolyLine<double>({{0, 0}, {1, 0}, {1, 1}, {1, 0}, {0, 0}})), 1);
    EXPECT_THROW(GetFanArea(qd2dPolyLine<double>({{0, 0}, {1, 0}, {1, 1}})), misc::qdException);
}
} // namespace
