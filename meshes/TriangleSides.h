#pragma once

#include "meshes/SortByNumber.h"

#include <algorithm>
#include <array>
#include <span>
#include <tuple>

namespace cadcam
{
/// Of a triangle, from one of its points to the next.
struct TriangleSide
{
    std::uint32_t low; ///< of its points
    std::uint32_t high;
    std::uint32_t number; ///< three for each triangle, the first from corner 0 to corner 1
    bool isUpwards;

    std::uint32_t GetStart() const { return isUpwards ? low : high; }
    std::uint32_t GetEnd() const { return isUpwards ? high : low; }
};

inline void AddSides(
    std::uint32_t triangle, const std::array<std::uint32_t, 3>& corners, std::vector<TriangleSide>& sides)
{
    for (std::uint32_t i = 0; i < 3; ++i)
    {
        const std::uint32_t from = corners[i];
        const std::uint32_t to = corners[(i + 1) % 3];
        sides.push_back({std::min(from, to), std::max(from, to), 3 * triangle + i, from < to});
    }
}

/// Calls `use(sides)` with all sides between the same two points, those that run upwards last.
template <class Use>
void ForEachEdge(std::vector<TriangleSide>& sides, const Use& use)
{
    SortByNumber(
        sides, [](const TriangleSide& s) { return s.low; },
        [](const TriangleSide& a, const TriangleSide& b)
        { return std::tie(a.high, a.isUpwards, a.number) < std::tie(b.high, b.isUpwards, b.number); });
    for (auto first = sides.begin(); first != sides.end();)
    {
        const auto last = std::find_if(first, sides.end(),
            [first](const TriangleSide& s) { return s.low != first->low || s.high != first->high; });
        use(std::span<const TriangleSide>(first, last));
        first = last;
    }
}
} // namespace cadcam
