/*
 * Checks which floats survive packing into 25 bits and how the others are clamped.
 */
#include "qdverifiermath/PackFloat25.h"

#include <gtest/gtest.h>

#include <limits>

namespace
{
using namespace Verifier;

TEST(PackFloat25, KeepsSixDigitsBetweenItsLimits)
{
    // Non-zero values below this magnitude rise to it and keep their sign; zero stays zero.
    const float smallest = 1.0f / 16384;
    const float largest = 65535.9375f;
    const struct
    {
        float value;
        float kept;
    } cases[] = {{0, 0}, {-0.0f, 0}, {1, 1}, {-2.5f, -2.5f}, {8192, 8192}, {1e-6f, smallest}, {-1e-6f, -smallest},
        {100000, largest}, {-std::numeric_limits<float>::infinity(), -largest}};
    for (const auto& [value, kept] : cases)
        EXPECT_EQ(UnpackFloat25(PackFloat25(value)), kept) << value;
    EXPECT_EQ(PackFloat25(1), 0x780000);
    EXPECT_NEAR(UnpackFloat25(PackFloat25(0.1f)), 0.1f, 1e-7);
    // Bits above the lowest 25 must not influence unpacking.
    EXPECT_EQ(UnpackFloat25(0xfe000000 | PackFloat25(3)), 3);
}
} // namespace
