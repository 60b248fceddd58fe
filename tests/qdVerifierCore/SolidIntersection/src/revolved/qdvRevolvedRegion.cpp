/*
 * Checks a region in the half plane of a revolved body, where x runs along the axis and y is the
 * radius. Outlines are added as polygons or contours. The region is then asked for the intervals
 * it covers, either along the radius at a place on the axis or along the axis at a radius, and for
 * the normals at their ends. A signed distance that is worked out independently tells which points
 * and normals are right for a mix of overlapping shapes; the other tests look at borders, touching
 * outlines and rounded corners.
 */
#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedRegion.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Verifier::SI
{
namespace
{
using Region = qdvRevolvedRegion;
using Point = Region::Point;
using FloatPoint = cadcam::qdTPoint2d<float>;
using Contour = cadcam::qd2dContour<float>;
using Arc = cadcam::qd2dArc<float>;
using Line = cadcam::qd2dLine<float>;

// A single arc closes the outline. The sign of the sweep sets its direction, which must not matter
// for the area it encloses.
Contour MakeDisc(const FloatPoint& center, float radius, float sweep)
{
    Contour contour;
    contour.AddGeometry(misc::MakeAutoPointer<Arc>(center, radius, 30.0f, sweep));
    return contour;
}

cadcam::qd2dPolygon MakeHole(const Point& center, double radius)
{
    constexpr int kSides = 720;
    cadcam::qd2dPolygon hole;
    for (int i = 0; i < kSides; ++i)
    {
        // The negative angle makes the hole run clockwise, against the direction of the plate
        // around it. With 720 sides it strays from the true circle by about 2e-5 at radius 2, far
        // less than the steps of the test.
        const double angle = -2 * std::numbers::pi * i / kSides;
        hole.push_back(center + Point{std::cos(angle), std::sin(angle)} * radius);
    }
    return hole;
}

/// A line of a length with a half circle at either end, around a point.
Contour MakeSlot(const FloatPoint& center, float length, float radius)
{
    const float x = length / 2;
    Contour contour;
    // The four pieces follow each other counter-clockwise, from the lower line over the right end
    // and the upper line to the left end, each starting where the last one stopped.
    contour.AddGeometry(misc::MakeAutoPointer<Line>(center + FloatPoint{-x, -radius}, center + FloatPoint{x, -radius}));
    contour.AddGeometry(misc::MakeAutoPointer<Arc>(center + FloatPoint{x, 0}, radius, 270.0f, 180.0f));
    contour.AddGeometry(misc::MakeAutoPointer<Line>(center + FloatPoint{x, radius}, center + FloatPoint{-x, radius}));
    contour.AddGeometry(misc::MakeAutoPointer<Arc>(center + FloatPoint{-x, 0}, radius, 90.0f, 180.0f));
    return contour;
}

bool Contains(const std::vector<Region::Interval>& intervals, double place)
{
    // Both comparisons are strict, so a place right on a border doesn't count as inside.
    return std::ranges::any_of(
        intervals, [place](const auto& interval) { return place > interval.low.place && place < interval.high.place; });
}

/// Above 0 outside.
double GetDistance(const Point& p)
{
    const double plate = std::max({std::abs(p.x - 5) - 4, std::abs(p.y - 3) - 3}); // 1 to 9, 0 to 6
    const double bore = Length(p - Point{5, 3}) - 2;
    const double disc = Length(p - Point{9, 5}) - 3;
    const double slot = Length(Point{std::max(std::abs(p.x + 4) - 2, 0.0), p.y - 4}) - 1;
    // The maximum with -bore takes the hole out of the plate, and the minimum unites the shapes.
    // At (5, 3) the plate gives -3 and the hole turns that into 2; the disc is nearest with about
    // 1.47, so the point is outside. The disc reaches into the hole and fills that part again.
    return std::min({std::max(plate, -bore), disc, slot});
}
} // namespace

TEST(qdvRevolvedRegion, UnitesOutlinesAndLeavesHolesOut)
{
    for (const float turn : {360.0f, -360.0f})
    {
        Region region;
        region.Add({{{1, 0}, {9, 0}, {9, 6}, {1, 6}}, MakeHole({5, 3}, 2)});
        region.Add(MakeDisc({9, 5}, 3, turn));
        region.Add(MakeSlot({-4, 4}, 4, 1));

        std::vector<Region::Interval> intervals;
        const auto expectNormals = [&]
        {
            constexpr double kStep = 1e-3;
            for (const auto& [low, high] : intervals)
                for (const Region::End& end : {low, high})
                {
                    const Point& point = end.point;
                    // A small step along the normal has to lead out of the region by at least half
                    // its length, and a step back has to lead in. That catches normals that are
                    // turned round, too short or lean too far.
                    const Point step = region.GetNormal(end) * kStep;
                    EXPECT_GT(GetDistance(point + step), kStep / 2) << point.x << ", " << point.y;
                    EXPECT_LT(GetDistance(point - step), -kStep / 2) << point.x << ", " << point.y;
                }
        };
        // The odd starts and steps keep the samples off the straight borders, where inside and
        // outside can't be told apart: near 9 the place is 8.99, and near 6 the radius is 5.991.
        for (double x = -8.03; x < 13; x += 0.37)
        {
            region.FindRadii(x, intervals);
            expectNormals();
            for (double y = 0.011; y < 9; y += 0.23)
                EXPECT_EQ(Contains(intervals, y), GetDistance({x, y}) < 0) << x << ", " << y;
        }
        for (double y = 0.011; y < 9; y += 0.23)
        {
            region.FindLengths(y, intervals);
            expectNormals();
            for (double x = -8.03; x < 13; x += 0.37)
                EXPECT_EQ(Contains(intervals, x), GetDistance({x, y}) < 0) << x << ", " << y;
        }
    }
}

TEST(qdvRevolvedRegion, HoldsItsBorderAndJoinsWhatTouches)
{
    Region region;
    // Two rectangles share the side at 10. They have to come back as one interval, without a seam,
    // even for radii and places that lie exactly on a border.
    region.Add({{{0, 0}, {10, 0}, {10, 5}, {0, 5}}, {{10, 0}, {20, 0}, {20, 5}, {10, 5}}});
    std::vector<Region::Interval> intervals;
    for (const double radius : {0.0, 2.0, 5.0})
    {
        region.FindLengths(radius, intervals);
        ASSERT_EQ(intervals.size(), 1u) << radius;
        EXPECT_EQ(intervals[0].low.place, 0);
        EXPECT_EQ(intervals[0].high.place, 20);
    }
    for (const double place : {0.0, 10.0, 20.0})
    {
        region.FindRadii(place, intervals);
        ASSERT_EQ(intervals.size(), 1u) << place;
        EXPECT_EQ(intervals[0].high.place, 5);
    }
    region.FindRadii(20.1, intervals);
    EXPECT_TRUE(intervals.empty());
}

/// A bar with a rounded end.
TEST(qdvRevolvedRegion, HasTheNormalsOfTheCurveThatAPolygonStandsFor)
{
    constexpr double kRadius = 2;
    constexpr int kSides = 8;
    cadcam::qd2dPolygon bar{{-20, 0}, {kRadius, 0}};
    for (int i = 1; i <= kSides; ++i)
    {
        const double angle = std::numbers::pi / 2 * i / kSides;
        bar.push_back({kRadius * std::cos(angle), kRadius * std::sin(angle)});
    }
    bar.push_back({-20, kRadius});
    Region region;
    // The tolerance tells how far the polygon may stray from the curve it stands for. Eight sides
    // for a quarter circle of radius 2 stray by 2 * (1 - cos(5.625 degrees)), just under 0.01.
    region.Add({bar}, 0.01);
    std::vector<Region::Interval> intervals;
    for (double x = -19; x < 1.9; x += 0.1)
    {
        region.FindRadii(x, intervals);
        ASSERT_EQ(intervals.size(), 1u) << x;
        const Point normal = region.GetNormal(intervals[0].high);
        // The straight part must keep its upright normal exactly. On the round end the cross
        // product gives the sine of the angle to the radius; the flat sides alone would reach
        // about 0.098 at their corners, so the limit of 0.05 asks for normals that follow the
        // curve.
        if (x < 0)
            EXPECT_EQ(normal.x, 0) << x;
        else
            EXPECT_NEAR(Cross(normal, Point{x, intervals[0].high.place}) / kRadius, 0, 0.05) << x;
    }
}
} // namespace Verifier::SI
