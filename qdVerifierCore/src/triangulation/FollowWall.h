#pragma once

#include <cmath>
#include <cstdint>
#include <functional>
#include <optional>

namespace Verifier
{
/// A wall between upright nails, seen from one of them: how far away it stands on the way to the next nail, and how
/// much farther in the next row. All in nail distances.
struct NailWall
{
    static constexpr std::int32_t kSight = 12; ///< what stands farther from the nail tells nothing

    float distance;
    float rise;
    std::int32_t reach; ///< so many rows on each side have it, too, up to three

    /// Whether it stands across the way, as far as it can be seen, so that nobody needs to look from the side.
    bool IsClear() const { return reach == 3 && std::abs(rise) < 0.6f; }

    /// How well it is known. One that runs nearly along the way is better seen from the side.
    float GetWeight() const;
};

/// Two nails only tell that there is a wall between them, but how it runs past those around tells its place. The
/// function says whether a nail, by its row and its place on the way, lies on this side of the wall; none beyond the
/// grid.
NailWall FollowWall(const std::function<std::optional<bool>(std::int32_t row, std::int32_t column)>& isBefore);
} // namespace Verifier
