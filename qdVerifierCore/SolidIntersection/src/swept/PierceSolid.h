#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/qdvConvexSolid.h"

#include <array>
#include <cstdint>

namespace Verifier::SI
{
/// A stretch of a nail; by default nothing.
struct qdvNailInterval
{
    static constexpr double kFar = 1e30;

    double low = kFar;
    double high = -kFar;

    bool IsEmpty() const { return !(low <= high); }

    void Unite(const qdvNailInterval& other)
    {
        low = other.low < low ? other.low : low;
        high = other.high > high ? other.high : high;
    }
};

using NailLane = std::array<double, GridColumns::kPadding>;

/// Of neighbouring nails. The loops over them take several at once.
struct NailIntervals
{
    NailLane low;
    NailLane high;

    qdvNailInterval Get(std::int32_t i) const { return {low[i], high[i]}; }
    void Set(std::int32_t i, const qdvNailInterval& interval)
    {
        low[i] = interval.low;
        high[i] = interval.high;
    }
};

/// Nails, each seen from the middle of a solid whose axis leans against it.
struct TiltedNails
{
    std::int32_t count; ///< rounded up
    NailLane lean;      ///< the part of the axis that is square to the nail, and the one along it
    NailLane up;
    NailLane along; ///< in the direction in which the axis leans
    NailLane side;  ///< beside it
};

/// Finds what the nails have in common with the solid, by their places from its middle.
void PierceSolid(const qdvConvexSolid& solid, const TiltedNails& nails, NailIntervals& intervals);
} // namespace Verifier::SI
