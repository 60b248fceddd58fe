#include "qdVerifierCore/src/rendering/SmoothBorders.h"

#include <gtest/gtest.h>

namespace
{
using namespace Verifier;

/// A plate whose upper right part has another colour, with teeth along one side of that, away from its corner.
TEST(SmoothBorders, TakesTeethAwayButNoCorners)
{
    constexpr std::uint32_t kCount = 20;
    constexpr std::uint32_t kLeft = 6;
    constexpr std::uint32_t kLow = 4;
    constexpr std::uint32_t kFirstTooth = 10;
    Dual::Surface surface;
    for (std::uint32_t y = 0; y < kCount; ++y)
        for (std::uint32_t x = 0; x < kCount; ++x)
        {
            const float tooth = x == kLeft && y >= kFirstTooth ? (y % 2 ? 0.4f : -0.4f) : 0;
            surface.vertices.emplace_back(x + tooth, y, 0);
        }
    for (std::uint32_t y = 0; y + 1 < kCount; ++y)
        for (std::uint32_t x = 0; x + 1 < kCount; ++x)
        {
            const Dual::SurfaceKind kind = x >= kLeft && y >= kLow ? 2 : 1;
            const std::uint32_t first = y * kCount + x;
            surface.triangles.push_back({{first, first + 1, first + kCount + 1}, {0, 0, 1}, kind});
            surface.triangles.push_back({{first, first + kCount + 1, first + kCount}, {0, 0, 1}, kind});
        }
    const std::vector<Dual::Vector> toothed = surface.vertices;
    SmoothBorders(surface, 1);
    for (std::uint32_t i = 0; i < toothed.size(); ++i)
    {
        const std::uint32_t y = i / kCount;
        const bool wasToothed = i % kCount == kLeft && y >= kFirstTooth;
        const bool mayGoOn = y + 1 == kCount; // in another piece
        EXPECT_LT(Length(surface.vertices[i] - toothed[i]), wasToothed && !mayGoOn ? 0.6f : 0.3f) << i;
        if (wasToothed && y + 2 < kCount)
        {
            EXPECT_NEAR(surface.vertices[i].x, kLeft, 0.15f) << y;
        }
    }
}
} // namespace
