/*
 * Checks the distance between convex point sets against boxes, whose distance has a simple
 * formula. Random pairs are made axis-aligned, their gaps give the expected value, and the corners
 * of both go through one common turn before the search sees them. The turn keeps distances, so the
 * formula still holds for the turned corners.
 */
#include "qdVerifierGeom/ConvexDistance.h"

#include "qdverifiermath/Quaternion.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <random>

namespace Verifier::geom
{
namespace
{
using Point = cadcam::qdTPoint3d<double>;

struct Box
{
    Point low;
    Point high;

    /// Some are flat, a line or a point, and half of the numbers are round.
    static Box Make(std::mt19937& generator)
    {
        // An extent from 0 to 4 that gets rounded becomes 0 below 0.5, so about one in 16 extents
        // is flat and corners coincide.
        const auto roll = [&](double low, double high)
        {
            const double value = std::uniform_real_distribution(low, high)(generator);
            return generator() % 2 != 0 ? std::round(value) : value;
        };
        const Point low{roll(-6, 6), roll(-6, 6), roll(-6, 6)};
        return {low, low + Point{roll(0, 4), roll(0, 4), roll(0, 4)}};
    }

    std::vector<Point> GetCorners(const MATH::Quaternion<double>& turn) const
    {
        std::vector<Point> corners;
        for (int i = 0; i < 8; ++i)
            corners.push_back(
                turn.Rotate(Point{i & 1 ? low.x : high.x, i & 2 ? low.y : high.y, i & 4 ? low.z : high.z}));
        return corners;
    }
};

TEST(ConvexDistance, OfBoxesIsThatOfTheirGaps)
{
    std::mt19937 generator{1};
    constexpr double kAny = std::numeric_limits<double>::max();
    for (int i = 0; i < 3000; ++i)
    {
        // Every third run stays unturned, which keeps faces parallel to the axes and round numbers
        // exact.
        const auto turn = MATH::Quaternion<double>::FromAxisAngle(
            i % 3 == 0 ? 0 : i, Normalized(Point{1, 0.5, std::sin(static_cast<double>(i))}));
        const Box a = Box::Make(generator);
        const Box b = Box::Make(generator);
        const auto getGap = [](double low, double high, double otherLow, double otherHigh) {
            // Ranges 0 to 2 and 5 to 6 give max(0, 3, -6) = 3; ranges that overlap give 0.
            return std::max({0.0, otherLow - high, low - otherHigh});
        };
        const double expected = std::hypot(getGap(a.low.x, a.high.x, b.low.x, b.high.x),
            getGap(a.low.y, a.high.y, b.low.y, b.high.y), getGap(a.low.z, a.high.z, b.low.z, b.high.z));

        const std::vector<Point> corners = a.GetCorners(turn);
        const std::vector<Point> others = b.GetCorners(turn);
        const auto nearest = FindNearestOfConvex(corners, others, kAny);
        ASSERT_TRUE(nearest);
        EXPECT_NEAR(nearest->distance, expected, 1e-9) << i;
        const std::array point{nearest->GetPoint<double>(corners)};
        // The nearest point of the first body must by itself be as far from the second.
        EXPECT_NEAR(FindNearestOfConvex(point, others, kAny)->distance, expected, 1e-7) << i;
        if (expected > 0)
        {
            // The last argument limits the search: just under the true distance nothing is found,
            // just over it something is.
            EXPECT_FALSE(FindNearestOfConvex(corners, others, expected * 0.999));
            EXPECT_TRUE(FindNearestOfConvex(corners, others, expected * 1.001));
        }
    }
}
} // namespace
} // namespace Verifier::geom
