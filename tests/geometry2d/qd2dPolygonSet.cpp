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

TEST(PolygonSet, GrowsAndShrinksWithHoles)
{
    qd2dPolygonSet grown(100);
    AddFrame(grown);
    grown.Grow(0.5, 1e-5);
    EXPECT_NEAR(GetArea(grown), 64 + 0.5 * (40 + 24) + (std::numbers::pi - 4) * 0.25, 1e-3);

    qd2dPolygonSet shrunk(100);
    AddFrame(shrunk);
    shrunk.Grow(-0.5, 1e-5);
    EXPECT_NEAR(GetArea(shrunk), 81 - 49 + (4 - std::numbers::pi) * 0.25, 1e-3);
}
} // namespace
