#include "qdVerifierCore/SolidIntersection/src/swept/qdvTiltedSolid.h"

#include <algorithm>
#include <cmath>

namespace Verifier::SI
{
namespace
{
constexpr double kFar = qdvNailInterval::kFar;

/// A nail leans as good as not at all against a wall or a disc.
constexpr double kParallel = 1e-12;

qdvNailInterval Intersect(const qdvNailInterval& a, const qdvNailInterval& b)
{
    return {std::max(a.low, b.low), std::min(a.high, b.high)};
}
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
    Clip(upAxis, 0.0, m_axis.z, {heights.first - rise.last - radius * m_lean, heights.last - rise.first + radius * m_lean});
    const double around = radius * std::abs(m_axis.z) + kTouch;
    const Range<double> along = MakeRange(0.0, way.x * m_directionX + way.y * m_directionY);
    Clip(columns, y * m_directionY, m_directionX,
        {along.first + upAxis.first * m_lean - around, along.last + upAxis.last * m_lean + around});
}

qdvNailInterval qdvTiltedSolid::GetInterval(double x, double y) const
{
    const Nail nail{x * m_directionX + y * m_directionY, y * m_directionX - x * m_directionY};
    qdvNailInterval interval;
    if (std::abs(nail.side) > m_solid->GetLargestRadius())
        return interval;

    const auto& discs = m_solid->GetDiscs();
    for (std::size_t i = 0; i + 1 < discs.size(); ++i)
    {
        const Wall& wall = m_solid->GetWalls()[i];
        const qdvNailInterval slab = GetSlab(nail, discs[i].height, discs[i + 1].height);
        if (slab.IsEmpty())
            continue;
        const qdvNailInterval pierced = !wall.IsArc()              ? PierceCone(nail, discs[i], discs[i + 1])
                                        : wall.centerDistance == 0 ? PierceBall(nail, wall.centerHeight, wall.arcRadius)
                                                                   : PierceRing(nail, wall, slab);
        const qdvNailInterval part = Intersect(pierced, slab);
        if (!part.IsEmpty())
            interval.Unite(part);
    }
    return interval;
}

qdvNailInterval qdvTiltedSolid::GetSlab(const Nail& nail, double lowerHeight, double upperHeight) const
{
    const double height = m_lean * nail.along;
    constexpr double kTouch = 1e-5; // a nail between two parts of a tool must not slip through
    if (std::abs(m_axis.z) <= kParallel)
        return height >= lowerHeight - kTouch && height <= upperHeight + kTouch ? qdvNailInterval{-kFar, kFar}
                                                                                : qdvNailInterval{};
    const auto [low, high] = std::minmax({(lowerHeight - height) / m_axis.z, (upperHeight - height) / m_axis.z});
    return {low, high};
}

/// Both halves of the endless double cone through the discs' rims satisfy `a·z² − 2·b·z + c ≤ 0`; the one without the
/// discs is left to the slab between them.
qdvNailInterval qdvTiltedSolid::PierceCone(const Nail& nail, const Disc& lower, const Disc& upper) const
{
    if (upper.radius == lower.radius && m_lean > kParallel)
    {
        const double square = lower.radius * lower.radius - nail.side * nail.side;
        const double half = std::sqrt(std::max(square, 0.0));
        const double middle = m_axis.z * nail.along;
        return square < 0 ? qdvNailInterval{}
                          : qdvNailInterval{(middle - half) * m_inverseLean, (middle + half) * m_inverseLean};
    }
    const double widening = (upper.radius - lower.radius) / (upper.height - lower.height);
    const double radius = lower.radius - widening * lower.height; // at the middle
    const double steepness = widening * m_axis.z;
    const double a = m_lean * m_lean - steepness * steepness;
    const double b = m_axis.z * (m_lean * (1 + widening * widening) * nail.along + widening * radius);
    const double upright = nail.along * m_axis.z;
    const double radiusAtNail = widening * m_lean * nail.along + radius;
    const double c = nail.side * nail.side + upright * upright - radiusAtNail * radiusAtNail;
    const double reach = widening * nail.along + m_lean * radius;
    const double discriminant = reach * reach - a * nail.side * nail.side; // b² − a·c without its cancellations
    if (discriminant < 0)
        return {};

    const double sum = b + std::copysign(std::sqrt(discriminant), b);
    if (std::abs(sum) <= kParallel && std::abs(a) <= kParallel)
        return c <= 0 ? qdvNailInterval{-kFar, kFar} : qdvNailInterval{};
    const double first = std::abs(a) <= kParallel ? std::copysign(kFar, sum) : sum / a;
    const double second = sum == 0 ? first : c / sum;
    const auto [low, high] = std::minmax({first, second});
    if (a >= -kParallel)
        return {low, high};
    return steepness > 0 ? qdvNailInterval{high, kFar} : qdvNailInterval{-kFar, low};
}

qdvNailInterval qdvTiltedSolid::PierceBall(const Nail& nail, double centerHeight, double radius) const
{
    const double along = nail.along - centerHeight * m_lean;
    const double square = radius * radius - along * along - nail.side * nail.side;
    if (square < 0)
        return {};
    const double center = centerHeight * m_axis.z;
    const double root = std::sqrt(square);
    return {center - root, center + root};
}

/// The distance from a disc about the axis, or from a point beyond it, is convex along the nail, and so is its square.
/// So steps of Newton's that start outside reach the surface from outside.
qdvNailInterval qdvTiltedSolid::PierceRing(const Nail& nail, const Wall& wall, const qdvNailInterval& slab) const
{
    const double outerRadius = wall.arcRadius + std::max(wall.centerDistance, 0.0);
    const qdvNailInterval start = Intersect(PierceBall(nail, wall.centerHeight, outerRadius), slab);
    if (start.IsEmpty())
        return {};

    // The squared distance beyond the surface, and how far the next step goes.
    struct Excess
    {
        double value;
        double step;
    };
    const auto measure = [&](double z) -> Excess
    {
        constexpr double kOnAxis = 1e-12;
        const double above = m_lean * nail.along + m_axis.z * z - wall.centerHeight;
        const double across = m_axis.z * nail.along - m_lean * z;
        const double radius = std::max(std::sqrt(across * across + nail.side * nail.side), kOnAxis);
        const double beyond = std::max(radius - wall.centerDistance, 0.0);
        const double value = beyond * beyond + above * above - wall.arcRadius * wall.arcRadius;
        return {value, value * radius / (2 * (beyond * across * m_lean - above * m_axis.z * radius))};
    };
    const double accuracy = 1e-6 * wall.arcRadius;
    constexpr int kMostSteps = 50;
    const auto approach = [&](double from, double to)
    {
        const double direction = to > from ? 1 : -1;
        double z = from;
        for (int i = 0; i < kMostSteps; ++i)
        {
            const auto [value, step] = measure(z);
            if (value <= 0)
                return z;
            z += step;
            if (!(step * direction > 0) || (z - to) * direction > 0)
                break;
            if (value <= accuracy) // so the step has left much less
                return z;
        }
        return direction * kFar;
    };
    const double low = approach(start.low, start.high);
    return low == kFar ? qdvNailInterval{} : qdvNailInterval{low, approach(start.high, start.low)};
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
