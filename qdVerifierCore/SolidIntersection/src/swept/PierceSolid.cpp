#include "qdVerifierCore/SolidIntersection/src/swept/PierceSolid.h"

#include <algorithm>
#include <cmath>

/// The intersection of lines with a convex solid of revolution. The planes of its discs divide the solid into slabs,
/// each with one wall. For each slab, the line is intersected with
///
/// 1. the slab itself,
/// 2. the endless cone, the ball or the torus to which the wall belongs.
///
/// What both have in common lies inside the solid. As the solid is convex, the intervals of all slabs join to one.
namespace Verifier::SI
{
namespace
{
using Wall = qdvConvexSolid::Wall;
using Disc = qdvConvexSolid::Disc;

constexpr double kFar = qdvNailInterval::kFar;

/// A division that returns a huge number instead of infinity. Vectorized loops also divide for nails that don't need
/// the result, and a division by 0 would stop hosts that have enabled floating-point exceptions.
double Divide(double a, double b)
{
    constexpr double kNothing = 1e-200;
    return a / (b + std::copysign(kNothing, b));
}

/// The intervals of the nails between the planes of two discs. If the axis is at right angles to a nail, this is all of
/// the nail or nothing.
void FindSlabs(const TiltedNails& nails, double lowerHeight, double upperHeight, double overlap, NailIntervals& slabs)
{
#pragma omp simd
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        const bool isAcross = std::abs(nails.up[i]) <= kParallel;
        const double perUp = 1 / (isAcross ? kParallel : nails.up[i]);
        const double room = isAcross ? overlap : 0;
        const double height = nails.lean[i] * nails.along[i];
        const double first = (lowerHeight - room - height) * perUp;
        const double last = (upperHeight + room - height) * perUp;
        slabs.low[i] = first < last ? first : last;
        slabs.high[i] = first < last ? last : first;
    }
}

/// The intervals inside the endless cone through the rims of two discs. At a height z, the nail is inside the cone or
/// its mirror image beyond the apex if `a·z² − 2·b·z + c ≤ 0`. The slab between the discs later excludes the mirror
/// image.
///
/// The roots are computed as `(b ± √(b² − a·c)) / a` for the sign that adds, and as `c / (b ± …)` for the other one, so
/// that no digits cancel out.
void PierceCone(const TiltedNails& nails, const Disc& lower, const Disc& upper, NailIntervals& pierced)
{
    if (upper.radius == lower.radius)
    {
        const double squareOfRadius = lower.radius * lower.radius;
#pragma omp simd
        for (std::int32_t i = 0; i < nails.count; ++i)
        {
            const double square = squareOfRadius - nails.side[i] * nails.side[i];
            const double half = std::sqrt(square > 0 ? square : 0);
            const double middle = nails.up[i] * nails.along[i];
            const double inverseLean = 1 / (nails.lean[i] > kParallel ? nails.lean[i] : kParallel);
            const double low = (middle - half) * inverseLean;
            pierced.low[i] = square < 0 ? kFar : low;
            pierced.high[i] = (middle + half) * inverseLean;
        }
        return;
    }
    const double widening = (upper.radius - lower.radius) / (upper.height - lower.height);
    const double radius = lower.radius - widening * lower.height; // at the solid's middle
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        const double upAxis = nails.up[i];
        const double lean = nails.lean[i];
        const double steepness = widening * upAxis;
        const double a = lean * lean - steepness * steepness;
        const bool isParallel = std::abs(a) <= kParallel;
        const double along = nails.along[i];
        const double side = nails.side[i];
        const double b = upAxis * (lean * (1 + widening * widening) * along + widening * radius);
        const double upright = along * upAxis;
        const double radiusAtNail = widening * lean * along + radius;
        const double c = side * side + upright * upright - radiusAtNail * radiusAtNail;
        const double reach = widening * along + lean * radius;
        const double discriminant = reach * reach - a * side * side; // b² − a·c without its cancellations
        const double sum = b + std::copysign(std::sqrt(std::max(discriminant, 0.0)), b);
        const double first = isParallel ? std::copysign(kFar, sum) : Divide(sum, a);
        const double second = sum == 0 ? first : Divide(c, sum);
        const auto [low, high] = std::minmax({first, second});
        if (discriminant < 0)
            pierced.Set(i, {});
        else if (std::abs(sum) <= kParallel && isParallel)
            pierced.Set(i, c <= 0 ? qdvNailInterval{-kFar, kFar} : qdvNailInterval{});
        else if (a >= -kParallel)
            pierced.Set(i, {low, high});
        else
            pierced.Set(i, steepness > 0 ? qdvNailInterval{high, kFar} : qdvNailInterval{-kFar, low});
    }
}

