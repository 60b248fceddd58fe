#pragma once

#include <cstdint>

namespace Verifier
{
/// A nail of a board, or the way from one to another.
struct GridPoint
{
    std::int32_t x;
    std::int32_t y;

    friend GridPoint operator+(GridPoint a, GridPoint b) { return {a.x + b.x, a.y + b.y}; }
    friend GridPoint operator-(GridPoint a, GridPoint b) { return {a.x - b.x, a.y - b.y}; }
    friend GridPoint operator*(GridPoint a, std::int32_t factor) { return {a.x * factor, a.y * factor}; }
};
} // namespace Verifier
