#pragma once

#include <compare>
#include <cstdint>

namespace Verifier
{
/// Column and row of a nail, or the difference between two nails.
struct GridPoint
{
    std::int32_t x;
    std::int32_t y;

    friend auto operator<=>(const GridPoint&, const GridPoint&) = default;
    friend GridPoint operator+(GridPoint a, GridPoint b) { return {a.x + b.x, a.y + b.y}; }
    friend GridPoint operator-(GridPoint a, GridPoint b) { return {a.x - b.x, a.y - b.y}; }
    friend GridPoint operator*(GridPoint a, std::int32_t factor) { return {a.x * factor, a.y * factor}; }
};
} // namespace Verifier