/// The intervals inside a ball whose centre lies on the axis.
void PierceBall(const TiltedNails& nails, double centerHeight, double radius, NailIntervals& pierced)
{
    const double squareOfRadius = radius * radius;
#pragma omp simd
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        const double along = nails.along[i] - centerHeight * nails.lean[i];
        const double center = centerHeight * nails.up[i];
        const double square = squareOfRadius - along * along - nails.side[i] * nails.side[i];
        const double root = std::sqrt(square > 0 ? square : 0);
        pierced.low[i] = square < 0 ? kFar : center - root;
        pierced.high[i] = center + root;
    }
}

/// Finds where nails enter a torus, filled up to the axis, from below (1) or from above (-1). This is the body of all
/// points that are at most `arcRadius` away from the disc with the radius `centerDistance`. If this is below 0, as for
/// barrels, the centre of the wall's arc lies on the far side of the axis, and the distance is measured from there.
///
/// Either distance is a convex function along the nail. So Newton's method, started outside of the body,
/// approaches the surface from outside without ever passing it. A nail misses the body if a step leads away from it, or
/// beyond the other end of `limits`.
template <int kDirection>
void Approach(const TiltedNails& nails, const Wall& wall, const NailIntervals& limits, NailLane& ends)
{
    constexpr double kMissed = kDirection * kFar;
    constexpr int kMostSteps = 50;
    const Wall ring = wall;                                         // a copy lets the compiler vectorize the loop
    const double accuracy = 1e-5 * ring.arcRadius * ring.arcRadius; // of squared distances
    const NailLane& froms = kDirection > 0 ? limits.low : limits.high;
    const NailLane& tos = kDirection > 0 ? limits.high : limits.low;
    std::array<std::int64_t, std::tuple_size_v<NailLane>> isMoving; // 64 bits like the heights, for vectorized loops
    std::int64_t isAnyMoving = 0;
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        isMoving[i] = limits.low[i] <= limits.high[i];
        isAnyMoving |= isMoving[i];
        ends[i] = isMoving[i] ? froms[i] : kMissed;
    }
    for (int step = 0; isAnyMoving && step < kMostSteps; ++step)
    {
        isAnyMoving = 0;
#pragma omp simd reduction(| : isAnyMoving)
        for (std::int32_t i = 0; i < nails.count; ++i)
        {
            constexpr double kOnAxis = 1e-12;
            const double upAxis = nails.up[i];
            const double lean = nails.lean[i];
            const double z = ends[i];
            const double above = lean * nails.along[i] + upAxis * z - ring.centerHeight;
            const double across = upAxis * nails.along[i] - lean * z;
            const double distance = std::sqrt(across * across + nails.side[i] * nails.side[i]);
            const double radius = distance > kOnAxis ? distance : kOnAxis;
            const double outside = radius - ring.centerDistance;
            const double beyond = outside > 0 ? outside : 0;
            const double square = beyond * beyond + above * above;
            const double excess = square - ring.arcRadius * ring.arcRadius;
            const double fromRing = std::sqrt(square);
            const double move = Divide(excess * radius * fromRing,
                (fromRing + ring.arcRadius) * (beyond * across * lean - above * upAxis * radius));
            const double next = z + move;
            const bool moves = (isMoving[i] != 0) & (excess > 0);
            const bool isMissed = moves & (!(move * kDirection > 0) | ((next - tos[i]) * kDirection > 0));
            ends[i] = isMissed ? kMissed : moves ? next : z;
            isMoving[i] =
                moves & !isMissed & (excess > accuracy) ? 1 : 0; // the step that was just made leaves much less
            isAnyMoving |= isMoving[i];
        }
    }
    for (std::int32_t i = 0; i < nails.count; ++i)
        if (isMoving[i])
            ends[i] = kMissed;
}

