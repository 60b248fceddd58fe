#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/triangulation/blocks/FineParts.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

#include <cstdint>
#include <functional>
#include <vector>

namespace Verifier
{
/// A part of the stock that is to get a finer grid.
struct RefineRegion
{
    geom::TAlignedBox3<float> box; ///< consists of whole blocks of the stock's grid
    std::int32_t factor;           ///< how many times closer the nails are to be; a power of two
    std::int32_t step;             ///< tag of the boxes that ask for it
    bool isWanted;                 ///< false for the rest of the stock, which comes last
};

/// Decides which regions of the stock get a finer grid, and how fine it is.
///
/// 1. For each block of the grid, find what it needs: small tools, threads and cuts that pass between the nails need
///    more nails.
/// 2. Combine this with the factors of the host's boxes. A factor above 0 is used as it is; 0 means what the tools
///    need; below 0 means the same, with its absolute value as the limit. Factors are rounded to powers of two, so that
///    all grids fit together.
/// 3. Unite neighbouring blocks with the same factor to regions that are small enough to be simulated at once.
///
/// Blocks without any cut surface are left out, and so are those that are fine enough already. The regions with the
/// lowest tags come first. The function often calls `giveWay`, during which anything but the stock may change.
std::vector<RefineRegion> PlanRefinement(
    const qdvExtFieldWorkpiece& stock, const qdvSimulationList& simulation, std::uint64_t moveCount,
    const std::vector<VerifierUtil::RefineBox>& boxes, const FineParts& present,
    const std::function<void()>& giveWay = [] {});
} // namespace Verifier
