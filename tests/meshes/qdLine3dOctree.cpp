/*
 * Checks that an octree returns the numbers of the stored segments whose cells a query segment
 * touches, widened by a distance. A numbered layer of cells makes exact answers readable, and
 * random segments then check that nothing near enough is missed at several depths. Answers come
 * sorted and without repeats, which both the exact comparisons and the binary search rely on.
 */
#include "meshes/qdLine3dOctree.h"
#include "tests/meshes/MeshTesting.h"

#include <algorithm>
#include <random>

namespace cadcam
{
namespace
{
using Elements = std::vector<std::uint64_t>;

/// Eight cells of size 1 an axis. Stores in each cell of the first layer, at its middle, 10 x + y.
qdLine3dOctree MakeNumberedLayer()
{
    // Depth 3 halves each axis three times, giving 2^3 = 8 cells.
    qdLine3dOctree octree({{0, 0, 0}, {8, 8, 8}}, 3);
    for (int x = 0; x < 8; ++x)
        for (int y = 0; y < 8; ++y)
        {
            // A segment of zero length in the middle of a cell touches no neighbour, so each
            // number belongs to one cell: 23 is x = 2, y = 3.
            const DoublePoint middle{x + 0.5, y + 0.5, 0.5};
            octree.AddSegment(middle, middle, 10 * x + y);
        }
    return octree;
}

// Touching a border counts for the cells on both sides. The leaning segment crosses x = 1 at y =
// 0.75, y = 1 at x = 1.5 and x = 2 at y = 1.25, so it meets 0, 10, 11 and 21, but not 1 or 20 from
// its bounding box. With distance 0.2, y = 3.1 reaches down to 2.9 and thus into row 2.
TEST(qdLine3dOctree, FindsTheCellsOfASegment)
{
    const qdLine3dOctree octree = MakeNumberedLayer();
    const struct
    {
        const char* name;
        DoublePoint start;
        DoublePoint end;
        double distance;
        Elements elements;
    } cases[] = {
        {"inside a cell", {2.2, 3.2, 0.5}, {2.8, 3.9, 0.5}, 0, {23}},
        {"along a row", {5.5, 3.5, 0.5}, {2.5, 3.5, 0.5}, 0, {23, 33, 43, 53}},
        {"on the border of two rows", {2.5, 3, 0.5}, {3.5, 3, 0.5}, 0, {22, 23, 32, 33}},
        {"through a corner", {2.5, 2.5, 0.5}, {3.5, 3.5, 0.5}, 0, {22, 23, 32, 33}},
        {"leaning", {0.5, 0.5, 0.5}, {2.5, 1.5, 0.5}, 0, {0, 10, 11, 21}},
        {"close to one border", {2.5, 3.1, 0.5}, {2.5, 3.5, 0.5}, 0.2, {22, 23}},
        {"farther than a cell", {0.5, 0.5, 0.5}, {0.5, 0.5, 0.5}, 1, {0, 1, 10, 11}},
        {"in the corner of the box", {8, 8, 0}, {8, 8, 0}, 0, {77}},
        {"from outside", {-5, 0.5, 0.5}, {0.5, 0.5, 0.5}, 0, {0}},
        {"above the layer", {0.5, 0.5, 1.5}, {7.5, 7.5, 7.5}, 0, {}},
        {"beside the box", {9, 0, 0}, {9, 8, 0}, 0, {}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(octree.GetElementsOfSegment(c.start, c.end, c.distance), c.elements) << c.name;
}

TEST(qdLine3dOctree, MissesNoSegmentWithinTheDistance)
{
    std::mt19937 random(3);
    std::uniform_real_distribution<double> draw(-1, 1);
    const auto drawPoint = [&] { return DoublePoint{draw(random), draw(random), draw(random)}; };
    for (const int depth : {1, 4, 9})
    {
        constexpr double kDistance = 0.02;
        qdLine3dOctree octree({{-1, -1, -1}, {1, 1, 1}}, depth);
        std::vector<std::pair<DoublePoint, DoublePoint>> segments;
        for (std::uint64_t i = 0; i < 300; ++i)
        {
            // The factor 0.9 keeps the stored segments inside the octree's box.
            segments.push_back({drawPoint() * 0.9, drawPoint() * 0.9});
            octree.AddSegment(segments[i].first, segments[i].second, i);
        }
        for (std::uint64_t i = 0; i < segments.size(); ++i)
        {
            // A segment that passes the middle of the stored one at the distance.
            const DoublePoint near = (segments[i].first + segments[i].second) / 2 + Normalized(drawPoint()) * kDistance;
            const DoublePoint way = drawPoint() * 0.05;
            const Elements found = octree.GetElementsOfSegment(near - way, near + way, kDistance);
            // Only the nearby segment must be found; others may come too, since whole cells are
            // returned.
            EXPECT_TRUE(std::ranges::binary_search(found, i));
        }
    }
}

TEST(qdLine3dOctree, TakesFlatBoxesButNotEveryDepth)
{
    // The box has no height in z, so cell sizes of zero must not spoil the search.
    qdLine3dOctree flat({{0, 0, 5}, {8, 8, 5}}, 3);
    flat.AddSegment({1, 1, 5}, {1, 7, 5}, 4);
    EXPECT_EQ(flat.GetElementsOfSegment({0, 4.5, 5}, {8, 4.5, 5}), Elements{4});
    EXPECT_EQ(flat.GetElementsOfSegment({3, 0, 5}, {8, 8, 5}), Elements());

    for (const int depth : {-1, 0, 32})
        EXPECT_EQ(GetError(
                      [&] {
                          qdLine3dOctree({{0, 0, 0}, {1, 1, 1}}, depth);
                      }),
            "Cannot create Octree with Deep = 0  or Deep > 31 !!!");
    // The far corner at the greatest depth must still fall into the last cell, not one past it.
    qdLine3dOctree deepest({{0, 0, 0}, {1, 1, 1}}, 31);
    deepest.AddSegment({1, 1, 1}, {1, 1, 1}, 6);
    EXPECT_EQ(deepest.GetElementsOfSegment({1, 1, 1}, {1, 1, 1}), Elements{6});
}
} // namespace
} // namespace cadcam
