#pragma once

#include "qdVerifierCore/src/nails/GridPoint.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <functional>
#include <optional>

namespace Verifier
{
/// Walls whose normal has a smaller part along the nails count as parallel to them.
constexpr float kUprightWall = 1e-3f;

/// Where a wall passes between two neighbouring nails to which it is parallel.
struct WallPassage
{
    static constexpr std::int32_t kSight = 12; ///< how many gaps away the wall is still looked at

    /// The same for walls that run nearly along the grid, where it is far to the next row of nails.
    static constexpr std::int32_t kFarSight = 60;

    float place;                      ///< 0 is the nail before the wall, 1 the one behind it
    cadcam::qdTPoint3d<float> normal; ///< points away from the nail before the wall
};

/// Takes a nail before the wall (relative to the first one), the direction `way` to its neighbour behind the wall, and
/// the direction `ahead` along the wall. Returns for the next nail in each of the two rows whether it stands before the
/// wall; nothing beyond the grid.
using SideFinder = std::function<std::optional<std::array<bool, 2>>(GridPoint nail, GridPoint way, GridPoint ahead)>;

/// A `SideFinder` for when each nail by itself knows whether it stands before the wall. Where two of four nails stand
/// before it, cornerwise, they belong to something thin if most nails around stand behind it.
SideFinder AskEachNail(const std::function<std::optional<bool>(GridPoint nail)>& isBefore);

/// Returns where the wall passes between a nail before it (0) and the neighbour behind it (1), where that is known.
using PlaceFinder = std::function<std::optional<float>(GridPoint nail, GridPoint way)>;

/// Finds where a wall passes between two neighbouring nails. These only show that it is somewhere between them, but the
/// nails around bound it:
///
///     o   o   o | x   x
///     o   o   o | x   x      o  nails before the wall
///     o   o  /x   x   x      x  nails behind it
///     o   o / x   x   x
///
/// From the gap between the two nails the wall is followed to both sides, and arcs and lines are fitted that pass
/// between all nails on the way. `way` leads from the nail before the wall to the one behind it. `scale` is the grid's
/// spacing divided by the distance between the two nails, which is smaller at the stock's faces.
WallPassage FollowWall(GridPoint way, const SideFinder& isBefore, std::int32_t sight = WallPassage::kSight,
    float scale = 1, const PlaceFinder& findPlace = {});
} // namespace Verifier
