#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

#include <cstdint>
#include <vector>

namespace Verifier
{
class qdvExtFieldWorkpiece;
class qdvSimulationList;

/// A part of the stock that deserves a finer grid.
struct RefineRegion
{
    geom::TAlignedBox3<float> box; ///< its sides lie halfway between the nails
    std::int32_t factor;           ///< by which the nails are to be closer
    bool isNeeded;                 ///< for what small tools have cut; else the host wants it
};

/// Finds what the host's boxes ask for: in each a factor above 0 itself; for 0 what the tools need that have cut there;
/// below 0 the same, but at most so much. Regions without a surface that was cut stay as they are. No region is too
/// large to be simulated at once.
std::vector<RefineRegion> PlanRefinement(const qdvExtFieldWorkpiece& stock, const qdvSimulationList& simulation,
    const std::vector<VerifierUtil::RefineBox>& boxes);
} // namespace Verifier
