/*
 * Computes the contact curves of a rounded cylinder for 3000 tool axes that are parallel to a
 * coordinate axis except for tilts of very different size, and limits the number of spans that
 * result. A fixed seed makes the cases repeatable, and one object is reused for all of them.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/qdvContactCurves.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

namespace
{
using namespace Verifier::SI;

TEST(qdvContactCurves, StaySimpleWhenRoundingTiltsTheTool)
{
    // A cylinder that a safety distance has grown: both rims are rounded.
    constexpr double kRadius = 20;
    constexpr double kHeight = 15;
    constexpr double kDistance = 1.3;
    const qdvConvexSolid holder({{kRadius, -kHeight}, {kRadius + kDistance, -kHeight + kDistance},
                                    {kRadius + kDistance, kHeight - kDistance}, {kRadius, kHeight}},
        {{-1, 0, kDistance, kRadius, -kHeight + kDistance}, {0, 0}, {0, 1, kDistance, kRadius, kHeight - kDistance}});

    std::mt19937 random(1);
    const auto pickSmall = [&random]
    {
        // The exponent is uniform, so sizes near 1e-12 are as frequent as those near 1.
        const double size = std::pow(10, std::uniform_real_distribution(-12.0, 0.0)(random));
        return std::uniform_real_distribution(-size, size)(random);
    };
    qdvContactCurves curves;
    for (int i = 0; i < 3000; ++i)
    {
        qdvContactCurves::Vector axis{pickSmall(), pickSmall(), pickSmall()};
        axis[i % 3] = 1;
        const qdvContactCurves::Path path{1, pickSmall()};
        curves.Compute(holder, cadcam::Normalized(axis), path, true);
        ASSERT_LT(curves.GetSpans().size(), 250u) << axis.x << " " << axis.y << " " << axis.z << " " << path.rise;
    }
}
} // namespace
