/*
 * Checks boolean operations on plane regions, given as closed polylines or as contours with arcs.
 * The polyline cases compare signed areas, which tell both the size of a resulting loop and
 * whether it is a hole. The contour cases look at lengths, areas and element counts, because
 * chords left in place of an arc would change them.
 */
#include "geometry2d/booleans/BooleanOperation.h"

#include "geometry2d/booleans/RestoreArcs.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "tests/geometry2d/GeometryTesting.h"

#include <numbers>

namespace
{
using namespace cadcam;
using enum BooleanOperationType;
using PolyLines = std::vector<PolyLine>;

PolyLine MakeRectangle(const Point& low, const Point& high)
{
    return PolyLine({low, {high.x, low.y}, high, {low.x, high.y}, low});
}

// Outer loops come back with a negative signed area and holes with a positive one, so the sign is
// flipped to make outlines count as positive.
std::vector<double> GetAreas(const PolyLines& polyLines)
{
    std::vector<double> areas;
    for (const PolyLine& polyLine : polyLines)
        areas.push_back(-polyLine.GetSignedArea());
    return areas;
}

TEST(BooleanOperation, CombinesRegions)
{
    const PolyLine square = MakeRectangle({0, 0}, {4, 4});
    const PolyLine corner = MakeRectangle({3, 3}, {6, 6});
    const PolyLine inner = MakeRectangle({1, 1}, {3, 3});
    const PolyLine island = MakeRectangle({1.5, 1.5}, {2.5, 2.5});
    // Areas are compared exactly and in order, so loops that come back in another order fail too.
    // The union covers 16 + 9 - 1 = 24. The rectangles all run the same way, so in the island case
    // it is nesting, not direction, that makes the middle one a hole.
    const struct
    {
        const char* name;
        PolyLines first, second;
        BooleanOperationType operation;
        std::vector<double> areas; ///< negative for holes
    } cases[] = {
        {"union", {square}, {corner}, Union, {24}},
        {"intersection", {square}, {corner}, Intersection, {1}},
        {"difference", {square}, {corner}, Difference, {15}},
        {"both differences", {square}, {corner}, SymmetricDifference, {15, 8}},
        {"a hole", {square}, {inner}, Difference, {16, -4}},
        {"an island in a hole", {island, inner, square}, {}, Union, {16, -4, 1}},
        {"nothing", {square}, {}, Intersection, {}},
        {"touching in one point", {square}, {MakeRectangle({4, 4}, {5, 5})}, Union, {1, 16}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(GetAreas(BooleanOperation(c.first, c.second, c.operation)), c.areas) << c.name;
    EXPECT_EQ(GetError(
                  [&] {
                      BooleanOperation({PolyLine({{0, 0}, {1, 0}, {1, 1}})}, {square}, Union);
                  }),
        "src must be closed poly line.");
}

TEST(BooleanOperation, KeepsArcsAndRealEdges)
{
    constexpr double kTolerance = 1e-5;
    const Contour disc = MakeContour(Arc({0, 0}, 5, 0, 360));
    const Contour half =
        MakeContour(Line({-9, 0}, {9, 0}), Line({9, 0}, {9, 9}), Line({9, 9}, {-9, 9}), Line({-9, 9}, {-9, 0}));
    const auto results = BooleanOperation({disc}, {half}, Intersection, kTolerance);
    ASSERT_EQ(results.size(), 1);
    EXPECT_TRUE(results[0].IsClosed());
    EXPECT_LE(results[0].GetElements().size(), 3);
    // The upper half of the disc is bounded by its diameter, 10, and half its circumference, 5 *
    // pi.
    EXPECT_NEAR(results[0].GetLength(), 10 + 5 * std::numbers::pi, 2 * kTolerance);
}

TEST(RestoreArcs, PutsArcsInThePlaceOfTheirChords)
{
    constexpr double kTolerance = 1e-3;
    const Contour half = MakeContour(Arc({0, 0}, 5, 0, 180), Line({-5, 0}, {5, 0}));
    const Contour chords = CreateContourFromPoints(qd2dGeometryPolygonizer<double>::Polygonize(half, kTolerance));
    const auto restored = RestoreArcs({chords}, {half}, kTolerance);
    ASSERT_EQ(restored.size(), 1);
    EXPECT_EQ(restored[0].GetElements().size(), 2);
    // The area must agree far more closely than the 1e-3 allowed to the chords, so the arc itself
    // has to come back.
    EXPECT_NEAR(GetSignedArea(restored[0]), GetSignedArea(half), 1e-9);
}
} // namespace
