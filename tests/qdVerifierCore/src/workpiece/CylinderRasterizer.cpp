/*
 * Compares the entry and exit that CylinderRasterizer finds on lines along Z with single points of
 * the line, which IsInside judges from the definition of a cylinder. Two further tests cover a
 * negative height and cylinders without volume.
 */
#include "qdVerifierCore/src/workpiece/CylinderRasterizer.h"

#include "tests/GetError.h"

#include <gtest/gtest.h>

#include <random>

namespace
{
using Verifier::CylinderRasterizer;
using Point = cadcam::qdTPoint3d<float>;

bool IsInside(const Point& point, const Point& axis, const Point& base, float radius, float height)
{
    // Measures the way along the axis only if the axis has length one, so callers normalize it
    // first.
    const float along = Dot(point - base, axis);
    return along >= 0 && along <= height && Length(point - base - axis * along) <= radius;
}

TEST(CylinderRasterizer, HitsWhereThePointsOfTheLineLieInside)
{
    constexpr float kMargin = 1e-3f;
    std::mt19937 random(11);
    const auto number = [&](float from, float to) { return std::uniform_real_distribution<float>(from, to)(random); };
    int hits = 0;
    for (int run = 0; run < 5000; ++run)
    {
        Point axis{number(-1, 1), number(-1, 1), number(-1, 1)};
        if (run % 3 == 0)
            axis.z = 0;
        // Lines along the axis meet the round side nowhere or run within it. This comes after the
        // flat axis above and wins where both apply, as in run 21.
        if (run % 7 == 0)
            axis = {0, 0, run % 2 ? 1.0f : -1.0f};
        axis = Normalized(axis);
        const Point base{number(-2, 2), number(-2, 2), 50};
        const float x = number(-4, 4);
        const float y = number(-4, 4);
        const auto hit = CylinderRasterizer(axis, base, 2, 5).IntersectNail(x, y);
        const auto isInside = [&](float z) { return IsInside({x, y, z}, axis, base, 2, 5); };
        if (!hit)
        {
            // No point of the cylinder is farther than 5.4 from its base at z = 50, so this range
            // holds all of it.
            for (float z = 40; z < 60; z += 0.1f)
                ASSERT_FALSE(isInside(z)) << run << " at " << z;
            continue;
        }
        // In so short a hit the points probed one margin inside either end would nearly coincide.
        if (hit->exit - hit->entry < 3 * kMargin)
            continue;
        ++hits;
        ASSERT_TRUE(isInside(hit->entry + kMargin) && isInside(hit->exit - kMargin)) << run;
        ASSERT_FALSE(isInside(hit->entry - kMargin) || isInside(hit->exit + kMargin)) << run;
        ASSERT_LE(hit->entryNormal.z, 0) << run;
        ASSERT_GE(hit->exitNormal.z, 0) << run;
    }
    EXPECT_GT(hits, 500);
}

TEST(CylinderRasterizer, TurnsOverForANegativeHeight)
{
    // The axis has length 2, yet the height counts in plain units: 10 - 4 gives 6, where an axis
    // left as it is would give 2.
    const auto hit = CylinderRasterizer({0, 0, 2}, {0, 0, 10}, 3, -4).IntersectNail(1, 1);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->entry, 6);
    EXPECT_EQ(hit->exit, 10);
}

TEST(CylinderRasterizer, RefusesWhatHasNoVolume)
{
    const auto getError = [](const Point& axis, float radius, float height)
    { return GetError([&] { CylinderRasterizer(axis, {}, radius, height); }); };
    EXPECT_EQ(getError({0, 0, 0}, 1, 1), "Cannot rasterize cylinder with zero cylinder-axis!");
    EXPECT_EQ(getError({0, 0, 1}, 0, 1), "Cannot rasterize cylinder with zero radius!");
    EXPECT_EQ(getError({0, 0, 1}, 1, 0), "Cannot rasterize cylinder with zero height!");
}
} // namespace
