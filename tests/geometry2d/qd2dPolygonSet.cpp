/*
 * Checks unions, simplification and offsets of polygon sets by area, against sums that can be done
 * by hand. Shapes go in as corner lists through Add, GetArea adds up what GetPolygons returns, and
 * GetHoles tells separately which gaps are enclosed.
 */
#include "geometry2d/regions/qd2dPolygonSet.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{
using cadcam::qd2dPolygonSet;

qd2dPolygonSet::Polygon MakeBox(double x0, double y0, double x1, double y1)
{
    return {{x0, y0}, {x1, y0}, {x1, y1}, {x0, y1}};
}

// Absolute values make the direction of a polygon irrelevant, but a hole returned as a polygon of
// its own would be added: the frame would give 100 + 36 instead of 64.
double GetArea(const qd2dPolygonSet& set)
{
    double area = 0;
    for (const auto& polygon : set.GetPolygons())
    {
        double sum = 0;
        for (std::size_t i = 0; i < polygon.size(); ++i)
            sum += Cross(polygon[i], polygon[(i + 1) % polygon.size()]) / 2;
        area += std::abs(sum);
    }
    return area;
}

/// A frame of four boxes that overlap, one of them the other way round.
void AddFrame(qd2dPolygonSet& set)
{
    set.Add(MakeBox(0, 0, 10, 2));
    set.Add(MakeBox(0, 8, 10, 10));
    set.Add(MakeBox(0, 0, 2, 10));
    auto last = MakeBox(8, 0, 10, 10);
    std::ranges::reverse(last);
    set.Add(last);
}

TEST(PolygonSet, UnitesOverlappingPieces)
{
    qd2dPolygonSet set(100);
    AddFrame(set);
    EXPECT_NEAR(GetArea(set), 64, 1e-5);
    ASSERT_EQ(set.GetHoles().size(), 1u);

    set.Add(set.GetHoles().front());
    EXPECT_NEAR(GetArea(set), 100, 1e-5);
    EXPECT_TRUE(set.GetHoles().empty());
}

TEST(PolygonSet, LeavesOutCornersWithinTheTolerance)
{
    constexpr int kCorners = 1000;
    constexpr double kTolerance = 0.01;
    for (const double hole : {0.0, 2.0})
    {
        qd2dPolygonSet set(100);
        qd2dPolygonSet::Polygon ring;
        for (int i = 0; i < kCorners; ++i)
            ring.push_back({10 * std::cos(2 * std::numbers::pi * i / kCorners),
                10 * std::sin(2 * std::numbers::pi * i / kCorners)});
        // The ring is really a C: between its last and first corners a slit of 1/1000 of a turn
        // stays open.
        for (int i = kCorners; hole > 0 && i-- > 0;) // back and round the hole
            ring.push_back({hole * std::cos(2 * std::numbers::pi * i / kCorners),
                hole * std::sin(2 * std::numbers::pi * i / kCorners)});
        set.Add(ring);
        const double area = GetArea(set);
        set.Simplify(kTolerance);
        std::size_t corners = 0;
        for (const auto& polygon : set.GetPolygons())
            corners += polygon.size();
        EXPECT_LT(corners, 130u);
        EXPECT_NEAR(GetArea(set), area, 2 * std::numbers::pi * (10 + hole) * kTolerance);
    }
}

TEST(PolygonSet, GrowsAndShrinksWithHoles)
{
    qd2dPolygonSet grown(100);
    AddFrame(grown);
    grown.Grow(0.5, 1e-5);
    // Convex corners turn round and concave ones stay sharp: the outline gains 20 + pi/4, while
    // the 6 by 6 hole shrinks to 5 by 5 and so gives up 11.
    EXPECT_NEAR(GetArea(grown), 64 + 0.5 * (40 + 24) + (std::numbers::pi - 4) * 0.25, 1e-3);

    qd2dPolygonSet shrunk(100);
    AddFrame(shrunk);
    shrunk.Grow(-0.5, 1e-5);
    EXPECT_NEAR(GetArea(shrunk), 81 - 49 + (4 - std::numbers::pi) * 0.25, 1e-3);
}
} // namespace
