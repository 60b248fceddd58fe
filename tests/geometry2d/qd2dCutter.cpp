/*
 * Checks which stretches of a curve a cutter leaves over, and whether a curve stays within a given
 * distance of a polyline. GetRemainder answers in intervals of the parameter along the curve,
 * which are compared with worked values or, for random profiles, with the location of sampled
 * points. IsNearPolyline is tested on both sides of a known or sampled largest distance.
 */
#include "geometry2d/split/qd2dCutter.h"

#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "tests/geometry2d/RandomProfile.h"

#include <algorithm>

namespace
{
using namespace cadcam;

// Flattens the intervals into pairs of bounds: {0, 0.25, 0.5, 1} means that 0 to 0.25 and 0.5 to 1
// are left.
std::vector<double> GetBounds(const qdIntervalSet& set)
{
    std::vector<double> bounds;
    for (const auto& [lower, upper] : set.GetIntervals())
        bounds.insert(bounds.end(), {lower, upper});
    return bounds;
}

TEST(qd2dCutter, LeavesWhatLiesOutsideOrOnTheBorder)
{
    const qd2dCutter band = qd2dCutter::MakeAroundLine(Line({0, 0}, {10, 0}), 1);
    const qd2dCutter disc = qd2dCutter::MakeAroundPoint({5, 0}, 1);
    // The line along the band runs from x = -10 to 30, so 0.25 and 0.5 are x = 0 and 10: the band
    // ends flat, without caps. The arc of radius 2 rises above the band at 30 degrees and sinks
    // back at 150, hence 1 / 6 and 5 / 6. Pieces on the border or just touching it stay whole in
    // either direction.
    const struct
    {
        const char* name;
        const qd2dCutter& cutter;
        misc::qdAutoPointer<qd2dGeometry<double>> piece;
        std::vector<double> remainder;
    } cases[] = {
        {"along the band", band, misc::MakeAutoPointer<Line>(Point{-10, 0.5}, Point{30, 0.5}), {0, 0.25, 0.5, 1}},
        {"within the band", band, misc::MakeAutoPointer<Line>(Point{1, 0}, Point{9, 0.9}), {}},
        {"beside the band", band, misc::MakeAutoPointer<Line>(Point{0, 2}, Point{10, 2}), {0, 1}},
        {"on its side", band, misc::MakeAutoPointer<Line>(Point{8, 1}, Point{3, 1}), {0, 1}},
        {"an arc over the band", band, misc::MakeAutoPointer<Arc>(Point{5, 0}, 2, 0, 180), {1. / 6, 5. / 6}},
        {"through the disc", disc, misc::MakeAutoPointer<Line>(Point{5, -2}, Point{5, 2}), {0, 0.25, 0.75, 1}},
        {"touching the disc", disc, misc::MakeAutoPointer<Line>(Point{0, 1}, Point{10, 1}), {0, 1}},
        {"on its circle", disc, misc::MakeAutoPointer<Arc>(Point{5, 0}, 1, 100, -200), {0, 1}},
    };
    for (const auto& c : cases)
    {
        const std::vector<double> remainder = GetBounds(c.cutter.GetRemainder(*c.piece));
        // Lists of different lengths are unequal as well, so a missing or extra interval fails
        // here.
        EXPECT_TRUE(
            std::ranges::equal(remainder, c.remainder, [](double a, double b) { return std::abs(a - b) < 1e-12; }))
            << c.name << ": " << testing::PrintToString(remainder);
    }
    // A line without length gives the band no direction to be built along.
    EXPECT_EQ(GetError([] { qd2dCutter::MakeAroundLine(Line({1, 1}, {1, 1}), 1); }), "Can't normalize null vector.");
}

TEST(qd2dCutter, CutsAlongAnyProfile)
{
    Random random(4);
    for (int i = 0; i < 100; ++i)
    {
        const qd2dCutter cutter(MakeRandomProfile(random, 7));
        const qd2dPointLocator locator({cutter.GetBorder()});
        const Arc piece({Draw(random, -9, 9), Draw(random, -9, 9)}, Draw(random, 1, 20), 30, Draw(random, -360, 360));
        const qdIntervalSet remainder = cutter.GetRemainder(piece);
        // Samples at the middles of 100 equal steps, leaving out both ends of the piece.
        for (double parameter = 0.005; parameter < 1; parameter += 0.01)
        {
            const Point point = qdGeometryEvaluator::GetPointFromParameter(piece, parameter);
            // An interval of a single parameter: it is empty after the intersection exactly when
            // the cutter took that point away. Only points strictly inside the border may be
            // missing.
            qdIntervalSet place(parameter, parameter);
            place.Intersect(remainder);
            EXPECT_EQ(place.IsEmpty(), locator.GetLocation(point, 0) == qd2dLocation::Inside);
        }
    }
}

TEST(IsNearPolyline, TellsHowWellAPolygonFitsItsCircle)
{
    PolyLine hexagon;
    for (int corner = 0; corner <= 6; ++corner)
        hexagon.GetPoints().push_back(
            Point{std::cos(corner % 6 * std::numbers::pi / 3), std::sin(corner % 6 * std::numbers::pi / 3)});
    // The circle is farthest from the hexagon over the middle of a side, by 1 - cos 30° = 0.134.
    // Tolerances just above and just below this must give different answers.
    const double sagitta = 1 - std::sqrt(0.75);
    const Arc circle({0, 0}, 1, 0, 360);
    EXPECT_TRUE(IsNearPolyline(circle, hexagon, sagitta + 1e-6));
    EXPECT_FALSE(IsNearPolyline(circle, hexagon, sagitta - 1e-6));
}

TEST(IsNearPolyline, AgreesWithTheDistancesOfManyPoints)
{
    Random random(6);
    const auto drawPoint = [&] { return Point{Draw(random, -5, 5), Draw(random, -5, 5)}; };
    int nearCount = 0;
    for (int i = 0; i < 300; ++i)
    {
        const PolyLine polyLine({drawPoint(), drawPoint(), drawPoint(), drawPoint()});
        const Line piece(drawPoint(), drawPoint());
        double squaredDistance = 0;
        // A step of 1 / 1024 is exact in binary, so the loop ends precisely at 1 and samples both
        // ends of the line.
        for (double parameter = 0; parameter <= 1; parameter += 1. / 1024)
            squaredDistance =
                std::max(squaredDistance, qdMinSquaredDistance::CalculateToGeometry(
                                              qdGeometryEvaluator::GetPointFromParameter(piece, parameter), polyLine)
                                              .squaredDistance);
        // Between two of the points the distance grows by no more than half their own.
        const double distance = std::sqrt(squaredDistance);
        // The largest sampled distance can't exceed the true one, so a tolerance slightly below it
        // must fail; the factor leaves room for rounding.
        EXPECT_FALSE(IsNearPolyline(piece, polyLine, distance * 0.999));
        EXPECT_TRUE(IsNearPolyline(piece, polyLine, distance + piece.GetLength() / 2048 + 1e-9));
        nearCount += IsNearPolyline(piece, polyLine, 2);
    }
    // Makes sure that both answers occur often at a fixed tolerance of 2, so that the agreement
    // above isn't reached on one-sided input.
    EXPECT_GT(nearCount, 50);
    EXPECT_LT(nearCount, 250);
}
} // namespace
