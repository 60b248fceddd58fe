/*
 * Pins down the edge cases of the plane geometry types: when a box counts as empty, how an arc
 * keeps angles and end points in step, when a polyline is closed and how large a gap a contour
 * forgives. Shapes are built from literal numbers and read back through several getters, so that
 * stored and derived values are checked against each other. The tests share no state.
 */
#include "tests/GetError.h"
#include "tests/geometry2d/GeometryTesting.h"

#include <cmath>
#include <numbers>

namespace
{
using namespace cadcam;

TEST(qd2dBoundingBox, GrowsFromEmptyAndShrinksToEmpty)
{
    qd2dBoundingBox<double> box;
    EXPECT_FALSE(box.IsInitialized());
    EXPECT_THROW(box.GetWidth(), misc::qdException);

    box.Extend(Point{1, 2});
    EXPECT_TRUE(box.IsLine());
    box.Extend(Point{3, 5});
    EXPECT_EQ(box.GetWidth(), 2);
    // Inflate moves both sides, so -1.5 brings the left edge to 2.5 and the right one to 1.5;
    // edges that pass each other leave an empty box.
    box.Inflate(-1.5, 0);
    EXPECT_FALSE(box.IsInitialized());
}

TEST(qd2dArc, ReversesExactly)
{
    Arc arc({0, 0}, 2, 0, 90);
    const auto box = arc.GetBoundingBox();
    arc.Reverse();
    EXPECT_EQ(arc.GetStartAngle(), 90);
    EXPECT_EQ(arc.GetSweepAngle(), -90);
    EXPECT_TRUE(arc.IsClockwise());
    ExpectNear(arc.GetStartPoint(), {0, 2});
    ExpectNear(arc.GetEndPoint(), {2, 0});
    EXPECT_EQ(arc.GetBoundingBox(), box);
}

TEST(qd2dArc, KeepsAFullCircleWhateverIsSet)
{
    Arc circle({1, 1}, 3, 30, 360);
    circle.Reverse();
    circle.SetStartAngle(45);
    EXPECT_EQ(circle.GetSweepAngle(), -360);
    EXPECT_EQ(circle.GetStartPoint(), circle.GetEndPoint());
    EXPECT_NEAR(circle.GetLength(), 6 * std::numbers::pi, 1e-12);
    EXPECT_NEAR(circle.GetBoundingBox().GetWidth(), 6, 1e-12);
}

TEST(qd2dArc, RefusesValuesOutOfRangeAndStaysAsItWas)
{
    Arc arc({0, 0}, 1, 10, 20);
    EXPECT_THROW(arc.SetRadius(-1), misc::qdRangeException<double>);
    EXPECT_THROW(arc.SetStartAngle(360.5), misc::qdRangeException<double>);
    // NaN compares false with both limits, so a check that merely asks whether the value is too
    // small or too large would let it in.
    EXPECT_THROW(arc.SetSweepAngle(std::nan("")), misc::qdRangeException<double>);
    EXPECT_EQ(arc.GetStartAngle(), 10);
    EXPECT_EQ(arc.GetSweepAngle(), 20);
}

TEST(qd2dArc, KeepsGivenEndsThatAgreeWithItsAngles)
{
    // The allowed error follows the size of the coordinates, since floats lie about 1e-6 apart at
    // 10 but 6e-5 at 1000: 0.002 passes far out, while 0.0001 is too much near the origin.
    const auto makeArc = [](float x, float endY) { return qd2dArc<float>({x, 0}, 10, 0, 90, {x + 10, 0}, {x, endY}); };
    EXPECT_EQ(makeArc(0, 10.00001f).GetEndPoint().y, 10.00001f);
    EXPECT_EQ(makeArc(1000, 10.002f).GetEndPoint().y, 10.002f) << "far out more is allowed";
    for (const auto& [x, endY] : {std::pair(0.f, 10.0001f), std::pair(1000.f, 10.005f)})
        EXPECT_EQ(GetError([&] { makeArc(x, endY); }),
            "cadcam::qd2dArc<float>::qd2dArc: Arc end points are in conflict with other data.");
}

TEST(qd2dArc, RunsBetweenPoints)
{
    // Where start and end are the same point the direction decides: counter-clockwise gives no
    // sweep, clockwise a full -360.
    const struct
    {
        Point end;
        bool isClockwise;
        double sweep;
    } cases[] = {{{0, 1}, false, 90}, {{0, 1}, true, -270}, {{1, 0}, false, 0}, {{1, 0}, true, -360}};
    for (const auto& c : cases)
    {
        const Arc arc({0, 0}, {1, 0}, c.end, c.isClockwise);
        EXPECT_DOUBLE_EQ(arc.GetSweepAngle(), c.sweep);
        EXPECT_EQ(arc.GetEndPoint(), c.end);
    }
    EXPECT_THROW(Arc({0, 0}, {1, 0}, {0, 1.1}, false), misc::qdException);
    EXPECT_THROW(Arc({0, 0}, 1, 0, 90, {1, 0}, {0, 1.1}), misc::qdException);
}

TEST(qd2dPolyLine, ClosesExactly)
{
    // The last point is a mere 1e-13 from the first and gets replaced by it; appending another
    // would leave five points.
    PolyLine line({{0, 0}, {1, 0}, {1, 1}, {1e-13, 0}});
    line.Close();
    EXPECT_EQ(line.GetPoints(), (PolyLine::Points{{0, 0}, {1, 0}, {1, 1}, {0, 0}}));
    EXPECT_EQ(line.GetSignedArea(), 0.5);
    // The closing point is no corner of its own: the three others are rotated to start at index 2,
    // then the new first one is repeated.
    line.SetBegin(2);
    EXPECT_EQ(line.GetPoints(), (PolyLine::Points{{1, 1}, {0, 0}, {1, 0}, {1, 1}}));

    EXPECT_EQ(GetErrorCode([] { PolyLine({{0, 0}, {1e-13, 0}}).Close(); }), 2216u);
    EXPECT_EQ(GetErrorCode([] { PolyLine({{0, 0}, {1, 0}, {1, 1}}).GetSignedArea(); }), 2192u);
    EXPECT_EQ(GetErrorCode([] { PolyLine().IsClosed(); }), 2190u);
    EXPECT_THROW(*line.EndLines(), misc::qdException);
}

Contour MakeCorner(const Point& secondStart)
{
    Contour contour;
    contour.AddGeometry(misc::MakeAutoPointer<Line>(Point{0, 0}, Point{1, 0}));
    contour.AddGeometry(misc::MakeAutoPointer<Line>(secondStart, Point{1, 1}));
    return contour;
}

TEST(qd2dContour, IsValidUpToItsLargestGap)
{
    EXPECT_TRUE(MakeCorner({1, 0}).IsValid(0));
    const Contour gap = MakeCorner({1, 1e-7});
    EXPECT_FALSE(gap.IsValid(0));
    EXPECT_FALSE(gap.IsValid(1e-8));
    EXPECT_TRUE(gap.IsValid(1e-6));
    EXPECT_FALSE(Contour().IsValid(1));
}

TEST(qd2dContour, CopiesItsElementsButSharesThemWhenAssigned)
{
    Contour source = MakeCorner({1, 0});
    source.AddGeometry(misc::MakeAutoPointer<Contour>(MakeCorner({1, 0})));
    const Contour copy = source;
    Contour assigned;
    assigned = source;

    // Reversing flips the order of the elements and each element itself. The assigned contour
    // shares the flipped elements but keeps its own order, so it starts with the first line, which
    // now runs from (1, 0) to (0, 0).
    source.Reverse();
    EXPECT_EQ(copy.GetStartPoint(), (Point{0, 0}));
    EXPECT_EQ(assigned.GetStartPoint(), (Point{1, 0}));
    EXPECT_EQ(source.GetStartPoint(), (Point{1, 1}));
    EXPECT_EQ(copy.GetElements().size(), 3u);
}
} // namespace
