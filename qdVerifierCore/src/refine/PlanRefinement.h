#pragma once

#include "qdVerifierCore/src/triangulation/FineParts.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace Verifier
{
class qdvExtFieldWorkpiece;
class qdvSimulationList;
class qdvWorkpiece;

/// Regions consist of whole blocks with so many nails along each side.
constexpr std::int32_t kNailsPerRefinedBlock = 16;

/// A part of the stock that deserves a finer grid.
struct RefineRegion
{
    geom::TAlignedBox3<float> box; ///< its sides lie halfway between the nails
    std::int32_t factor;           ///< by which the nails are to be closer
    std::int32_t step;             ///< the tag of the boxes that ask for it
    bool isNeeded;                 ///< for what small tools have cut; else the host wants it
};

/// The place of a region's first block among those of the stock.
std::array<std::int32_t, 3> GetFirstBlock(const geom::TAlignedBox3<float>& region, const qdvWorkpiece& stock);

/// Finds what the host's boxes ask for: in each a factor above 0 itself; for 0 what the tools need that have cut there;
/// below 0 the same, but at most so much. Regions without a surface that was cut stay as they are, and so do those that
/// are as fine already. No region is too large to be simulated at once. The lowest tags come first.
std::vector<RefineRegion> PlanRefinement(const qdvExtFieldWorkpiece& stock, const qdvSimulationList& simulation,
    const std::vector<VerifierUtil::RefineBox>& boxes, std::span<const FineParts::Part> present);
} // namespace Verifier
