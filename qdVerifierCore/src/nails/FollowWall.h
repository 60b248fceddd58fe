#pragma once

#include "qdVerifierCore/src/nails/GridPoint.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <functional>
#include <optional>

namespace Verifier
{
constexpr float kUprightWall = 1e-3f; ///< the most of its normal along the nails

/// Of a wall between two neighbours among upright nails.
struct WallPassage
{
    static constexpr std::int32_t kSight = 12; ///< what stands farther from the nails tells nothing

    /// Unless the wall runs nearly along the grid: then it is long before it passes the next nail.
    static constexpr std::int32_t kFarSight = 60;

    float place;                      ///< from 0 at the first nail to 1 at the other one
    cadcam::qdTPoint3d<float> normal; ///< away from the first one
};

/// Looks ahead from a nail, given by the way to it from the first one, and its neighbour behind the wall: says whether
/// those next to the two lie on this side. None beyond the grid.
using SideFinder = std::function<std::optional<std::array<bool, 2>>(GridPoint nail, GridPoint way, GridPoint ahead)>;

/// Where each nail tells that alone.
SideFinder AskEachNail(const std::function<std::optional<bool>(GridPoint nail)>& isBefore);

/// Tells where the wall passes between a nail on this side and a neighbour behind it, if the two know: from 0 to 1.
using PlaceFinder = std::function<std::optional<float>(GridPoint nail, GridPoint way)>;

/// Two nails only tell that there is a wall between them, but how it runs past those around tells its place. The
/// scale is that of other nail distances to the one between the two.
WallPassage FollowWall(GridPoint way, const SideFinder& isBefore, std::int32_t sight = WallPassage::kSight,
    float scale = 1, const PlaceFinder& findPlace = {});
} // namespace Verifier
