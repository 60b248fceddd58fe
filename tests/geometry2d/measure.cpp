/*
 * Checks distances from points to curves, length limits and angles between vectors. The nearest
 * point, called the foot, is tested by its distance, its place and its parameter along the curve.
 * Known values cover ties and ends, and a comparison with a fine polyline covers a grid of points.
 */
#include "geometry2d/measure/qd2dLength.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/qd2dVectorAngles.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "tests/geometry2d/GeometryTesting.h"

#include <cmath>
#include <numbers>

namespace
{
using namespace cadcam;
using std::numbers::pi;

TEST(qdMinSquaredDistance, FindsTheFootOnArcs)
{
    const Arc quarter({0, 0}, 1, 0, 90);
    const double diagonal = std::sqrt(0.5);
    // The last two cases have no single nearest point. From (-1, -1) both ends are at a squared
    // distance of 5 and the end is taken. From the centre the whole arc is equally near and its
    // start is taken.
    const struct
    {
        Point point;
        double squaredDistance;
        double parameter;
        Point foot;
    } cases[] = {
        {{2, 0}, 1, 0, {1, 0}},
        {{0, 3}, 4, 1, {0, 1}},
        {{2, 2}, std::pow(std::sqrt(8) - 1, 2), 0.5, {diagonal, diagonal}},
        {{-1, -1}, 5, 1, {0, 1}}, // as near to the start
        {{0, 0}, 1, 0, {1, 0}},
    };
    for (const auto& c : cases)
    {
        const auto foot = qdMinSquaredDistance::CalculateFoot<double>(c.point, quarter);
        EXPECT_NEAR(foot.squaredDistance, c.squaredDistance, 1e-12);
        EXPECT_NEAR(foot.parameter, c.parameter, 1e-12);
        ExpectNear(foot.point, c.foot);
    }
}

TEST(qdMinSquaredDistance, AgreesWithTheNearestOfManyPoints)
{
    const Contour profile = MakeContour(PolyLine({{-3, -1}, {0, 0}}), MakeBullNose());
    // The chords stay within 1e-9 of the profile, so distances to them can serve as reference for
    // a check to 1e-8.
    const PolyLine points = qd2dGeometryPolygonizer<double>::Polygonize(profile, 1e-9);
    for (double x = -4; x < 8; x += 1.3)
        for (double y = -3; y < 23; y += 1.7)
        {
            const Point point{x, y};
            const auto foot = qdMinSquaredDistance::CalculateFoot<double>(point, profile);
            const auto expected = qdMinSquaredDistance::CalculateToGeometry(point, points);
            // Distances are compared and not their squares, so the allowed error means the same
            // near the curve and far from it.
            EXPECT_NEAR(std::sqrt(foot.squaredDistance), std::sqrt(expected.squaredDistance), 1e-8);
            // The foot itself has to lie at the distance reported with it.
            EXPECT_NEAR(Length(foot.point - point), std::sqrt(foot.squaredDistance), 1e-8);
        }
}

TEST(qdMinSquaredDistance, GivesTheParameterAlongTheWholeCurve)
{
    const PolyLine corner({{0, 0}, {3, 0}, {3, 1}});
    // The foot is (3, 0.5), reached after 3 + 0.5 of a total length of 4. The parameter goes by
    // length, not by segment.
    EXPECT_DOUBLE_EQ(qdMinSquaredDistance::CalculateFoot<double>({9, 0.5}, corner).parameter, 3.5 / 4);
    EXPECT_EQ(qdMinSquaredDistance::CalculateToGeometry<double>({9, 0.5}, corner).segment, 1u);
    // The point is 1 away from both segments. The foot on the first, 2 along a length of 4, wins.
    EXPECT_EQ(qdMinSquaredDistance::CalculateFoot<double>({2, 1}, corner).parameter, 0.5); // the first of equals
}

TEST(qdMinSquaredDistance, RefusesWhatIsEmpty)
{
    const Point point{};
    EXPECT_EQ(GetError([&] { qdMinSquaredDistance::CalculateToGeometry(point, Contour()); }),
        "cadcam::qdMinSquaredDistance::CalculateToGeometry: Impossible to calculate distance to empty contour");
    // The contour has an element here, but that polyline has no points, so the error is raised one
    // level down and names the polyline.
    EXPECT_EQ(GetError([&] { qdMinSquaredDistance::Calculate<double>(point, MakeContour(PolyLine())); }),
        "cadcam::qdMinSquaredDistance::CalculateToGeometry: Impossible to calculate distance to epmty polyline");
    // A filled element doesn't make up for an empty contour beside it.
    EXPECT_EQ(GetError([&] { qdMinSquaredDistance::Calculate<double>(point, MakeContour(Line(), Contour())); }),
        "Empty contour doesn't have start/end points");
}

TEST(IsZeroLength, AddsUpTheElements)
{
    const Contour contour = MakeContour(Line({0, 0}, {1, 0}), Line({1, 0}, {3, 0}));
    EXPECT_FALSE(IsZeroLength(contour, 2.9));
    // The lengths 1 and 2 add up to exactly 3, which still counts as zero. IsLongerThan is strict,
    // so the two give opposite answers at the limit.
    EXPECT_TRUE(IsZeroLength(contour, 3));
    EXPECT_TRUE(IsZeroLength(Contour()));
    EXPECT_FALSE(IsZeroLength(PolyLine({{0, 0}, {1, 0}, {3, 0}}), 2.9));
    EXPECT_TRUE(IsLongerThan(contour, 2.9));
    EXPECT_FALSE(IsLongerThan(contour, 3));
}

TEST(qd2dVectorAngles, MeasureFromOneVectorToAnother)
{
    const Point right{1, 0};
    const Point up{0, 1};
    // Signed angles are positive counter-clockwise, so turning from up to right is negative. The
    // clockwise angle of the same turn is 90, and the polar angle of a vector pointing down is
    // 270, not -90.
    EXPECT_DOUBLE_EQ(GetSignedAngle(up, right), -pi / 2);
    EXPECT_DOUBLE_EQ(GetClockwiseAngleDeg(up, right), 90);
    EXPECT_DOUBLE_EQ(GetClockwiseAngleDeg(right, up), 270);
    EXPECT_DOUBLE_EQ(GetPolarAngleDeg(-up), 270);

    // The inner vector decides the way round. From right to down by way of up is three quarters
    // counter-clockwise. From right to up by way of down is three quarters clockwise, and the
    // result is positive as well.
    EXPECT_DOUBLE_EQ(GetAngleThroughInnerPoint(right, up, -up), 3 * pi / 2);
    EXPECT_DOUBLE_EQ(GetAngleThroughInnerPoint(right, -up, up), 3 * pi / 2);
    EXPECT_DOUBLE_EQ(GetAngleThroughInnerPoint(right, -right, up), 3 * pi / 2);
    // Only directions count, so ending at twice the start vector makes a full turn.
    EXPECT_DOUBLE_EQ(GetAngleThroughInnerPoint(right, up, 2 * right), 2 * pi);
    // An inner vector equal to the start leaves the way round undecided, which is an error.
    EXPECT_THROW(GetAngleThroughInnerPoint(right, right, up), misc::qdException);
}
} // namespace
