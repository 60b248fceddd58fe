#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace Verifier::ge
{
using Cell = std::array<std::int32_t, 3>; ///< of the stock's grid; no index is negative

/// What a region can consist of.
struct DeviatingPoint
{
    Cell cell;
    float deviation;
    cadcam::qdTPoint3d<float> place;
    std::int32_t move; ///< that left it
    std::int32_t toolId;
    bool isInHole = false; ///< that a tool has left in a target, and no surface
};

struct GrowthRules
{
    std::span<const Cell> neighbors; ///< steps from a cell to those that belong to the same region
    bool isGouge;                    ///< a region reports its smallest deviation, or else its largest
    bool keepsOperationsApart;       ///< points that tools with different ids cut form different regions
    std::int32_t anyOperation;       ///< the id of a tool that goes with all others
};

/// Joins the points into regions and returns the most extreme point of each. Regions are found in the order of their
/// first cells. Of several points in a cell only the most extreme one counts, and of equal ones that of the lowest tool
/// id.
std::vector<DeviatingPoint> GrowRegions(std::vector<DeviatingPoint> points, const GrowthRules& rules);
} // namespace Verifier::ge
