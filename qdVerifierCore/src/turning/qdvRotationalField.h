#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"
#include "qdverifiermath/Range.h"
#include "qdverifiermath/qdTPoint2d.h"

#include <vector>

namespace Verifier
{
/// The section of a turning stock in the half-plane beside its axis. There is material wherever any nail of the stock
/// has some at this place on the axis and this radius. It is a copy, and doesn't follow later changes of the stock.
struct qdvRotationalField
{
    /// Where a nail enters or leaves the material. `normal` has the length 1 and points out of it.
    struct End
    {
        double place;
        cadcam::qdTPoint2d<double> normal;
    };
    struct Interval
    {
        End low;
        End high;
    };
    using Intervals = std::vector<Interval>;

    std::vector<double> places; ///< positions along the axis
    std::vector<double> radii;  ///< ascending from 0; the last one lies outside the stock

    std::vector<Intervals> radialNails; ///< for each position: the radii between which there is material
    std::vector<Intervals> axialNails;  ///< for each radius: the positions between which there is material
};

constexpr Range<float> kWholeAxis{-3e38f, 3e38f};

/// `refineFactor` tells how many times closer the radii are than the nails of the stock; 0 chooses it automatically.
/// Who only needs a part of the stock along its axis gets a field that ends there. Throws for a stock with nails in one
/// direction only.
qdvRotationalField CreateRotationalField(const qdvWorkpiece& stock, VerifierUtil::TurningRotaryAxis axis,
    int refineFactor, const Range<float>& part = kWholeAxis);
} // namespace Verifier
