/*
 * Tests how polylines are turned back into lines and arcs, and the interval sets that solve
 * inequalities. Known contours are broken into chords, fitted again and compared in element count,
 * length and distance; noisy circles check the tolerance along whole segments. A last test fixes
 * what the fitter leaves alone or refuses.
 */
#include "geometry2d/fitting/qdPolyLineArcFitter.h"

#include "geometry2d/fitting/qdIntervalSet.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "tests/geometry2d/RandomProfile.h"

namespace
{
using namespace cadcam;

// Limits beyond 1e300 count as open and are left blank, so "[..]" is the whole number line and an
// empty text the empty set.
std::string ToText(const qdIntervalSet& set)
{
    std::string text;
    for (const auto& [lower, upper] : set.GetIntervals())
        text += '[' + (lower < -1e300 ? "" : std::to_string(std::lround(lower))) + ".." +
                (upper > 1e300 ? "" : std::to_string(std::lround(upper))) + ']';
    return text;
}

TEST(qdIntervalSet, SolvesInequalities)
{
    // The arguments are the factors of a * x * x + b * x + c >= 0. With 0, 2, -4 the square drops
    // out and 2 * x >= 4 leaves x from 2 upwards.
    EXPECT_EQ(ToText(SolveSquareInequality(1, 0, -1)), "[..-1][1..]");
    EXPECT_EQ(ToText(SolveSquareInequality(-1, 0, 1)), "[-1..1]");
    EXPECT_EQ(ToText(SolveSquareInequality(1, 0, 1)), "[..]");
    EXPECT_EQ(ToText(SolveSquareInequality(-1, 0, -1)), "");
    EXPECT_EQ(ToText(SolveSquareInequality(0, 2, -4)), "[2..]");
    EXPECT_EQ(ToText(SolveSquareInequality(0, 0, -1)), "");
    EXPECT_EQ(ToText(SolveLinearInequality(-2, 4)), "[..2]");

    qdIntervalSet set(1, 2);
    set.Add({5, 6});
    set.Add({2, 3});
    EXPECT_EQ(ToText(set), "[1..3][5..6]");
    // Ends belong to their intervals: 2 joined two of them above, and here single points remain at
    // 3 and 5.
    set.Intersect({3, 5});
    EXPECT_EQ(ToText(set), "[3..3][5..5]");
}

TEST(qdPolyLineArcFitter, FindsTheLinesAndArcsAgain)
{
    constexpr double kTolerance = 1e-3;
    const struct
    {
        const char* name;
        Contour contour;
    } cases[] = {
        {"arc", MakeContour(Arc({1, 2}, 5, 30, 200))},
        {"clockwise arc", MakeContour(Arc({1, 2}, 5, 30, -300))},
        {"circle", MakeContour(Arc({1, 2}, 5, 30, 360))},
        {"bull nose", MakeBullNose()},
        {"corners only", MakeContour(Line({0, 0}, {5, 0}), Line({5, 0}, {5, 5}), Line({5, 5}, {9, 5}),
                             Line({9, 5}, {9, 9}), Line({9, 9}, {0, 9}))},
    };
    for (const auto& c : cases)
    {
        // The chords use up half the tolerance, which leaves the other half to the fitter.
        const PolyLine chords = qd2dGeometryPolygonizer<double>::Polygonize(c.contour, kTolerance / 2);
        const Contour fitted = qdPolyLineArcFitter(20, true).Fit2dPolyline(chords, kTolerance);
        EXPECT_TRUE(fitted.IsValid(1e-12)) << c.name;
        EXPECT_EQ(fitted.GetElements().size(), c.contour.GetElements().size()) << c.name;
        EXPECT_NEAR(fitted.GetLength(), c.contour.GetLength(), 0.01) << c.name;
        // Distances come squared, so the tolerance is squared as well, with a little room for
        // rounding.
        for (const Point& point : chords.GetPoints())
            EXPECT_LE(qdMinSquaredDistance::Calculate<double>(point, fitted), kTolerance * kTolerance * 1.001)
                << c.name;
    }
}

TEST(qdPolyLineArcFitter, StaysWithinTheToleranceOfWholeSegments)
{
    constexpr double kTolerance = 0.2;
    Random random(11);
    int circleCount = 0;
    for (int round = 0; round < 300; ++round)
    {
        // Round about a circle; with few corners its chords lie too deep for a single one.
        const int cornerCount = 8 + round % 30;
        // A chord lies 10 * (1 - cos(pi / n)) below the circle: 0.76 for 8 corners, far beyond the
        // tolerance, but 0.04 for 37. The counts at the end make sure that both outcomes, one
        // circle and several elements, really occur.
        PolyLine polygon;
        for (int i = 0; i < cornerCount; ++i)
        {
            const double angle = 2 * std::numbers::pi * i / cornerCount;
            polygon.AddPoint(Point{std::cos(angle), std::sin(angle)} * Draw(random, 9.95, 10.05));
        }
        polygon.Close();

        const Contour fitted = qdPolyLineArcFitter(100, true).Fit2dPolyline(polygon, kTolerance);
        circleCount += fitted.GetElements().size() == 1;
        // Measures from the fitted curve to the polygon, the other way round than the test before.
        // An arc that passes through the corners but bulges too far between them is caught here.
        const PolyLine dense = qd2dGeometryPolygonizer<double>::Polygonize(fitted, 1e-3);
        for (const Point& point : dense.GetPoints())
            EXPECT_LE(std::sqrt(qdMinSquaredDistance::Calculate<double>(point, polygon)), kTolerance + 1e-9);
    }
    EXPECT_GT(circleCount, 50);
    EXPECT_LT(circleCount, 250);
}

TEST(qdPolyLineArcFitter, LeavesArcsAndFewPointsAlone)
{
    const qdPolyLineArcFitter fitter(100, false);
    // These four points lie on one circle and still remain three lines. Five points in a row
    // aren't merged either, however generous the tolerance.
    EXPECT_EQ(fitter.Fit2dPolyline(PolyLine({{1, 0}, {0, 1}, {-1, 0}, {0, -1}}), 1).GetElements().size(), 3);
    EXPECT_EQ(fitter.Fit2dPolyline(PolyLine({{0, 0}, {1, 0}, {2, 0}, {3, 0}, {4, 0}}), 1).GetElements().size(), 4);

    // Both arcs belong to the same circle and meet at 90 degrees, yet they aren't joined into one.
    const Contour arcs = MakeContour(Arc({0, 0}, 5, 0, 90), Arc({0, 0}, 5, 90, 90));
    EXPECT_EQ(fitter.Fit2dPolyline(arcs, 1e-3).GetElements().size(), 2);
    EXPECT_EQ(GetError(
                  [&] {
                      fitter.Fit2dPolyline(MakeContour(PointCurve({0, 0})), 1e-3);
                  }),
        "cadcam::qdPolyLineArcFitter::Fit2dPolyline: Can't process anything other than arc or line");
}
} // namespace
