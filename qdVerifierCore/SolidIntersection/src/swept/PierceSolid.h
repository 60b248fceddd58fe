#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/qdvConvexSolid.h"

#include <array>
#include <cstdint>

namespace Verifier::SI
{
/// An interval of a nail. Empty by default.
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

/// One value for each of up to `kPadding` nails that are computed together, in vectorized loops.
using NailLane = std::array<double, GridColumns::kPadding>;

/// One interval for each of these nails.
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

/// The positions of nails relative to the middle of a solid with a tilted axis. The solid can have a different position
/// and axis for each nail.
///
///        up
///         |    / axis = (lean, up), a unit vector
///         |   /
///         |  /         |
///         | /          | nail
///         |/___________|___ direction in which the axis leans
///       middle  along
///
/// `side` is the distance of the nail from the plane of this drawing.
struct TiltedNails
{
    NailLane lean;
    NailLane up;
    NailLane along;
    NailLane side;
    std::int32_t count; ///< rounded up, see `RoundUp`
};

/// Computes the interval of each nail inside the solid. Its heights are relative to the solid's middle.
void PierceSolid(const qdvConvexSolid& solid, const TiltedNails& nails, NailIntervals& intervals);
} // namespace Verifier::SI
