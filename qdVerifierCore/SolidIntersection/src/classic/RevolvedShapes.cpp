#include "qdVerifierCore/SolidIntersection/src/classic/RevolvedShapes.h"

#include <algorithm>
#include <cmath>

namespace Verifier::SI
{
namespace
{
/// Rounding may put a point on the rim a little outside.
float RootOrZero(float square)
{
    return std::sqrt(std::max(square, 0.0f));
}

/// As a share of the radius; surfaces steeper than that are as good as upright.
constexpr float kSmallestRootShare = 1e-4f;
} // namespace

qdvBallShape::qdvBallShape(float radius)
    : m_radius(radius), m_squaredRadius(radius * radius), m_smallestRoot(radius * kSmallestRootShare)
{
}

qdvUnderside qdvBallShape::GetUnderside(float squaredDistance) const
{
    const float root = RootOrZero(m_squaredRadius - squaredDistance);
    return {m_radius - root, 1 / std::max(root, m_smallestRoot)};
}

void qdvBallShape::SetSlope(float slope)
{
    m_inverseCosine = std::sqrt(1 + slope * slope);
    m_cosine = 1 / m_inverseCosine;
    m_sine = slope * m_cosine;
    m_largestLead = std::abs(m_sine) * m_radius;
}

qdvContact qdvBallShape::GetContact(float side) const
{
    const float root = RootOrZero(m_squaredRadius - side * side);
    return {m_sine * root, m_radius - root * m_cosine, m_inverseCosine / std::max(root, m_smallestRoot)};
}

qdvContact qdvDiscShape::GetContact(float side) const
{
    if (m_slope == 0)
        return {0, 0, 0};
    // A climbing disc leaves what its back edge passes over, a descending one what its front edge does.
    const float lead = RootOrZero(m_squaredRadius - side * side);
    return {std::copysign(lead, m_slope), 0, std::abs(m_slope) / std::max(lead, m_radius * kSmallestRootShare)};
}

qdvCornerShape::qdvCornerShape(float centerDistance, float cornerRadius, float flatRadius, float rimRadius)
    : m_centerDistance(centerDistance),
      m_cornerRadius(cornerRadius),
      m_flatRadius(flatRadius),
      m_rimRadius(rimRadius),
      m_flatSine(std::clamp((flatRadius - centerDistance) / cornerRadius, 0.0f, 1.0f)),
      m_rimSine(std::clamp((rimRadius - centerDistance) / cornerRadius, m_flatSine, 1.0f)),
      m_flatCosine(std::sqrt(1 - m_flatSine * m_flatSine))
{
}

/// Above the flat, where the rounding has that sine.
float qdvCornerShape::GetHeight(float sine) const
{
    return m_cornerRadius * (m_flatCosine - RootOrZero(1 - sine * sine));
}

qdvUnderside qdvCornerShape::GetUnderside(float squaredDistance) const
{
    const float distance = std::sqrt(squaredDistance);
    if (distance <= m_flatRadius)
        return {0, 0};
    const float sine = (distance - m_centerDistance) / m_cornerRadius;
    return {GetHeight(sine), sine / (std::max(RootOrZero(1 - sine * sine), kSmallestRootShare) * distance)};
}

void qdvCornerShape::SetSlope(float slope)
{
    m_slope = slope;
    m_sine = std::abs(slope) / std::sqrt(1 + slope * slope);
    m_largestLead = slope == 0 ? 0 : m_centerDistance + m_cornerRadius * std::clamp(m_sine, m_flatSine, m_rimSine);
}

qdvContact qdvCornerShape::GetContact(float side) const
{
    if (m_slope == 0)
    {
        const qdvUnderside underside = GetUnderside(side * side);
        return {0, underside.height, underside.radialSlope};
    }

    const float steepness = std::abs(m_slope);
    const float sine = std::min(FindContactSine(side), m_rimSine);
    const float distance = m_centerDistance + m_cornerRadius * sine;
    const float lead = RootOrZero(distance * distance - side * side);
    return {
        std::copysign(lead, m_slope), GetHeight(sine), steepness / std::max(lead, m_rimRadius * kSmallestRootShare)};
}

/// Where the rounding, in the direction of the way, is as steep as the way: at the sine x of the angle from the arc's
/// lowest point with `x·lead = steepness·distance·√(1 − x²)`, unless it is steeper already where it begins. Squared,
/// that has no roots to draw.
float qdvCornerShape::FindContactSine(float side) const
{
    const double squaredSide = static_cast<double>(side) * side;
    const double squaredSlope = static_cast<double>(m_slope) * m_slope;
    const double low = std::max((std::abs(side) - m_centerDistance) / m_cornerRadius, m_flatSine);
    if (low >= 1)
        return 1;
    const auto getDistance = [this](double x) { return m_centerDistance + m_cornerRadius * x; };
    const auto getSteepness = [squaredSlope](double x) { return x * x - squaredSlope * (1 - x * x); };
    if (low == m_flatSine && getSteepness(low) * getDistance(low) * getDistance(low) > squaredSide * low * low)
        return m_flatSine;

    // From the root on the difference of the squares grows faster and faster. So Newton's steps come down to the root
    // from above, also after one that began below it. They begin as if the rounding were narrow.
    constexpr int kMostSteps = 24;
    constexpr double kAccuracy = 1e-4; // the next step would be its square
    const double guessed = getDistance(m_sine);
    const double level = 1 - squaredSide / (guessed * guessed);
    double x = level > 0 ? std::clamp(std::sqrt(squaredSlope / (squaredSlope + level)), low, 1.0) : 1;
    for (int step = 0; step < kMostSteps; ++step)
    {
        const double distance = getDistance(x);
        const double steepness = getSteepness(x) * distance;
        const double rate =
            2 * ((1 + squaredSlope) * x * distance * distance + steepness * m_cornerRadius - squaredSide * x);
        const double next =
            rate > 0 ? std::clamp(x - (steepness * distance - squaredSide * x * x) / rate, low, 1.0) : 1;
        if (std::abs(next - x) <= kAccuracy)
            return static_cast<float>(next);
        x = next;
    }
    return static_cast<float>(x);
}

qdvConeShape::qdvConeShape(float flatRadius, float topRadius, float height)
    : m_flatRadius(flatRadius), m_topRadius(topRadius), m_steepness(height / (topRadius - flatRadius))
{
}

qdvUnderside qdvConeShape::GetUnderside(float squaredDistance) const
{
    const float distance = std::sqrt(squaredDistance);
    if (distance <= m_flatRadius)
        return {0, 0};
    return {(distance - m_flatRadius) * m_steepness, m_steepness / distance};
}

qdvContact qdvConeShape::GetContact(float side) const
{
    const float steepness = std::abs(m_slope);
    if (steepness == 0)
    {
        const qdvUnderside underside = GetUnderside(side * side);
        return {0, underside.height, underside.radialSlope};
    }

    // Beside the way the cone is as steep as the way on a line from its tip; a way steeper than the cone leaves its
    // rim.
    const float share = steepness / m_steepness;
    const float onSurface = share < 1 ? std::abs(side) / std::sqrt(1 - share * share) : m_topRadius;
    const float distance = std::clamp(onSurface, m_flatRadius, m_topRadius);
    const float lead = RootOrZero(distance * distance - side * side);
    return {std::copysign(lead, m_slope), (distance - m_flatRadius) * m_steepness,
        steepness / std::max(lead, m_topRadius * kSmallestRootShare)};
}
} // namespace Verifier::SI
