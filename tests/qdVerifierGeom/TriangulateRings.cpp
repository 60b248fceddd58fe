#include "qdVerifierGeom/TriangulateRings.h"

#include "qdVerifierGeom/GetTurn.h"
#include "qdVerifierGeom/qdWMException.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <map>
#include <random>

namespace
{
using Verifier::geom::Ring;
using Point = cadcam::qdTPoint2d<double>;
using Rings = std::vector<Ring>;

double GetArea(const Rings& rings)
{
    double area = 0;
    for (const Ring& ring : rings)
        for (std::size_t i = 0; i < ring.size(); ++i)
            area += Cross(ring[i], ring[(i + 1) % ring.size()]) / 2;
    return area;
}

/// Expects triangles that all run counter-clockwise and together have the region's area: then they don't overlap.
void ExpectCovered(const Rings& rings)
{
    double area = 0;
    for (const auto& [a, b, c] : Verifier::geom::TriangulateRings(rings))
    {
        EXPECT_EQ(Verifier::geom::GetTurn(a, b, c), 1);
        area += Cross(b - a, c - a) / 2;
    }
    EXPECT_NEAR(area, GetArea(rings), 1e-9);
}

/// The outlines and holes of random squares on a grid, with a point at each corner of a square. Many touch each other.
Rings MakeGridRegion(std::mt19937& random, int size, double angle)
{
    const auto rotate = [&](int x, int y) {
        return Point{std::cos(angle) * x - std::sin(angle) * y, std::sin(angle) * x + std::cos(angle) * y} * 0.37;
    };
    using Corner = std::pair<int, int>;
    std::multimap<Corner, Corner> ways;
    std::vector<bool> isFilled((size + 2) * (size + 2));
    const auto at = [&](int x, int y) { return (x + 1) * (size + 2) + y + 1; };
    for (int x = 0; x < size; ++x)
        for (int y = 0; y < size; ++y)
            isFilled[at(x, y)] = random() % 3 != 0;
    for (int x = 0; x < size; ++x)
        for (int y = 0; y < size; ++y)
        {
            if (!isFilled[at(x, y)])
                continue;
            if (!isFilled[at(x, y - 1)])
                ways.insert({{x, y}, {x + 1, y}});
            if (!isFilled[at(x + 1, y)])
                ways.insert({{x + 1, y}, {x + 1, y + 1}});
            if (!isFilled[at(x, y + 1)])
                ways.insert({{x + 1, y + 1}, {x, y + 1}});
            if (!isFilled[at(x - 1, y)])
                ways.insert({{x, y + 1}, {x, y}});
        }
    Rings rings;
    while (!ways.empty())
    {
        Ring& ring = rings.emplace_back();
        for (auto way = ways.begin(); way != ways.end();)
        {
            const auto [from, to] = *way;
            ring.push_back(rotate(from.first, from.second));
            ways.erase(way);
            way = ways.find(to);
        }
    }
    return rings;
}

TEST(TriangulateRings, CoversWhatTheySurround)
{
    const Ring square{{0, 0}, {4, 0}, {4, 4}, {0, 4}};
    for (const Rings& rings :
        {
            Rings{square}, Rings{{{0, 0}, {2, 0}, {2, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 0}}}, // on one line, and repeated
            Rings{{{0, 0}, {4, 0}, {6, 0}, {4, 0}, {4, 4}, {0, 4}}},                        // out and back
            Rings{square, {{1, 1}, {1, 3}, {3, 3}, {3, 1}}},
            Rings{square, {{0, 2}, {2, 3}, {2, 1}}},                                   // touches the outline's side
            Rings{square, {{0, 0}, {1, 2}, {2, 1}}, {{4, 4}, {3, 2}, {2, 1}}},         // each other, and corners
            Rings{square, {{1, 0}, {1, 1}, {3, 1}, {3, 0}}},                           // along a side
            Rings{square, {{1, 1}, {1, 2}, {2, 2}, {2, 1}}, {{2, 1}, {2, 3}, {3, 1}}}, // along a part of each other
        })
        ExpectCovered(rings);

    std::mt19937 random(1);
    for (int i = 0; i < 300; ++i)
        ExpectCovered(MakeGridRegion(random, 2 + i % 12, i % 2 * 0.3));
}

TEST(TriangulateRings, RefusesWhatHasNoClearInside)
{
    const Ring square{{0, 0}, {4, 0}, {4, 4}, {0, 4}};
    constexpr double kNoNumber = std::numeric_limits<double>::quiet_NaN();
    for (const Rings& rings : {
             Rings{{{0, 0}, {4, 0}, {0, 4}, {4, 4}}},                           // crosses itself
             Rings{square, {{3, 1}, {3, 2}, {5, 2}, {5, 1}}},                   // a hole across the outline
             Rings{square, {{5, 1}, {5, 2}, {6, 2}, {6, 1}}},                   // and outside
             Rings{square, {{1, 1}, {1, 3}, {3, 1}}, {{1, 1}, {3, 3}, {3, 1}}}, // holes across each other
             Rings{square, square},
             Rings{{{0, 0}, {4, 0}, {kNoNumber, 4}}},
         })
        EXPECT_THROW(Verifier::geom::TriangulateRings(rings), qdWMException);
}

TEST(GetTurn, IsNeverWrong)
{
    // Each of the steps is far smaller than the rounding of the products.
    const Point a{0.5, 0.5};
    const Point b{12, 12};
    const double step = 0x1p-53;
    EXPECT_EQ(Verifier::geom::GetTurn(a, b, {24, 24}), 0);
    EXPECT_EQ(Verifier::geom::GetTurn({0.5, 0.5 + step}, b, {24, 24}), 1);
    EXPECT_EQ(Verifier::geom::GetTurn({0.5 + 2 * step, 0.5}, b, {24, 24}), -1);
    EXPECT_EQ(Verifier::geom::GetTurn({1e-200, 0}, {0, 1e-200}, {-1e-200, 2e-200}), 0);
    EXPECT_EQ(Verifier::geom::GetTurn({1e-200, 0}, {0, 1e-200}, {0, 0}), 1);
    EXPECT_EQ(Verifier::geom::GetTurn({1e300, 0}, {0, 1e300}, {-1e300, 0}), 1);
}
} // namespace
