/*
 * Tests the boolean operations, offsets, covering and simplification of regions, which are lists
 * of polygons where outlines run counter-clockwise and holes clockwise. Results are judged by
 * independent means: GetArea sums signed areas, CountTurns tells whether a point is inside, and
 * GetDistance measures how far it is from the nearest border. Random cases use fixed seeds and
 * name their round on failure, so that one can be found again.
 */
#include "geometry2d/regions/qd2dRegion.h"

#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "tests/geometry2d/GeometryTesting.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace
{
using namespace cadcam;
using std::numbers::pi;

qd2dPolygon MakeBox(double x0, double y0, double x1, double y1)
{
    return {{x0, y0}, {x1, y0}, {x1, y1}, {x0, y1}};
}

qd2dPolygon MakeCircle(const Point& center, double radius, int count = 1000)
{
    qd2dPolygon circle;
    for (int i = 0; i < count; ++i)
        circle.push_back(center + Point{std::cos(2 * pi * i / count), std::sin(2 * pi * i / count)} * radius);
    return circle;
}

// The sum is signed, so holes take their area away. A polygon that runs the wrong way therefore
// shows up as a wrong total.
double GetArea(const qd2dRegion& region)
{
    double area = 0;
    for (const qd2dPolygon& polygon : region)
        for (std::size_t i = 0; i < polygon.size(); ++i)
            area += Cross(polygon[i], polygon[(i + 1) % polygon.size()]) / 2;
    return area;
}

/// How often the region's polygons go round the point, counter-clockwise.
int CountTurns(const qd2dRegion& region, const Point& point)
{
    int turns = 0;
    for (const qd2dPolygon& polygon : region)
        for (std::size_t i = 0; i < polygon.size(); ++i)
        {
            // Counts the edges that cross the ray from the point to the right, upward as +1 and
            // downward as -1. Testing y <= 0 at both ends gives a corner on the ray to one side,
            // so two edges meeting there aren't counted twice. An upward edge from (1, -1) to (1,
            // 1) has the cross product 2 and counts; the same edge at x = -1 has -2 and lies to
            // the left.
            const Point a = polygon[i] - point;
            const Point b = polygon[(i + 1) % polygon.size()] - point;
            if ((a.y <= 0) != (b.y <= 0) && (Cross(a, b) > 0) == (b.y > a.y))
                turns += b.y > a.y ? 1 : -1;
        }
    return turns;
}

double GetDistance(const qd2dRegion& region, const Point& point)
{
    // This is a squared distance, as are those it is compared with; a region without polygons thus
    // ends up about 31623 away.
    double distance = 1e9;
    for (qd2dPolygon polygon : region)
    {
        // The loop takes a copy because the polyline needs its first corner again at the end, or
        // the last edge would go unmeasured.
        polygon.push_back(polygon.front());
        distance = std::min(distance, qdMinSquaredDistance::Calculate(point, PolyLine(polygon)));
    }
    return std::sqrt(distance);
}

// Round numbers let corners lie on other lines, and lines on each other.
TEST(qd2dRegion, CombinesTrianglesAtRoundNumbers)
{
    std::mt19937 random(1);
    for (int i = 0; i < 2000; ++i)
    {
        SCOPED_TRACE(i);
        // Small grids make corners coincide often: with size 3 there are nine places for them. The
        // turn by 0, 0.3 or 0.6 radians then adds rounding, so that corners and lines meet almost
        // instead of exactly. Triangles may also collapse to a line or a point.
        const int size = 3 + i % 20;
        const double angle = i % 3 * 0.3;
        const auto turn = [angle](const Point& point)
        {
            return Point{point.x * std::cos(angle) - point.y * std::sin(angle),
                point.x * std::sin(angle) + point.y * std::cos(angle)};
        };
        const auto makeTriangles = [&]
        {
            qd2dRegion triangles;
            for (int k = 0; k < 1 + i % 4; ++k)
            {
                qd2dPolygon& triangle = triangles.emplace_back();
                for (int corner = 0; corner < 3; ++corner)
                    triangle.push_back(turn({1. * (random() % size), 1. * (random() % size)}));
                if (IsHole(triangle))
                    std::ranges::reverse(triangle);
            }
            return triangles;
        };
        const qd2dRegion first = makeTriangles();
        const qd2dRegion second = makeTriangles();
        const qd2dRegion results[] = {Combine(first, second, BooleanOperationType::Intersection),
            Combine(first, second, BooleanOperationType::Difference),
            Combine(first, second, BooleanOperationType::SymmetricDifference),
            Combine(first, second, BooleanOperationType::Union)};
        const auto trapezoids = SplitIntoTrapezoids(results[3]);
        std::uniform_real_distribution<double> coordinate(0, size);
        for (int k = 0; k < 20; ++k)
        {
            const Point point = turn({coordinate(random), coordinate(random)});
            // So close to a border, rounding may put the point on either side.
            if (std::min(GetDistance(first, point), GetDistance(second, point)) < 1e-6)
                continue;
            const bool isInFirst = CountTurns(first, point) > 0;
            const bool isInSecond = CountTurns(second, point) > 0;
            // Input triangles may overlap and give more than one turn, but a result must give
            // exactly 1 inside and 0 outside, so its polygons may not overlap.
            EXPECT_EQ(CountTurns(results[0], point), isInFirst && isInSecond);
            EXPECT_EQ(CountTurns(results[1], point), isInFirst && !isInSecond);
            EXPECT_EQ(CountTurns(results[2], point), isInFirst != isInSecond);
            EXPECT_EQ(CountTurns(results[3], point), isInFirst || isInSecond);
            const auto isWithin = [&](const qd2dTrapezoid& piece)
            {
                const double share = (point.x - piece.first) / (piece.last - piece.first);
                // The range is half open so that a point on the cut between two neighbours belongs
                // to one of them. The count below then proves that the pieces cover the union
                // without overlapping.
                return share >= 0 && share < 1 && point.y > std::lerp(piece.lowFirst, piece.lowLast, share) &&
                       point.y < std::lerp(piece.highFirst, piece.highLast, share);
            };
            EXPECT_EQ(std::ranges::count_if(trapezoids, isWithin), isInFirst || isInSecond);
        }
    }
}

/// Each corner that two outlines share once cost more than the one before, up to minutes.
TEST(qd2dRegion, UnitesPlatesWithALongCommonBorder)
{
    constexpr int kCount = 1000;
    qd2dPolygon upper;
    for (int i = 0; i <= kCount; ++i)
        upper.push_back({i * 1.0, std::sin(i)});
    // Has to be copied before the upper plate gets its top corners. Reversed, the border runs the
    // other way, which makes both plates counter-clockwise.
    qd2dPolygon lower(upper.rbegin(), upper.rend());
    upper.insert(upper.end(), {{kCount, 10}, {0, 10}});
    lower.insert(lower.end(), {{0, -10}, {kCount, -10}});
    const qd2dRegion whole = Unite({lower, upper});
    EXPECT_EQ(whole.size(), 1u);
    EXPECT_NEAR(GetArea(whole), 20 * kCount, 1e-6);
}

TEST(qd2dRegion, GrowsAndShrinks)
{
    const qd2dPolygon plate = MakeBox(0, 0, 10, 10);
    const qd2dPolygon dumbbell{
        {0, 0}, {10, 0}, {10, 4}, {20, 4}, {20, 0}, {30, 0}, {30, 10}, {20, 10}, {20, 6}, {10, 6}, {10, 10}, {0, 10}};
    qd2dPolygon horned{{0, 5}, {0, 0}, {8, 0}, {8, 5}}; // a bite as wide as the plate
    for (int i = 1; i < 500; ++i)
        horned.push_back(Point{4, 5} + Point{std::cos(pi * i / 500), -std::sin(pi * i / 500)} * 4);
    // The areas follow from geometry. When two plates grow into one, the overlap is a strip of 10
    // plus half a lens at each end, together 2 * pi / 3 - sqrt(3) / 2. The dumbbell's neck is 2
    // high and vanishes at 1.5 from both sides, which leaves two squares of 49 with small bulges
    // where it was. The horns become shorter: at x = 0.25 the bite, now 4.25 in radius, reaches
    // down to y = 3.
    const struct
    {
        const char* name;
        std::vector<qd2dPolygon> outlines;
        double distance;
        double area;
        std::size_t count;
    } cases[] = {
        {"grows", {plate}, 1, 140 + pi, 1},
        {"shrinks", {plate}, -1, 64, 1},
        {"vanishes", {plate}, -6, 0, 0},
        {"a hole shrinks", {MakeBox(3, 3, 7, 7), plate}, 1, 140 + pi - 4, 2},
        {"a hole grows", {plate, MakeBox(3, 3, 7, 7)}, -1, 64 - (32 + pi), 2},
        {"a hole closes", {plate, MakeBox(3, 3, 7, 7)}, 2, 180 + 4 * pi, 1},
        {"nothing is left", {plate}, -6, 0, 0},
        {"two grow into one", {plate, MakeBox(11, 0, 21, 10)}, 1, 2 * (140 + pi) - 10 - (2 * pi / 3 - std::sqrt(3) / 2),
            1},
        {"one breaks in two", {dumbbell}, -1.5, 98.48015757, 2},
        {"a hole that touches the edge", {plate, MakeCircle({5, 1}, 1)}, 0.25, 110 + pi / 16 - pi * 9 / 16, 2},
        {"a disc that touches a corner", {plate, MakeCircle({11, 10}, 1)}, -0.25, 9.5 * 9.5 + pi * 9 / 16, 2},
        {"horns", {horned}, -0.25, 7.5 * 4.75 - (7.5 + 4.25 * 4.25 * std::asin(3.75 / 4.25)), 1},
    };
    for (const auto& [name, outlines, distance, area, count] : cases)
    {
        const qd2dRegion result = Grow(MakeRegion(outlines), distance, 1e-6);
        EXPECT_EQ(result.size(), count) << name;
        EXPECT_NEAR(GetArea(result), area, 1e-3) << name;
    }
}

TEST(qd2dRegion, GrowsAlsoWhenAHoleInItsCornerComesFirst)
{
    // Clockwise, with its first corner on the plate's. The sides are 3.75, 5 and 6.25, so the
    // inscribed circle has the radius 1.25; moving them in by 1 leaves a fifth of the size and
    // 9.375 / 25 = 0.375 of the area.
    const qd2dPolygon hole{{0, 10}, {4, 7}, {1.75, 4}};
    EXPECT_NEAR(GetArea(Grow({hole, MakeBox(0, 0, 10, 10)}, 1, 1e-6)), 140 + pi - 0.375, 1e-3);
}

TEST(qd2dRegion, CoversCracksBetweenOutlinesWithinLimits)
{
    // The crack is 0.1 wide and bridged between y = 1 and 2. The outlines reach beyond the limits,
    // so the result is the limiting box grown by 0.1; a crack left open would miss about 0.4, far
    // more than the error allowed below.
    const qd2dRegion outlines{MakeBox(0, 0, 4.95, 6), MakeBox(5.05, 0, 20, 6), MakeBox(3, 1, 8, 2)};
    const qd2dRegion covered = Cover(outlines, {MakeBox(0, 0, 10, 5)}, 0.1, 1e-6);
    EXPECT_EQ(covered.size(), 1u);
    EXPECT_NEAR(GetArea(covered), 10 * 5 + 2 * (10 + 5) * 0.1 + std::numbers::pi * 0.01, 0.01);
}

TEST(qd2dRegion, KeepsItsDistanceFromStars)
{
    std::mt19937 random(3);
    for (int i = 0; i < 300; ++i)
    {
        std::uniform_real_distribution<double> radius(3, 10);
        qd2dPolygon star = MakeCircle({}, 1, 3 + i % 20);
        for (Point& corner : star)
            corner = corner * radius(random);
        const double distance = std::uniform_real_distribution<double>(-2, 2)(random);
        const qd2dRegion grown = Grow({star}, distance, 1e-6);
        EXPECT_TRUE(distance < 0 || !grown.empty()) << i;
        // Holds for round and sharp corners alike, as both lie on the border of the offset. A star
        // may vanish when it shrinks, and then nothing is left to measure.
        for (const qd2dPolygon& polygon : grown)
            for (const Point& corner : polygon)
                ASSERT_NEAR(GetDistance({star}, corner), std::abs(distance), 1e-5) << i;
    }
}

TEST(qd2dRegion, LeavesOutCornersWithinTheTolerance)
{
    constexpr double kTolerance = 0.01;
    for (const double hole : {0.0, 2.0})
    {
        // With a radius of 0 the hole is one point repeated 1000 times, which must neither fail
        // nor leave corners behind.
        const qd2dRegion ring = MakeRegion({MakeCircle({}, 10), MakeCircle({}, hole)});
        const qd2dRegion simple = Simplify(ring, kTolerance);
        std::size_t corners = 0;
        for (const qd2dPolygon& polygon : simple)
            corners += polygon.size();
        // A chord may stand off a circle of radius 10 by 0.01 if it spans about 0.089 radians, so
        // some 70 corners do, and about 31 for the hole.
        EXPECT_LT(corners, 130u);
        EXPECT_NEAR(GetArea(simple), GetArea(ring), 2 * pi * (10 + hole) * kTolerance);
    }
}
} // namespace
