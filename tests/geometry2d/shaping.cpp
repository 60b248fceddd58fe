/*
 * Checks routines that derive new curves or measures from given ones: polygons, transformed,
 * flattened and oriented contours, arcs through three points, and the radii of a revolved tool
 * profile. Expected values come from plain geometry, and bad input is pinned down by its exact
 * error text. Several tests share one bull nose profile of radius 5 and height 20 with a corner
 * radius of 2.
 */
#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "geometry2d/shaping/qd2dContourFlattener.h"
#include "geometry2d/shaping/qd2dContourTransformationVisitor.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "geometry2d/shaping/qdArcCreation.h"
#include "geometry2d/shaping/qdPointTransforms.h"
#include "tests/geometry2d/GeometryTesting.h"

#include <cmath>
#include <numbers>

namespace
{
using namespace cadcam;
using std::numbers::pi;
using Matrix = qdMatrix<double, 3, 3>;

Contour Transform(const Contour& contour, const Matrix& matrix)
{
    return qd2dContourTransformationVisitor<double>::Transform(contour, matrix);
}

PolyLine Polygonize(const qd2dGeometry<double>& geometry, double tolerance)
{
    return qd2dGeometryPolygonizer<double>::Polygonize(geometry, tolerance);
}

TEST(qd2dGeometryPolygonizer, KeepsTheAreaOfABullNose)
{
    const Contour profile = MakeBullNose();
    EXPECT_TRUE(profile.IsClosed());
    EXPECT_EQ(profile.GetBoundingBox(), qd2dBoundingBox<double>({0, 0}, {5, 20}));

    const PolyLine polygon = Polygonize(profile, 1e-6);
    EXPECT_TRUE(polygon.IsClosed());
    // The rectangle of 5 by 20 loses what the rounded corner cuts off, a square of 2 by 2 less a
    // quarter disc of area pi.
    EXPECT_NEAR(polygon.GetSignedArea(), 100 - (4 - pi), 1e-5);
}

TEST(qd2dGeometryPolygonizer, StaysWithinTheTolerance)
{
    for (const double tolerance : {0.1, 0.001})
    {
        const PolyLine chords = Polygonize(Arc({1, 2}, 5, 30, -200), tolerance);
        // A chord strays farthest from its arc at its middle, by the radius less the distance of
        // that middle from the centre.
        double worst = 0;
        for (auto chord = chords.BeginLines(); chord != chords.EndLines(); ++chord)
            worst =
                std::max(worst, 5 - Length(((*chord).GetStartPoint() + (*chord).GetEndPoint()) * 0.5 - Point{1, 2}));
        EXPECT_LE(worst, tolerance * (1 + 1e-9));
        EXPECT_GT(worst, tolerance / 2); // no more chords than it takes
    }
    // A tolerance as large as the radius allows chords over half a turn, so two chords and three
    // points make up the circle.
    EXPECT_EQ(Polygonize(Arc({0, 0}, 1, 0, 360), 1).GetPoints().size(), 3u);
    // The arc is about 174.5 long and a chord may span about 2.83 of it, which takes 62 chords.
    // The angle of a chord is tiny here, so a careless calculation would lose its digits.
    EXPECT_EQ(Polygonize(Arc({0, 0}, 1e6, 0, 0.01), 1e-6).GetPoints().size(), 63u); // nearly a line
    EXPECT_EQ(GetError(
                  [] {
                      Polygonize(Arc({0, 0}, 1, 0, 90), 0);
                  }),
        "cadcam::qd2dGeometryPolygonizer<double>::CompileArc: Polygonized arc size exceeded 1Gb memory."
        "Polygonization tolerance is too small");
}

TEST(qd2dGeometryPolygonizer, TakesNestedContoursAsPartOfTheWhole)
{
    const PolyLine square({{5, 0}, {6, 0}, {6, 1}, {5, 0}});
    const Contour nested =
        MakeContour(Line({0, 0}, {1, 0}), MakeContour(Line({1, 0}, {1, 0})), MakeContour(square), Line({5, 0}, {9, 0}));
    // Where one part starts at the end of the previous one, the point appears once, and the line
    // without length adds nothing. The gap from 1 to 5 is simply bridged. The point (5, 0) stays
    // twice because other points lie between.
    EXPECT_EQ(Polygonize(nested, 0.1).GetPoints(),
        (PolyLine::Points{{0, 0}, {1, 0}, {5, 0}, {6, 0}, {6, 1}, {5, 0}, {9, 0}}));
    EXPECT_EQ(Polygonize(MakeContour(Line({1, 0}, {1, 0})), 0.1).GetPoints(), (PolyLine::Points{{1, 0}}));
}

TEST(qd2dContourTransformationVisitor, KeepsAClosedContourClosed)
{
    const double angle = 0.3;
    // The last row isn't 0, 0, 1, yet lengths must be kept, so only the first two rows may take
    // part.
    const Matrix turn({std::cos(angle), -std::sin(angle), 7, std::sin(angle), std::cos(angle), -3, 5, 5, 5});
    const Matrix mirror({-1, 0, 0, 0, 1, 0, 0, 0, 1});
    const Contour profile = MakeBullNose();
    for (const Matrix& matrix : {Matrix(), turn, mirror, turn * mirror})
    {
        const Contour moved = Transform(profile, matrix);
        EXPECT_TRUE(moved.IsClosed());
        EXPECT_NEAR(moved.GetLength(), profile.GetLength(), 1e-12);
    }
    EXPECT_TRUE(IsCounterClockwise(Transform(profile, turn)));
    // A mirror image runs the other way round, which callers relying on the orientation have to
    // expect.
    EXPECT_FALSE(IsCounterClockwise(Transform(profile, mirror)));
}

TEST(qd2dContourTransformationVisitor, RefusesToMakeEllipses)
{
    const Matrix stretch({2, 0, 0, 0, 1, 0, 0, 0, 1});
    const PolyLine triangle({{0, 0}, {1, 0}, {1, 1}, {0, 0}});
    EXPECT_EQ(Transform(MakeContour(triangle), stretch).GetBoundingBox().GetMaxX(), 2);
    // The ends would lie 2 and 1 away from the centre, which no circular arc can do. Polylines
    // survive the same matrix, as the triangle shows.
    EXPECT_EQ(GetError(
                  [&] {
                      Transform(MakeContour(Arc({0, 0}, 1, 0, 90)), stretch);
                  }),
        "cadcam::qd2dArc<double>::qd2dArc: Arc end points are in conflict with other data.");
    EXPECT_EQ(GetError([&] { Transform(MakeContour(PointCurve({0, 0})), Matrix()); }), "Not implemented");
}

TEST(qdPointTransforms, MovePositionsButNotDirections)
{
    const qdMatrix<double, 4, 4> matrix({1, 0, 0, 10, 0, 0, -1, 20, 0, 1, 0, 30, 0, 0, 0, 2});
    qdTPoint3d<double> position{1, 2, 3};
    qdTPoint3d<double> direction = position;
    TransformPoint(position, matrix, false);
    TransformPoint(direction, matrix, true);
    // The position becomes (11, 17, 32) and is divided by the last coordinate, 2. The direction is
    // only turned, with neither shift nor division.
    EXPECT_EQ(position, (qdTPoint3d<double>{5.5, 8.5, 16}));
    EXPECT_EQ(direction, (qdTPoint3d<double>{1, -3, 2}));

    PolyLine line({{1, 0}});
    RotatePolyLine(line, 90);
    ExpectNear(line.GetStartPoint(), {0, 1});
}

TEST(qd2dContourFlattener, OpensWhatIsNested)
{
    const Arc arc({0, 0}, 1, 0, 90);
    const Contour flat = qd2dContourFlattener<double>::Flatten(
        MakeContour(PolyLine({{0, 0}, {1, 0}, {1, 1}}), MakeContour(arc, Contour()), PointCurve({4, 4})));
    // Two lines from the polyline, the arc and the point; the empty contour leaves no trace.
    ASSERT_EQ(flat.GetElements().size(), 4u);
    EXPECT_EQ((*std::next(flat.GetElements().begin(), 2))->GetEndPoint(), arc.GetEndPoint());
}

TEST(qd2dContourUtils, OrientsClosedCurves)
{
    PolyLine square({{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}});
    OrientPolyline(square, false);
    EXPECT_EQ(square.GetSignedArea(), 1);
    // The flag asks for clockwise. The square comes in counter-clockwise from the call before, so
    // this time it really has to be reversed.
    OrientPolyline(square, true);
    EXPECT_EQ(square.GetSignedArea(), -1);

    // A single arc starts and ends at one point and encloses less than 1e-4 here, and its
    // orientation must be recognised nevertheless.
    Contour tinyCircle = MakeContour(Arc({0, 0}, 0.005, 0, 360));
    OrientContour(tinyCircle, true);
    EXPECT_FALSE(IsCounterClockwise(tinyCircle));

    Contour open = MakeContour(Line({0, 0}, {1, 0}));
    EXPECT_EQ(GetError([&] { OrientContour(open, true); }), "Can't orient open contour.");
}

TEST(qd2dContourUtils, KnowsArcsThatLeaveTheBoxOfTheirEnds)
{
    EXPECT_TRUE(IsWithinEndpointsBoundingBox(Arc({0, 0}, 1, 0, 90)));
    // The ends (1, 0) and (-1, 0) span a box without height, while the arc rises to 1.
    EXPECT_FALSE(IsWithinEndpointsBoundingBox(Arc({0, 0}, 1, 0, 180)));
}

TEST(qdvRevolvedToolElementProfileData, MeasuresAProfile)
{
    const Verifier::qdvRevolvedToolElementProfileData bullNose(MakeBullNose(), {1, 2, 3, 4});
    EXPECT_EQ(bullNose.GetJoints().m_upperRadius, 4);
    EXPECT_EQ(bullNose.GetDiameter(), 10);
    EXPECT_EQ(bullNose.GetHeightSpan(), 20);
    EXPECT_EQ(bullNose.GetLowestHeight(), 0);
    EXPECT_EQ(bullNose.GetHeightOfLargestRadius(), 2);
    EXPECT_TRUE(bullNose.HasArcs());
    EXPECT_FALSE(bullNose.HasHole());
    EXPECT_EQ(bullNose.GetMaxRadiusBelowHeight(0), 0);
    // At height 1 the answer is the end of the flat bottom, although the corner arc is already
    // about 4.73 out there. Its end at radius 5 counts once the height is above 2.
    EXPECT_EQ(bullNose.GetMaxRadiusBelowHeight(1), 3);
    EXPECT_EQ(bullNose.GetMaxRadiusBelowHeight(2.5), 5);

    const Verifier::qdvRevolvedToolElementProfileData lollipop(MakeContour(Arc({0, 5}, 5, 270, 150)), {});
    EXPECT_EQ(lollipop.GetHeightOfLargestRadius(), 5);
    // The widest point lies within the arc, not at one of its ends, and has to be found as well.
    EXPECT_EQ(lollipop.GetMaxRadiusBelowHeight(6), 5);

    const Verifier::qdvRevolvedToolElementProfileData empty({}, {});
    EXPECT_EQ(empty.GetDiameter(), 0);
    EXPECT_FALSE(empty.HasHole());
}

TEST(CreateArcOrLineThroughThreePoints, TakesTheSimplestCurve)
{
    const struct
    {
        const char* name;
        Point start, middle, end;
        double sweep; ///< 0 for a line
    } cases[] = {
        {"clockwise", {0, 0}, {1, 1}, {2, 0}, -180},
        {"counter-clockwise", {0, 0}, {1, -1}, {2, 0}, 180},
        {"circle", {0, 0}, {2, 0}, {0, 0}, 360},
        {"straight", {0, 0}, {1, 0}, {3, 0}, 0},
        {"nearly straight", {0, 0}, {1, 1e-5}, {2, 0}, 0},
    };
    for (const auto& c : cases)
    {
        const auto curve = CreateArcOrLineThroughThreePoints(c.start, c.middle, c.end);
        const auto arc = misc::DynamicCast<Arc>(curve);
        // The cast gives null for a line, which is then recorded as a sweep of 0.
        EXPECT_NEAR(arc ? arc->GetSweepAngle() : 0, c.sweep, 1e-12) << c.name;
        EXPECT_EQ(IsLine(*curve), c.sweep == 0) << c.name;
    }
    // On a straight line the middle point must lie between the others. Here it lies beyond the
    // end, and the result is null rather than an error.
    EXPECT_TRUE(CreateArcOrLineThroughThreePoints({0, 0}, {3, 0}, {1, 0}).IsNull());
    EXPECT_EQ(GetError(
                  [] {
                      // This function has no line to fall back on, so points in a row make it
                      // throw.
                      CreateArcThroughThreePoints<double>({0, 0}, {1, 0}, {2, 0});
                  }),
        "GetCircleCenter trough tree points failed.");
}
} // namespace
