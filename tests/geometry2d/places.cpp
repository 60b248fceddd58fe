/*
 * Checks the mapping between a geometry and parameters from 0 to 1, which measure the share of the
 * length travelled. Points are looked up from parameters and back again, directions are taken
 * along the way, and parts are cut out between two parameters or two points. Much of it concerns
 * joints, elements without length and values that rounding moves just past an end.
 */
#include "geometry2d/measure/qd2dGeometryTangentCalc.h"
#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "geometry2d/split/GetSubGeometry.h"
#include "tests/geometry2d/GeometryTesting.h"

/// Points, directions and parts at parameters.
namespace
{
using namespace cadcam;
using namespace qdGeometryEvaluator;

Point GetDirection(const qd2dGeometry<double>& geometry, double parameter)
{
    return qd2dGeometryTangentCalc<double>::CalculateDirection(geometry, parameter);
}

TEST(qdGeometryEvaluator, MeasuresParametersByLength)
{
    // The lengths are 4, 3 + 0 + 1 and 0, together 8. So 0.875 means 7 along: 4 to reach the
    // origin and 3 more to the corner at (3, 0). The repeated point and the last line have no
    // length and must not disturb this.
    const PolyLine corner({{0, 0}, {3, 0}, {3, 0}, {3, 1}});
    const Contour nested = MakeContour(Line({-4, 0}, {0, 0}), MakeContour(corner), Line({3, 1}, {3, 1}));
    const struct
    {
        double parameter;
        Point point;
    } cases[] = {{0, {-4, 0}}, {0.25, {-2, 0}}, {0.5, {0, 0}}, {0.875, {3, 0}}, {0.9375, {3, 0.5}}, {1, {3, 1}}};
    for (const auto& [parameter, point] : cases)
    {
        ExpectNear(GetPointFromParameter<double>(nested, parameter), point);
        EXPECT_NEAR(GetParameterFromPoint<double>(nested, point), parameter, 1e-12);
    }
    ExpectNear(GetPointFromParameter<double>(Line({0, 0}, {1, 0}), 2), {2, 0}); // lines and arcs go on
}

TEST(qdGeometryEvaluator, TakesWhatRoundingPutsBeyondTheEnd)
{
    const PolyLine longLine({{0, 0}, {1000, 0}, {1000, 1000}});
    // The next double above 1. A polyline takes it as its end, whereas 1.1 is refused in the next
    // test.
    const double beyond = std::nextafter(1., 2.);
    ExpectNear(GetPointFromParameter<double>(longLine, beyond), {1000, 1000});

    // A point just past the end of an arc belongs to its end, not to its start.
    const Arc arc({0, 0}, 1, 0, 300);
    // Compared exactly: the result is brought back to 1 or 0, rather than left slightly outside or
    // wrapped round the circle.
    EXPECT_EQ(GetParameterFromPoint<double>(arc, arc.GetPointAtAngle(300 + 1e-11)), 1);
    EXPECT_EQ(GetParameterFromPoint<double>(arc, arc.GetPointAtAngle(-1e-11)), 0);
}

TEST(qdGeometryEvaluator, RefusesWhatHasNoAnswer)
{
    const std::string prefix = "cadcam::qdGeometryEvaluator::";
    const PolyLine line({{0, 0}, {1, 0}});
    EXPECT_EQ(GetError([&] { GetPointFromParameter<double>(line, 1.1); }),
        prefix + "GetPointFromParameter: Param should be within [0, 1] range");
    // Even parameter 0 has no point here, since an empty contour has no start.
    EXPECT_EQ(GetError([&] { GetPointFromParameter<double>(Contour(), 0); }),
        prefix + "GetPointFromParameter: Impossible to evaluate zero-length geometry.");
    EXPECT_EQ(GetError(
                  [&] {
                      GetParameterFromPoint<double>(line, {0.5, 0.1});
                  }),
        prefix + "GetParameterFromPoint: Point is not on the given geometry.");
}

TEST(qd2dGeometryTangentCalc, FollowsTheDirectionOfTravel)
{
    const Arc arc({0, 0}, 1, 0, 90);
    // Reverse works in place, so it is applied to a copy. The reversed arc runs from (0, 1) to (1,
    // 0), and its directions are the opposite ones in opposite order.
    Arc reversed = arc;
    reversed.Reverse();
    ExpectNear(GetDirection(arc, 0), {0, 1});
    ExpectNear(GetDirection(arc, 1), {-1, 0});
    ExpectNear(GetDirection(reversed, 0), {1, 0});
    ExpectNear(GetDirection(reversed, 1), {0, -1});

    // The direction comes back in the line's own length, (3, 4), while GetStartDirection gives the
    // unit vector (0.6, 0.8).
    const Contour contour = MakeContour(Line({1, 1}, {1, 1}), Line({1, 1}, {4, 5}), PolyLine({{4, 5}, {4, 6}}));
    ExpectNear(GetDirection(contour, 0), {3, 4}); // the element without length has none
    ExpectNear(GetDirection(contour, 1), {0, 1});
    ExpectNear(qd2dGeometryTangentCalc<double>::GetStartDirection(contour), {0.6, 0.8});
}

TEST(qd2dGeometryTangentCalc, HasADirectionAtEveryJoint)
{
    // Some 460 lengths, so that length / (length + 3) gets rounded to either side of the joint.
    // Neither side may end up between the two lines with a zero direction.
    for (double length = 0.1; length < 10; length *= 1.01)
    {
        const Contour contour = MakeContour(Line({0, 0}, {length, 0}), Line({length, 0}, {length, 3}));
        EXPECT_NE(GetDirection(contour, length / (length + 3)), Point{});
    }
    // A single line without length answers with the zero vector, while an empty contour or a
    // polyline of one point throws.
    EXPECT_EQ(GetDirection(Line(), 0.5), Point{});
    EXPECT_EQ(GetError([] { GetDirection(Contour(), 0); }), "Can't determine tangent for empty contour");
    EXPECT_EQ(GetError([] { GetDirection(PolyLine({{1, 1}}), 0); }), "Can't determine tangent for empty polyline");
    // Directions are refused outside the range even for a line, although points on it can be found
    // there.
    EXPECT_THROW(GetDirection(Line({0, 0}, {1, 0}), 1.5), misc::qdRangeException<double>);
}

TEST(GetSubGeometry, RunsFromOnePlaceToTheOther)
{
    const Arc quarter({0, 0}, 2, 0, 90);
    const Arc circle({0, 0}, 1, 30, -360);
    // Parts are requested by parameters or by points, and run backwards when the first place comes
    // after the second. For the whole circle both ends coincide, so only the length tells a full
    // turn from nothing.
    const struct
    {
        const char* name;
        Contour::Element part;
        Point start;
        Point end;
        double length;
    } cases[] = {
        {"line", GetSubGeometry(Line({0, 0}, {4, 0}), 0.25, 0.75), {1, 0}, {3, 0}, 2},
        {"backwards", GetSubGeometry(Line({0, 0}, {4, 0}), {3, 0}, Point{1, 0}), {3, 0}, {1, 0}, 2},
        {"arc", GetSubGeometry(quarter, 0, 0.5), {2, 0}, quarter.GetMiddlePoint(), quarter.GetLength() / 2},
        {"arc backwards", GetSubGeometry(quarter, 1, 0), {0, 2}, {2, 0}, quarter.GetLength()},
        {"whole circle", GetSubGeometry(circle, 0, 1), circle.GetStartPoint(), circle.GetStartPoint(),
            circle.GetLength()},
    };
    for (const auto& c : cases)
    {
        ExpectNear(c.part->GetStartPoint(), c.start);
        ExpectNear(c.part->GetEndPoint(), c.end);
        EXPECT_NEAR(c.part->GetLength(), c.length, 1e-12) << c.name;
    }
}
} // namespace
