#include "qdVerifierCore/SolidIntersection/src/swept/qdvTiltedSolid.h"

#include <algorithm>
#include <cmath>

namespace Verifier::SI
{
namespace
{
constexpr double kFar = qdvNailInterval::kFar;

constexpr std::int32_t kAtOnce = 4; ///< then loops over nails need no rest

/// A nail leans as good as not at all against a wall or a disc.
constexpr double kParallel = 1e-12;
} // namespace

qdvTiltedSolid::qdvTiltedSolid(const qdvConvexSolid& solid, const Vector& axis)
    : m_solid(&solid), m_axis(cadcam::Normalized(axis))
{
    if (m_axis == Vector{})
        m_axis = {0, 0, 1};
    m_lean = std::hypot(m_axis.x, m_axis.y);
    if (m_lean <= kParallel)
        return;
    m_directionX = m_axis.x / m_lean;
    m_directionY = m_axis.y / m_lean;
    m_inverseLean = 1 / m_lean;
}

double qdvTiltedSolid::GetReach(double lean) const
{
    return m_solid->GetHalfHeight() * std::abs(lean) +
           m_solid->GetLargestRadius() * std::sqrt(std::max(1 - lean * lean, 0.0));
}

void qdvTiltedSolid::KeepReached(
    Range<double>& columns, double y, const Vector& way, const Range<double>& heights) const
{
    constexpr double kTouch = 1e-5;
    const double radius = m_solid->GetLargestRadius() + kTouch;
    const Range<double> beside = MakeRange(0.0, way.y * m_directionX - way.x * m_directionY);
    Clip(columns, y * m_directionX, -m_directionY, {beside.first - radius, beside.last + radius});

    const double end = m_solid->GetHalfHeight();
    Range<double> upAxis{-end, end};
    const Range<double> rise = MakeRange(0.0, way.z);
    Clip(upAxis, 0.0, m_axis.z,
        {heights.first - rise.last - radius * m_lean, heights.last - rise.first + radius * m_lean});
    const double around = radius * std::abs(m_axis.z) + kTouch;
    const Range<double> along = MakeRange(0.0, way.x * m_directionX + way.y * m_directionY);
    Clip(columns, y * m_directionY, m_directionX,
        {along.first + upAxis.first * m_lean - around, along.last + upAxis.last * m_lean + around});
}

/// Nails of a row in the upright plane of the axis: how far along the axis' horizontal direction, and how far beside
/// it. The loops over them take several at once.
struct qdvTiltedSolid::Nails
{
    std::int32_t count;
    Intervals::Lane along;
    Intervals::Lane side;
};

qdvNailInterval qdvTiltedSolid::GetInterval(double x, double y) const
{
    const std::array<double, kAtOnce> columns{x};
    Intervals intervals;
    GetIntervals(columns.data(), 0, y, 1, intervals);
    return intervals.Get(0);
}

__attribute__((flatten, target_clones("avx2", "default"))) void qdvTiltedSolid::GetIntervals(
    const double* columns, double middle, double y, std::int32_t count, Intervals& intervals) const
{
    Nails nails;
    nails.count = (count + kAtOnce - 1) / kAtOnce * kAtOnce;
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        const double x = columns[i] - middle;
        nails.along[i] = x * m_directionX + y * m_directionY;
        nails.side[i] = y * m_directionX - x * m_directionY;
        intervals.low[i] = kFar;
        intervals.high[i] = -kFar;
    }

    const auto& discs = m_solid->GetDiscs();
    const double largest = m_solid->GetLargestRadius();
    for (std::size_t i = 0; i + 1 < discs.size(); ++i)
    {
        const Wall& wall = m_solid->GetWalls()[i];
        Intervals slabs;
        Intervals pierced;
        FindSlabs(nails, discs[i].height, discs[i + 1].height, slabs);
        if (!wall.IsArc())
            PierceCone(nails, discs[i], discs[i + 1], pierced);
        else if (wall.centerDistance == 0)
            PierceBall(nails, wall.centerHeight, wall.arcRadius, pierced);
        else
            PierceRing(nails, wall, slabs, pierced);
        Intervals parts;
#pragma omp simd
        for (std::int32_t j = 0; j < nails.count; ++j)
        {
            const double low = pierced.low[j] > slabs.low[j] ? pierced.low[j] : slabs.low[j];
            const double high = pierced.high[j] < slabs.high[j] ? pierced.high[j] : slabs.high[j];
            const bool isMet = (low <= high) & (std::abs(nails.side[j]) <= largest);
            parts.low[j] = isMet ? low : kFar;
            parts.high[j] = isMet ? high : -kFar;
        }
        for (std::int32_t j = 0; j < nails.count; ++j)
        {
            intervals.low[j] = std::min(intervals.low[j], parts.low[j]);
            intervals.high[j] = std::max(intervals.high[j], parts.high[j]);
        }
    }
}

