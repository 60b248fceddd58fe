/*
 * Compares the answers of the tree with slower or simpler ways to get them: a numeric search over
 * each triangle, a ray query on a plain box, or counts known from the shape. Random scenes come
 * from a fixed seed, while the boxes and grids are placed so that lines run exactly through edges
 * and corners. There a crossing could be counted twice or missed, which would turn inside into
 * outside. Most scenes use the owner as the index of the triangle or as the number of its body.
 */
#include "meshes/TriangleTree.h"

#include "meshes/GetTriangles.h"
#include "qdVerifierGeom/RayAlignedBoxQuery.h"
#include "tests/meshes/MeshTesting.h"

#include <cmath>
#include <numbers>
#include <random>

namespace cadcam
{
namespace
{
using Triangle = TriangleTree::Triangle;
using ExactPoint = TriangleTree::ExactPoint;

constexpr std::array kAxes{0, 1, 2};

// Every instance starts from the same seed and so repeats the same points. The braces in Make fix
// the order of the draws as x, y, z, which function arguments would not.
class RandomPoints
{
public:
    FloatPoint Make(float size)
    {
        std::uniform_real_distribution<float> coordinate(-size, size);
        return {coordinate(m_generator), coordinate(m_generator), coordinate(m_generator)};
    }

private:
    std::mt19937 m_generator{1};
};

/// The smallest value between 0 and the end of a function that falls and then rises.
template <class Function>
double FindMinimum(double last, const Function& measure)
{
    // Each round compares two inner places and drops the third of the range that can't hold the
    // minimum. After 40 rounds (2/3)^40, about 1e-7 of the range, is left. The result is the
    // smallest value, not its place.
    double first = 0;
    for (int i = 0; i < 40; ++i)
    {
        const double third = (last - first) / 3;
        if (measure(first + third) < measure(last - third))
            last -= third;
        else
            first += third;
    }
    return measure((first + last) / 2);
}

// Every place of the triangle is a + toB * b + toC * c with b and c from 0 and b + c up to 1,
// hence the inner limit 1 - b. The distance to a convex shape has a single valley in both, so the
// nested searches can't stick in a wrong one; triangles without area work as well.
double SearchDistance(const Triangle& triangle, const ExactPoint& place)
{
    const ExactPoint a(triangle.corners[0]);
    const ExactPoint toB = ExactPoint(triangle.corners[1]) - a;
    const ExactPoint toC = ExactPoint(triangle.corners[2]) - a;
    return FindMinimum(1,
        [&](double b) { return FindMinimum(1 - b, [&](double c) { return Length(a + toB * b + toC * c - place); }); });
}

/// Lines and points are triangles, too.
TEST(TriangleTree, FindsAllNearASegment)
{
    const TriangleTree square(
        {{{FloatPoint(0, 0, 0), {4, 0, 0}, {4, 0, 0}}, 1}, {{FloatPoint(4, 0, 0), {4, 4, 0}, {4, 4, 0}}, 2},
            {{FloatPoint(4, 4, 0), {0, 4, 0}, {0, 4, 0}}, 3}, {{FloatPoint(2, 2, 0), {2, 2, 0}, {2, 2, 0}}, 4}});
    const struct
    {
        const char* name;
        ExactPoint start;
        ExactPoint end;
        double distance;
        std::vector<std::int32_t> owners;
    } cases[] = {
        {"across all", {2, -1, 0}, {2, 5, 0}, 0, {1, 3, 4}},
        {"leaning", {1, 1, 0}, {5, 5, 0}, 0, {2, 3, 4}},
        {"ends before", {2, 1, 0}, {2, 1.5, 0}, 0.4, {}},
        {"ends as near as the distance", {2, 1, 0}, {2, 1.5, 0}, 0.5, {4}},
        {"a point", {4, 1, 0}, {4, 1, 0}, 0, {2}},
        {"above", {0, 0, 1}, {4, 4, 1}, 0.5, {}},
        {"above, but near enough", {0, 0, 1}, {4, 4, 1}, 1, {1, 2, 3, 4}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(square.FindNearSegment(c.start, c.end, c.distance), c.owners) << c.name;
    EXPECT_TRUE(TriangleTree({}).FindNearSegment({}, {1, 1, 1}, 1).empty());

    RandomPoints points;
    std::vector<Triangle> lines;
    for (std::int32_t i = 0; i < 300; ++i)
    {
        const FloatPoint end = points.Make(1);
        lines.push_back({{points.Make(1), end, end}, i});
    }
    const TriangleTree tree(lines);
    for (const auto& [corners, owner] : lines) // each passes the middle of its line at the distance
    {
        constexpr double kDistance = 0.02;
        // The segment runs through a place 0.02 from the middle of the line, in a random
        // direction, so it comes at least that near. The extra 1e-6 below covers rounding, as the
        // corners are floats.
        const ExactPoint near =
            ExactPoint(corners[0] + corners[1]) / 2 + Normalized(ExactPoint(points.Make(1))) * kDistance;
        const ExactPoint way(points.Make(0.05f));
        EXPECT_TRUE(std::ranges::binary_search(tree.FindNearSegment(near - way, near + way, kDistance + 1e-6), owner));
    }
}

TEST(TriangleTree, FindsTheNearestOfAnyTriangles)
{
    RandomPoints points;
    std::vector<Triangle> triangles(150);
    for (std::size_t i = 0; i < triangles.size(); ++i)
    {
        const FloatPoint corner = points.Make(10);
        const FloatPoint side = points.Make(3);
        // Without an offset the third corner is the middle of the side, so every fourth triangle
        // is only a line.
        const FloatPoint offLine = i % 4 == 0 ? FloatPoint() : points.Make(3); // some have no area
        triangles[i] = {{corner, corner + side, corner + side * 0.5f + offLine}, static_cast<std::int32_t>(i)};
    }
    const TriangleTree tree(triangles);
    for (int i = 0; i < 20; ++i)
    {
        const ExactPoint place(points.Make(12));
        double smallest = 1e9;
        for (const Triangle& triangle : triangles)
            smallest = std::min(smallest, SearchDistance(triangle, place));
        const auto nearest = tree.FindNearest(place);
        EXPECT_NEAR(nearest->distance, smallest, 1e-5);
        // The distance alone could be right with a wrong place, so the point found must also lie
        // on the triangle that is named.
        EXPECT_NEAR(SearchDistance(triangles[nearest->triangle->owner], nearest->point), 0, 1e-5);
    }
    EXPECT_FALSE(TriangleTree({}).FindNearest({}));
}

/// Two tiled floors, and places halfway between them, as near as rounding allows.
TEST(TriangleTree, TakesTheFirstOfThoseThatAreEquallyNear)
{
    constexpr float kLow = 0.1f;
    constexpr float kHigh = 0.7f;
    for (const float first : {kLow, kHigh})
    {
        std::vector<Triangle> triangles;
        for (std::int32_t owner = 0; owner < 2; ++owner)
            for (float x = 0; x < 10; ++x)
                for (float y = 0; y < 10; ++y)
                {
                    // Owner 0 gets the height of the outer loop and owner 1 the other one. As the
                    // first floor is low once and high once, neither a preference for one side nor
                    // the rounding of the middle can give owner 0 both times.
                    const float z = (owner == 0) == (first == kLow) ? kLow : kHigh;
                    triangles.push_back({{FloatPoint(x, y, z), {x + 1, y, z}, {x + 1, y + 1, z}}, owner});
                    triangles.push_back({{FloatPoint(x, y, z), {x + 1, y + 1, z}, {x, y + 1, z}}, owner});
                }
        const TriangleTree tree(triangles);
        for (float x = 0.3f; x < 10; x += 0.7f)
            for (float y = 0.1f; y < 10; y += 0.7f)
                EXPECT_EQ(tree.FindNearest(ExactPoint(FloatPoint(x, y, (kLow + kHigh) / 2)))->triangle->owner, 0);
    }
}

TEST(TriangleTree, FindsHowNearALineComes)
{
    RandomPoints points;
    std::vector<Triangle> triangles(50);
    for (std::size_t i = 0; i < triangles.size(); ++i)
    {
        const FloatPoint a = points.Make(50);
        triangles[i] = {{a, a + points.Make(10), a + points.Make(10)}, static_cast<std::int32_t>(i)};
    }
    const TriangleTree tree(triangles);
    for (int i = 0; i < 100; ++i)
    {
        const ExactPoint from(points.Make(50));
        const ExactPoint way(points.Make(20));
        double expected = std::numeric_limits<double>::max();
        // Along a straight line the distance to a triangle also falls and then rises, so one
        // search per triangle is enough.
        for (const Triangle& triangle : triangles)
            expected = std::min(
                expected, FindMinimum(1, [&](double share)
                              { return Length(triangle.GetNearestPoint(from + way * share) - from - way * share); }));
        const std::array line{from, from + way};
        // No triangle here can be as far away as 1000, so this limit excludes nothing.
        const auto found = tree.FindNearest(line, 1000);
        ASSERT_TRUE(found);
        EXPECT_NEAR(found->distance, expected, 1e-4);
        EXPECT_NEAR(tree.FindNearest(found->GetPoint<double>(line))->distance, expected, 1e-4);
        // The limit itself is excluded: what is exactly that far away isn't found, unlike in
        // FindNearSegment.
        EXPECT_FALSE(tree.FindNearest(line, found->distance));
    }
}

/// Also through edges and corners, and from inside.
TEST(TriangleTree, FindsTheFirstOnARay)
{
    const cadcam::qdTPoint3d<float> low{1, 1, 1};
    const cadcam::qdTPoint3d<float> high{5, 4, 3};
    const TriangleTree tree(GetTriangles(MakeBox<float>(low, high)));
    // The starts lie on a grid of 0.5 that includes the planes of the box, so many rays meet edges
    // and corners exactly.
    for (const auto& way : {ExactPoint{0, 0, 1}, {0, -1, 0}, {1, 1, 0}, {-1, 1, 1}, {2.1, -2.9, -1e-3}})
        for (double x = 0; x <= 6; x += 0.5)
            for (double y = 0; y <= 5; y += 0.5)
                for (double z = 0; z <= 4; z += 0.5)
                {
                    const ExactPoint start{x, y, z};
                    const ExactPoint direction = Normalized(way);
                    Verifier::geom::RayAlignedBoxQuery box(
                        cadcam::qdTPoint3d<float>(start), cadcam::qdTPoint3d<float>(direction), low, high);
                    const bool passesBox = box.Find();
                    if (passesBox && box.entry * box.exit == 0)
                        continue; // it starts on the surface
                    // With a negative exit the whole box is behind the start.
                    const bool meetsBox = passesBox && box.exit > 0;
                    const auto first = tree.FindFirst(start, direction);
                    ASSERT_EQ(first.has_value(), meetsBox) << x << ' ' << y << ' ' << z;
                    if (!meetsBox)
                        continue;
                    // From (3, 2, 0) upwards the box is entered at 1. From (3, 2, 2) the entry is
                    // at -1, behind the start, so the first surface is the exit at 1.
                    EXPECT_NEAR(first->distance, box.entry > 0 ? box.entry : box.exit, 1e-5);
                }
}

TEST(TriangleTree, TellsInsideAlsoOnLinesThroughEdgesAndCorners)
{
    const TriangleTree tree(GetTriangles(MakeBox<float>({1, 1, 1}, {5, 4, 3})));
    std::vector<TriangleTree::Crossing> crossings;
    for (double x = 0; x <= 6; x += 0.5)
        for (double y = 0; y <= 5; y += 0.5)
            for (double z = 0.25; z <= 4; z += 0.5)
            {
                const ExactPoint place{x, y, z};
                for (const int axis : kAxes)
                {
                    tree.FindCrossings(place, axis, crossings);
                    // A line enters a closed surface as often as it leaves it, so an odd count
                    // means that an edge or corner was counted twice or missed. The list is reused
                    // without clearing, so each call has to start it afresh.
                    EXPECT_EQ(crossings.size() % 2, 0u) << x << ' ' << y << ' ' << z;
                }
                if (x == 1 || x == 5 || y == 1 || y == 4)
                    continue; // on the surface
                EXPECT_EQ(tree.IsInside(place, kAxes), x > 1 && x < 5 && y > 1 && y < 4 && z > 1 && z < 3);
            }
}

/// A round plate, whose flat sides are fans from its edge. The long triangles stand in several boxes.
TEST(TriangleTree, MeetsEachTriangleOfAFanOnce)
{
    constexpr int kSides = 200;
    constexpr float kRadius = 50;
    const auto getCorner = [](int i, float z)
    {
        // The remainder makes the last corner exactly equal to the first; the cosine and sine of a
        // full turn could differ in the last bits and leave a gap.
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i % kSides) / kSides;
        return FloatPoint(kRadius * std::cos(angle), kRadius * std::sin(angle), z);
    };
    std::vector<Triangle> triangles;
    for (int i = 0; i < kSides; ++i)
    {
        const FloatPoint low = getCorner(i, 0);
        const FloatPoint high = getCorner(i + 1, 5);
        triangles.push_back({{low, getCorner(i + 1, 0), high}, 0});
        triangles.push_back({{low, high, getCorner(i, 5)}, 0});
        // The first and the last triangle of each fan have corner 0 twice and thus no area. They
        // must not add crossings.
        triangles.push_back({{getCorner(0, 0), getCorner(i + 1, 0), low}, 0});
        triangles.push_back({{getCorner(0, 5), getCorner(i, 5), high}, 0});
    }
    const TriangleTree tree(triangles);
    RandomPoints points;
    std::vector<TriangleTree::Crossing> crossings;
    for (int i = 0; i < 2000; ++i)
    {
        const ExactPoint place(points.Make(45));
        const double radius = std::hypot(place.x, place.y);
        tree.FindCrossings(place, 2, crossings);
        // The middles of the 200 sides are only about 49.994 from the axis. Between 49.9 and 50
        // the right count depends on the direction, so there the size is compared with itself.
        EXPECT_EQ(crossings.size(), radius < 49.9 ? 2u : radius > 50 ? 0u : crossings.size());
        // Here the round wall is more than 9.9 away and a flat side less than 5, so the nearest
        // place is on a flat side.
        if (radius < 40 && std::abs(place.z) < 5)
        {
            EXPECT_NEAR(tree.FindNearest(place)->distance, std::min(std::abs(place.z), std::abs(place.z - 5)), 1e-4);
        }
    }
}

/// Many of the lines run through edges and corners, some past all triangles.
TEST(TriangleTree, FindsForARowWhatItFindsForEachLine)
{
    std::vector<Triangle> triangles = GetTriangles(MakeBox<float>({1, 1, 1}, {5, 4, 3}), 0);
    RandomPoints points;
    for (std::int32_t i = 1; i < 100; ++i)
        triangles.push_back({{points.Make(6), points.Make(6), points.Make(6)}, i});
    const TriangleTree tree(triangles);
    std::vector<double> places;
    for (double place = -7; place < 7; place += 0.25)
        places.push_back(place);
    std::vector<TriangleTree::Crossings> ofRow;
    TriangleTree::Crossings ofLine;
    for (const int axis : kAxes)
        for (double v = -7; v < 7; v += 0.5)
        {
            // The row holds lines along the axis that differ in the next coordinate and share the
            // one after that. For axis 2 the places are x and v is y.
            tree.FindCrossings({axis, places, v}, ofRow);
            ASSERT_EQ(ofRow.size(), places.size());
            for (std::size_t i = 0; i < places.size(); ++i)
            {
                ExactPoint place;
                place[(axis + 1) % 3] = places[i];
                place[(axis + 2) % 3] = v;
                tree.FindCrossings(place, axis, ofLine);
                // Heights are compared exactly, without a tolerance, so both ways have to
                // calculate and sort them alike.
                EXPECT_TRUE(std::ranges::equal(ofRow[i], ofLine,
                    [](const auto& a, const auto& b) { return a.height == b.height && a.owner == b.owner; }))
                    << axis << ": " << places[i] << ' ' << v;
            }
        }
}

TEST(TriangleTree, KeepsBodiesApart)
{
    // The boxes overlap from 1 to 4 in each direction. The first place below is inside both, so a
    // line leaves two surfaces from there: an even count for them together, but an odd one for
    // each owner alone. The last place is outside both.
    auto triangles = GetTriangles(MakeBox<float>({0, 0, 0}, {4, 4, 4}), 0);
    const auto others = GetTriangles(MakeBox<float>({1, 1, 1}, {5, 5, 5}), 1);
    triangles.insert(triangles.end(), others.begin(), others.end());
    const TriangleTree tree(triangles);
    EXPECT_TRUE(tree.IsInside({2.1, 2.2, 2.3}, kAxes, true));
    EXPECT_FALSE(tree.IsInside({2.1, 2.2, 2.3}, kAxes)); // as one surface the second box is a hollow
    EXPECT_FALSE(tree.IsInside({4.5, 0.5, 2}, kAxes, true));
}
} // namespace
} // namespace cadcam
