/*
 * Checks hulls in two and three dimensions, a segment against a triangle, the crossing of two
 * segments and the distance from a segment to a triangle. Two helpers call the hull functions with
 * a filled output, so that leftovers would show up in the results. Other tests run through tables
 * that put degenerate shapes next to ordinary ones: points given as segments, triangles without
 * area, and coordinates that are not numbers.
 */
#include "qdVerifierGeom/WMAdapter.h"

#include "foundation/qdException.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <random>

namespace
{
using Point = cadcam::qdTPoint2d<float>;
using FlatPoints = std::vector<cadcam::qdTPoint2d<double>>;
using Points = std::vector<cadcam::qdTPoint3d<double>>;

FlatPoints GetFlatHull(const FlatPoints& points, double epsilon = 1e-5)
{
    FlatPoints hull{{9, 9}}; // what was there goes in every case
    WMAdapter::ConvexHull2d(points, hull, epsilon);
    return hull;
}

Points GetSolidHull(const Points& points)
{
    Points triangles{{9, 9, 9}};
    // The last argument is 0 here, so the tests of nearly flat input show what is dropped without
    // any tolerance from the caller.
    WMAdapter::ConvexHull3d(points, triangles, 0.0);
    return triangles;
}

TEST(ConvexHull, RunsAroundTheOutermostPoints)
{
    const FlatPoints hull = GetFlatHull({{0, 0}, {2, 0}, {1, 1}, {2, 2}, {0, 2}});
    // Four corners and the first one again to close the ring; the point in the middle is left out.
    ASSERT_EQ(hull.size(), 5u);
    EXPECT_EQ(hull.front(), hull.back());
    double area = 0;
    // Sums up the signed areas of triangles with the origin. The ring is closed, so no step from
    // the last point to the first is needed, and a clockwise ring would give -4.
    for (std::size_t i = 1; i < hull.size(); ++i)
        area += Cross(hull[i - 1], hull[i]) / 2;
    EXPECT_EQ(area, 4) << "counter-clockwise";
}

TEST(ConvexHull, StaysClosedWhenNeighboursCoincide)
{
    for (int start = 0; start < 5; ++start)
    {
        FlatPoints points{{0, 0}, {2, -1e-13}, {2 + 1e-13, 0}, {2, 2}, {0, 2}};
        // The two points that nearly coincide take every place in the list, including its end and
        // its start. The ring must come out closed with four corners each time.
        std::rotate(points.begin(), points.begin() + start, points.end());
        const FlatPoints hull = GetFlatHull(points, 0);
        EXPECT_EQ(hull.size(), 5u);
        EXPECT_EQ(hull.front(), hull.back());
    }
}

TEST(ConvexHull, TakesCoordinatesOfAnySize)
{
    // Products of two coordinates of 1e300 overflow a double, and 1e-310 is below its normal
    // range. All four points are corners at either size, and the closing point makes five.
    for (const double size : {1.0, 1e300})
        EXPECT_EQ(GetFlatHull({{0, 1e-310}, {size, 0}, {0.7 * size, 0.6 * size}, {1e-40 * size, size}}, 0).size(), 5u);
}

TEST(ConvexHull, WrapsTrianglesAroundSolidPoints)
{
    const Points triangles = GetSolidHull({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0.1, 0.1, 0.1}, {0, 0, 1}});
    // The tetrahedron has four faces of three corners each. The point at 0.1 adds none, as its
    // coordinates add up to 0.3 and the slanted face lies at 1.
    ASSERT_EQ(triangles.size(), 12u);
    double volume = 0;
    // Each triangle forms a signed tetrahedron with the origin. Three faces contain the origin and
    // add 0, so the slanted face alone gives 1/6; an inward winding would make it negative.
    for (std::size_t i = 0; i < triangles.size(); i += 3)
        volume += Dot(triangles[i], Cross(triangles[i + 1], triangles[i + 2])) / 6;
    EXPECT_NEAR(volume, 1.0 / 6, 1e-15) << "counter-clockwise seen from outside";
    EXPECT_EQ(triangles[0], Points::value_type{}) << "the lowest index comes first";
}

