#include "geometry2d/intersect/qd2dPointLocation.h"
#include "geometry2d/intersect/qd2dSegmentIntersections.h"
#include "geometry2d/intersect/qdBoundingBoxesTree.h"
#include "geometry2d/split/qd2dConvexDecomposition.h"
#include "tests/geometry2d/GeometryTesting.h"
#include "tests/geometry2d/RandomProfile.h"

/// Cutting curves, and finding their parts.
namespace
{
using namespace cadcam;
using Points = PolyLine::Points;

TEST(qdBoundingBoxesTree, FindsWhatLookingAtAllFinds)
{
    Random random(1);
    for (const std::size_t count : {0, 1, 3, 100})
    {
        std::vector<qd2dBoundingBox<double>> boxes(count);
        for (std::size_t i = 1; i < count; ++i) // the first stays empty
        {
            const Point corner{std::round(Draw(random, 0, 20)), std::round(Draw(random, 0, 20))};
            boxes[i] = {corner, corner + Point{std::round(Draw(random, 0, 3)), 1}};
        }
        std::vector<std::pair<std::size_t, std::size_t>> expected;
        for (std::size_t i = 0; i < count; ++i)
            for (std::size_t j = i + 1; j < count; ++j)
                if (auto common = boxes[i]; common.Intersect(boxes[j]), common.IsInitialized())
                    expected.emplace_back(i, j);

        std::vector<std::pair<std::size_t, std::size_t>> found;
        VisitOverlappingPairs(boxes, 0, [&](std::size_t i, std::size_t j) { found.emplace_back(i, j); });
        EXPECT_EQ(found, expected);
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
        polygon.Close();
        const std::vector<PolyLine> pieces = Decompose(polygon);
        EXPECT_EQ(pieces.size(), pieceCount) << name;
        double area = 0;
        for (const PolyLine& piece : pieces)
        {
            EXPECT_TRUE(piece.IsClosed() && IsConvex(piece)) << name;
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
    std::size_t fewest = count;
    for (std::size_t i = 0; i < count; ++i)
        for (std::size_t j = i + 2; j < count; ++j)
        {
            const Point& a = corners[i];
            const Point& b = corners[j];
            bool isCut = GetPointLocation<double>((a + b) / 2, polygon, 1e-9) == qd2dLocation::Inside;
            for (std::size_t k = 0; k < count && isCut; ++k)
                if (const std::size_t next = (k + 1) % count; k != i && k != j && next != i && next != j)
                    isCut = !DoSegmentsIntersect(a, b, corners[k], corners[next]);
            if (!isCut)
                continue;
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
    const auto getError = [](const Points& points) { return GetError([&] { Decompose(PolyLine(points)); }); };
    EXPECT_EQ(getError({{0, 0}, {1, 0}, {1, 1}, {0, 1}}), prefix + "open polylines.");
    EXPECT_EQ(getError({{0, 0}, {1, 1}, {1, 0}, {0, 1}, {0, 0}}), prefix + "self-intersected polygons.");
}
} // namespace