/// Between the planes of two discs.
void qdvTiltedSolid::FindSlabs(const Nails& nails, double lowerHeight, double upperHeight, Intervals& slabs) const
{
    const double upAxis = m_axis.z;
    const double lean = m_lean;
    if (std::abs(upAxis) <= kParallel)
    {
        constexpr double kTouch = 1e-5; // a nail between two parts of a tool must not slip through
        for (std::int32_t i = 0; i < nails.count; ++i)
        {
            const double height = lean * nails.along[i];
            const bool isBetween = height >= lowerHeight - kTouch && height <= upperHeight + kTouch;
            slabs.low[i] = isBetween ? -kFar : kFar;
            slabs.high[i] = -slabs.low[i];
        }
        return;
    }
#pragma omp simd
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        const double height = lean * nails.along[i];
        const double first = (lowerHeight - height) / upAxis;
        const double last = (upperHeight - height) / upAxis;
        slabs.low[i] = first < last ? first : last;
        slabs.high[i] = first < last ? last : first;
    }
}

/// Both halves of the endless double cone through the discs' rims satisfy `a·z² − 2·b·z + c ≤ 0`; the one without the
/// discs is left to the slab between them.
void qdvTiltedSolid::PierceCone(const Nails& nails, const Disc& lower, const Disc& upper, Intervals& pierced) const
{
    const double upAxis = m_axis.z;
    const double lean = m_lean;
    if (upper.radius == lower.radius && m_lean > kParallel)
    {
        const double inverseLean = m_inverseLean;
        const double squareOfRadius = lower.radius * lower.radius;
#pragma omp simd
        for (std::int32_t i = 0; i < nails.count; ++i)
        {
            const double square = squareOfRadius - nails.side[i] * nails.side[i];
            const double half = std::sqrt(square > 0 ? square : 0);
            const double middle = upAxis * nails.along[i];
            const double low = (middle - half) * inverseLean;
            pierced.low[i] = square < 0 ? kFar : low;
            pierced.high[i] = (middle + half) * inverseLean;
        }
        return;
    }
    const double widening = (upper.radius - lower.radius) / (upper.height - lower.height);
    const double radius = lower.radius - widening * lower.height; // at the middle
    const double steepness = widening * m_axis.z;
    const double a = m_lean * m_lean - steepness * steepness;
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        const double along = nails.along[i];
        const double side = nails.side[i];
        const double b = upAxis * (lean * (1 + widening * widening) * along + widening * radius);
        const double upright = along * upAxis;
        const double radiusAtNail = widening * lean * along + radius;
        const double c = side * side + upright * upright - radiusAtNail * radiusAtNail;
        const double reach = widening * along + lean * radius;
        const double discriminant = reach * reach - a * side * side; // b² − a·c without its cancellations
        const double sum = b + std::copysign(std::sqrt(std::max(discriminant, 0.0)), b);
        const double first = std::abs(a) <= kParallel ? std::copysign(kFar, sum) : sum / a;
        const double second = sum == 0 ? first : c / sum;
        const auto [low, high] = std::minmax({first, second});
        if (discriminant < 0)
            pierced.Set(i, {});
        else if (std::abs(sum) <= kParallel && std::abs(a) <= kParallel)
            pierced.Set(i, c <= 0 ? qdvNailInterval{-kFar, kFar} : qdvNailInterval{});
        else if (a >= -kParallel)
            pierced.Set(i, {low, high});
        else
            pierced.Set(i, steepness > 0 ? qdvNailInterval{high, kFar} : qdvNailInterval{-kFar, low});
    }
}

void qdvTiltedSolid::PierceBall(const Nails& nails, double centerHeight, double radius, Intervals& pierced) const
{
    const double squareOfRadius = radius * radius;
    const double centerAlong = centerHeight * m_lean;
    const double center = centerHeight * m_axis.z;
#pragma omp simd
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        const double along = nails.along[i] - centerAlong;
        const double square = squareOfRadius - along * along - nails.side[i] * nails.side[i];
        const double root = std::sqrt(square > 0 ? square : 0);
        pierced.low[i] = square < 0 ? kFar : center - root;
        pierced.high[i] = center + root;
    }
}

