/*
 * Checks how lines, arcs, polylines and contours meet, from the quadratic equation up to whole
 * polygons. The tests work mainly with tables of cases in which curves touch, overlap, run
 * parallel or just miss each other. Where a function reports more than a point, such as parameters
 * or a relation, that is checked too.
 */
#include "geometry2d/intersect/qd2dArcSegmentIntersection.h"
#include "geometry2d/intersect/qd2dIntersections.h"
#include "geometry2d/intersect/qd2dPointLocation.h"
#include "geometry2d/intersect/qd2dSegmentIntersections.h"
#include "tests/geometry2d/GeometryTesting.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace
{
using namespace cadcam;

TEST(SolveQuadratic, TellsTheKindsOfSolutionsApart)
{
    // The roots are set to 9 beforehand, so 9 in the table means that the function must leave them
    // alone. A single root is written to both.
    const struct
    {
        double a, b, c;
        QuadraticSolution solution;
        double root1, root2;
    } cases[] = {
        {0, 2, -4, QuadraticSolution::OneRoot, 2, 2},
        {0, 0, 0, QuadraticSolution::Everything, 9, 9},
        {0, 0, 1, QuadraticSolution::Nothing, 9, 9},
        {1, 0, -4, QuadraticSolution::TwoRoots, 2, -2},
        {1, 0, 4, QuadraticSolution::NoRealRoot, 9, 9},
        {1, -3, 0, QuadraticSolution::TwoRoots, 3, 0},
        {1, -2, 1 + 1e-13, QuadraticSolution::OneRoot, 1, 1},
        {1, -2, 2, QuadraticSolution::NoRealRoot, 9, 9},
        {1, -1e9, 1, QuadraticSolution::TwoRoots, 1e9, 1e-9},
    };
    // In the last case the root of 1e18 - 4 rounds to 1e9, so subtracting it from 1e9 would give 0
    // for the small root. Getting 1e-9 takes another way, such as dividing c by the large root.
    for (const auto& c : cases)
    {
        double root1 = 9;
        double root2 = 9;
        EXPECT_EQ(
            SolveQuadratic<double>({.a = c.a, .b = c.b, .c = c.c, .relativeError = 1e-12}, root1, root2), c.solution);
        EXPECT_DOUBLE_EQ(root1, c.root1);
        EXPECT_DOUBLE_EQ(root2, c.root2);
    }
}

TEST(IntersectArcWithSegment, FindsPointsOnBoth)
{
    const Line across({-2, 0}, {2, 0});
    // Points are compared by index, so their order counts: for the full circle (1, 0) comes first
    // although the segment reaches (-1, 0) earlier. The arc from 300 by 100 degrees runs to 400
    // and so passes (1, 0) at 360. A tangent gives its point once, and a segment without length
    // still meets an arc it lies on.
    const struct
    {
        const char* name;
        Arc arc;
        Line segment;
        std::vector<Point> points;
    } cases[] = {
        {"circle", Arc({0, 0}, 1, 0, 360), across, {{1, 0}, {-1, 0}}},
        {"quarter", Arc({0, 0}, 1, 0, 90), across, {{1, 0}}},
        {"clockwise quarter", Arc({0, 0}, 1, 90, -90), across, {{1, 0}}},
        {"over 360", Arc({0, 0}, 1, 300, 100), across, {{1, 0}}},
        {"too short", Arc({0, 0}, 1, 0, 360), Line({-0.5, 0}, {2, 0}), {{1, 0}}},
        {"tangent", Arc({0, 0}, 1, 0, 180), Line({-2, 1}, {2, 1}), {{0, 1}}},
        {"beside", Arc({0, 0}, 1, 0, 360), Line({-2, 1.001}, {2, 1.001}), {}},
        {"a point on the arc", Arc({0, 0}, 1, 0, 180), Line({0, 1}, {0, 1}), {{0, 1}}},
    };
    for (const auto& c : cases)
    {
        const auto points = IntersectArcWithSegment(c.arc, c.segment);
        // This has to stop the test on a mismatch, because the loop below reads the expected
        // points by the same index.
        ASSERT_EQ(points.size(), c.points.size()) << c.name;
        for (std::size_t i = 0; i < points.size(); ++i)
            ExpectNear(points[i], c.points[i]);
    }
}

/// A billionth beside the line, where products of doubles have no digits left to tell.
TEST(DoSegmentsIntersect, KnowsOnWhichSideOfALineASegmentEnds)
{
    // The cross product of the two points is exactly -1, which puts the second about 7.5e-10 below
    // the line. Its two products are near 3e17, where neighbouring doubles are 64 apart, so plain
    // subtraction can't show the difference.
    const qdTPoint2d<double> lineEnd{1134903170, 701408733};
    const qdTPoint2d<double> below{433494437, 267914296};
    // Going up from the point, the segment must cross the line. Going down, it must not.
    for (const double way : {1e9, -1e9})
        EXPECT_EQ(DoSegmentsIntersect<double>({0, 0}, lineEnd, below, {below.x, below.y + way}), way > 0);
    // A coordinate that is not a finite number must give no intersection.
    for (const double nowhere : {std::nan(""), HUGE_VAL})
        EXPECT_FALSE(DoSegmentsIntersect<double>({0, 0}, lineEnd, below, {below.x, nowhere}));
}

TEST(Intersect2dSegments, KnowsSegmentsOnOneLineEvenWhenApart)
{
    const Line segment({0, 0}, {2, 0});
    // A segment that only touches with its end counts as crossing. OnOneLine says nothing about
    // contact: the segment from 5 to 6 shares no point with the one from 0 to 2.
    const struct
    {
        Line other;
        qd2dSegmentRelation relation;
    } cases[] = {
        {Line({1, -1}, {1, 1}), qd2dSegmentRelation::Crossing},
        {Line({1, 0}, {1, 1}), qd2dSegmentRelation::Crossing},
        {Line({3, -1}, {3, 1}), qd2dSegmentRelation::Apart},
        {Line({0, 1}, {2, 1}), qd2dSegmentRelation::Apart},
        {Line({1, 0}, {3, 0}), qd2dSegmentRelation::OnOneLine},
        {Line({5, 0}, {6, 0}), qd2dSegmentRelation::OnOneLine},
    };
    for (const auto& c : cases)
    {
        const auto crossing = Intersect2dSegments(segment, c.other);
        EXPECT_EQ(crossing.relation, c.relation);
        // The point is read only for a crossing, as the other relations have no single point to
        // give.
        if (crossing.relation == qd2dSegmentRelation::Crossing)
            ExpectNear(crossing.point, {1, 0});
    }
}

TEST(IntersectGeometries, FindsPointsAndWhereTheyLie)
{
    const Line across({-2, 0}, {2, 0});
    const Arc dome({0, 0}, 1, 0, 180);
    // Parameters run from 0 to 1 along each curve: x = 1 is 0.75 of the way from -2 to 2. Lines
    // that overlap report both ends of the shared part, while arcs of one circle report nothing
    // even where they overlap. A tangent is reported twice, but a joint of two contour elements
    // only once.
    const struct
    {
        const char* name;
        misc::qdAutoPointer<qd2dGeometry<double>> first, second;
        std::vector<std::array<double, 4>> results; ///< parameters on both, x, y
    } cases[] = {
        {"lines", misc::MakeAutoPointer<Line>(across), misc::MakeAutoPointer<Line>(Point{1, -1}, Point{1, 3}),
            {{0.75, 0.25, 1, 0}}},
        {"lines that overlap", misc::MakeAutoPointer<Line>(across),
            misc::MakeAutoPointer<Line>(Point{1, 0}, Point{4, 0}), {{1, 1. / 3, 2, 0}, {0.75, 0, 1, 0}}},
        {"parallel lines", misc::MakeAutoPointer<Line>(across), misc::MakeAutoPointer<Line>(Point{-2, 1}, Point{2, 1}),
            {}},
        {"a chord", misc::MakeAutoPointer<Line>(Point{0, -1}, Point{0, 3}), misc::MakeAutoPointer<Arc>(dome),
            {{0.5, 0.5, 0, 1}}},
        {"a tangent", misc::MakeAutoPointer<Line>(Point{-1, 1}, Point{3, 1}), misc::MakeAutoPointer<Arc>(dome),
            {{0.25, 0.5, 0, 1}, {0.25, 0.5, 0, 1}}},
        {"arcs", misc::MakeAutoPointer<Arc>(Point{0, 0}, 5, 0, 180), misc::MakeAutoPointer<Arc>(Point{6, 0}, 5, 0, 180),
            {{std::atan2(4, 3) / std::numbers::pi, 1 - std::atan2(4, 3) / std::numbers::pi, 3, 4}}},
        {"arcs of one circle", misc::MakeAutoPointer<Arc>(dome), misc::MakeAutoPointer<Arc>(Point{0, 0}, 1, 90, 90),
            {}},
        {"a contour's joint", misc::MakeAutoPointer<Line>(Point{0, 0}, Point{2, 2}),
            misc::MakeAutoPointer<Contour>(MakeContour(Line({0, 1}, {1, 1}), Line({1, 1}, {1, 0}))),
            {{0.5, 0.5, 1, 1}}},
    };
    for (const auto& c : cases)
        for (const bool isSwapped : {false, true})
        {
            const auto results =
                isSwapped ? IntersectGeometries(*c.second, *c.first) : IntersectGeometries(*c.first, *c.second);
            ASSERT_EQ(results.size(), c.results.size()) << c.name;
            // Expected results are looked up in any order. The count above is what tells a double
            // result from a single one, since equal rows can match the same entry.
            for (const auto& [onFirst, onSecond, x, y] : c.results)
                EXPECT_TRUE(std::ranges::any_of(results,
                    [&](const auto& result)
                    {
                        return std::abs((isSwapped ? result.m_secondParam : result.m_firstParam) - onFirst) < 1e-12 &&
                               std::abs((isSwapped ? result.m_firstParam : result.m_secondParam) - onSecond) < 1e-12 &&
                               Length(result.m_point - Point{x, y}) < 1e-12;
                    }))
                    << c.name;
        }
    EXPECT_EQ(GetError([&] { IntersectGeometries<double>(across, PolyLine({{0, 0}, {1, 1}})); }), "Not implemented");
}

TEST(GetPointLocation, TellsInsideFromOutside)
{
    // The top edge is cut by a notch down to (2, 2), so (2, 3) lies outside although the polygon's
    // box contains it.
    const PolyLine polygon({{0, 0}, {4, 0}, {4, 4}, {2, 2}, {0, 4}, {0, 0}});
    const struct
    {
        Point point;
        qd2dLocation location;
    } cases[] = {
        {{1, 1}, qd2dLocation::Inside},
        {{1, 2}, qd2dLocation::Inside}, // level with a vertex
        {{-1, 2}, qd2dLocation::Outside},
        {{-1, 4}, qd2dLocation::Outside},
        {{2, 3}, qd2dLocation::Outside},
        {{4, 1}, qd2dLocation::OnBoundary},
        {{1, 1e-10}, qd2dLocation::OnBoundary},
    };
    for (const auto& [point, location] : cases)
        EXPECT_EQ(GetPointLocation(point, polygon, 1e-9), location) << point.x << ' ' << point.y;
    EXPECT_EQ(GetError(
                  [] {
                      GetPointLocation({0, 0}, PolyLine({{0, 0}, {1, 0}}), 0);
                  }),
        "`anonymous-namespace'::GetPointLocationCalculate: Open polylines not supported");
}

TEST(IsPolygonInsidePolygon, CountsTouchingAsInside)
{
    const auto makeSquare = [](double low, double high) {
        return PolyLine({{low, low}, {high, low}, {high, high}, {low, high}, {low, low}});
    };
    // The container is the first argument. A polygon lies inside itself, and shared edges don't
    // matter, but one that sticks out on any side fails.
    const PolyLine outer = makeSquare(0, 4);
    EXPECT_TRUE(IsPolygonInsidePolygon(outer, makeSquare(1, 2)));
    EXPECT_TRUE(IsPolygonInsidePolygon(outer, outer));
    EXPECT_TRUE(IsPolygonInsidePolygon(outer, makeSquare(0, 2)));
    EXPECT_FALSE(IsPolygonInsidePolygon(outer, makeSquare(2, 5)));
    EXPECT_FALSE(IsPolygonInsidePolygon(makeSquare(1, 2), outer));
}

TEST(GetLinesIntersectionPoint, ReachesBeyondTheSegments)
{
    Point point;
    // The lines meet at x = 5, far past the end of the first segment and below the start of the
    // second.
    EXPECT_TRUE(GetLinesIntersectionPoint(Line({0, 0}, {1, 0}), Line({5, 1}, {5, 2}), point));
    ExpectNear(point, {5, 0});
    EXPECT_FALSE(GetLinesIntersectionPoint(Line({0, 0}, {1, 0}), Line({0, 1}, {1, 1}), point));

    // Too nearly parallel to divide by their cross product.
    EXPECT_TRUE(GetLinesIntersectionPoint(Line({0, 0}, {1, 0}), Line({0, -1e-12}, {1, 1e-12}), point));
    // The second line rises from -1e-12 to 1e-12 over a length of 1, so it crosses zero halfway.
    ExpectNear(point, {0.5, 0});
}

TEST(AppendVerticesOnLine, LeavesOutThoseBeyondTheEnds)
{
    // The value already there shows that results are appended and nothing is cleared.
    std::vector<double> parameters{7};
    // Of the vertices, (2, 0) gives 0.5 and the end (4, 0) gives 1. The one at 5 is past the end
    // and the one 1e-9 above the line is not on it. The edge from (1, -1) to (1, 1) crosses the
    // line but has no vertex there, so it adds nothing.
    AppendVerticesOnLine(
        Line({0, 0}, {4, 0}), PolyLine({{2, 0}, {5, 0}, {3, 1e-9}, {1, -1}, {1, 1}, {4, 0}}), parameters);
    EXPECT_EQ(parameters, (std::vector<double>{7, 0.5, 1}));
}
} // namespace
