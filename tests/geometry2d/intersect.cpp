#include "geometry2d/intersect/qd2dArcSegmentIntersection.h"
#include "geometry2d/intersect/qd2dSegmentIntersections.h"
#include "tests/geometry2d/GeometryTesting.h"

namespace
{
using namespace cadcam;

TEST(SolveQuadratic, TellsTheKindsOfSolutionsApart)
{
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
        ASSERT_EQ(points.size(), c.points.size()) << c.name;
        for (std::size_t i = 0; i < points.size(); ++i)
            ExpectNear(points[i], c.points[i]);
    }
}

TEST(Intersect2dSegments, KnowsSegmentsOnOneLineEvenWhenApart)
{
    const Line segment({0, 0}, {2, 0});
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
        if (crossing.relation == qd2dSegmentRelation::Crossing)
            ExpectNear(crossing.point, {1, 0});
    }
}
} // namespace
