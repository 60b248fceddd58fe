/*
 * Checks offsets of closed regions and of open profiles. Regions are compared by area and number
 * of contours, with expected areas worked out from squares, strips and circular sectors; profiles
 * by their ends and length. Random polygons are checked by the distance of the resulting joints
 * from the original outline. The GetArea helpers handle arcs exactly, because growing puts arcs
 * round the outward corners.
 */
#include "geometry2d/offset/qd2dContourOffsetter.h"

#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "tests/geometry2d/GeometryTesting.h"

#include <cmath>
#include <numbers>
#include <random>

namespace
{
using namespace cadcam;
using namespace qd2dContourOffsetter;
using std::numbers::pi;

/// Signed, positive when it runs counter-clockwise.
double GetArea(const Contour& contour)
{
    // Adds the triangles between the origin and each chord, which gives the enclosed area only if
    // the contour is closed.
    double area = 0;
    for (const auto& element : contour.GetElements())
    {
        const Point a = element->GetStartPoint();
        const Point b = element->GetEndPoint();
        area += (a.x * b.y - a.y * b.x) / 2;
        qd2dArcOrLineConstVisitor<double> visitor;
        element->AcceptVisitor(visitor);
        if (const Arc* arc = visitor.GetArc())
        {
            const double sweep = arc->GetSweepAngle() * pi / 180;
            // The area between an arc and its chord. A clockwise sweep is negative and makes this
            // negative too. For a full circle the chord part is 0 and this gives pi * r * r.
            area += arc->GetRadius() * arc->GetRadius() * (sweep - std::sin(sweep)) / 2;
        }
    }
    return area;
}

double GetArea(const std::vector<Contour>& contours)
{
    double area = 0;
    for (const Contour& contour : contours)
    {
        EXPECT_TRUE(contour.IsClosed());
        // Holes run the other way round than outlines, so their areas subtract themselves in the
        // sum.
        area += GetArea(contour);
    }
    return area;
}

PolyLine MakePolygon(std::vector<Point> points)
{
    // The parameter is taken by value so that the first point can be repeated at the end to close
    // the polygon.
    points.push_back(points.front());
    return PolyLine(points);
}

const PolyLine kSquare = MakePolygon({{0, 0}, {10, 0}, {10, 10}, {0, 10}});

TEST(qd2dContourOffsetter, GrowsAndShrinksRegions)
{
    const PolyLine hole = MakePolygon({{3, 3}, {7, 3}, {7, 7}, {3, 7}});
    const PolyLine far = MakePolygon({{11, 0}, {21, 0}, {21, 10}, {11, 10}});
    const PolyLine dumbbell = MakePolygon(
        {{0, 0}, {10, 0}, {10, 4}, {20, 4}, {20, 0}, {30, 0}, {30, 10}, {20, 10}, {20, 6}, {10, 6}, {10, 10}, {0, 10}});
    // Growing the square by 1 adds four strips of 10 and four quarter circles: 100 + 40 + pi. A
    // hole moves the opposite way, from 4 x 4 to 2 x 2. The two squares, 1 apart, share after
    // growing a strip of 10 and two halves of the lens of two unit circles, 2 * pi / 3 - sqrt(3) /
    // 2. Shrinking the dumbbell by 1.5 closes its bar of height 2 and leaves two 7 x 7 squares
    // with small bulges towards it.
    const struct
    {
        const char* name;
        std::vector<PolyLine> region;
        double distance;
        double area;
        std::size_t contours;
    } cases[] = {
        {"square", {kSquare}, 1, 140 + pi, 1},
        {"square", {kSquare}, -1, 64, 1},
        {"vanishes", {kSquare}, -6, 0, 0},
        {"vanishes exactly", {kSquare}, -5, 0, 0},
        {"hole", {kSquare, hole}, 1, 140 + pi - 4, 2},
        {"hole grows", {kSquare, hole}, -1, 64 - (16 + 16 + pi), 2},
        {"hole closes", {hole, kSquare}, 2, 10 * 10 + 80 + 4 * pi, 1},
        {"two grow into one", {kSquare, far}, 1, 2 * (140 + pi) - 10 - (2 * pi / 3 - std::sqrt(3) / 2), 1},
        {"one breaks in two", {dumbbell}, -1.5, 98.48015757, 2},
    };
    for (const auto& [name, region, distance, area, contours] : cases)
    {
        const std::vector<Contour> result = OffsetRegion(region, distance);
        EXPECT_EQ(result.size(), contours) << name << distance;
        EXPECT_NEAR(GetArea(result), area, 1e-6) << name << distance;
    }
    // An open polyline encloses no region.
    EXPECT_THROW(OffsetRegion(std::vector{PolyLine({{0, 0}, {1, 1}})}, 1), misc::qdException);
}

TEST(qd2dContourOffsetter, MovesProfilesOfToolsSideways)
{
    // From the axis to the axis, up the right side: outwards is to the right.
    const Contour profile = MakeContour(
        Line({0, 0}, {3, 0}), Arc({3, 2}, {3, 0}, {5, 2}, false), Line({5, 2}, {5, 20}), Line({5, 20}, {0, 20}));
    // Negative distances go to the right of the direction of travel. The rounded corner grows to
    // radius 2.5, and the sharp one at (5, 20) gets an arc of radius 0.5. The ends stay on x = 0.
    const std::vector<Contour> wider = OffsetToSide(std::vector{profile}, -0.5);
    ASSERT_EQ(wider.size(), 1u);
    ExpectNear(wider[0].GetStartPoint(), {0, -0.5});
    ExpectNear(wider[0].GetEndPoint(), {0, 20.5});
    EXPECT_NEAR(wider[0].GetLength(), 3 + 2.5 * pi / 2 + 18 + 0.5 * pi / 2 + 5, 1e-9);

    // On the inner side the sharp corner needs no arc: the lines are trimmed where they meet, the
    // upright to 17.5 and the top to 4.5.
    const std::vector<Contour> thinner = OffsetToSide(std::vector{profile}, 0.5);
    ASSERT_EQ(thinner.size(), 1u);
    ExpectNear(thinner[0].GetStartPoint(), {0, 0.5});
    ExpectNear(thinner[0].GetEndPoint(), {0, 19.5});
    EXPECT_NEAR(thinner[0].GetLength(), 3 + 1.5 * pi / 2 + 17.5 + 4.5, 1e-9);
}

TEST(qd2dContourOffsetter, KeepsItsDistanceFromRandomPolygons)
{
    std::mt19937 random(3);
    for (int i = 0; i < 300; ++i)
    {
        // A star about the centre never crosses itself.
        std::uniform_real_distribution<double> radius(3, 10);
        std::vector<Point> points;
        const int count = 3 + i % 20;
        for (int k = 0; k < count; ++k)
        {
            const double r = radius(random);
            points.push_back({r * std::cos(2 * pi * k / count), r * std::sin(2 * pi * k / count)});
        }
        const PolyLine polygon = MakePolygon(points);
        const double distance = std::uniform_real_distribution<double>(-2, 2)(random);
        double length = 0;
        for (const Contour& contour : OffsetRegion(std::vector{polygon}, distance))
        {
            ASSERT_TRUE(contour.IsClosed()) << i;
            length += contour.GetLength();
            // Every joint must lie at the offset distance from the outline, neither nearer nor
            // farther. Calculate returns the square, hence the root.
            for (const auto& element : contour.GetElements())
                for (const Point& point : {element->GetStartPoint(), element->GetEndPoint()})
                    ASSERT_NEAR(std::sqrt(qdMinSquaredDistance::Calculate(point, polygon)), std::abs(distance), 1e-5)
                        << i;
        }
        // Shrinking may leave nothing, growing may not.
        EXPECT_TRUE(distance < 0 || length > 0) << i;
    }
}
} // namespace