void qdvTiltedSolid::PierceRing(const Nails& nails, const Wall& wall, const Intervals& slabs, Intervals& pierced) const
{
    Intervals limits;
    PierceBall(nails, wall.centerHeight, wall.arcRadius + std::max(wall.centerDistance, 0.0), limits);
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        limits.low[i] = std::max(limits.low[i], slabs.low[i]);
        limits.high[i] = std::min(limits.high[i], slabs.high[i]);
    }
    Approach<1>(nails, wall, limits, pierced.low);
    Approach<-1>(nails, wall, limits, pierced.high);
}

/// The distance from a disc about the axis, or from a point beyond it, is convex along the nail, and so is its square.
/// So steps of Newton's that start outside reach the surface from outside.
template <int kDirection>
void qdvTiltedSolid::Approach(
    const Nails& nails, const Wall& wall, const Intervals& limits, Intervals::Lane& ends) const
{
    constexpr double kMissed = kDirection * kFar;
    constexpr int kMostSteps = 50;
    const Wall ring = wall; // the compiler knows that nothing changes it
    const double accuracy = 1e-6 * ring.arcRadius;
    const double upAxis = m_axis.z;
    const double lean = m_lean;
    const Intervals::Lane& froms = kDirection > 0 ? limits.low : limits.high;
    const Intervals::Lane& tos = kDirection > 0 ? limits.high : limits.low;
    std::array<bool, std::tuple_size_v<Intervals::Lane>> isMoving;
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        isMoving[i] = limits.low[i] <= limits.high[i];
        ends[i] = isMoving[i] ? froms[i] : kMissed;
    }
    for (int step = 0; step < kMostSteps; ++step)
    {
        Intervals::Lane excesses; ///< of the squared distance beyond the surface
        Intervals::Lane moves;
#pragma omp simd
        for (std::int32_t i = 0; i < nails.count; ++i)
        {
            constexpr double kOnAxis = 1e-12;
            const double z = ends[i];
            const double above = lean * nails.along[i] + upAxis * z - ring.centerHeight;
            const double across = upAxis * nails.along[i] - lean * z;
            const double distance = std::sqrt(across * across + nails.side[i] * nails.side[i]);
            const double radius = distance > kOnAxis ? distance : kOnAxis;
            const double outside = radius - ring.centerDistance;
            const double beyond = outside > 0 ? outside : 0;
            const double excess = beyond * beyond + above * above - ring.arcRadius * ring.arcRadius;
            excesses[i] = excess;
            moves[i] = excess * radius / (2 * (beyond * across * lean - above * upAxis * radius));
        }
        bool isAnyMoving = false;
        for (std::int32_t i = 0; i < nails.count; ++i)
        {
            if (!isMoving[i])
                continue;
            isMoving[i] = excesses[i] > accuracy; // or the step leaves much less
            if (excesses[i] <= 0)
                continue;
            ends[i] += moves[i];
            if (!(moves[i] * kDirection > 0) || (ends[i] - tos[i]) * kDirection > 0)
            {
                ends[i] = kMissed;
                isMoving[i] = false;
            }
            isAnyMoving |= isMoving[i];
        }
        if (!isAnyMoving)
            return;
    }
    for (std::int32_t i = 0; i < nails.count; ++i)
        if (isMoving[i])
            ends[i] = kMissed;
}

qdvTiltedSolid::Vector qdvTiltedSolid::GetNormal(const Vector& point) const
{
    const auto& discs = m_solid->GetDiscs();
    const double height = Dot(point, m_axis);
    const Vector outwards = point - m_axis * height;
    const double distance = Length(outwards);

    constexpr double kRounding = 1e-4; // of nails' ends, a metre from the origin
    if (height <= discs.front().height + kRounding && distance < discs.front().radius - kRounding)
        return -m_axis;
    if (height >= discs.back().height - kRounding && distance < discs.back().radius - kRounding)
        return m_axis;

    std::size_t i = 0;
    while (i + 2 < discs.size() && height > discs[i + 1].height)
        ++i;
    const Wall& wall = m_solid->GetWalls()[i];
    const double sine =
        wall.IsArc() ? std::clamp((height - wall.centerHeight) / wall.arcRadius, -1.0, 1.0) : wall.lowerSine;
    const Vector radial = distance > 0 ? outwards / distance : Vector{};
    return radial * std::sqrt(1 - sine * sine) + m_axis * sine;
}
} // namespace Verifier::SI