/// The intervals inside a torus, filled up to the axis.
void PierceRing(const TiltedNails& nails, const Wall& wall, const NailIntervals& slabs, NailIntervals& pierced)
{
    NailIntervals limits;
    PierceBall(nails, wall.centerHeight, wall.arcRadius + std::max(wall.centerDistance, 0.0), limits);
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        limits.low[i] = std::max(limits.low[i], slabs.low[i]);
        limits.high[i] = std::min(limits.high[i], slabs.high[i]);
    }
    Approach<1>(nails, wall, limits, pierced.low);
    for (std::int32_t i = 0; i < nails.count; ++i)
        limits.low[i] = std::max(limits.low[i], pierced.low[i]); // empty if the nail misses the torus
    Approach<-1>(nails, wall, limits, pierced.high);
}

/// The intervals of nails that are at right angles to the axis. Each lies in the plane of one disc, whose radius is
/// that of the solid at this height.
void PierceDiscs(const qdvConvexSolid& solid, const TiltedNails& nails, NailIntervals& intervals)
{
    const double end = solid.GetHalfHeight();
    const double farthest = end + solid.GetOverlap();
    NailLane radii;
    for (std::size_t j = 0; j < solid.GetWalls().size(); ++j)
    {
        const Wall wall = solid.GetWalls()[j]; // copies let the compiler vectorize the loop
        const Disc lower = solid.GetDiscs()[j];
        const Disc& upper = solid.GetDiscs()[j + 1];
        const double widening = (upper.radius - lower.radius) / (upper.height - lower.height);
        const bool isArc = wall.IsArc();
#pragma omp simd
        for (std::int32_t i = 0; i < nails.count; ++i)
        {
            const double above = nails.along[i] > -end ? nails.along[i] : -end;
            const double height = above < end ? above : end;
            const double fromCenter = height - wall.centerHeight;
            const double square = wall.arcRadius * wall.arcRadius - fromCenter * fromCenter;
            const double ofArc = wall.centerDistance + std::sqrt(square > 0 ? square : 0);
            const double radius = isArc ? ofArc : lower.radius + widening * (height - lower.height);
            radii[i] = j == 0 || height > lower.height ? radius : radii[i];
        }
    }
#pragma omp simd
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        const double square = radii[i] * radii[i] - nails.side[i] * nails.side[i];
        const double root = std::sqrt(square > 0 ? square : 0);
        const bool isMet = (std::abs(nails.along[i]) <= farthest) & (square >= 0);
        intervals.low[i] = isMet ? -root : kFar;
        intervals.high[i] = isMet ? root : -kFar;
    }
}
} // namespace

__attribute__((flatten, target_clones("avx2", "default"))) void PierceSolid(
    const qdvConvexSolid& solid, const TiltedNails& nails, NailIntervals& intervals)
{
    if (std::all_of(nails.up.begin(), nails.up.begin() + nails.count, [](double up) { return up == 0; }))
        return PierceDiscs(solid, nails, intervals);
    intervals.low.fill(kFar);
    intervals.high.fill(-kFar);
    const auto& discs = solid.GetDiscs();
    const double largest = solid.GetLargestRadius();
    for (std::size_t i = 0; i + 1 < discs.size(); ++i)
    {
        const Wall& wall = solid.GetWalls()[i];
        NailIntervals slabs;
        NailIntervals pierced;
        FindSlabs(nails, discs[i].height, discs[i + 1].height, solid.GetOverlap(), slabs);
        if (!wall.IsArc())
            PierceCone(nails, discs[i], discs[i + 1], pierced);
        else if (wall.centerDistance == 0)
            PierceBall(nails, wall.centerHeight, wall.arcRadius, pierced);
        else
            PierceRing(nails, wall, slabs, pierced);
#pragma omp simd
        for (std::int32_t j = 0; j < nails.count; ++j)
        {
            const double low = pierced.low[j] > slabs.low[j] ? pierced.low[j] : slabs.low[j];
            const double high = pierced.high[j] < slabs.high[j] ? pierced.high[j] : slabs.high[j];
            const bool isMet = (low <= high) & (std::abs(nails.side[j]) <= largest);
            intervals.low[j] = isMet & (low < intervals.low[j]) ? low : intervals.low[j];
            intervals.high[j] = isMet & (high > intervals.high[j]) ? high : intervals.high[j];
        }
    }
}
} // namespace Verifier::SI
