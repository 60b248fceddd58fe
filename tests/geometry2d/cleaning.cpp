/*
 * Checks the steps that tidy curves: merging arcs, dropping needless vertices, closing gaps,
 * removing close points, and converting, moving and dumping geometry. Most tests run a table of
 * small inputs that lie on either side of a tolerance. Many results are compared exactly, because
 * kept points must come through unchanged and not be computed anew.
 */
#include "geometry2d/fitting/qd2dArcMerger.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/qdCadcamRhinoDump.h"
#include "geometry2d/shaping/RemoveClosePoints.h"
#include "geometry2d/shaping/qd2dContourClosing.h"
#include "geometry2d/shaping/qd2dTranslator.h"
#include "geometry2d/shaping/qdGeometryTypeConverter.h"
#include "geometry2d/shaping/qdParallelSegmentsEliminator.h"
#include "tests/geometry2d/GeometryTesting.h"

#include <cmath>
#include <numbers>
#include <sstream>

/// Making contours simpler, closing and converting them.
namespace
{
using namespace cadcam;
using Points = PolyLine::Points;

TEST(qd2dArcMerger, JoinsArcsOfOneCircle)
{
    // The arcs take a centre, a radius, a start angle and a sweep. These cover 10 to 100, 100 to
    // 190 and 190 to 370 degrees, so the third doesn't touch the end of the first.
    const Arc first({1, 2}, 3, 10, 90);
    const Arc second({1, 2}, 3, 100, 90);
    const Arc third({1, 2}, 3, 190, 180);
    const auto merged = qd2dArcMerger::MergeTwoArcs(first, second, 1e-9);
    ASSERT_TRUE(merged);
    EXPECT_NEAR(merged->GetSweepAngle(), 180, 1e-9);
    // The end points are compared exactly: they have to be those of the input, not points worked
    // out again from the angles.
    EXPECT_EQ(merged->GetStartPoint(), first.GetStartPoint());
    EXPECT_EQ(merged->GetEndPoint(), second.GetEndPoint());

    const struct
    {
        const char* name;
        Arc next;
    } separate[] = {{"gap", third}, {"other way", Arc({1, 2}, 3, 100, -90)}, {"other circle", Arc({1, 1}, 4, 90, 90)}};
    for (const auto& [name, next] : separate)
        EXPECT_FALSE(qd2dArcMerger::MergeTwoArcs(first, next, 1e-9)) << name;
}

TEST(qd2dArcMerger, MergesAcrossTheStartOfAContour)
{
    const Arc circle({0, 0}, 1, 0, -360);
    const auto [half, rest] = circle.SplitAt(-180, {-1, 0});
    const Contour halves = qd2dArcMerger::MergeContourArcs(MakeContour(half, rest), false);
    ASSERT_EQ(halves.GetElements().size(), 1u);
    // Two half turns must add up to a whole one. A sweep that wrapped round to zero would show
    // here as a missing length of 2 * pi.
    EXPECT_NEAR(halves.GetLength(), circle.GetLength(), 1e-9);

    const Arc nose({0, 0}, 1, 0, 180);
    const auto [before, after] = nose.SplitAt(70, nose.GetPointAtAngle(70));
    // The contour starts in the middle of the nose, at 70 degrees, so the two parts of one arc are
    // its first and last elements.
    const Contour contour = MakeContour(after, Line({-1, 0}, {0, -1}), Line({0, -1}, {1, 0}), before);
    ASSERT_TRUE(contour.IsClosed());
    // With false the parts are joined across the start, which leaves one arc and two lines. With
    // true the start stays where it is and so do all four elements.
    EXPECT_EQ(qd2dArcMerger::MergeContourArcs(contour, false).GetElements().size(), 3u);
    EXPECT_EQ(qd2dArcMerger::MergeContourArcs(contour, true).GetElements().size(), 4u);
}

TEST(qdParallelSegmentsEliminator, KeepsOnlyTheVerticesThatTurn)
{
    // A vertex goes only if it lies within the tolerance of the straight run and the path keeps
    // its direction there. Where the path turns back, as in "there and back", the vertex stays
    // although all points are on one line. In "straight start" the closing point (0, 0) lies
    // inside an edge, so the ring begins and ends at (1, 0) instead.
    const struct
    {
        const char* name;
        Points points;
        Points expected;
    } cases[] = {
        {"run", {{0, 0}, {1, 0}, {2, 0}, {3, 1}}, {{0, 0}, {2, 0}, {3, 1}}},
        {"within the tolerance", {{0, 0}, {1, 1e-13}, {2, 0}}, {{0, 0}, {2, 0}}},
        {"beyond it", {{0, 0}, {1, 1e-11}, {2, 0}}, {{0, 0}, {1, 1e-11}, {2, 0}}},
        {"there and back", {{0, 0}, {2, 0}, {1, 0}}, {{0, 0}, {2, 0}, {1, 0}}},
        {"past the start", {{0, 0}, {1, 0}, {-2, 0}}, {{0, 0}, {1, 0}, {-2, 0}}},
        {"square", {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}, {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}},
        {"straight start", {{0, 0}, {1, 0}, {1, 1}, {-1, 1}, {-1, 0}, {0, 0}},
            {{1, 0}, {1, 1}, {-1, 1}, {-1, 0}, {1, 0}}},
        {"one point", {{3, 3}}, {{3, 3}}},
        {"nothing", {}, {}},
    };
    for (const auto& [name, points, expected] : cases)
    {
        PolyLine polyLine(points);
        qdParallelSegmentsEliminator::Eliminate(polyLine, 1e-12);
        EXPECT_EQ(polyLine.GetPoints(), expected) << name;
    }
}

TEST(qdParallelSegmentsEliminator, TakesLittleTimeForLongRuns)
{
    constexpr int kCount = 100000;
    PolyLine polyLine;
    // The heights repeat 0, 1e-6, 2e-6, all inside the tolerance, so the whole run shrinks to its
    // ends. Checking all earlier vertices again at each step would take about 5e9 checks, which
    // shows only as a very long run because nothing here measures time.
    for (int i = 0; i <= kCount; ++i)
        polyLine.GetPoints().push_back({1e-3 * i, 1e-6 * (i % 3)});
    qdParallelSegmentsEliminator::Eliminate(polyLine, 1e-5);
    EXPECT_EQ(polyLine.GetPoints(), (Points{{0, 0}, {1e-3 * kCount, 1e-6 * (kCount % 3)}}));
}

TEST(qdParallelSegmentsEliminator, KeepsClosedCurvesWithinTheToleranceWhereverTheyStart)
{
    constexpr int kCount = 100;
    // Every vertex of the ring turns by 3.6 degrees, so errors would pile up if only neighbours
    // were compared. At a tolerance of 0.5 a chord may span 14 steps, where it strays by 0.476,
    // but not 15, where it strays by 0.545.
    for (const double tolerance : {0.01, 0.05, 0.2, 0.5})
    {
        PolyLine ring;
        for (int i = 0; i < kCount; ++i)
            ring.AddPoint(
                {5 * std::cos(i * 2 * std::numbers::pi / kCount), 5 * std::sin(i * 2 * std::numbers::pi / kCount)});
        ring.Close();
        PolyLine simplified = ring;
        qdParallelSegmentsEliminator::Eliminate(simplified, tolerance);
        // The original vertices are measured against the simplified ring, including those near the
        // closing point. The distance comes squared, hence the root.
        for (const auto& point : ring.GetPoints())
            EXPECT_LE(std::sqrt(qdMinSquaredDistance::Calculate<double>(point, simplified)), tolerance);
    }
}

TEST(qdParallelSegmentsEliminator, SimplifiesContours)
{
    // The centre is 1e5 away and the chord is 1 long, so the arc rises only 1 / (8 * 1e5) =
    // 1.25e-6 above it and passes for straight at a tolerance of 1e-4.
    const Arc flat({0.5, 1e5}, {0, 0}, {1, 0}, false);
    const PolyLine corner({{1, 0}, {2, 0}, {2, 1}});
    const auto [arc1, arc2] = Arc({1, 1}, 1, 0, 180).SplitAt(90, {1, 2});
    Contour contour = MakeContour(flat, corner, MakeContour(arc1, arc2), Line({0, 1}, {0, 1 + 1e-14}));
    // The start is read from the contour because the tiny line before it ends at 1 + 1e-14, and
    // the contour has to be continuous.
    contour.AddGeometry(misc::MakeAutoPointer<Line>(contour.GetEndPoint(), Point{0, 0}));
    ASSERT_TRUE(contour.IsClosed());
    qdParallelSegmentsEliminator::Eliminate(contour, 1e-4);
    EXPECT_TRUE(contour.IsClosed());
    EXPECT_EQ(contour.GetElements().size(), 4u); // the corner stays

    // The gap of 1e-9 is refused although the tolerance is 1e-6: the tolerance is for straightness
    // and doesn't excuse gaps.
    Contour gap = MakeContour(Line({0, 0}, {1, 0}), Line({1, 1e-9}, {2, 0}));
    EXPECT_EQ(GetError([&] { qdParallelSegmentsEliminator::Eliminate(gap, 1e-6); }),
        "cadcam::qdParallelSegmentsEliminator::Eliminate: Can't eliminate non continuous contour.");
}

TEST(CloseContour, JoinsWhatNearlyMeetsAndBridgesTheRest)
{
    // At radius 10 the missing 1e-9 degrees leave a gap of about 1.7e-10, which must be closed
    // without adding an element.
    const Arc nearCircle({0, 0}, 10, 0, 360 - 1e-9);
    const struct
    {
        const char* name;
        Contour contour;
        std::size_t elementCount;
    } cases[] = {
        {"closed", MakeContour(Line({0, 0}, {1, 0}), Line({1, 0}, {0, 0})), 2},
        {"small gap", MakeContour(Line({0, 0}, {1, 0}), Arc({0.5, 0}, {1, 0}, {0, 1e-10}, false)), 2},
        {"wide gap", MakeContour(Line({0, 0}, {1, 0}), Line({1, 0}, {1, 1})), 3},
        {"nearly a circle", MakeContour(nearCircle), 1},
    };
    for (const auto& [name, contour, elementCount] : cases)
    {
        Contour closed = contour;
        CloseContour(closed);
        EXPECT_TRUE(closed.IsClosed()) << name;
        EXPECT_EQ(closed.GetElements().size(), elementCount) << name;
        // Only the wide gap, from (1, 1) back to (0, 0), gets a line of its own, and that adds the
        // root of 2. The small gaps must leave the length as it was.
        EXPECT_NEAR(closed.GetLength(), contour.GetLength() + (elementCount == 3 ? std::sqrt(2) : 0), 1e-6) << name;
    }
}

TEST(RemoveClosePoints, KeepsBothEnds)
{
    const PolyLine line({{0, 0}, {0.4, 0}, {1, 0}, {1.2, 0}});
    // The point at 1 is far enough from the start but only 0.2 from the end. The end has to stay,
    // so the point at 1 goes.
    EXPECT_EQ(RemoveClosePoints(line, 0.5).GetPoints(), (Points{{0, 0}, {1.2, 0}}));
    EXPECT_EQ(RemoveClosePoints(line, 0.1).GetPoints(), line.GetPoints());
}

TEST(qdGeometryTypeConverter, LeavesOutPointsThatCoincide)
{
    // A float can hold 1e-9 apart from 0, so the fourth point is left out for being close to the
    // last one, not because rounding makes them equal.
    const PolyLine closed({{0, 0}, {1, 0}, {1, 1}, {1e-9, 0}, {0, 0}});
    const auto converted = qdGeometryTypeConverter::ConvertPolyLine<float>(closed);
    EXPECT_EQ(converted.GetPoints(), (qd2dPolyLine<float>::Points{{0, 0}, {1, 0}, {1, 1}, {0, 0}}));
    EXPECT_EQ(qdGeometryTypeConverter::ConvertPolyLine<double>(converted).GetPoints().size(), 4u);
    // Empty elements are kept, so the count of elements survives the conversion.
    EXPECT_EQ(qdGeometryTypeConverter::Convert(MakeContour(Contour(), PolyLine())).GetElements().size(), 2u);
}

TEST(qd2dTranslator, MovesWithoutTurning)
{
    const Contour moved = qd2dTranslator::Translate(MakeBullNose(), {100, -7});
    EXPECT_TRUE(moved.IsClosed());
    EXPECT_EQ(moved.GetBoundingBox(), qd2dBoundingBox<double>({100, -7}, {105, 13}));
    // The doubled point at (1, 0) comes out once, so four points become three.
    const auto line = qd2dTranslator::Translate(PolyLine({{0, 0}, {1, 0}, {1, 0}, {2, 0}}), {5, 5});
    EXPECT_EQ(misc::DynamicCast<PolyLine>(line)->GetPoints(), (Points{{5, 5}, {6, 5}, {7, 5}}));
}

TEST(qdCadcamRhinoDump, WritesCommands)
{
    std::ostringstream output;
    qdCadcamRhinoDump<double>::DumpContour(
        MakeContour(Line({0, 0}, {10, 0}), Contour(), Arc({10, 5}, 5, 270, 90)), output);
    // A line is written twice, as points and as lines, and an empty contour writes nothing. The
    // arc gives its centre, its start point (270 degrees at radius 5 is 10,0) and its sweep.
    EXPECT_EQ(output.str(), "_Points\n0,0,0\n10,0,0\n_enter\n_Lines\n0,0,0\n10,0,0\n_enter\n"
                            "_Arc\n10,5,0\n10,0,0\n90\n_enter\n");
}
} // namespace
