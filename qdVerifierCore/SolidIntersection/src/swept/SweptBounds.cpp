#include "qdVerifierCore/SolidIntersection/src/swept/SweptBounds.h"

#include <algorithm>
#include <cmath>

namespace Verifier::SI
{
void SweptBounds::Set(
    const qdvTiltedSolid& tilted, const TurningAxis& turningAxis, const Vector& start, const Vector& end)
{
    const Vector& axis = tilted.GetAxis();
    const qdvConvexSolid& solid = tilted.GetSolid();
    const double overlap = solid.GetOverlap();
    const bool isTurning = turningAxis.turn != Vector{};
    const Vector path = end - start;
    const double lean = std::hypot(axis.x, axis.y);
    const double up = std::abs(axis.z);
    m_rises = end.z > start.z;
    m_accuracy = isTurning ? GetTurnAccuracy(solid) : 0;
    m_smallestRadius = overlap; // cones end in a tip, but nails just beside it still need a bound
    m_largestRadius = solid.GetLargestRadius() + overlap;

    // While the axis turns, the planes don't rise or fall quite evenly along a nail. The margins tell how far they can
    // get above the straight line between their heights at both ends: an eighth of the greatest second derivative. If
    // the axis is nearly vertical, a small turn changes the planes at its sides much more.
    const double angle = Length(turningAxis.turn);
    const auto getMargin = [&](double turned)
    {
        const double reach = solid.GetBoundingRadius() + 3 * std::abs(solid.GetPivot());
        return turned * (2 * Length(path) + turned * reach) / 8;
    };
    constexpr double kLeast = 1e-3;
    const bool hasFlats = up > kLeast + angle;
    const bool hasSides = lean > kLeast + angle;
    m_marginOfFlats = hasFlats ? getMargin(angle) / (up - angle) : 0;
    m_marginOfSides = hasSides ? getMargin(angle / (lean - angle)) / (lean - angle) * solid.GetLargestRadius() : 0;
    for (const double time : {0.0, 1.0})
    {
        const Vector now = isTurning ? turningAxis.GetAt(time) : axis;
        const Vector middle = start + path * time + (axis - now) * solid.GetPivot();
        const auto from = [&middle](double height, double x, double y) -> Plane {
            return {height - x * middle.x - y * middle.y, x, y};
        };
        constexpr double kUnbounded = 1e9;
        Planes& planes = time == 0 ? m_atStart : m_atEnd;
        planes = {{}, kUnbounded, {}, {}, kUnbounded};
        if (hasFlats)
        {
            planes.flats = from(middle.z, -now.x / now.z, -now.y / now.z);
            planes.halfHeight = (solid.GetHalfHeight() + overlap) / std::abs(now.z);
        }
        if (hasSides)
        {
            planes.perRadius = 1 / std::sqrt(now.x * now.x + now.y * now.y);
            const Vector direction = now * planes.perRadius;
            planes.axis = from(middle.z, direction.x * direction.z, direction.y * direction.z);
            planes.aside = from(0, -direction.y, direction.x);
        }
    }

    const bool isAcross =
        axis.z == 0 && !isTurning; // then each nail meets a single disc, whose radius bounds it better
    const auto [radius, widening] = isAcross ? solid.GetCone() : qdvConvexSolid::Cone{solid.GetLargestRadius(), 0};
    const Vector halfWay = start + path / 2;
    m_radius = {0, widening * axis.x, widening * axis.y};
    m_radius.constant = radius - m_radius.At(halfWay.x, halfWay.y) + std::abs(m_radius.At(path.x, path.y)) / 2 +
                        overlap * (1 + std::abs(widening));
}

__attribute__((target_clones("avx2", "default"))) void SweptBounds::Find(
    const double* columns, double y, std::int32_t count, StepScanner::Scan::Stretches& bounds) const
{
    const Planes first = m_atStart; // copies let the compiler vectorize the loop
    const Planes last = m_atEnd;
    const Plane cone = m_radius;
    const double smallest = m_smallestRadius;
    const double largest = m_largestRadius;
    const double marginOfFlats = m_marginOfFlats;
    const double marginOfSides = m_marginOfSides;
    const double shareOfEnd = m_rises ? 1 : 0; // 1 if upper ends are mostly highest at the end of the path
    const double accuracy = m_accuracy;
    const std::int32_t rounded = RoundUp(count);
    // The greatest height of a plane during the step, from its heights at both ends. It exceeds the higher one by the
    // margin at most, and the less, the more they differ.
    const auto getHigher = [](double one, double other, double margin)
    {
        const double more = margin - std::abs(one - other) / 4;
        return (one > other ? one : other) + (more > 0 ? more : 0);
    };
#pragma omp simd
    for (std::int32_t i = 0; i < rounded; ++i)
    {
        const double x = columns[i];
        const double ofCone = cone.At(x, y);
        const double atMost = ofCone < largest ? ofCone : largest;
        const double radius = atMost > smallest ? atMost : smallest;
        const double firstAside = first.aside.At(x, y);
        const double lastAside = last.aside.At(x, y);
        const double firstAxis = first.axis.At(x, y);
        const double lastAxis = last.axis.At(x, y);
        const double firstFlats = first.flats.At(x, y);
        const double lastFlats = last.flats.At(x, y);
        // Below which height everything lies that the nail can lose: the lower of the plane of the upper disc and the
        // one that touches the cylinder. It may touch at any distance beside the axis. `aside` is the distance of the
        // nail itself when the solid is highest there, so that the bound is exact. For the lower bound (`side` is -1),
        // the same is computed upside down.
        const auto getHighest = [&](double side, double aside) __attribute__((always_inline))
        {
            const double farthest = 0.999 * radius; // farther aside, the plane would be nearly vertical
            const double above = aside > -farthest ? aside : -farthest;
            const double touched = above < farthest ? above : farthest;
            const double square = radius * radius;
            const double perRoot = 1 / std::sqrt(square - touched * touched);
            const double ofSides = getHigher(
                side * firstAxis + (square - firstAside * touched) * perRoot * first.perRadius,
                side * lastAxis + (square - lastAside * touched) * perRoot * last.perRadius, marginOfSides * perRoot);
            const double ofFlats =
                getHigher(side * firstFlats + first.halfHeight, side * lastFlats + last.halfHeight, marginOfFlats);
            return (ofSides < ofFlats ? ofSides : ofFlats) - accuracy;
        };
        bounds.lows[i] = static_cast<float>(-getHighest(-1, firstAside * shareOfEnd + lastAside * (1 - shareOfEnd)));
        bounds.highs[i] = static_cast<float>(getHighest(1, lastAside * shareOfEnd + firstAside * (1 - shareOfEnd)));
    }
}
} // namespace Verifier::SI
