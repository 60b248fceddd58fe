/*
 * Checks a pairwise test for edges that run side by side, and the search that applies it to a
 * whole list, in float and in double. Small cases fix where closeness ends. Then a large random
 * list compares the search with trying each pair, which relies on the pairwise test giving the
 * same answer in both orders, as the small cases check.
 */
#include "meshes/qdvCloseParallelEdgeFinder.h"

#include "tests/GetError.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

namespace VerifierUtil
{
namespace
{
template <class T>
class CloseParallelEdges : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(CloseParallelEdges, Precisions);

TYPED_TEST(CloseParallelEdges, RunSideBySide)
{
    using Edge = qdvEdge<TypeParam>;
    const struct
    {
        const char* name;
        Edge first;
        Edge second;
        bool areClose;
    } cases[] = {
        {"the same", {{0, 0, 0}, {10, 0, 0}}, {{0, 0, 0}, {10, 0, 0}}, true},
        {"reversed", {{0, 0, 0}, {10, 0, 0}}, {{10, 0, 0}, {0, 0, 0}}, true},
        {"half covered", {{0, 0, 0}, {10, 0, 0}}, {{5, 0, 0}, {15, 0, 0}}, true},
        {"one within the other", {{0, 0, 0}, {10, 0, 0}}, {{5, 0, 0}, {6, 0, 0}}, true},
        {"too short", {{0, 0, 0}, {10, 0, 0}}, {{5, 0, 0}, {TypeParam(5.4), 0, 0}}, false},
        {"end to end", {{0, 0, 0}, {10, 0, 0}}, {{10, 0, 0}, {20, 0, 0}}, false},
        {"one after the other", {{0, 0, 0}, {10, 0, 0}}, {{TypeParam(10.5), 0, 0}, {20, 0, 0}}, false},
        {"narrow gap", {{0, 0, 0}, {10, 0, 0}}, {{0, 0, TypeParam(0.05)}, {10, 0, TypeParam(0.05)}}, true},
        {"wide gap", {{0, 0, 0}, {10, 0, 0}}, {{0, 0, TypeParam(0.2)}, {10, 0, TypeParam(0.2)}}, false},
        {"crossing", {{0, 0, 0}, {10, 0, 0}}, {{5, -5, 0}, {5, 5, 0}}, false},
    };
    for (const auto& c : cases)
    {
        EXPECT_EQ(AreCloseParallel(c.first, c.second), c.areClose) << c.name;
        EXPECT_EQ(AreCloseParallel(c.second, c.first), c.areClose) << c.name;
        // One flag comes back for each edge, so a close pair sets both and any other pair sets
        // neither.
        EXPECT_EQ(FindCloseParallelEdges<TypeParam>(std::array{c.first, c.second}), std::vector(2, c.areClose))
            << c.name;
    }
    // A lone edge has no partner, so even one without a length gets false here, while the pair
    // below must fail for want of a direction.
    EXPECT_EQ(FindCloseParallelEdges<TypeParam>(std::array{Edge{}}), std::vector{false});
    EXPECT_EQ(GetError([] { AreCloseParallel(Edge{}, Edge{{0, 0, 0}, {1, 0, 0}}); }), "Can't normalize null vector.");
}

TYPED_TEST(CloseParallelEdges, AreAllFoundAmongMany)
{
    using Point = cadcam::qdTPoint3d<TypeParam>;
    std::mt19937 random(5);
    // Numbers are drawn as double and then rounded, so both precisions take the same draws from
    // the generator.
    const auto draw = [&](double size) { return TypeParam(std::uniform_real_distribution<double>(0, size)(random)); };
    std::vector<qdvEdge<TypeParam>> edges;
    for (int i = 0; i < 3000; ++i)
    {
        // Mostly upright, as the walls of a stock are, and of very different lengths.
        const Point start{std::floor(draw(40)), std::floor(draw(40)) + draw(0.05), draw(100)};
        // Starts share whole x and nearly whole y, so edges of one cell lie within reach of each
        // other. Lengths run from 1 to 6, but to 101 for one in ten.
        edges.push_back({start, start + Point{0, draw(0.01), draw(i % 10 == 0 ? 100 : 5) + 1}});
    }

    std::vector<bool> expected(edges.size());
    for (std::size_t i = 0; i < edges.size(); ++i)
        for (std::size_t j = 0; j < i; ++j)
            if (AreCloseParallel(edges[i], edges[j]))
                expected[i] = expected[j] = true;
    const auto count = std::ranges::count(expected, true);
    // Bounds of 300 and 2700 out of 3000 keep the comparison from passing with nearly all flags
    // equal.
    EXPECT_GT(count, 300);
    EXPECT_LT(count, 2700);
    EXPECT_EQ(FindCloseParallelEdges<TypeParam>(edges), expected);
}
} // namespace
} // namespace VerifierUtil