TEST(ConvexHull, IsEmptyForPointsWithoutExtent)
{
    EXPECT_TRUE(GetFlatHull(FlatPoints{}).empty());
    EXPECT_TRUE(GetFlatHull({{1, 1}, {1, 1}, {1, 1}}).empty());
    EXPECT_TRUE(GetFlatHull({{0, 0}, {1, 1}, {3, 3}}).empty());
    // Even with a tolerance of 0, a triangle with sides of 1e-13 counts as a single point.
    EXPECT_TRUE(GetFlatHull({{0, 0}, {1e-13, 0}, {0, 1e-13}}, 0).empty());
    EXPECT_TRUE(GetSolidHull(Points{}).empty());
    EXPECT_TRUE(GetSolidHull({{1, 2, 3}}).empty());
    EXPECT_TRUE(GetSolidHull({{0, 0, 0}, {1, 1, 1}, {2, 2, 2}, {5, 5, 5}}).empty());
    EXPECT_TRUE(GetSolidHull({{0, 0, 5}, {1, 0, 5}, {1, 1, 5}, {0, 1, 5}, {0.3, 0.4, 5}}).empty());

    // As good as flat.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> number(-1, 1);
    for (int i = 0; i < 300; ++i)
    {
        Points points(20);
        // Heights within 1e-7 of the plane, over a width of about 2, are too thin for a solid
        // hull, so the result is empty instead of a sliver.
        for (auto& p : points)
            p = {number(random), number(random), 1e-7 * number(random)};
        EXPECT_TRUE(GetSolidHull(points).empty());
    }
}

TEST(ConvexHull, RefusesPointsThatAreNotFinite)
{
    const double infinity = std::numeric_limits<double>::infinity();
    EXPECT_THROW(GetFlatHull({{0, 0}, {infinity, 0}, {0, 1}}), misc::qdException);
    // A single finite point gives an empty hull, but a single NaN throws, so the check for finite
    // numbers can't be skipped for short input.
    EXPECT_THROW(GetSolidHull({{0, 0, std::nan("")}}), misc::qdException);
}

