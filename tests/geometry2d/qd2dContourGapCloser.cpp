/*
 * Checks how gaps between the elements of a contour are closed. A gap within the tolerance
 * disappears by moving an end, a wider one gets a line of its own, and elements shorter than the
 * tolerance are dropped. The last argument decides whether arcs may be refitted to new ends. Most
 * results are reduced by GetJoints to the points where elements meet, which also checks that no
 * gap is left.
 */
#include "geometry2d/shaping/qd2dContourGapCloser.h"

#include "platform/qdDebugOutput.h"
#include "tests/geometry2d/GeometryTesting.h"

#include <limits>

namespace
{
using namespace cadcam;
using qd2dContourGapCloser::CloseGaps;
using Points = std::vector<Point>;

// The gaps of 1e-7 in these tests are well below this, the other distances well above.
constexpr double kTolerance = 1e-5;

Points GetJoints(const Contour& contour)
{
    Points points;
    for (const auto& element : contour.GetElements())
    {
        if (points.empty())
            points.push_back(element->GetStartPoint());
        // Exact equality: after closing, neighbours must share the very same point, not just a
        // near one.
        EXPECT_EQ(element->GetStartPoint(), points.back());
        points.push_back(element->GetEndPoint());
    }
    return points;
}

TEST(CloseGaps, JoinsLines)
{
    const Line base({0, 0}, {1, 0});
    // In a small gap the end of the earlier line moves to the start of the later one, so (1, 0)
    // becomes (1, 1e-7). With a tolerance of 1e-9 the same gap is wide, and both points stay,
    // joined by a new line. A nearly closed contour ends exactly on its first point.
    const struct
    {
        const char* name;
        Contour contour;
        double tolerance;
        Points joints;
    } cases[] = {
        {"small gap", MakeContour(base, Line({1, 1e-7}, {1, 1})), kTolerance, {{0, 0}, {1, 1e-7}, {1, 1}}},
        {"wide gap", MakeContour(base, Line({1, 1e-7}, {1, 1})), 1e-9, {{0, 0}, {1, 0}, {1, 1e-7}, {1, 1}}},
        {"a point in the gap", MakeContour(base, PointCurve({1, 1e-7}), Line({1, 1e-7}, {1, 1})), kTolerance,
            {{0, 0}, {1, 1e-7}, {1, 1}}},
        {"nearly closed", MakeContour(base, Line({1, 0}, {1, 1}), Line({1, 1}, {1e-7, 0})), kTolerance,
            {{0, 0}, {1, 0}, {1, 1}, {0, 0}}},
        {"a short line", MakeContour(base, Line({1, 0}, {1, 1e-7}), Line({1, 1e-7}, {1, 1})), kTolerance,
            {{0, 0}, {1, 1e-7}, {1, 1}}},
        {"a nested contour of short lines", MakeContour(base, MakeContour(Line({1, 0}, {1, 1e-7}))), kTolerance,
            {{0, 0}, {1, 1e-7}}},
        {"an empty nested contour", MakeContour(base, Contour(), PolyLine()), kTolerance, {{0, 0}, {1, 0}}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(GetJoints(CloseGaps(c.contour, c.tolerance, true)), c.joints) << c.name;
}

TEST(CloseGaps, ThinsPolylinesOut)
{
    // Of two points that are too close the earlier one stays, here 1 and not 1 + 1e-7.
    const Contour closed = CloseGaps(MakeContour(PolyLine({{0, 0}, {1, 0}, {1 + 1e-7, 0}, {2, 0}})), kTolerance, true);
    ASSERT_EQ(closed.GetElements().size(), 1);
    const auto polyLine = misc::DynamicCast<PolyLine>(closed.GetElements().front());
    ASSERT_TRUE(polyLine);
    EXPECT_EQ(polyLine->GetPoints(), (Points{{0, 0}, {1, 0}, {2, 0}}));
}

TEST(CloseGaps, MovesArcsOnlyWhenToldTo)
{
    const Arc arc({0, 0}, {1, 0}, {0, 1}, false);
    const Contour contour = MakeContour(arc, Line({0, 1 + 1e-7}, {0, 3}));
    // The arc must stay as it is, so the start of the line moves to (0, 1) instead.
    EXPECT_EQ(GetJoints(CloseGaps(contour, kTolerance, false)), (Points{{1, 0}, {0, 1}, {0, 3}}));

    const Contour refitted = CloseGaps(contour, kTolerance, true);
    EXPECT_EQ(GetJoints(refitted), (Points{{1, 0}, {0, 1 + 1e-7}, {0, 3}}));
    const auto moved = misc::DynamicCast<Arc>(refitted.GetElements().front());
    ASSERT_TRUE(moved);
    // The refitted arc passes through the new end with nearly the same sweep and centre, rather
    // than being replaced by another curve.
    EXPECT_NEAR(moved->GetSweepAngle(), 90, 1e-4);
    ExpectNear(moved->GetCenter(), {0, 0}, 1e-6);

    // Neither neighbour is a line that could give way. Without permission to move arcs the gap is
    // bridged by a third element.
    const Contour arcs = MakeContour(arc, Arc({0, 1e-7}, {0, 1 + 1e-7}, {-1, 1e-7}, false));
    EXPECT_EQ(CloseGaps(arcs, kTolerance, false).GetElements().size(), 3);
    EXPECT_EQ(CloseGaps(arcs, kTolerance, true).GetElements().size(), 2);
}

/// With its ends apart and its sweep kept, a whole turn would shrink to the size of the gap.
TEST(CloseGaps, LeavesWholeTurnsAlone)
{
    // The gap is within the tolerance and arcs may move, but the circle keeps its ends and a short
    // line from (5, 0) to (5, 1e-7) fills the gap.
    const Contour closed = CloseGaps(MakeContour(Arc({0, 0}, 5, 0, 360), Line({5, 1e-7}, {9, 0})), kTolerance, true);
    EXPECT_EQ(GetJoints(closed), (Points{{5, 0}, {5, 0}, {5, 1e-7}, {9, 0}}));
}

TEST(CloseGaps, TellsWhenNothingIsLeft)
{
    std::wstring output;
    // The sink writes to a local string, so the old sink must be back in place before this test
    // returns; nothing between here and there leaves early.
    const auto oldSink = platform::SetDebugOutputSink([&output](std::wstring_view text) { output += text; });
    EXPECT_TRUE(CloseGaps(Contour(), kTolerance, true).IsEmpty());
    // An empty contour stays empty without a warning; only one that loses all its elements gives
    // rise to it.
    EXPECT_EQ(output, L"");
    EXPECT_TRUE(CloseGaps(MakeContour(Line({0, 0}, {1e-6, 0})), kTolerance, true).IsEmpty());
    platform::SetDebugOutputSink(oldSink);
    EXPECT_EQ(output, L"cadcam::qd2dContourGapCloser::CloseGaps:\tWarning: contour degenerated to zero: all segments "
                      L"were smaller than specified tolerance, returning empty contour !!\n");

    // Comparisons with NaN are false, so such a gap can't be closed by any move; it must end in an
    // error and not in a broken contour.
    constexpr double kNotANumber = std::numeric_limits<double>::quiet_NaN();
    const Contour broken = MakeContour(Line({0, 0}, {kNotANumber, 0}), Line({1, 0}, {2, 0}));
    EXPECT_EQ(GetError([&] { CloseGaps(broken, kTolerance, true); }), "Contounr gap closing failed!");
}
} // namespace
