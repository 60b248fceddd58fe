#include "tools/profiles/qdRevolvedProfileCleaning.h"

#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/qd2dArc.h"
#include "tests/tools/profiles/ProfileTesting.h"
#include "tools/profiles/RestartClosedContourAt.h"
#include "tools/profiles/qdProfileElements.h"
#include "tools/profiles/qdRevolvedProfileNormalization.h"
#include "tools/profiles/qdRevolvedProfileSegments.h"

namespace
{
using namespace qdRevolvedProfileNormalization;
using Line = qd2dLine<double>;

TEST(LinesOverlap, NeedsOneLineWithinTheOther)
{
    EXPECT_TRUE(LinesOverlap(Line({0, 0}, {5, 0}), Line({5, 0}, {2, 0}), kTolerance));
    EXPECT_TRUE(LinesOverlap(Line({1, 0}, {2, 0}), Line({0, 0}, {3, 0}), kTolerance));
    EXPECT_FALSE(LinesOverlap(Line({0, 0}, {5, 0}), Line({6, 0}, {7, 0}), kTolerance));
    EXPECT_FALSE(LinesOverlap(Line({0, 0}, {5, 0}), Line({4, 0}, {6, 0}), kTolerance));
}

TEST(RemoveOverlappingLines, KeepsTheShapeUnlessForced)
{
    const struct
    {
        const char* name;
        Points given, careful, forced;
    } cases[] = {
        {"widest edge", {{0, 0}, {5, 0}, {2, 0}, {2, 3}}, {{0, 0}, {5, 0}, {2, 0}, {2, 3}}, {{0, 0}, {2, 0}, {2, 3}}},
        {"highest point", {{0, 0}, {0, 5}, {0, 2}, {3, 2}}, {{0, 0}, {0, 5}, {0, 2}, {3, 2}}, {{0, 0}, {0, 2}, {3, 2}}},
        {"within the shape", {{0, 0}, {5, 0}, {5, 2}, {3, 2}, {5, 2}, {5, 4}}, {{0, 0}, {5, 0}, {5, 2}, {5, 4}},
            {{0, 0}, {5, 0}, {5, 2}, {5, 4}}},
        {"one after the other", {{0, 0}, {5, 0}, {0, 0}, {0, 3}, {0, 1}}, {{0, 0}, {5, 0}, {0, 0}, {0, 3}, {0, 1}},
            {{0, 0}, {0, 1}}},
    };
    for (const auto& c : cases)
    {
        Contour careful = MakeProfile(c.given);
        RemoveOverlappingLines(careful, kTolerance);
        ExpectPoints(careful, c.careful, c.name);
        Contour forced = MakeProfile(c.given);
        RemoveOverlappingLines(forced, kTolerance, qdSpikes::RemoveAll);
        ExpectPoints(forced, c.forced, c.name);
    }
}

TEST(RotateToStart, FindsTheCornerNearestToTheAxis)
{
    Contour square = MakeProfile({{1, 1}, {0, 1}, {0, 0}, {1, 0}, {1, 1}});
    EXPECT_TRUE(RotateToLowerLeftStart(square, kTolerance));
    EXPECT_EQ(square.GetStartPoint(), (qdTPoint2d<double>{0, 0}));
    EXPECT_TRUE(RotateToUpperLeftStart(square, kTolerance));
    EXPECT_EQ(square.GetStartPoint(), (qdTPoint2d<double>{0, 1}));

    Contour open = MakeProfile({{1, 1}, {0, 0}, {1, 0}});
    EXPECT_FALSE(RotateToLowerLeftStart(open, kTolerance));
    EXPECT_EQ(open.GetStartPoint(), (qdTPoint2d<double>{1, 1}));
}

TEST(RepairProfile, TurnsElementsRound)
{
    Contour profile;
    profile.AddGeometry(MakeProfileLine({0, 0}, {1, 0}));
    profile.AddGeometry(MakeProfileLine({2, 0}, {1, 0}));
    profile.AddGeometry(MakeProfileLine({2, 0}, {2, 1}));
    EXPECT_TRUE(RepairProfile(profile, kTolerance));
    ExpectPoints(profile, {{0, 0}, {1, 0}, {2, 0}, {2, 1}}, "turned round");
}

TEST(MergeSegments, LeavesOnlyRealCorners)
{
    const struct
    {
        const char* name;
        Points given, merged;
    } cases[] = {
        {"collinear", {{0, 0}, {1, 0}, {2, 0}}, {{0, 0}, {2, 0}}},
        {"corner", {{0, 0}, {1, 0}, {2, 1}}, {{0, 0}, {1, 0}, {2, 1}}},
        {"short line between", {{0, 0}, {1, 0}, {1 + 5e-6, 0}, {2, 0}}, {{0, 0}, {2, 0}}},
        {"short line first", {{0, 0}, {0, 5e-6}, {2, 0}}, {{0, 5e-6}, {2, 0}}},
        {"closed", {{0, 0}, {1, 0}, {2, 0}, {2, 2}, {0, 0}}, {{0, 0}, {2, 0}, {2, 2}, {0, 0}}},
        {"empty", {}, {}},
    };
    for (const auto& c : cases)
        ExpectPoints(MergeSegments(MakeProfile(c.given), kTolerance), c.merged, c.name);
}

/// Each joint alone is nearly straight.
TEST(MergeSegments, DoesNotStraightenFineCurves)
{
    Points points;
    for (int i = 0; i <= 1000; ++i)
        points.push_back({10 * std::cos(i * 2e-5), 10 * std::sin(i * 2e-5)});
    const Contour merged = MergeSegments(MakeProfile(points), kTolerance);
    for (const auto& point : points)
        EXPECT_LE(qdMinSquaredDistance::Calculate<double>(point, merged), kTolerance * kTolerance);
}

TEST(MergeSegments, LeadsLinesToArcs)
{
    const auto arc = misc::MakeAutoPointer<qd2dArc<double>>(qdTPoint2d<double>{0, 0}, 1, 0, 90);
    Contour profile;
    profile.AddGeometry(MakeProfileLine({3, 0}, {1 + 5e-6, 0}));
    profile.AddGeometry(arc);
    profile.AddGeometry(MakeProfileLine({0, 1 + 5e-6}, {0, 3}));
    ExpectPoints(MergeSegments(profile, kTolerance), {{3, 0}, {1, 0}, {0, 1}, {0, 3}}, "small gaps");

    profile.GetElements().front() = MakeProfileLine({3, 0}, {2, 0});
    ExpectPoints(MergeSegments(profile, kTolerance), {{3, 0}, {2, 0}, {1, 0}, {0, 1}, {0, 3}}, "a wide gap");
}

TEST(RestartClosedContourAt, CutsTheElementThere)
{
    Contour square = MakeProfile({{0, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}});
    EXPECT_TRUE(RestartClosedContourAt(square, {2, 2}));
    ExpectPoints(square, {{2, 2}, {0, 2}, {0, 0}, {2, 0}, {2, 2}}, "at a joint");
    EXPECT_TRUE(RestartClosedContourAt(square, {1, 0}));
    ExpectPoints(square, {{1, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}, {1, 0}}, "on a line");

    Contour circle;
    circle.AddGeometry(misc::MakeAutoPointer<qd2dArc<double>>(qdTPoint2d<double>{5, 0}, 1, 0, 360));
    EXPECT_TRUE(RestartClosedContourAt(circle, {5, 1}));
    ExpectPoints(circle, {{5, 1}, {6, 0}, {5, 1}}, "on a circle");

    Contour open = MakeProfile({{0, 0}, {2, 0}});
    EXPECT_FALSE(RestartClosedContourAt(open, {1, 0}));
    EXPECT_EQ(open.GetElements().size(), 1);
}
} // namespace
