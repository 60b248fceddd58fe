#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/triangulation/FineParts.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

#include <cstdint>
#include <functional>
#include <vector>

namespace Verifier
{
/// A part of the stock that deserves a finer grid.
struct RefineRegion
{
    geom::TAlignedBox3<float> box; ///< of whole blocks
    std::int32_t factor;           ///< by which the nails are to be closer: a power of two
    std::int32_t step;             ///< the tag of the boxes that ask for it
    bool isWanted;                 ///< more than the rest of the stock
};

/// Finds what the host's boxes ask for: in each a factor above 0 itself; for 0 what the tools need that have cut there;
/// below 0 the same, but at most so much. It is always a power of two, so that all grids fit. Regions without a surface
/// that was cut stay as they are, and so do those that are as fine already. No region is too large to be simulated at
/// once. The lowest tags come first. Meanwhile it often calls `giveWay`, which may let others change anything but the
/// stock.
std::vector<RefineRegion> PlanRefinement(
    const qdvExtFieldWorkpiece& stock, const qdvSimulationList& simulation, std::uint64_t moveCount,
    const std::vector<VerifierUtil::RefineBox>& boxes, const FineParts& present,
    const std::function<void()>& giveWay = [] {});
} // namespace Verifier
