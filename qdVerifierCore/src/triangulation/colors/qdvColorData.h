/*
 * Holds a colour as four bytes and converts it from and to floats, clamping what lies outside 0 to
 * 1.
 */
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>

namespace Verifier
{
/// A colour of four bytes. Interfaces give components from 0 to 1.
struct qdvColorData
{
    std::uint8_t red = 0;
    std::uint8_t green = 0;
    std::uint8_t blue = 0;
    std::uint8_t alpha = 0;

    static qdvColorData FromFloats(float red, float green, float blue, float alpha)
    {
        // `std::max` returns its first argument when the comparison with NaN fails, so 0 must stay
        // first.
        const auto toByte = [](float value) // 0 for NaN, too
        { return static_cast<std::uint8_t>(std::min(std::max(0.0f, std::nearbyint(value * 255.0f)), 255.0f)); };
        return {toByte(red), toByte(green), toByte(blue), toByte(alpha)};
    }

    std::array<float, 4> ToFloats() const
    {
        constexpr float kFull = 255;
        return {red / kFull, green / kFull, blue / kFull, alpha / kFull};
    }

    // Only 255 passes, as 254 / 255 is about 0.996.
    bool IsOpaque() const { return alpha / 255.0 >= 0.9999; }

    friend bool operator==(const qdvColorData&, const qdvColorData&) = default;
};
} // namespace Verifier
