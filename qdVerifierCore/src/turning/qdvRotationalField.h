#pragma once

#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedRegion.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

#include <vector>

namespace Verifier
{
/// A stock as it looks while it turns, in the half-plane beside the axis: there is material where any nail finds some
/// at that place of the axis and that radius. It tells how the stock is now and doesn't follow its changes.
struct qdvRotationalField
{
    using Intervals = std::vector<SI::qdvRevolvedRegion::Interval>;

    std::vector<double> places; ///< on the axis
    std::vector<double> radii;  ///< from 0 on; the last one lies outside

    std::vector<Intervals> radialNails; ///< at each place: from which radius to which there is material
    std::vector<Intervals> axialNails;  ///< the same at each radius, along the axis
};

/// The radii lie closer together than the nails of the stock by the factor; 0 leaves the choice. Throws for a stock
/// whose nails all have one direction.
qdvRotationalField CreateRotationalField(
    const qdvWorkpiece& stock, VerifierUtil::TurningRotaryAxis axis, int refineFactor);
} // namespace Verifier
