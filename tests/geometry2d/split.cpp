/*
 * Checks routines that take curves apart: by a line into a left and a right side, at a point of an
 * arc, at extreme points and at gaps. It also covers the related questions whether a profile comes
 * down again and whether a polygon is convex. Most tests run through a table of cases chosen
 * around the delicate spots, such as ends on the cut, full circles and corners where a contour
 * closes. Lengths and end points show that nothing is lost or moved.
 */
#include "geometry2d/split/qd2dContourContinuousSplitter.h"
#include "geometry2d/split/qd2dContourHoleFinder.h"
#include "geometry2d/split/qd2dContourSplit.h"
#include "geometry2d/split/qd2dConvexDecomposition.h"
#include "geometry2d/split/qd2dGeometryMonotoneSplitter.h"
#include "geometry2d/split/qd2dLineSplit.h"
#include "tests/geometry2d/GeometryTesting.h"

#include <cmath>
#include <numbers>

namespace
{
using namespace cadcam;
using intersect::ImpossibleSplitOption;
using std::numbers::pi;

// What a cut leaves on either side, seen along the direction of the cutting line. Turning the line
// round swaps the two.
struct Sides
{
    Contour left;
    Contour right;
};

Sides Split(const qd2dGeometry<double>& geometry, const Line& cut,
    ImpossibleSplitOption option = ImpossibleSplitOption::AddToSecond)
{
    Sides sides;
    // The splitter fills the two contours while it visits the geometry, so they must exist before
    // it and are complete only after the visit.
    intersect::qd2dContourSplit<double> splitter(sides.left, sides.right, cut, option);
    geometry.AcceptVisitor(splitter);
    return sides;
}

TEST(qd2dContourSplit, CutsAProfileAtAHeight)
{
    const Contour profile =
        MakeContour(Line({0, 0}, {3, 0}), Arc({3, 2}, {3, 0}, {5, 2}, false), Line({5, 2}, {5, 20}));
    // From the bottom of the arc to height 1 it is 60 degrees, as the centre lies 1 above the cut
    // and the radius is 2. The angle times the radius gives the length.
    const double arcBelowOne = 2 * std::acos(0.5);
    const struct
    {
        double height;
        double lengthBelow;
    } cases[] = {{8, 3 + pi + 6}, {1, 3 + arcBelowOne}, {2, 3 + pi}};
    for (const auto& [height, lengthBelow] : cases)
    {
        // The cut runs towards positive x, so whatever lies below it is on the right.
        const Sides sides = Split(profile, {{-1, height}, {6, height}});
        EXPECT_NEAR(sides.right.GetLength(), lengthBelow, 1e-12) << height;
        EXPECT_NEAR(sides.left.GetLength(), profile.GetLength() - lengthBelow, 1e-12) << height;
        EXPECT_TRUE(sides.left.IsValid(0)) << height;
        EXPECT_TRUE(sides.right.IsValid(0)) << height;
        // Both sides must share the very same cut point; a deviation by rounding would open a gap
        // between them.
        EXPECT_EQ(sides.left.GetStartPoint(), sides.right.GetEndPoint()) << height;
        EXPECT_DOUBLE_EQ(sides.left.GetStartPoint().y, height);
    }
}

TEST(qd2dContourSplit, PutsEachPieceOfAnArcOnItsSide)
{
    const Line xAxis({-2, 0}, {2, 0});
    const Line yAxis({0, -2}, {0, 2});
    const struct
    {
        const char* name;
        Arc arc;
        Line cut;
        // The expected lengths are given in degrees, and since the radius is 1, a factor of pi /
        // 180 turns them into lengths.
        double left;
        double right;
    } cases[] = {
        {"two crossings", Arc({0, 0}, 1, 0, 180), Line({-2, 0.5}, {2, 0.5}), 120, 60},
        {"clockwise", Arc({0, 0}, 1, 180, -180), Line({-2, 0.5}, {2, 0.5}), 120, 60},
        {"one crossing", Arc({0, 0}, 1, 60, 180), xAxis, 120, 60},
        {"both ends on the line", Arc({0, 0}, 1, 0, 180), xAxis, 180, 0},
        {"starts on the line and runs below", Arc({0, 0}, 1, 0, -270), xAxis, 90, 180},
        {"ends on the line", Arc({0, 0}, 1, 90, 270), xAxis, 90, 180},
        {"circle cut away from its start", Arc({0, 0}, 1, 0, 360), yAxis, 180, 180},
        {"circle cut at its start", Arc({0, 0}, 1, 0, 360), xAxis, 180, 180},
        {"touching", Arc({0, 0}, 1, 0, 180), Line({2, 1}, {-2, 1}), 180, 0},
        {"no crossing", Arc({0, 0}, 1, 0, 180), Line({-2, 3}, {2, 3}), 0, 180},
    };
    for (const auto& c : cases)
    {
        const Sides sides = Split(c.arc, c.cut);
        EXPECT_NEAR(sides.left.GetLength(), c.left * pi / 180, 1e-9) << c.name;
        EXPECT_NEAR(sides.right.GetLength(), c.right * pi / 180, 1e-9) << c.name;
    }
}

TEST(qd2dContourSplit, CutsLinesOnlyBetweenTheirEnds)
{
    const Line xAxis({-1, 0}, {1, 0});
    const Sides crossing = Split(Line({0, -1}, {0, 1}), xAxis);
    EXPECT_EQ(crossing.right.GetStartPoint(), (Point{0, -1}));
    EXPECT_EQ(crossing.right.GetEndPoint(), (Point{0, 0}));
    EXPECT_EQ(crossing.left.GetEndPoint(), (Point{0, 1}));

    // The corner only touches the cut, and the second line leaves it by no more than 1e-7. Neither
    // may leave a tiny piece on the right.
    const Sides touching = Split(PolyLine({{0, 1}, {0, 0}, {0.5, 1e-7}}), xAxis);
    EXPECT_EQ(touching.left.GetElements().size(), 2u);
    EXPECT_TRUE(touching.right.IsEmpty());
}

/// In single precision the crossing isn't quite where the line starts.
TEST(SplitLineByLine, KeepsALineThatStartsOnTheCutOnItsSide)
{
    constexpr float kHeight = 3.91579127f;
    qd2dContour<float> left;
    qd2dContour<float> right;
    const qd2dLine<float> rising({19.6946011f, kHeight}, {22, kHeight + 5});
    SplitLineByLine<float>(rising, {{18, kHeight}, {23, kHeight}}, left, right);
    // Only lengths are compared, so a sliver from rounding is tolerated on the right as long as
    // the line itself arrives on the left.
    EXPECT_NEAR(left.GetLength(), rising.GetLength(), 1e-5);
    EXPECT_NEAR(right.GetLength(), 0, 1e-5);
}

TEST(qd2dContourSplit, TreatsLinesAlongTheCutAsAsked)
{
    const struct
    {
        ImpossibleSplitOption option;
        std::size_t left;
        std::size_t right;
    } cases[] = {{ImpossibleSplitOption::AddToFirst, 1, 0}, {ImpossibleSplitOption::AddToSecond, 0, 1},
        {ImpossibleSplitOption::AddToBoth, 1, 1}, {ImpossibleSplitOption::Skip, 0, 0}};
    const Line cut({0, 0}, {1, 0});
    // The cut counts as an endless line, so a line in its direction beyond its ends is treated
    // just like one overlapping it.
    for (const Line& line : {Line({0.5, 0}, {2, 0}), Line({5, 0}, {6, 0})}) // overlapping and apart
        for (const auto& c : cases)
        {
            const Sides sides = Split(line, cut, c.option);
            EXPECT_EQ(sides.left.GetElements().size(), c.left);
            EXPECT_EQ(sides.right.GetElements().size(), c.right);
        }
    EXPECT_EQ(GetError([&] { Split(cut, cut, ImpossibleSplitOption::Throw); }), "Split geoemtry impossible");
    // A value-initialised option matches none of the known ones and must be reported rather than
    // fall through silently.
    EXPECT_EQ(GetError([&] { Split(cut, cut, ImpossibleSplitOption{}); }), "Unknown type of impossible split option");
    EXPECT_EQ(GetError([&] { Split(PointCurve({0, 0}), cut); }), "Unable to split a point");
}

TEST(SplitArcAtPoint, RefusesItsEnds)
{
    const Arc arc({0, 0}, 1, 0, 90);
    const auto [before, after] = SplitArcAtPoint(arc, arc.GetPointAtAngle(30));
    // The cut at 30 of 90 degrees leaves 30 before and 60 after the point.
    EXPECT_NEAR(before->GetLength() * 2, after->GetLength(), 1e-12);
    for (const auto& [curve, point] : {std::pair(arc, Point{1, 0}), std::pair(Arc({0, 0}, 1, 0, 360), Point{0, 1})})
        EXPECT_EQ(
            GetError([&] { SplitArcAtPoint(curve, point); }), "Inner point is equal with start point or end point.");
}

TEST(qd2dGeometryMonotoneSplitter, CutsArcsAtTheirExtremePoints)
{
    const struct
    {
        double start;
        double sweep;
        // Sweeps of the pieces when cut where y turns back, at 90 and 270 degrees, and below where
        // x does, at 0 and 180. An arc from 45 degrees over a full turn gives 45, 180 and 135 in
        // y. Clockwise arcs keep their negative sign, and an arc without sweep gives no piece.
        std::vector<double> inY;
        std::vector<double> inX;
    } cases[] = {
        {0, 360, {90, 180, 90}, {180, 180}},
        {45, 360, {45, 180, 135}, {135, 180, 45}},
        {90, 90, {90}, {90}},
        {100, -200, {-10, -180, -10}, {-100, -100}},
        {10, 0, {}, {}},
    };
    const auto getSweeps = [](const Contour& contour)
    {
        std::vector<double> sweeps;
        // Rounding to nine decimals lets the sweeps be compared exactly with the table. The cast
        // to a reference throws if a piece isn't an arc.
        for (const auto& element : contour.GetElements())
            sweeps.push_back(std::round(dynamic_cast<const Arc&>(*element).GetSweepAngle() * 1e9) / 1e9);
        return sweeps;
    };
    for (const auto& c : cases)
    {
        const Arc arc({1, 2}, 3, c.start, c.sweep);
        EXPECT_EQ(getSweeps(qd2dGeometryYMonotoneSplitter<double>::Split(arc)), c.inY) << c.start;
        EXPECT_EQ(getSweeps(qd2dGeometryXMonotoneSplitter<double>::Split(arc)), c.inX) << c.start;
    }
}

TEST(qd2dGeometryMonotoneSplitter, KeepsAClosedContourClosed)
{
    const Contour contour = MakeContour(Arc({0, 0}, 1, 33, 327), Line({1, 0}, Arc({0, 0}, 1, 33, 1).GetStartPoint()));
    Contour joined = contour;
    // The end of the arc is calculated from its angle and may miss (1, 0) by rounding. The line
    // takes over the calculated point, so that the contour is exactly closed before it is split.
    dynamic_cast<Line&>(*joined.GetElements().back()).SetStartPoint(contour.GetElements().front()->GetEndPoint());
    ASSERT_TRUE(joined.IsClosed());
    EXPECT_TRUE(qd2dGeometryYMonotoneSplitter<double>::Split(joined).IsClosed());
}

TEST(qd2dContourHoleFinder, FindsProfilesThatComeDownAgain)
{
    const struct
    {
        const char* name;
        Contour profile;
        bool hasHole;
    } cases[] = {
        {"empty", {}, false},
        {"end mill", MakeContour(PolyLine({{0, 0}, {5, 0}, {5, 20}, {0, 20}})), false},
        {"with its axis", MakeBullNose(), false},
        {"undercut", MakeContour(PolyLine({{0, 0}, {5, 0}, {5, 20}, {3, 10}, {3, 30}})), true},
        {"concave tip", MakeContour(PolyLine({{0, 1}, {5, 0}, {5, 20}})), true},
        {"bulging arc", MakeContour(Arc({3, 0}, 1, 0, 180)), true},
        {"beyond a gap", MakeContour(Line({1, 0}, {1, 9}), Line({5, 0}, {5, 9})), false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(qd2dContourHoleFinder::HasHole(c.profile), c.hasHole) << c.name;
}

TEST(qd2dContourContinuousSplitter, PartsAtGapsAboveTheTolerance)
{
    const Contour contour =
        MakeContour(PolyLine({{0, 0}, {1, 0}, {2, 0}}), Line({2.5, 0}, {3, 0}), Line({4, 0}, {5, 0}));
    const auto pieces = qd2dContourContinuousSplitter::Split(contour, 0.5);
    // The gap of 0.5 equals the tolerance and doesn't part the contour, whereas the gap of 1 does.
    // The polyline counts as two lines in the first piece.
    ASSERT_EQ(pieces.size(), 2u);
    EXPECT_EQ(pieces[0]->GetElements().size(), 3u);
    EXPECT_EQ(pieces[1]->GetStartPoint(), (Point{4, 0}));

    EXPECT_TRUE(qd2dContourContinuousSplitter::Split(PolyLine(), 0.5).empty());
    // An empty contour is refused, unlike the empty polyline above, which just gives no pieces.
    EXPECT_THROW(qd2dContourContinuousSplitter::Split(Contour(), 0.5), misc::qdException);
}

TEST(IsConvex, LooksAtAllCorners)
{
    const struct
    {
        const char* name;
        PolyLine polygon;
        bool isConvex;
    } cases[] = {
        {"square", PolyLine({{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}), true},
        {"clockwise, with a straight corner", PolyLine({{0, 0}, {0, 1}, {1, 1}, {1, 0}, {0.5, 0}, {0, 0}}), true},
        {"L", PolyLine({{0, 0}, {2, 0}, {2, 1}, {1, 1}, {1, 2}, {0, 2}, {0, 0}}), false},
        {"dent at the start", PolyLine({{1, 0.5}, {2, 0}, {1, 2}, {0, 0}, {1, 0.5}}), false},
        {"open, with a dent where it would close", PolyLine({{1, 0.5}, {2, 0}, {1, 2}, {0, 0}}), false},
        {"three points", PolyLine({{0, 0}, {1, 0}, {5, 5}}), true},
    };
    for (const auto& c : cases)
        EXPECT_EQ(IsConvex(c.polygon), c.isConvex) << c.name;
}
} // namespace
