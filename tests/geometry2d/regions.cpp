/*
 * Checks how closed polylines are sorted by what encloses them, and how the result is grouped into
 * outlines with holes. Nesting first yields a parent for every polyline and from the parents a
 * depth, and regions take such depths to tell outlines from holes. The input is mostly squares,
 * whose nesting and area can be worked out by hand.
 */
#include "geometry2d/regions/qd2dMultipleClosedPolyLine.h"
#include "geometry2d/regions/qd2dNesting.h"
#include "tests/geometry2d/GeometryTesting.h"

namespace
{
using namespace cadcam;
using Numbers = std::vector<std::size_t>;
using PolyLines = std::vector<PolyLine>;
using Region = qd2dMultipleClosedPolyLine;

PolyLine MakeSquare(const Point& center, double halfSide)
{
    // Runs counter-clockwise and repeats its first point to be closed. A half side of 3 gives a
    // side of 6 and a signed area of 36.
    PolyLine square({{-1, -1}, {1, -1}, {1, 1}, {-1, 1}, {-1, -1}});
    for (Point& point : square.GetPoints())
        point = center + point * halfSide;
    return square;
}

TEST(qd2dNesting, FindsWhatLiesInWhat)
{
    const PolyLines squares{MakeSquare({0, 0}, 1), MakeSquare({9, 0}, 1), MakeSquare({0, 0}, 3), MakeSquare({0, 0}, 4),
        MakeSquare({2, 2}, 0.5), MakeSquare({20, 0}, 1)};
    const Numbers parents = qd2dNesting::ComputeParents(squares);
    const Numbers depths = qd2dNesting::ComputeInclusionNumbers(parents);
    // The parent is the tightest enclosing polyline, so the first square names the one of half
    // side 3, not 4. A polyline that nothing encloses is its own parent, which ends the count of
    // the depth.
    EXPECT_EQ(parents, (Numbers{2, 1, 3, 3, 2, 5}));
    EXPECT_EQ(depths, (Numbers{2, 0, 1, 0, 2, 0}));

    // The first square reaches 0.001 out of the big one and still belongs to it; the last reaches
    // only 0.001 into it and stays on its own.
    const PolyLines straying{MakeSquare({3.001, 0}, 1), MakeSquare({0, 0}, 4), MakeSquare({4.999, 0}, 1)};
    EXPECT_EQ(qd2dNesting::ComputeParents(straying), (Numbers{1, 1, 2}));

    // The corners of the inner square lie inside, but its right edge sticks out by 0.02 at the
    // dent. It has to count as nested all the same.
    const PolyLine dented(
        {{-1.005, -1.005}, {1.005, -1.005}, {0.98, 0}, {1.005, 1.005}, {-1.005, 1.005}, {-1.005, -1.005}});
    EXPECT_EQ(qd2dNesting::ComputeParents({MakeSquare({0, 0}, 1), dented}), (Numbers{1, 1}));
}

TEST(qd2dNesting, RefusesWhatCrosses)
{
    const PolyLine square = MakeSquare({0, 0}, 2);
    const struct
    {
        PolyLines polyLines;
        const char* error;
    } cases[] = {
        {{square, MakeSquare({0, 0}, 1), MakeSquare({5, 0}, 1)}, "nothing thrown"},
        {{square, MakeSquare({2, 0}, 1)}, "Contours must not have intersection."},
        {{square, PolyLine({{0, 0}, {1, 0}, {1, 1}})}, "Outer contour must be closed."},
        {{PolyLine({{0, 0}, {1, 1}, {1, 0}, {0, 1}, {0, 0}})}, "Input polygon must not have selfintersections."},
    };
    for (const auto& [polyLines, error] : cases)
        EXPECT_EQ(GetError([&] { qd2dNesting::Check(polyLines); }), error);
}

TEST(qd2dMultipleClosedPolyLine, GroupsOutlinesWithTheirHoles)
{
    const PolyLines squares{MakeSquare({0, 0}, 1), MakeSquare({0, 0}, 2), MakeSquare({0, 0}, 3), MakeSquare({9, 0}, 1)};
    const auto trees = Region::BuildRegions(squares, false);
    ASSERT_EQ(trees.size(), 2u);
    EXPECT_EQ(trees[0].GetCount(), 3u);
    EXPECT_FALSE(trees[0].IsHole(0));
    EXPECT_TRUE(trees[0].IsHole(1));

    const auto regions = Region::BuildRegions(squares, true);
    ASSERT_EQ(regions.size(), 3u);
    // With the flag set, an outline keeps only its direct holes, and an island within a hole
    // starts a region of its own.
    EXPECT_EQ(regions[0].GetCount(), 1u);
    EXPECT_TRUE(regions[1].IsHole(0));
    EXPECT_FALSE(regions[1].IsHole(1));
    double area = 0;
    for (const PolyLine& polyLine : Region::CollectPolylines(regions))
        area += polyLine.GetSignedArea();
    // Outlines end up clockwise and holes counter-clockwise, hence the minus sign: 36 less the
    // hole of 16, then the island and the separate square with 4 each.
    EXPECT_EQ(area, -(36 - 16 + 4 + 4));
}

TEST(qd2dMultipleClosedPolyLine, HasOneOutline)
{
    const PolyLine square = MakeSquare({0, 0}, 1);
    const std::string prefix = "cadcam::qd2dMultipleClosedPolyLine<double>::";
    const auto getError = [&](const Numbers& numbers) { return GetError([&] { Region({square, square}, numbers); }); };
    // The numbers alone decide what is the outline, which has 0 and needn't come first. That both
    // squares coincide doesn't matter.
    EXPECT_EQ(getError({1, 0}), "nothing thrown");
    EXPECT_EQ(getError({0, 0}), prefix + "qd2dMultipleClosedPolyLine: Only one outer contour is allowed.");
    EXPECT_EQ(getError({1, 2}), prefix + "qd2dMultipleClosedPolyLine: There must be one outer contour.");
    EXPECT_EQ(getError({0}), prefix +
                                 "qd2dMultipleClosedPolyLine: Contour vector and inclusion number vector must have "
                                 "the same size.");
    EXPECT_EQ(GetError([&] { Region(square).GetContour(1); }), prefix + "GetContour: Contour index is out of range.");
}
} // namespace
