/*
 * Runs the intersection and splitting code on small shapes whose results can be worked out by
 * hand, and on random input compared with a slow exhaustive answer. Tables of cases give the
 * expected counts of pieces, ends or elements, and small helpers turn results into plain values
 * that can be compared. Box pairs are checked against a double loop over all boxes, convex
 * decompositions against CountPieces, which recurses over the possible cuts. The random tests
 * start from constant seeds.
 */
#include "geometry2d/intersect/qd2dPointLocation.h"
#include "geometry2d/intersect/qd2dScanLine.h"
#include "geometry2d/intersect/qd2dSegmentIntersections.h"
#include "geometry2d/intersect/qdBoundingBoxesTree.h"
#include "geometry2d/split/CalculateRightEnvelope.h"
#include "geometry2d/split/qd2dConvexDecomposition.h"
#include "geometry2d/split/qd2dMonotoneContourConvexSplitter.h"
#include "geometry2d/split/qdSplitGeometries.h"
#include "geometry2d/split/qdUniquePointsSet.h"
#include "tests/geometry2d/GeometryTesting.h"
#include "tests/geometry2d/RandomProfile.h"

/// Cutting curves, and finding their parts.
namespace
{
using namespace cadcam;
using Points = PolyLine::Points;
using Elements = std::vector<Contour::Element>;

// Copies each argument into an element of its own, so one table row can mix lines and arcs and the
// same line can serve several rows.
template <class... Kinds>
Elements MakeElements(const Kinds&... elements)
{
    return {misc::MakeAutoPointer<Kinds>(elements)...};
}

TEST(qdBoundingBoxesTree, FindsWhatLookingAtAllFinds)
{
    Random random(1);
    for (const std::size_t count : {0, 1, 3, 100})
    {
        std::vector<qd2dBoundingBox<double>> boxes(count);
        for (std::size_t i = 1; i < count; ++i) // the first stays empty
        {
            // Whole coordinates make touching and equal boxes likely, and a width rounded to 0
            // gives a box without area; these are the borderline cases for an overlap test.
            const Point corner{std::round(Draw(random, 0, 20)), std::round(Draw(random, 0, 20))};
            boxes[i] = {corner, corner + Point{std::round(Draw(random, 0, 3)), 1}};
        }
        std::vector<std::pair<std::size_t, std::size_t>> expected;
        // Intersect changes the box it is called on, hence the copy. Two boxes form a pair when
        // something is left of that copy, even a mere edge or corner.
        for (std::size_t i = 0; i < count; ++i)
            for (std::size_t j = i + 1; j < count; ++j)
                if (auto common = boxes[i]; common.Intersect(boxes[j]), common.IsInitialized())
                    expected.emplace_back(i, j);

        std::vector<std::pair<std::size_t, std::size_t>> found;
        VisitOverlappingPairs(boxes, 0, [&](std::size_t i, std::size_t j) { found.emplace_back(i, j); });
        // The vectors are compared in order, so pairs must arrive with the smaller index first and
        // sorted as the double loop yields them.
        EXPECT_EQ(found, expected);
    }
}

TEST(qdUniquePointsSet, SharesCoordinates)
{
    // x and y are unified separately, each value falling to the lowest one of its group. With 0.1,
    // x = 1.05 becomes 1, but 1.15 stays, being 0.15 from the kept 1 although it is close to 1.05.
    // The y values 5.05 and 5.08 become 5, so two of the four points merge.
    const qdUniquePointsSet<double> points({{1.05, 5.08}, {1, 5}, {3, 5.05}, {1.15, 0}}, 0.1);
    EXPECT_EQ(points.GetAllPoints(), (Points{{1.15, 0}, {1, 5}, {3, 5}}));
    EXPECT_EQ(points.Find({1.05, 5.08}), (Point{1, 5}));
    // A point on the corner of the box counts as in it.
    EXPECT_EQ(points.GetPointsInBox({{1, 5}, {2, 9}}), (Points{{1, 5}}));
    EXPECT_EQ(GetError(
                  [&] {
                      // 0.95 is within 0.1 of the kept 1 but below it, and a value is only matched
                      // with kept values that are not above it.
                      points.Find({0.95, 5});
                  }),
        "cadcam::qdUniquePointsSet<double>::UnifyValue: not existing value in unique array");
    EXPECT_EQ(GetError(
                  [&] {
                      // Both 3 and 0 are known coordinates, but no point combines them, so this
                      // fails at a later stage than the lookup above.
                      points.Find({3, 0});
                  }),
        "cadcam::qdUniquePointsSet<double>::Find: a point near the provided point doesn't appear in the set.");
}

TEST(qdSplitGeometries, CutsWhereCurvesMeet)
{
    const Line level({0, 0}, {4, 0});
    const struct
    {
        const char* name;
        Elements geometries;
        std::size_t pieceCount;
        std::size_t endCount;
    } cases[] = {
        {"crossing", MakeElements(level, Line({1, -1}, {1, 1})), 4, 5},
        {"touching within the tolerance", MakeElements(level, Line({1, 1e-9}, {1, 1})), 3, 4},
        {"sharing an end", MakeElements(level, Line({4, 0}, {4, 1})), 2, 3},
        {"overlapping", MakeElements(level, Line({6, 0}, {2, 0})), 4, 4},
        {"circle", MakeElements(Arc({0, 0}, 1, 0, 360)), 4, 4},
        {"arcs of one circle", MakeElements(Arc({0, 0}, 1, 10, 60), Arc({0, 0}, 1, 80, -50)), 4, 4},
        {"line through a circle", MakeElements(Arc({2, 0}, 1, 0, 360), Line({0, 0.5}, {4, 0.5})), 9, 8},
        {"no length", MakeElements(level, Line({1, 1}, {1, 1})), 1, 2},
    };
    for (const auto& [name, geometries, pieceCount, endCount] : cases)
    {
        Points ends;
        EXPECT_EQ(qdSplitGeometries::Split(geometries, 1e-8, ends).size(), pieceCount) << name;
        EXPECT_EQ(ends.size(), endCount) << name;
    }
}

std::vector<PolyLine> Decompose(const PolyLine& polygon)
{
    std::vector<PolyLine> pieces;
    qd2dConvexDecomposition::Decompose(polygon, pieces);
    return pieces;
}

TEST(qd2dConvexDecomposition, NeedsAsFewPiecesAsPossible)
{
    // Cuts run from corner to corner. The plus has four inward corners but needs only two cuts,
    // each serving two of them. Flared arms lean so that no cut can serve two corners, hence four
    // cuts and 5 pieces. In the comb no corner lies steeply enough below a notch to fix it with
    // one cut; each notch needs two, and they share the one from (2, 1) to (4, 1), which makes
    // three cuts and 4 pieces.
    const struct
    {
        const char* name;
        Points corners;
        std::size_t pieceCount;
    } cases[] = {
        {"square", {{0, 0}, {1, 0}, {1, 1}, {0, 1}}, 1},
        {"clockwise", {{0, 0}, {0, 1}, {1, 1}, {1, 0}}, 1},
        {"L", {{0, 0}, {2, 0}, {2, 1}, {1, 1}, {1, 2}, {0, 2}}, 2},
        {"plus", {{1, 0}, {2, 0}, {2, 1}, {3, 1}, {3, 2}, {2, 2}, {2, 3}, {1, 3}, {1, 2}, {0, 2}, {0, 1}, {1, 1}}, 3},
        {"square with flared arms",
            {{1, 1}, {0, -3}, {3, -3}, {2, 1}, {6, 0}, {6, 3}, {2, 2}, {3, 6}, {0, 6}, {1, 2}, {-3, 3}, {-3, 0}}, 5},
        {"comb", {{0, 0}, {5, 0}, {5, 3}, {4, 1}, {3, 3}, {2, 1}, {1, 3}}, 4},
    };
    for (const auto& [name, corners, pieceCount] : cases)
    {
        PolyLine polygon(corners);
        // The tables list each corner once, while the decomposition refuses open polylines.
        polygon.Close();
        const std::vector<PolyLine> pieces = Decompose(polygon);
        EXPECT_EQ(pieces.size(), pieceCount) << name;
        double area = 0;
        for (const PolyLine& piece : pieces)
        {
            EXPECT_TRUE(piece.IsClosed() && IsConvex(piece)) << name;
            // The signed areas must add up to the positive area even for the clockwise square, so
            // this checks the direction of the pieces as well as gaps and overlaps between them.
            area += piece.GetSignedArea();
        }
        EXPECT_NEAR(area, std::abs(polygon.GetSignedArea()), 1e-12) << name;
    }
}

/// Tries every cut.
std::size_t CountPieces(const Points& corners)
{
    PolyLine polygon(corners);
    polygon.Close();
    if (IsConvex(polygon))
        return 1;
    const std::size_t count = corners.size();
    // An upper bound: even cutting into triangles alone takes only count - 2 pieces.
    std::size_t fewest = count;
    for (std::size_t i = 0; i < count; ++i)
        for (std::size_t j = i + 2; j < count; ++j)
        {
            const Point& a = corners[i];
            const Point& b = corners[j];
            // The middle of a cut must lie strictly inside. This drops cuts that run outside or
            // along the border, and also the pair of first and last corner, which are neighbours
            // that j = i + 2 doesn't skip; without that the recursion would get the same polygon
            // again and never end.
            bool isCut = GetPointLocation<double>((a + b) / 2, polygon, 1e-9) == qd2dLocation::Inside;
            // Edges that end in a or b are passed over, because they meet the cut at its own end.
            for (std::size_t k = 0; k < count && isCut; ++k)
                if (const std::size_t next = (k + 1) % count; k != i && k != j && next != i && next != j)
                    isCut = !DoSegmentsIntersect(a, b, corners[k], corners[next]);
            if (!isCut)
                continue;
            // Both parts keep corners i and j. With 9 corners, i = 0 and j = 2 the parts have 3
            // and 8 corners, so each recursion works on fewer corners.
            Points rest(corners.begin(), corners.begin() + i + 1);
            rest.insert(rest.end(), corners.begin() + j, corners.end());
            fewest = std::min(fewest, CountPieces({corners.begin() + i, corners.begin() + j + 1}) + CountPieces(rest));
        }
    return fewest;
}

TEST(qd2dConvexDecomposition, FindsTheBestOfAllCuts)
{
    Random random(7);
    for (int i = 0; i < 100; ++i)
    {
        Points corners;
        for (int k = 0; k < 9; ++k)
        {
            // Corners at steps of 40 degrees about the origin, at varying distances, give many
            // inward corners but no crossing edges. Nine corners keep the repeated search in
            // CountPieces affordable.
            const double angle = 2 * std::numbers::pi * k / 9;
            corners.push_back(Point{std::cos(angle), std::sin(angle)} * std::round(Draw(random, 1, 6)));
        }
        PolyLine polygon(corners);
        polygon.Close();
        EXPECT_EQ(Decompose(polygon).size(), CountPieces(corners));
    }
}

TEST(qd2dConvexDecomposition, RefusesWhatIsNoPolygon)
{
    const std::string prefix =
        "cadcam::qd2dConvexDecomposition::ValidateInput: qd2dConvexDecomposition doesn't support ";
    // Nothing closes the polyline here, so the second case repeats its first point to get past the
    // check for open ones.
    const auto getError = [](const Points& points) { return GetError([&] { Decompose(PolyLine(points)); }); };
    EXPECT_EQ(getError({{0, 0}, {1, 0}, {1, 1}, {0, 1}}), prefix + "open polylines.");
    EXPECT_EQ(getError({{0, 0}, {1, 1}, {1, 0}, {0, 1}, {0, 0}}), prefix + "self-intersected polygons.");
}

std::vector<std::size_t> CountElements(const std::vector<Contour>& parts)
{
    std::vector<std::size_t> counts;
    for (const Contour& part : parts)
        counts.push_back(part.GetElements().size());
    return counts;
}

TEST(qd2dMonotoneContourConvexSplitter, StartsAPartWhereTheShapeChanges)
{
    using namespace qd2dMonotoneContourConvexSplitter;
    using Counts = std::vector<std::size_t>;
    // Each list holds the number of elements per part. A convex part ends at a right turn, a
    // y-convex part only where x grows again after shrinking; so a right turn with x growing
    // throughout gives {1, 1} but {2}. The clockwise half circle gives three convex parts for
    // 0.14: an arc of 60 degrees leaves its chord by 1 - cos 30° = 0.134, one of 90 degrees by
    // 0.293. The speck would be a right turn, but is too short to count.
    const struct
    {
        const char* name;
        Contour contour;
        Counts convexParts;
        Counts yConvexParts;
    } cases[] = {
        {"bull nose", MakeContour(Line({0, 0}, {3, 0}), Arc({3, 2}, {3, 0}, {5, 2}, false), Line({5, 2}, {5, 20})), {3},
            {3}},
        {"turning right", MakeContour(Line({0, 0}, {1, 2}), Line({1, 2}, {3, 3})), {1, 1}, {2}},
        {"waist", MakeContour(Line({3, 0}, {2, 1}), Line({2, 1}, {3, 2}), Line({3, 2}, {2, 3})), {1, 2}, {1, 2}},
        {"waist with a straight", MakeContour(Line({2, 0}, {1, 1}), Line({1, 1}, {1, 2}), Line({1, 2}, {2, 3})),
            {1, 1, 1}, {2, 1}},
        {"gap", MakeContour(Line({0, 0}, {1, 0}), Line({2, 0}, {2, 1})), {1, 1}, {1, 1}},
        {"clockwise arc", MakeContour(Arc({0, 0}, {0, -1}, {0, 1}, true)), {1, 1, 1}, {1, 1}},
        {"speck", MakeContour(Line({0, 0}, {1, 9}), Line({1, 9}, {1 + 1e-7, 9})), {1}, {1}},
    };
    for (const auto& c : cases)
    {
        EXPECT_EQ(CountElements(SplitIntoConvexParts(c.contour, 0.14)), c.convexParts) << c.name;
        EXPECT_EQ(CountElements(SplitIntoYConvexParts(c.contour)), c.yConvexParts) << c.name;
    }
    EXPECT_EQ(GetError(
                  [] {
                      // The line runs downwards, and parts are only formed from contours that
                      // climb.
                      SplitIntoYConvexParts(MakeContour(Line({0, 1}, {1, 0})));
                  }),
        "Line is not y-monotone! Can't split contour into convex parts.");
}

Points GetPath(const Contour& contour)
{
    // Only the first start point is recorded, so a jump between elements would show as a missing
    // point in the path.
    Points path{contour.GetStartPoint()};
    for (const auto& element : contour.GetElements())
        path.push_back(element->GetEndPoint());
    return path;
}

TEST(CalculateRightEnvelope, FollowsWhatReachesFarthest)
{
    const Contour rectangle =
        MakeContour(Line({0, 0}, {1, 0}), Line({1, 0}, {1, 2}), Line({1, 2}, {0, 2}), Line({0, 2}, {0, 0}));
    EXPECT_EQ(GetPath(CalculateRightEnvelope(rectangle)), (Points{{0, 0}, {1, 0}, {1, 2}}));

    // At height 1 the second line appears at x = 2 while the first has reached 0.5. The envelope
    // jumps across along a horizontal line and stays on the second, which is farther right.
    const Contour apart = MakeContour(Line({0, 0}, {1, 2}), Line({2, 1}, {2, 3}));
    EXPECT_EQ(GetPath(CalculateRightEnvelope(apart)), (Points{{0, 0}, {0.5, 1}, {2, 1}, {2, 3}}));

    const Contour crossing = MakeContour(Line({0, 0}, {2, 2}), Line({2, 0}, {0, 2}));
    EXPECT_EQ(GetPath(CalculateRightEnvelope(crossing)), (Points{{2, 0}, {1, 1}, {2, 2}}));
    EXPECT_TRUE(CalculateRightEnvelope(Contour()).IsEmpty());
}

TEST(FindScanLineCrossings, CountsEdgesOnTheLineButNotCornersThatTouchIt)
{
    // A table with a notch in its top, standing on two feet.
    const Contour table = MakeContour(
        PolyLine({{0, 0}, {1, 0}, {1, 2}, {5, 2}, {5, 0}, {6, 0}, {6, 4}, {4, 4}, {3, 3}, {2, 4}, {0, 4}, {0, 0}}));
    // The crossings pair up into the stretches that belong to the shape, border included. At
    // height 2 the underside of the top lies on the line, yet the stretch runs from 0 to 6
    // unbroken; at height 3 the tip of the notch only touches the line and adds nothing.
    const struct
    {
        double height;
        std::vector<double> expected;
    } cases[] = {{0, {0, 1, 5, 6}}, {1, {0, 1, 5, 6}}, {2, {0, 6}}, {3, {0, 6}}, {3.5, {0, 2.5, 3.5, 6}},
        {4, {0, 2, 4, 6}}, {4.1, {}}};
    for (const auto& [height, expected] : cases)
    {
        std::vector<double> found;
        // Start plus direction reaches only x = 4, but crossings up to 6 are expected: the
        // direction stands for a whole line, not a segment.
        for (const auto& crossing : FindScanLineCrossings<double>(table, {-1, height}, {5, 0}))
            found.push_back(crossing.point.x);
        // Stops here on a wrong count, as the loop below indexes both lists.
        ASSERT_EQ(found.size(), expected.size()) << height;
        for (std::size_t i = 0; i < found.size(); ++i)
            EXPECT_NEAR(found[i], expected[i], 1e-12) << height;
    }
    const Contour circle = MakeContour(Arc({0, 0}, 1, 0, 360));
    EXPECT_EQ(FindScanLineCrossings<double>(circle, {0, 0}, {0, 1}).size(), 2u);
    // This line touches the circle at (-1, 0) without entering it.
    EXPECT_EQ(FindScanLineCrossings<double>(circle, {-1, 0}, {0, 1}).size(), 0u);
}
} // namespace