TEST(IntersectSegmentTriangle2d, DecidesWithinTheTolerance)
{
    const struct
    {
        // The triangle is a, b, c and the segment runs from p to q; equal ends make it a point.
        // For a point on an edge the winding decides: (1, 0) is outside of the counter-clockwise
        // triangle and inside of the clockwise one. A segment wholly inside crosses no side, so
        // crossings alone can't decide.
        Point a, b, c, p, q;
        bool isMeeting;
    } cases[] = {
        {{0, 0}, {4, 0}, {0, 4}, {-5, 1}, {5, 1}, true},
        {{0, 0}, {4, 0}, {0, 4}, {1, 1}, {1.5f, 1}, true},   // wholly inside
        {{0, 0}, {4, 0}, {0, 4}, {5, 0}, {0, 5}, false},     // beside the long edge
        {{0, 0}, {4, 0}, {0, 4}, {1, 1}, {1, 1}, true},      // a point inside
        {{0, 0}, {4, 0}, {0, 4}, {1, 0}, {1, 0}, false},     // a point on the edge
        {{0, 0}, {0, 4}, {4, 0}, {1, 0}, {1, 0}, true},      // the same, seen from behind
        {{0, 0}, {0.001f, 2}, {0, 4}, {0, 1}, {0, 9}, true}, // along a needle
        {{0, 0}, {0.001f, 2}, {0, 4}, {0, 5}, {0, 9}, false},
        {{0, 0}, {4, 0}, {2, 0}, {1, -1}, {1, 1}, true}, // a flat triangle
        {{0, 0}, {4, 0}, {2, 0}, {5, -1}, {5, 1}, false},
        {{0, 0}, {4, 0}, {2, 0}, {3, 0}, {3, 0}, true},
        {{0, 0}, {4, 0}, {2, 0}, {5, 0}, {5, 0}, false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(WMAdapter::IntersectSegmentTriangle2d(c.a, c.b, c.c, c.p, c.q, 0.01f), c.isMeeting)
            << c.p.x << ' ' << c.p.y << " to " << c.q.x << ' ' << c.q.y;
}

TEST(IntersectLines, TellsCrossingsFromCommonLines)
{
    const struct
    {
        // The first segment always runs from (0, 0) to (4, 0).
        Point startB, endB;
        // True only for a single crossing. Segments on a common line give false but fill in both
        // ends of the first segment, even when they lie apart, so a caller has to look at the
        // points too.
        bool isCrossing;
        std::vector<Point> points;
    } cases[] = {
        {{1, -1}, {1, 3}, true, {{1, 0}}},
        {{4, -1}, {4, 3}, true, {{4, 0}}},           // through the very end
        {{5, -1}, {5, 3}, false, {}},                // only the extension is met
        {{0, 1}, {4, 1}, false, {}},                 // parallel
        {{2, 0}, {9, 0}, false, {{0, 0}, {4, 0}}},   // overlapping
        {{4, 0}, {9, 0}, false, {{0, 0}, {4, 0}}},   // end to end
        {{-9, 0}, {-6, 0}, false, {{0, 0}, {4, 0}}}, // apart on one line
        {{2, 7}, {2, 7}, false, {}},                 // a point beside the line
        {{2, 7}, {2, std::nanf("")}, false, {}},
    };
    for (const auto& c : cases)
    {
        std::vector<Point> points;
        EXPECT_EQ(WMAdapter::IntersectLines<float>({0, 0}, {4, 0}, c.startB, c.endB, points), c.isCrossing);
        EXPECT_EQ(points, c.points) << c.startB.x << ' ' << c.startB.y;
    }
}

TEST(GetSegmentTriangleSquaredDistance, FindsTheClosestPointOfTheSegment)
{
    using Vector = cadcam::qdTPoint3d<float>;
    const struct
    {
        // The triangle's first corner is the origin in each case.
        Vector start, end, v1, v2;
        // The distance stays squared: 2 above the triangle gives 4. With all corners at the
        // origin, the closest point (1, 0, 3) gives 1 + 9 = 10.
        float square;
        Vector closest;
    } cases[] = {
        {{1, 1, 5}, {1, 1, 2}, {4, 0, 0}, {0, 4, 0}, 4, {1, 1, 2}},
        {{1, 1, 5}, {1, 1, -5}, {4, 0, 0}, {0, 4, 0}, 0, {1, 1, 0}},
        {{1, 1, 3}, {1, 1, 3}, {4, 0, 0}, {0, 4, 0}, 9, {1, 1, 3}},  // a point
        {{1, 5, 3}, {1, -5, 3}, {4, 0, 0}, {2, 0, 0}, 9, {1, 0, 3}}, // a triangle without area
        {{1, 5, 3}, {1, -5, 3}, {0, 0, 0}, {0, 0, 0}, 10, {1, 0, 3}},
    };
    for (const auto& c : cases)
    {
        Vector closest;
        const float square =
            WMAdapter::GetSegmentTriangleSquaredDistance(c.start, c.end, {0, 0, 0}, c.v1, c.v2, closest);
        EXPECT_NEAR(square, c.square, 1e-5);
        EXPECT_LT(Length(closest - c.closest), 1e-5);
    }
    Vector closest;
    const Vector unknown{0, 0, std::nanf("")};
    // A coordinate that is no number must come through as NaN and not as a distance that looks
    // valid.
    EXPECT_TRUE(std::isnan(WMAdapter::GetSegmentTriangleSquaredDistance({}, unknown, {}, {}, {}, closest)));
}
} // namespace
